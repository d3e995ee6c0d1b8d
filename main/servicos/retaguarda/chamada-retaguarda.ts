import type { Banco } from '../../dados/conexao';
import { lerConfiguracao } from '../../dados/configuracao';
import { ErroTempoEsgotado } from '../../util/tempo-limite';

/** Where the stand-in of the back office listens when somebody starts it by hand. */
export const URL_DE_DESENVOLVIMENTO = 'http://127.0.0.1:7480';

export interface AcessoRetaguarda {
  urlBase: string;
  token: string;
  tempoLimiteMs: number;
}

/** Read again at every call: a new address counts from the next one. */
export function urlDaRetaguarda(banco: Banco): string {
  return (
    lerConfiguracao(banco, 'urlRetaguarda', '').trim() ||
    process.env.PDV_URL_RETAGUARDA?.trim() ||
    URL_DE_DESENVOLVIMENTO
  );
}

/**
 * One call under `/api/pdv/`. It answers the parsed body, or null when the body is not JSON, and fails with a
 * message for the operator; past the limit with `ErroTempoEsgotado`, when the work may have been done.
 */
export async function chamarRetaguarda(
  { urlBase, token, tempoLimiteMs }: AcessoRetaguarda,
  metodo: 'GET' | 'POST' | 'DELETE',
  rota: string,
  corpo?: unknown,
): Promise<unknown> {
  if (!token) throw new Error('Caixa sem token de pareamento.');
  const { status, ok, texto } = await pedir(urlBase.replace(/\/+$/, '') + rota, {
    method: metodo,
    headers: {
      'Content-Type': 'application/json',
      Accept: 'application/json',
      Authorization: `Bearer ${token}`,
    },
    ...(corpo !== undefined && { body: JSON.stringify(corpo) }),
    signal: AbortSignal.timeout(tempoLimiteMs),
  });
  const dados = comoJson(texto);
  if (ok) return dados;
  const { erro } = comoRegistro(dados);
  throw new Error(typeof erro === 'string' && erro ? erro : `Retaguarda respondeu ${status}.`);
}

/** Reads the whole body inside the limit: one that was cut off is a failure, not an empty answer. */
async function pedir(url: string, opcoes: RequestInit) {
  try {
    const resposta = await fetch(url, opcoes);
    return { status: resposta.status, ok: resposta.ok, texto: await resposta.text() };
  } catch (erro) {
    if ((erro as Error).name === 'TimeoutError') {
      throw new ErroTempoEsgotado('A retaguarda não respondeu a tempo.');
    }
    throw new Error('Sem conexão com a retaguarda.', { cause: erro });
  }
}

/** The members of an answer from outside; none when it is not an object. */
export function comoRegistro(valor: unknown): Record<string, unknown> {
  return typeof valor === 'object' && valor !== null && !Array.isArray(valor)
    ? (valor as Record<string, unknown>)
    : {};
}

function comoJson(texto: string): unknown {
  try {
    return JSON.parse(texto);
  } catch {
    return null;
  }
}
