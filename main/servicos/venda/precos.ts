/*
 * Changes the unit price of a line, or agrees on a price for a product before it is entered, and
 * refuses when the operator may not do so alone. Both entry points hand an item to one shared
 * routine, which validates the price, measures the reduction against the first price, and then
 * either writes the item or returns a refusal. A refusal for lack of rights carries a suggestion
 * for a release, and the caller repeats the call with the id of that release. The path for a
 * product not yet entered keeps its target and its agreed price on the nucleus between calls.
 */
import type { EstadoVenda, Recusa, Resposta } from '../../../compartilhado/api';
import { percentualEquivalente } from '../../../compartilhado/desconto';
import { formatarPercentual } from '../../../compartilhado/dinheiro';
import { ingredientesDeVenda, produtoPorId } from '../../dados/consultas';
import { uuidV7 } from '../../util/identificadores';
import { acharItem, comEstado } from './estado';
import { linhaDoProduto } from './linha';
import { brutoDoItem, type ItemLancado } from './modelo';
import type { NucleoVenda } from './nucleo';
import { quantidadeCabe } from './quantidade';
import { emPontos, emReais, emUnidades, recusar, recusarComLiberacao, totalCupom } from './recusas';

/** In hundredths of a point: every discount and every price reduction is measured against it. */
export function limiteDescontoDoOperador(nucleo: NucleoVenda): number {
  // With nobody signed in the limit is 0, so the smallest reduction is already above it.
  return nucleo.sessao.atual()?.operador.limiteDescontoPctMil ?? 0;
}

export function alterarPreco(
  nucleo: NucleoVenda,
  itemId: string,
  novoPrecoCentavos: number,
  liberacaoId?: string | null,
): Resposta<EstadoVenda> {
  const item = acharItem(nucleo, itemId);
  if (!item) return recusar('Item não encontrado na venda');
  // The item is changed in place. A refusal comes back before the first write, so the line keeps
  // its old price.
  const recusa = alterarPrecoDoItem(nucleo, item, novoPrecoCentavos, liberacaoId);
  if (recusa) return recusa;
  return comEstado(nucleo);
}

/** Works on a line of the sale, and on the line that holds a price before its product is entered. */
function alterarPrecoDoItem(
  nucleo: NucleoVenda,
  item: ItemLancado,
  novoPrecoCentavos: number,
  liberacaoId?: string | null,
): Recusa | null {
  // Written as a negation so that NaN fails too: NaN > 0 is false. Fractions of a centavo, such as
  // 10.5, are stopped by quantidadeCabe.
  if (!(novoPrecoCentavos > 0 && quantidadeCabe(item.quantidadeMilesimos, novoPrecoCentavos))) {
    return recusar('Preço inválido. O item não pode sair de graça por aqui.');
  }
  // This also holds for a product not yet entered: no price is agreed while the sale has payments.
  if (nucleo.venda.pagamentos.length > 0) return recusar('Remova os pagamentos antes de alterar o preço');
  if (item.origemPeso === 'ETIQUETA' && item.precoTabelaCentavos != null) {
    return recusar('Item de etiqueta por valor: o preço vem da balança.');
  }
  // Comes before the approval step, so repeating the current price spends no approval and leaves
  // the recorded original price alone.
  if (novoPrecoCentavos === item.precoUnitarioCentavos) return null;
  // Always against the first price: small steps must not add up to a large reduction.
  const precoBase = item.precoOriginalCentavos ?? item.precoUnitarioCentavos;
  // Going back to the first price undoes the change: 1000 to 800 and back to 1000 leaves no
  // original price and no release id, and needs no permission.
  if (novoPrecoCentavos === precoBase) {
    item.precoUnitarioCentavos = precoBase;
    item.precoOriginalCentavos = null;
    item.precoAlteradoLiberacaoId = null;
    return null;
  }

  // A higher price counts as a reduction of zero, so the limit holds back reductions only. With a
  // base of 1000 and a new price of 850 the reduction is 15 %, held as 1500; a limit of 1000 (10
  // %) then asks for a release.
  const reducao = percentualEquivalente(Math.max(0, precoBase - novoPrecoCentavos), precoBase);
  const podeAlterar = nucleo.sessao.atual()?.operador.podeAlterarPreco ?? false;
  let aprovacaoId: string | null = null;
  if (!podeAlterar || reducao > limiteDescontoDoOperador(nucleo)) {
    const operacao = { precoCentavos: novoPrecoCentavos };
    // A nucleus without liberacao gives null here, which is treated like a missing approval.
    aprovacaoId = nucleo.liberacao?.usarAprovacao('ALTERAR_PRECO', item.id, liberacaoId, operacao) ?? null;
    if (!aprovacaoId) {
      return recusaDoPreco(nucleo, item, { precoBase, novoPrecoCentavos, reducao, podeAlterar });
    }
  }
  // On a second change precoBase is already the stored original, so this line keeps it. The
  // release id is replaced each time, and becomes null when the operator's own rights were enough.
  item.precoOriginalCentavos = precoBase;
  item.precoUnitarioCentavos = novoPrecoCentavos;
  item.precoAlteradoLiberacaoId = aprovacaoId;
  // An item that is only being prepared is not on the sale yet, and ultimoItemId must not point to
  // a line that cannot be found.
  if (acharItem(nucleo, item.id)) nucleo.venda.ultimoItemId = item.id;
  return null;
}

function recusaDoPreco(
  nucleo: NucleoVenda,
  item: ItemLancado,
  pedido: { precoBase: number; novoPrecoCentavos: number; reducao: number; podeAlterar: boolean },
): Recusa {
  const limite = limiteDescontoDoOperador(nucleo);
  const erro = pedido.podeAlterar
    ? `O preço novo fica ${formatarPercentual(pedido.reducao)} abaixo do original, acima do seu limite (máximo ${formatarPercentual(limite)}).`
    : 'Alterar o preço precisa da liberação do fiscal.';
  // The value shown to the supervisor is worked out on a copy with the requested price; the item
  // itself stays as it was.
  return recusarComLiberacao(nucleo, erro, {
    acao: 'ALTERAR_PRECO',
    titulo: 'Alteração de preço do item',
    alvoItemId: item.id,
    valorCentavos: brutoDoItem({ ...item, precoUnitarioCentavos: pedido.novoPrecoCentavos }),
    contexto: {
      itemDescricao: item.descricao,
      quantidade: emUnidades(item.quantidadeMilesimos),
      precoOriginal: emReais(pedido.precoBase),
      precoPedido: emReais(pedido.novoPrecoCentavos),
      reducaoPct: emPontos(pedido.reducao),
      descontoPermitidoPct: emPontos(limite),
      totalCupom: totalCupom(nucleo),
    },
  });
}

/** Authorises a price for a product that is about to be entered; the entry then names the id. */
export function prepararPrecoBalcao(
  nucleo: NucleoVenda,
  produtoId: string,
  precoCentavos: number,
  liberacaoId?: string | null,
): Resposta<{ id: string }> {
  const sessao = nucleo.sessao.atual();
  if (!sessao) return recusar('Entre com o operador antes de alterar o valor.');
  const produto = produtoPorId(nucleo.banco, produtoId);
  // An unknown product is refused here as well, because its missing situacao is not 'ATIVO'.
  if (produto?.situacao !== 'ATIVO' || produto.precoVendaCentavos <= 0) {
    return recusar('Produto indisponível para alteração de valor.');
  }
  if (ingredientesDeVenda(nucleo.banco, produtoId).length > 0) {
    return recusar('Produto vendido por ingredientes: altere o valor dos itens após lançar.');
  }
  const alvo = nucleo.alvoPrecoBalcao;
  // A release is asked for under this id, so the repeated call must present the same one. It is
  // kept for the same product and the same session object; otherwise a new id is made.
  const id = alvo?.produtoId === produtoId && alvo.sessao === sessao ? alvo.id : uuidV7();
  // Stored before the price is checked, because a refused call is the very one that will be
  // repeated.
  nucleo.alvoPrecoBalcao = { id, produtoId, sessao };

  // A stand-alone line of 1000 thousandths, which is one unit, lets the rules for real lines judge
  // the price.
  const item: ItemLancado = {
    ...linhaDoProduto(produto, 1000, produto.precoVendaCentavos, null),
    id,
    sequencia: 0,
    precoTabelaCentavos: produto.precoVendaCentavos,
  };
  const recusa = alterarPrecoDoItem(nucleo, item, precoCentavos, liberacaoId);
  if (recusa) return recusa;
  // Reached only when the price was accepted, including one equal to the current price.
  nucleo.precoPendenteBalcao = { item, sessao };
  return { ok: true, dados: { id } };
}
