import { comoRegistro } from '../../util/leitura';
import { temRetaguarda } from '../ligacao-retaguarda/acesso';
import { ligarRetaguarda } from '../ligacao-retaguarda/chamada-retaguarda';
import type { NucleoPedidos } from './nucleo';

/** The back office answers all that is asked about quotes at one address. Null without access to it. */
export async function perguntarARetaguarda(
  { retaguarda }: Pick<NucleoPedidos, 'retaguarda'>,
  corpo: object,
  tempoLimiteMs: number,
): Promise<Record<string, unknown> | null> {
  if (!temRetaguarda(retaguarda)) return null;
  const perguntar = ligarRetaguarda(retaguarda, tempoLimiteMs);
  const resposta = await perguntar('POST', '/api/pdv/pedidos/situacao', corpo);
  // The page of a proxy in between must not pass for a note or a return that was made.
  if (resposta === null) throw new Error('A retaguarda respondeu algo que este caixa não entendeu.');
  return comoRegistro(resposta);
}
