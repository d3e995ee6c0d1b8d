import type { Banco } from '../../dados/conexao';
import { comoRegistro } from '../../util/leitura';
import { lerIdentidade } from '../identidade/identidade';
import { chamarRetaguarda, urlDaRetaguarda } from '../retaguarda/chamada-retaguarda';

/** The back office answers all that is asked about quotes at one address. Null on a terminal without access to it. */
export async function perguntarARetaguarda(
  banco: Banco,
  corpo: object,
  tempoLimiteMs: number,
): Promise<Record<string, unknown> | null> {
  const identidade = lerIdentidade(banco);
  if (!identidade?.token || !identidade.urlRetaguarda) return null;
  const acesso = { urlBase: urlDaRetaguarda(banco), token: identidade.token, tempoLimiteMs };
  return comoRegistro(await chamarRetaguarda(acesso, 'POST', '/api/pdv/pedidos/situacao', corpo));
}
