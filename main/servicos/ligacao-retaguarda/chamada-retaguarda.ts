import type { Banco } from '../../dados/conexao';
import { lerConfiguracao } from '../../dados/configuracao';
import { comoRegistro, texto } from '../../util/leitura';
import { normalizarUrl, urlDestaExecucao } from './identidade-ambiente';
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

/** Read again at every call: a new address counts from the next one. */
export function urlDaRetaguarda(banco: Banco): string {
  return normalizarUrl(
    urlDestaExecucao() || lerConfiguracao(banco, 'urlRetaguarda', '').trim() || URL_DE_DESENVOLVIMENTO,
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
  throw new Error(texto(comoRegistro(dados).erro) || `Retaguarda respondeu ${status}.`);
}
