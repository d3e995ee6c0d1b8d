/*
 * Discards saved orders, either in the register's database alone or with the consent of the store
 * server. An open counter quote takes the second way: inside the turn that naVezDaLoja gives, the
 * server is asked first, and the local row changes only when descartarNaLoja answers null. Other
 * orders go straight to descartar, which does the local work for both ways.
 */
import type { Recusa, Resposta } from '../../../compartilhado/api';
import { emTransacao, preparar } from '../../dados/conexao';
import { ehFinal, lerPedido } from './modelo';
import { lojaConfigurada, type NucleoPedidos, recusar } from './nucleo';
import { INDISPONIVEL, recusaDeEmUso } from './recuperacao';
import { naVezDaLoja } from './reservas';
import { naoConhecido, recusaDoServidor } from './situacao';

const SEM_CONTATO =
  'Sem contato com o caixa servidor. O DAV só é cancelado com o caixa sabendo, para ele não ser cobrado depois.';

/** As `descartar`. A quote of the store server goes only when that one lets it: somebody may be charging it. */
export async function descartarComLoja(nucleo: NucleoPedidos, pedidoId: string): Promise<Resposta> {
  const { banco } = nucleo;
  const pedido = lerPedido(banco, pedidoId);
  if (pedido?.origem !== 'BALCAO' || ehFinal(pedido.status)) return descartar(nucleo, pedidoId);
  return naVezDaLoja(nucleo, async () => {
    const recusa = await descartarNaLoja(nucleo, pedidoId);
    if (recusa) return recusa;
    const resposta = descartar(nucleo, pedidoId);
    if (resposta.ok)
      preparar(banco, 'UPDATE pedido_salvo SET servidor_avisado = 1 WHERE id = ?').run(pedidoId);
    return resposta;
  });
}

/** Null when it is gone there, or never was. */
export async function descartarNaLoja(nucleo: NucleoPedidos, pedidoId: string): Promise<Recusa | null> {
  try {
    await lojaConfigurada(nucleo)?.avisar(pedidoId, 'descartar', nucleo.terminalId);
    return null;
  } catch (erro) {
    const recusa = recusaDoServidor(nucleo, pedidoId, erro);
    // The order matters: a refusal by the server comes first, a quote it doesn't know counts as
    // gone, and any other error means no contact, so the quote is kept.
    return recusa ?? (naoConhecido(erro) ? null : recusar(SEM_CONTATO));
  }
}

export function descartar(nucleo: NucleoPedidos, pedidoId: string): Resposta {
  const { banco, venda, fila } = nucleo;
  const pedido = lerPedido(banco, pedidoId);
  if (!pedido) return recusar('Pedido não encontrado');
  if (ehFinal(pedido.status)) return recusar(INDISPONIVEL);
  const emUso = recusaDeEmUso(nucleo, pedido);
  if (emUso) return emUso;
  // Status and queued event are written in one transaction, so neither exists without the other.
  emTransacao(banco, () => {
    preparar(
      banco,
      `UPDATE pedido_salvo SET status = 'DESCARTADO', em_uso_por_terminal_id = NULL, lock_expira_em = NULL
       WHERE id = ?`,
    ).run(pedidoId);
    fila.enfileirar('PEDIDO_DESCARTADO', { pedidoId });
  });
  if (venda.estadoInterno().origemPedidoId === pedidoId) void venda.descartarVenda();
  return { ok: true, dados: null };
}
