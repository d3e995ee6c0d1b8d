import type { Banco } from '../../dados/conexao';
import { comoRegistro } from '../../util/leitura';
import { lerIdentidade } from '../identidade/identidade';
import {
  type AcessoRetaguarda,
  chamarRetaguarda,
  urlDaRetaguarda,
} from '../ligacao-retaguarda/chamada-retaguarda';

/** Null on a terminal without access to the back office. */
export function acessoDaRetaguarda(banco: Banco): Omit<AcessoRetaguarda, 'tempoLimiteMs'> | null {
  const identidade = lerIdentidade(banco);
  if (!identidade?.token || !identidade.urlRetaguarda) return null;
  return { urlBase: urlDaRetaguarda(banco), token: identidade.token };
}

/** The back office answers all that is asked about quotes at one address. Null without access to it. */
export async function perguntarARetaguarda(
  banco: Banco,
  corpo: object,
  tempoLimiteMs: number,
): Promise<Record<string, unknown> | null> {
  const acesso = acessoDaRetaguarda(banco);
  if (!acesso) return null;
  const resposta = await chamarRetaguarda(
    { ...acesso, tempoLimiteMs },
    'POST',
    '/api/pdv/pedidos/situacao',
    corpo,
  );
  // The page of a proxy in between must not pass for a note or a return that was made.
  if (resposta === null) throw new Error('A retaguarda respondeu algo que este caixa não entendeu.');
  return comoRegistro(resposta);
}
