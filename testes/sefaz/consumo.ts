const HORA_MS = 60 * 60_000;

/** What the tax authority puts up with from one store; whoever asks for more is shut out for an hour. */
export class ConsumoDaLoja {
  /** How often it had enough. */
  bloqueios = 0;
  private bloqueadaAte = 0;
  private readonly vezes = new Map<string, number[]>();

  constructor(private readonly agora: () => number) {}

  get bloqueada(): boolean {
    return this.agora() < this.bloqueadaAte;
  }

  /** So many questions about one key within an hour. */
  perguntar(chave: string): void {
    this.contar(chave, 10);
  }

  /** So many equal refusals of one key. */
  recusar(chave: string, codigo: number): void {
    this.contar(`${chave} ${codigo}`, 30);
  }

  private contar(oQue: string, limite: number): void {
    if (this.bloqueada) return;
    const agora = this.agora();
    const naHora = [...(this.vezes.get(oQue) ?? []).filter(vez => agora - vez < HORA_MS), agora];
    this.vezes.set(oQue, naHora);
    if (naHora.length < limite) return;
    this.bloqueios++;
    this.bloqueadaAte = agora + HORA_MS;
  }
}
