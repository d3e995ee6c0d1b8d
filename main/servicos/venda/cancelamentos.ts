/*
 * Takes one item or the whole sale out of the sale in progress and returns its new state. Both
 * ways first ask whether the operator may do so alone. If not, they need a release for that very
 * action, and without one they change nothing and answer with a refusal that carries the amounts
 * and texts for the request.
 */
import type { EstadoVenda, Resposta } from '../../../compartilhado/api';
import { acharItem, comEstado, descartarVenda, lerEstado } from './estado';
import { totalDoItem } from './modelo';
import type { NucleoVenda } from './nucleo';
import { emReais, emUnidades, recusar, recusarComLiberacao, totalCupom } from './recusas';

/** A counter takes no money, so nothing is hidden by a cancellation there. */
function cancelaSozinho(nucleo: NucleoVenda): boolean {
  return nucleo.modoBalcao() || (nucleo.sessao.atual()?.operador.podeCancelarItem ?? true);
}

export function cancelarItem(
  nucleo: NucleoVenda,
  itemId: string,
  liberacaoId?: string | null,
): Resposta<EstadoVenda> {
  const { venda } = nucleo;
  if (venda.pagamentos.length > 0) return recusar('Remova os pagamentos antes de cancelar itens');
  const item = acharItem(nucleo, itemId);
  if (!item) return recusar('Item não encontrado na venda');
  // The release is looked at last, so a call refused for its payments or for an unknown item never
  // touches it.
  if (!cancelaSozinho(nucleo) && !nucleo.liberacao?.usarAprovacao('CANCELAR_ITEM', item.id, liberacaoId)) {
    const valorCentavos = totalDoItem(item);
    return recusarComLiberacao(nucleo, 'Cancelar item precisa da liberação do fiscal.', {
      acao: 'CANCELAR_ITEM',
      titulo: 'Cancelamento de item exige liberação',
      alvoItemId: item.id,
      valorCentavos,
      contexto: {
        itemDescricao: item.descricao,
        quantidade: emUnidades(item.quantidadeMilesimos),
        valorItem: emReais(valorCentavos),
        totalCupom: totalCupom(nucleo),
      },
    });
  }
  // Keeps the sequence without gaps: cancelling the second of three items leaves 1 and 2, and the
  // next one gets 3. With the last item gone the next is 1 and `ultimoItemId` is null.
  venda.itens = venda.itens.filter(outro => outro !== item);
  venda.itens.forEach((restante, i) => {
    restante.sequencia = i + 1;
  });
  venda.proximaSequencia = venda.itens.length + 1;
  venda.ultimoItemId = venda.itens.at(-1)?.id ?? null;
  return comEstado(nucleo);
}

export function cancelarVenda(nucleo: NucleoVenda, liberacaoId?: string | null): Resposta<EstadoVenda> {
  const { totalCentavos, itens } = lerEstado(nucleo);
  // An empty sale needs nobody's consent, and the release is tried only when the other two
  // conditions fail.
  const podeCancelar =
    itens.length === 0 ||
    cancelaSozinho(nucleo) ||
    nucleo.liberacao?.usarAprovacao('CANCELAR_CUPOM_PRE_EMISSAO', null, liberacaoId);
  if (!podeCancelar) {
    return recusarComLiberacao(nucleo, 'Cancelar a venda precisa da liberação do fiscal.', {
      acao: 'CANCELAR_CUPOM_PRE_EMISSAO',
      titulo: 'Cancelamento da venda exige liberação',
      alvoItemId: null,
      valorCentavos: totalCentavos,
      contexto: { itensNaVenda: itens.length, totalCupom: emReais(totalCentavos) },
    });
  }
  // Whoever asked over the bridge waits for the order's lock; the sale is empty at once.
  void descartarVenda(nucleo);
  return comEstado(nucleo);
}
