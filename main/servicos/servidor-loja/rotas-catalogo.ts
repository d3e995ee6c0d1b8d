/*
 * Tells which catalogue version is on offer and hands the catalogue over, by GET with the caller's
 * version in the query or by POST with it in the body. Both ways meet in one comparison: an equal
 * version gets only `igual`, any other goes to `obter`, along with the body if there was one.
 */
import type { IncomingMessage } from 'node:http';
import type { CatalogoServidor } from './catalogo';
import { lerBytes, type RespostaDaRede, recusar } from './resposta';

/** The hashes of 130,000 products take about 7 MB. */
const LIMITE_HASHES = 30_000_000;
const INVALIDO = 'Pedido de catálogo inválido.';

/** Null when the route belongs to somebody else. */
export async function atenderCatalogo(
  catalogo: CatalogoServidor,
  rota: string,
  pedido: IncomingMessage,
): Promise<RespostaDaRede | null> {
  if (rota === 'GET /versao') return [200, { versao: catalogo.versaoDisponivel() }];
  let corpo: Buffer | undefined;
  // Stays empty when the query names none, or when it isn't the first key at the start of the POST
  // body. Empty never counts as equal.
  let versao = '';
  if (rota === 'GET /catalogo') {
    versao = new URL(pedido.url ?? '', 'http://loja').searchParams.get('versao') ?? '';
  } else if (rota === 'POST /catalogo-delta') {
    const lido = await lerBytes(pedido, LIMITE_HASHES).catch(() => null);
    if (!lido) return recusar(400, INVALIDO);
    corpo = lido;
    // Reading all of it here would hold up the cashier.
    versao = /^\s*\{\s*"versao"\s*:\s*"([^"\\]*)"/.exec(lido.toString('utf8', 0, 200))?.[1] ?? '';
  } else {
    return null;
  }
  const disponivel = catalogo.versaoDisponivel();
  if (versao !== '' && versao === disponivel) return [200, { igual: true, versao }];
  const resposta = await catalogo.obter({ versao, ...(corpo && { corpo }) });
  return resposta ? [200, resposta] : recusar(400, INVALIDO);
}
