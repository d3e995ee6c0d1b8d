/*
 * Cancels a quote, first in the store and then in the local database. The quote's state is
 * refreshed and tested before anything is written, and a refusal at any step ends the operation
 * and is returned as the answer.
 */
import type { Resposta } from '../../../../compartilhado/api';
import { emTransacao, preparar } from '../../../dados/conexao';
import { descartar, descartarNaLoja } from '../descarte';
import { type NucleoPedidos, recusar } from '../nucleo';
import { naVezDaLoja } from '../reservas';
import { naoEditandoAqui, orcamentoAtualizado } from './comum';

export async function cancelarOrcamento(nucleo: NucleoPedidos, id: string): Promise<Resposta> {
  const lido = await orcamentoAtualizado(nucleo, id);
  if (!lido.ok) return lido;
  const aberto = naoEditandoAqui(nucleo, id);
  if (aberto) return aberto;
  const { numero, situacao } = lido.dados;
  // A null reason lets the cancellation go on, which is the case for ABERTO alone.
  const motivo = {
    FATURADO: 'já virou venda no caixa. O cancelamento agora é da venda, no caixa.',
    CANCELADO: 'já está cancelado.',
    NO_CAIXA: 'está aberto num caixa agora. Peça ao caixa para soltar antes de cancelar.',
    ABERTO: null,
  }[situacao];
  if (motivo) return recusar(`DAV ${numero} ${motivo}`);

  return naVezDaLoja(nucleo, async () => {
    // Also of a quote that still waits to be sent: an earlier version of it may be there.
    const recusa = await descartarNaLoja(nucleo, id);
    // Leaving here keeps the local quote untouched, so it does not end up cancelled here and alive
    // in the store.
    if (recusa) return recusa;
    const { banco, agora } = nucleo;
    return emTransacao(banco, () => {
      const resposta = descartar(nucleo, id);
      if (!resposta.ok) return resposta;
      // Without this the cancelled quote would still be listed as waiting to be sent.
      preparar(banco, 'DELETE FROM dav_envio_pendente WHERE pedido_id = ?').run(id);
      preparar(banco, 'UPDATE pedido_salvo SET encerrado_em = ? WHERE id = ?').run(agora().toISOString(), id);
      return resposta;
    });
  });
}
