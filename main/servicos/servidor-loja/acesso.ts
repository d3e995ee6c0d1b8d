/** The store's key is short enough to be read out loud: guessing it must take years. */
const FALHAS_ANTES_DE_SEGURAR = 20;
const MINUTOS_SEGURANDO = 5;

export const TEXTO_SEGURANDO = `Muitas tentativas com a chave errada. Espere ${MINUTOS_SEGURANDO} minutos e confira a chave no F8 do caixa do balcão.`;

/** Wrong keys in a row by address. An address on hold is refused with the right key too. */
export class TentativasDeChave {
  private readonly falhas = new Map<string, { quantidade: number; seguraAte: number }>();

  segurando(endereco: string, agoraMs: number): boolean {
    return (this.falhas.get(endereco)?.seguraAte ?? 0) > agoraMs;
  }

  errou(endereco: string, agoraMs: number): void {
    const quantidade = (this.falhas.get(endereco)?.quantidade ?? 0) + 1;
    const segurar = quantidade >= FALHAS_ANTES_DE_SEGURAR;
    this.falhas.set(endereco, {
      quantidade: segurar ? 0 : quantidade,
      seguraAte: segurar ? agoraMs + MINUTOS_SEGURANDO * 60_000 : 0,
    });
  }

  acertou(endereco: string): void {
    this.falhas.delete(endereco);
  }
}
