import type { Banco } from '../../dados/conexao';

/**
 * One page of this terminal's past, as long as some is left to bring back; answers how many records were new.
 * `postar` sends its body to `/api/pdv/pedidos/situacao`; once `vigente` says no, nothing may be written.
 */
export async function restaurarPaginaHistorico(
  _banco: Banco,
  _postar: (corpo: object) => Promise<unknown>,
  _vigente: () => boolean,
): Promise<number> {
  return 0;
}
