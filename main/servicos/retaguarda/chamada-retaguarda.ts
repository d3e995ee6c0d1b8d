import type { Banco } from '../../dados/conexao';
import { lerConfiguracao } from '../../dados/configuracao';
import { normalizarUrl } from '../identidade/identidade-ambiente';
import { pedirRetaguarda } from './transporte';

/** Where a back office under development listens. */
export const URL_DE_DESENVOLVIMENTO = 'http://127.0.0.1:3000';

export interface AcessoRetaguarda {
  urlBase: string;
  token: string;
  tempoLimiteMs: number;
}

export type ChamadaRetaguarda = (
  metodo: 'GET' | 'POST' | 'DELETE',
  rota: string,
  corpo?: unknown,
) => Promise<unknown>;

/**
 * Read again at every call: a new address counts from the next one. An address given to this run holds for the
 * whole run, whatever gets stored meanwhile.
 */
export function urlDaRetaguarda(banco: Banco): string {
  return normalizarUrl(
    process.env.PDV_URL_RETAGUARDA?.trim() ||
      lerConfiguracao(banco, 'urlRetaguarda', '').trim() ||
      URL_DE_DESENVOLVIMENTO,
  );
}

/** Calls to the address and with the token that hold at their time. */
export function ligarRetaguarda(
  banco: Banco,
  identidade: { token(): string },
  tempoLimiteMs: number,
): ChamadaRetaguarda {
  return (metodo, rota, corpo) =>
    chamarRetaguarda(
      { urlBase: urlDaRetaguarda(banco), token: identidade.token(), tempoLimiteMs },
      metodo,
      rota,
      corpo,
    );
}

/**
 * One call under `/api/pdv/`. It answers the parsed body, or null when the body is not JSON, and fails with a
 * message for the operator; past the limit with `ErroTempoEsgotado`, when the work may have been done.
 */
export async function chamarRetaguarda(
  acesso: AcessoRetaguarda,
  ...[metodo, rota, corpo]: Parameters<ChamadaRetaguarda>
): Promise<unknown> {
  if (!acesso.token) throw new Error('Caixa sem token de pareamento.');
  const { ok, status, dados } = await pedirRetaguarda({ ...acesso, metodo, rota, corpo });
  if (ok) return dados;
  const { erro } = comoRegistro(dados);
  throw new Error(typeof erro === 'string' && erro ? erro : `Retaguarda respondeu ${status}.`);
}

/** The members of an answer from outside; none when it is not an object. */
export function comoRegistro(valor: unknown): Record<string, unknown> {
  return typeof valor === 'object' && valor !== null && !Array.isArray(valor)
    ? (valor as Record<string, unknown>)
    : {};
}
