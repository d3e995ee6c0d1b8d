import { comoRegistro, texto } from '../../util/leitura';
import type { AcessoRetaguarda } from './acesso';
import { ErroSemEfeito, pedirRetaguarda } from './transporte';

export type ChamadaRetaguarda = (
  metodo: 'GET' | 'POST' | 'DELETE',
  rota: string,
  corpo?: unknown,
) => Promise<unknown>;

/**
 * Calls under `/api/pdv/`, to the address and with the token that hold at their time. They answer the parsed body,
 * or null when the body is not JSON, and fail with a message for the operator: with `ErroSemEfeito` when nothing was
 * done, else the work may have been.
 */
export function ligarRetaguarda(acesso: AcessoRetaguarda, tempoLimiteMs: number): ChamadaRetaguarda {
  return async (metodo, rota, corpo) => {
    const token = acesso.token();
    if (!token) throw new ErroSemEfeito('Caixa sem token de pareamento.');
    const urlBase = acesso.urlRetaguarda();
    const { ok, status, dados } = await pedirRetaguarda({
      urlBase,
      token,
      tempoLimiteMs,
      metodo,
      rota,
      corpo,
      cabecalhos: { 'Content-Type': 'application/json' },
    });
    if (ok) return dados;
    const recusa = texto(comoRegistro(dados).erro);
    if (recusa && status < 500) throw new ErroSemEfeito(recusa, status);
    throw new Error(recusa || `Retaguarda respondeu ${status}.`);
  };
}
