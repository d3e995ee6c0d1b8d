import type { Resultado } from './programa';

/** What the operator reads when the back end broke off instead of answering. */
export function textoDaFalha(erro: unknown): string {
  const motivo = erro instanceof Error ? erro.message : String(erro);
  return `Não foi possível concluir a operação. ${motivo}`.trim();
}

/** A broken call becomes the text of a refusal: the screen that asked shows it and stays usable. */
export async function tentar(operacao: () => Resultado): Resultado {
  try {
    return await operacao();
  } catch (erro) {
    return textoDaFalha(erro);
  }
}

/** A reading that nobody asked for: when it fails, the screen keeps what it had. */
export function lerPorTras(leitura: () => Promise<void>): void {
  leitura().catch(() => {});
}
