const ESPERA_MS = 30_000;

/** Wrong PINs in a row: the last one that is allowed starts a wait, during which none is looked at. */
export class Tentativas {
  private erros = 0;
  private esperarAte = 0;

  constructor(private readonly permitidas: number) {}

  /** The refusal while the wait lasts. */
  recusa(agora: number): string | null {
    const falta = this.esperarAte - agora;
    // Longer than the wait itself: the clock was set back, and the open sale is behind this screen.
    if (falta <= 0 || falta > ESPERA_MS) return null;
    return `Muitas tentativas. Espere ${Math.ceil(falta / 1000)} s e tente de novo.`;
  }

  /** True when the wait begins. */
  errou(agora: number): boolean {
    this.erros += 1;
    if (this.erros < this.permitidas) return false;
    this.erros = 0;
    this.esperarAte = agora + ESPERA_MS;
    return true;
  }

  acertou(): void {
    this.erros = 0;
  }
}
