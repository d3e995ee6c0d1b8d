/*
 * Gets, keeps and renews the number of the quote being written, from the store server when
 * `modoBalcao` says so and otherwise from this computer's own table. The number stays in
 * `numeroDavIniciado` between requests, so asking again reserves nothing new. A start waits for
 * the one before it, then for what is being given back, then for the initialisation, and only then
 * reserves.
 */
import type { DavIniciado, Resposta } from '../../../compartilhado/api';
import { modoBalcao } from '../loja-rede';
import { lojaConfigurada, type NucleoPedidos, recusar } from './nucleo';
import {
  ERRO_NUMERO_DAV,
  espiarNumeroDav,
  liberarNumeroDav,
  renovarNumeroDav,
  reservarNumeroDav,
} from './numeros-dav';
import { aguardarLiberacao } from './reservas';
import { vendedores } from './vendedores';

/**
 * Gives back the number that an earlier run may have left reserved. Once per run of the program, and never
 * twice at a time: the second would take away the number that was reserved after the first.
 */
export function inicializarNumeracao(nucleo: NucleoPedidos, signal?: AbortSignal): Promise<void> {
  if (nucleo.numeracaoInicializada) return Promise.resolve();
  // Callers that come meanwhile share this promise, and with it the first caller's `signal`. A
  // failure leaves `numeracaoInicializada` false, so the next call tries again.
  nucleo.inicializacaoEmAndamento ??= inicializar(nucleo, signal).finally(() => {
    nucleo.inicializacaoEmAndamento = null;
  });
  return nucleo.inicializacaoEmAndamento;
}

async function inicializar(nucleo: NucleoPedidos, signal?: AbortSignal): Promise<void> {
  nucleo.numeroDavIniciado = null;
  nucleo.idDavPendente = null;
  // The release goes by terminal, not by number: it would also delete a reservation made a moment
  // ago. That's why it has to come before the first one.
  if (modoBalcao(nucleo.banco)) await exigirLoja(nucleo).liberarNumeroDav(nucleo.terminalId, signal);
  else liberarNumeroDav(nucleo.banco, nucleo.terminalId);
  nucleo.numeracaoInicializada = true;
}

/** Reserves the number of a new quote, so that it shows from the first item. One start at a time. */
export async function iniciarDav(
  nucleo: NucleoPedidos,
  vendedorId: string | null,
  signal?: AbortSignal,
): Promise<Resposta<DavIniciado>> {
  const anterior = nucleo.inicioEmAndamento ?? Promise.resolve();
  // The failure of an earlier start is swallowed here, for its own caller gets it; the next start
  // runs all the same.
  const este = anterior.catch(() => {}).then(() => reservarInicioDav(nucleo, vendedorId, signal));
  nucleo.inicioEmAndamento = este;
  try {
    return await este;
  } finally {
    // Only the last in the queue clears the field. If B queued up behind A, the field holds B's
    // promise when A ends, and a third start must still wait for B.
    if (nucleo.inicioEmAndamento === este) nucleo.inicioEmAndamento = null;
  }
}

async function reservarInicioDav(
  nucleo: NucleoPedidos,
  vendedorId: string | null,
  signal?: AbortSignal,
): Promise<Resposta<DavIniciado>> {
  await aguardarLiberacao(nucleo);
  try {
    await inicializarNumeracao(nucleo, signal);
  } catch {
    return recusar(ERRO_NUMERO_DAV);
  }
  if (!nucleo.sessao.atual()) return recusar('Nenhum operador autenticado');
  const escolhido = vendedorId ? vendedores(nucleo.banco).find(({ id }) => id === vendedorId) : null;
  // Null means that no seller was asked for, undefined that the one asked for wasn't found.
  if (escolhido === undefined) return recusar('Vendedor não encontrado ou inativo.');

  // A saved order keeps its own number while it is edited.
  let numero = nucleo.venda.estadoInterno().origemPedidoNumero ?? nucleo.numeroDavIniciado;
  if (numero === null) {
    try {
      numero = await reservar(nucleo, signal);
    } catch {
      return recusar(ERRO_NUMERO_DAV);
    }
    nucleo.numeroDavIniciado = numero;
    // A new number is a new quote, which must not inherit the seller of the last one. While the
    // number stays, a start without `vendedorId` keeps the seller chosen before.
    nucleo.vendedorDav = null;
  }
  if (escolhido) nucleo.vendedorDav = escolhido;
  return { ok: true, dados: { numero, vendedor: nucleo.vendedorDav } };
}

async function reservar(nucleo: NucleoPedidos, signal?: AbortSignal): Promise<number> {
  const { banco, terminalId, agora } = nucleo;
  return modoBalcao(banco)
    ? exigirLoja(nucleo).reservarNumeroDav(terminalId, signal)
    : reservarNumeroDav(banco, terminalId, agora());
}

/**
 * Only looks and reserves nothing, so another terminal may get the number first. Null when it
 * can't be found out.
 */
export async function proximoNumeroDav(nucleo: NucleoPedidos): Promise<number | null> {
  const { banco, terminalId, agora, numeroDavIniciado } = nucleo;
  if (numeroDavIniciado !== null) return numeroDavIniciado;
  try {
    return modoBalcao(banco)
      ? await exigirLoja(nucleo).espiarNumeroDav(terminalId)
      : espiarNumeroDav(banco, agora());
  } catch {
    return null;
  }
}

export async function renovarNumeroAberto(nucleo: NucleoPedidos): Promise<void> {
  const { banco, terminalId, agora, numeroDavIniciado } = nucleo;
  if (numeroDavIniciado === null) return;
  if (modoBalcao(banco)) await exigirLoja(nucleo).renovarNumeroDav(terminalId);
  else renovarNumeroDav(banco, terminalId, agora());
}

/**
 * Throws instead of answering null: a start turns that into a refusal and `proximoNumeroDav` into
 * null, but `renovarNumeroAberto` passes it on to its caller.
 */
function exigirLoja(nucleo: NucleoPedidos) {
  const loja = lojaConfigurada(nucleo);
  if (!loja) throw new Error(ERRO_NUMERO_DAV);
  return loja;
}
