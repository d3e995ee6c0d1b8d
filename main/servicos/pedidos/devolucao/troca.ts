// The new products of an exchange, weighed against what comes back before anything is registered.

import type { QuantidadeDevolvida, Resposta } from '../../../../compartilhado/api';
import { multiplicarEDividir, valorBruto } from '../../../../compartilhado/dinheiro';
import type { Banco } from '../../../dados/conexao';
import { produtoPorId } from '../../../dados/consultas';
import { comoRegistro, texto } from '../../../util/leitura';
import { somar, totalDoItem } from '../../venda/modelo';
import { recusaDaQuantidade } from '../../venda/quantidade';
import { lerConteudo, lerPedido } from '../modelo';
import { recusar } from '../nucleo';

const MAXIMO_ITENS = 100;

/**
 * Quantities are in thousandths: 1500 is one and a half.
 */
export interface ItemTroca {
  produtoId: string;
  quantidadeMilesimos: number;
}

/**
 * Accepts any input: what isn't an array becomes an empty list, and malformed entries are dropped
 * without an error. A numeric string such as '2000' passes, while 1.5 or a missing quantity
 * doesn't.
 */
export function normalizarTroca(bruto: unknown): ItemTroca[] {
  const itens = (Array.isArray(bruto) ? bruto : []).map(comoRegistro).map(item => ({
    produtoId: texto(item.produtoId),
    quantidadeMilesimos: Number(item.quantidadeMilesimos),
  }));
  // Filtering comes before the cut, so bad entries don't use up places: 120 entries with 30 bad
  // ones leave 90.
  return itens
    .filter(
      ({ produtoId, quantidadeMilesimos }) =>
        produtoId !== '' &&
        produtoId.length <= 64 &&
        Number.isSafeInteger(quantidadeMilesimos) &&
        quantidadeMilesimos > 0,
    )
    .slice(0, MAXIMO_ITENS);
}

/** At list prices. */
export function totalEstimadoDaTroca(banco: Banco, itens: ItemTroca[]): Resposta<number> {
  let total = 0;
  for (const { produtoId, quantidadeMilesimos } of itens) {
    const produto = produtoPorId(banco, produtoId);
    // A missing product gives undefined here, which fails the same test as an inactive one.
    if (produto?.situacao !== 'ATIVO') return recusar('Produto da troca não encontrado ou inativo.');
    if (produto.precoVendaCentavos <= 0) return recusar(`${produto.descricao} está sem preço.`);
    const recusa = recusaDaQuantidade(produto, quantidadeMilesimos, produto.precoVendaCentavos);
    if (recusa) return recusa;
    total += valorBruto(quantidadeMilesimos, produto.precoVendaCentavos);
  }
  // Reached when no item was refused; an empty list gives zero.
  return { ok: true, dados: total };
}

/** What the quote says that the returned goods cost; null when it can't tell. */
export function valorLocalDevolvido(
  banco: Banco,
  pedidoId: string,
  devolvidos: QuantidadeDevolvida[],
): number | null {
  // When no items can be read the list is empty, and whatever was returned then finds no match.
  const itens = lerConteudo(lerPedido(banco, pedidoId)?.itensJson ?? '')?.itens ?? [];
  // Takes the returned share of the item's total: 1000 out of 3000 thousandths sold for 6000 cents
  // is 2000. The check for a quantity above zero keeps the division from having a zero divisor.
  const valores = devolvidos.map(({ sequencia, quantidadeMilesimos }) => {
    const item = itens.find(vendido => vendido.sequencia === sequencia);
    return item && item.quantidadeMilesimos > 0
      ? multiplicarEDividir(totalDoItem(item), quantidadeMilesimos, item.quantidadeMilesimos)
      : null;
  });
  // One unmatched item voids the whole sum, since a partial one would pass for the full value. The
  // cast holds because nulls are ruled out just before.
  return valores.includes(null) ? null : somar(valores as number[]);
}
