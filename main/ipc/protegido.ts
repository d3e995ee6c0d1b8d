import type { Resposta } from '../../compartilhado/api';

export function mensagemDoErro(erro: unknown): string {
  return erro instanceof Error ? erro.message : String(erro);
}

/** For work that can fail unexpectedly: the exception's message becomes a refusal. */
export async function protegido<T>(acao: () => T | Promise<T>): Promise<Resposta<T>> {
  try {
    return { ok: true, dados: await acao() };
  } catch (erro) {
    return { ok: false, erro: mensagemDoErro(erro) };
  }
}
