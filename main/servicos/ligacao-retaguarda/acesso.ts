import type { Banco } from '../../dados/conexao';
import { lerConfiguracao } from '../../dados/configuracao';
import { normalizarUrl, urlDestaExecucao } from './identidade-ambiente';

/** Where a back office under development listens. */
export const URL_DE_DESENVOLVIMENTO = 'http://127.0.0.1:3000';

/** How this terminal reaches its back office. Asked again at every call: a new address counts from the next one. */
export interface AcessoRetaguarda {
  /** Empty on a counter, which talks with the store's server alone. */
  urlRetaguarda(): string;
  /** Empty until the terminal is paired. */
  token(): string;
}

export function acessoRetaguarda(banco: Banco, identidade: { readonly token: string }): AcessoRetaguarda {
  return {
    urlRetaguarda: () =>
      normalizarUrl(urlDestaExecucao() || lerConfiguracao(banco, 'urlRetaguarda', URL_DE_DESENVOLVIMENTO)),
    token: () => identidade.token,
  };
}

export const temRetaguarda = ({ urlRetaguarda, token }: AcessoRetaguarda): boolean =>
  urlRetaguarda() !== '' && token() !== '';
