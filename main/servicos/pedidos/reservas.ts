// Giving back what this terminal holds: the lock of an order that was on screen, the number of a quote that
// was not written. On a computer that points to a store server both are told there, in the order in which
// they happened, and whoever reserves something waits for them first.

import { preparar } from '../../dados/conexao';
import { type ClienteLoja, type DavDaRede, ErroServidorLoja, modoBalcao } from '../loja-rede';
import { descartarAbandonados } from './abandonados';
import { enviar, estaNaFila, porNaFila } from './envio';
import { lerPedido } from './modelo';
import { lojaConfigurada, type NucleoPedidos } from './nucleo';
import { liberarNumeroDav } from './numeros-dav';

export const SEM_SERVIDOR = 'Servidor da loja não respondeu';

export function liberarPedido(nucleo: NucleoPedidos, pedidoId: string | null): void {
  if (!pedidoId) return;
  // An edit that may have arrived there and was given up here: the server gets this terminal's copy again.
  if (nucleo.envioSemResposta === pedidoId) {
    nucleo.envioSemResposta = null;
    porNaFila(nucleo, pedidoId);
  }
  const { banco, terminalId } = nucleo;
  const liberado = preparar<{ naLoja: 0 | 1 }>(
    banco,
    `UPDATE pedido_salvo SET status = 'SALVO', em_uso_por_terminal_id = NULL, lock_expira_em = NULL,
       situacao_remota = NULL
     WHERE id = ? AND status = 'EM_USO' AND em_uso_por_terminal_id = ?
     RETURNING origem = 'BALCAO' AND id NOT IN (SELECT pedido_id FROM dav_envio_pendente) AS naLoja`,
  ).get(pedidoId, terminalId);
  // An order of this register's own sale screen was never on the store server: nobody waits for its answer.
  if (liberado?.naLoja) soltarNaLoja(nucleo, pedidoId);
}

/**
 * In line with what is sent and given back: a change that reached the server after the reservation would free the
 * quote that is on screen by then.
 */
export function naVezDaLoja<T>(nucleo: NucleoPedidos, trabalho: () => Promise<T>): Promise<T> {
  const feito = nucleo.liberacaoPedido.then(trabalho);
  nucleo.liberacaoPedido = feito.then(
    () => {},
    () => {},
  );
  return feito;
}

/** A call that is lost with this program costs half an hour at most: the lock dies by itself. */
export function soltarNaLoja(nucleo: NucleoPedidos, pedidoId: string): void {
  const loja = lojaConfigurada(nucleo);
  if (!loja) return;
  nucleo.porSoltar.add(pedidoId);
  nucleo.liberacaoPedido = nucleo.liberacaoPedido.then(async () => {
    try {
      // It may be back on screen by now, or sold: before that is reported, another register could take it.
      const naTela = nucleo.venda.estadoInterno().origemPedidoId === pedidoId;
      const vendido = lerPedido(nucleo.banco, pedidoId)?.status === 'FINALIZADO';
      if (!naTela && !vendido) await loja.avisar(pedidoId, 'liberar', nucleo.terminalId);
    } catch (erro) {
      if (!(erro instanceof ErroServidorLoja)) return;
    }
    nucleo.porSoltar.delete(pedidoId);
  });
}

/** For the cycle. While the server is still silent, nobody here waits in line behind it. */
export async function soltarDeNovo(nucleo: NucleoPedidos): Promise<void> {
  if (nucleo.porSoltar.size === 0) return;
  await lojaConfigurada(nucleo)?.saude();
  for (const id of nucleo.porSoltar) soltarNaLoja(nucleo, id);
  await nucleo.liberacaoPedido;
}

/** Locks a quote over there for this terminal, and answers it as it stands there. */
export async function reservarNaLoja(
  nucleo: NucleoPedidos,
  loja: ClienteLoja,
  id: string,
): Promise<DavDaRede> {
  const { banco, terminalId, terminalNome } = nucleo;
  // What still waits to be sent may be older than what another terminal made of it: the server decides first.
  if (estaNaFila(banco, id) && (await enviar(nucleo, loja, id)) === 'SEM_CONTATO') {
    throw new Error(SEM_SERVIDOR);
  }
  try {
    return await loja.reservar(id, terminalId, terminalNome);
  } catch (erro) {
    // For half an hour a reservation whose answer got lost would keep it from everybody else.
    if (!(erro instanceof ErroServidorLoja)) soltarNaLoja(nucleo, id);
    throw erro;
  }
}

export async function aguardarLiberacao({ liberacaoPedido, liberacaoNumero }: NucleoPedidos): Promise<void> {
  await Promise.all([liberacaoPedido, liberacaoNumero]);
}

/** `forcar` also gives back what an earlier run of the program may have left reserved. */
export function liberarNumeroAberto(nucleo: NucleoPedidos, forcar = false): Promise<void> {
  const { banco, terminalId, numeroDavIniciado } = nucleo;
  nucleo.numeroDavIniciado = null;
  nucleo.idDavPendente = null;
  nucleo.vendedorDav = null;
  if (numeroDavIniciado === null && !forcar) return nucleo.liberacaoNumero;
  const loja = lojaConfigurada(nucleo);
  if (!modoBalcao(banco)) liberarNumeroDav(banco, terminalId);
  else if (loja) {
    nucleo.liberacaoNumero = nucleo.liberacaoNumero
      .then(() => descartarAbandonados(nucleo))
      .then(() => loja.liberarNumeroDav(terminalId))
      .catch(() => {});
  }
  return nucleo.liberacaoNumero;
}
