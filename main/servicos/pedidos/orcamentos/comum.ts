// What the operations on one quote test before they begin.

import type { Orcamento, Recusa, Resposta, SituacaoOrcamento } from '../../../../compartilhado/api';
import { type NucleoPedidos, recusar } from '../nucleo';
import { atualizarSituacoes } from '../situacoes';
import { lerLinha, orcamentosDaLoja, paraOrcamento } from './linhas';

/**
 * Typed as a full Record, so a new situation does not compile until it has a text.
 */
const DESCRICAO: Record<SituacaoOrcamento, string> = {
  ABERTO: 'em aberto',
  NO_CAIXA: 'aberto num caixa agora',
  FATURADO: 'faturado (já virou venda no caixa)',
  CANCELADO: 'cancelado',
};

export const orcamentoDescricao = (situacao: SituacaoOrcamento) => DESCRICAO[situacao];

/**
 * Reads the local row without asking anyone. The refusal mentions the counter only when the list
 * does not cover the whole store.
 */
export function orcamentoParaAcao(nucleo: NucleoPedidos, id: string): Resposta<Orcamento> {
  const linha = lerLinha(nucleo, id);
  if (linha) return { ok: true, dados: paraOrcamento(nucleo)(linha) };
  return recusar(`Orçamento não encontrado${orcamentosDaLoja(nucleo) ? '' : ' neste balcão'}`);
}

/** As above, with the newest that the others know of it, when they answer. */
export async function orcamentoAtualizado(nucleo: NucleoPedidos, id: string): Promise<Resposta<Orcamento>> {
  // A failed refresh is swallowed on purpose: the action goes on with what is known locally
  // instead of being blocked by the network.
  await atualizarSituacoes(nucleo, [id]).catch(() => {});
  return orcamentoParaAcao(nucleo, id);
}

/**
 * Null means free to go on. The quote being edited is refused even with no items left in it; any
 * other open sale is refused once it has an item.
 */
export function naoEditandoAqui({ venda }: NucleoPedidos, id: string): Recusa | null {
  const { origemPedidoId, itens } = venda.estadoInterno();
  if (origemPedidoId === id) {
    return recusar('Este orçamento está aberto para edição. Grave ou descarte a edição antes.');
  }
  return itens.length > 0 ? recusar('Grave (F2) ou cancele (F4) o DAV aberto antes.') : null;
}
