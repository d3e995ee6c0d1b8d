/*
 * Routes what the terminals ask about quotes: their numbers, the open ones, how they stand, and
 * taking or ending one. Method and path are matched as one string, from the fixed routes down to
 * the one with an id, and the body is read only once a route needs it. A quote that is sent,
 * reserved, freed or discarded has to pass `ordens` before the table is touched.
 */
import { comoRegistro, texto } from '../../util/leitura';
import type { LeitorDePedidos } from '../pedidos/leitor';
import {
  espiarNumeroDav,
  liberarNumeroDav,
  renovarNumeroDav,
  reservarNumeroDav,
} from '../pedidos/numeros-dav';
import { aceitarDav, remetenteDe } from './aceite';
import { type AcaoDoDav, agirNoDav } from './acoes';
import { davsDoNumero, type RegistroDeDavs, situacoes } from './linhas';
import type { OrdensRecebidas } from './ordens';
import { type RespostaDaRede, recusar } from './resposta';

type Corpo = () => Promise<unknown>;

/** Null when no route takes it. The numbering comes before the quotes: "numeracao" is nobody's id. */
export async function atenderDavs(
  registro: RegistroDeDavs & { leitor: LeitorDePedidos },
  ordens: OrdensRecebidas,
  rota: string,
  lerCorpo: Corpo,
): Promise<RespostaDaRede | null> {
  if (rota === 'POST /davs/numeros/reservar') {
    return recusar(410, 'Reserva em blocos desativada. Atualize o balcão.');
  }
  const [, numeracao] = /^POST \/davs\/numeracao\/(reservar|espiar|liberar|renovar)$/.exec(rota) ?? [];
  if (numeracao) return numerar(registro, numeracao, await lerCorpo());
  // Eleven digits or more match nothing here and end as an unknown route.
  const [, numero] = /^GET \/davs\/numero\/(\d{1,10})$/.exec(rota) ?? [];
  if (numero) return [200, { davs: davsDoNumero(registro, Number(numero)) }];
  // The list around it marks JSON that is already written, which `responder` sends in slices
  // instead of serialising it.
  if (rota === 'GET /davs') return [200, [await registro.leitor.ler('abertos', registro.agora())]];
  if (rota === 'POST /davs') return receber(registro, ordens, comoRegistro(await lerCorpo()));
  if (rota === 'POST /davs/situacao') {
    return [200, { situacoes: situacoes(registro, comoRegistro(await lerCorpo()).ids) }];
  }
  // The cast to `AcaoDoDav` below rests on this list of actions; the two have to change together.
  const [, id, acao] = /^POST \/davs\/([^/]+)\/(reservar|finalizar|descartar|liberar)$/.exec(rota) ?? [];
  if (!id) return null;
  return agir(registro, ordens, id, acao as AcaoDoDav, comoRegistro(await lerCorpo()));
}

function receber(
  registro: RegistroDeDavs,
  ordens: OrdensRecebidas,
  corpo: Record<string, unknown>,
): RespostaDaRede {
  const id = texto(corpo.id);
  // `recusaDe` also records the number it lets through, so ask it once per message. After order 7
  // a late 6 stops here, before `aceitarDav` can overwrite the newer quote.
  return ordens.recusaDe(id, remetenteDe(corpo), corpo.ordem) ?? aceitarDav(registro, corpo);
}

function agir(
  registro: RegistroDeDavs,
  ordens: OrdensRecebidas,
  id: string,
  acao: AcaoDoDav,
  corpo: Record<string, unknown>,
): RespostaDaRede {
  const terminalId = texto(corpo.terminalId);
  // A sale is never too late.
  const recusa = acao === 'finalizar' ? null : ordens.recusaDe(id, terminalId, corpo.ordem);
  return recusa ?? agirNoDav(registro, id, acao, corpo);
}

function numerar({ banco, agora }: RegistroDeDavs, acao: string, corpo: unknown): RespostaDaRede {
  const terminalId = texto(comoRegistro(corpo).terminalId).trim();
  if (!terminalId) return recusar(400, 'Terminal sem identificação.');
  try {
    if (acao === 'reservar') return [200, { numero: reservarNumeroDav(banco, terminalId, agora()) }];
    if (acao === 'espiar') return [200, { numero: espiarNumeroDav(banco, agora()) }];
    if (acao === 'liberar') liberarNumeroDav(banco, terminalId);
    else renovarNumeroDav(banco, terminalId, agora());
    return [200, { numero: null }];
  } catch (erro) {
    // What the numbering throws reaches the terminal as its message, with a 422 instead of a
    // general failure.
    return recusar(422, (erro as Error).message || 'Não foi possível reservar o número.');
  }
}
