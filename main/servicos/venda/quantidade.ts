/*
 * Checks and changes the quantity of a sale line, counted in thousandths of a unit. A change
 * passes the tests for the number itself, then for stock, then for a weight typed by hand, and the
 * line is written only after the last of them. The order matters because an approval for a typed
 * weight is spent as soon as it is used, while one for stock is spent after the write. The
 * separate checks take plain values, so they also work for an item that does not exist yet.
 */
import type { EstadoVenda, OrigemPeso, Produto, Recusa, Resposta } from '../../../compartilhado/api';
import { valorBruto } from '../../../compartilhado/dinheiro';
import { produtoPorId } from '../../dados/consultas';
import { acharItem, comEstado } from './estado';
import { conferirEstoque, consumirAprovacaoDeEstoque, quantidadeDoProdutoNaVenda } from './estoque';
import type { NucleoVenda } from './nucleo';
import { emReais, emUnidades, recusar, recusarComLiberacao } from './recusas';

export function aceitaFracao(produto: Produto): boolean {
  // Either flag alone is enough to allow a fraction.
  return produto.permiteFracao || produto.permiteFracaoProduto;
}

/** False for a barcode scanned into the quantity: its value would no longer be counted exactly. */
export function quantidadeCabe(quantidadeMilesimos: number, precoUnitarioCentavos: number): boolean {
  // The product is tested too, since two exact factors can give an inexact result: 7891234567890
  // is still a safe integer, but times a price of 500 it is about 3.9e18, far above the limit of
  // about 9.0e15.
  return [quantidadeMilesimos, precoUnitarioCentavos, quantidadeMilesimos * precoUnitarioCentavos].every(
    Number.isSafeInteger,
  );
}

/** What every quantity must pass before it may stand on a line; null for a product no longer known. */
export function recusaDaQuantidade(
  produto: Produto | null,
  quantidadeMilesimos: number,
  precoUnitarioCentavos: number,
): Recusa | null {
  // NaN slips past this comparison and is caught by quantidadeCabe on the next line.
  if (quantidadeMilesimos <= 0) return recusar('Quantidade tem de ser maior que zero');
  if (!quantidadeCabe(quantidadeMilesimos, precoUnitarioCentavos)) return recusar('Quantidade inválida');
  // 1500 leaves a remainder of 500 and needs a product that accepts fractions; 2000 leaves none
  // and passes for any product.
  if (produto && quantidadeMilesimos % 1000 !== 0 && !aceitaFracao(produto)) {
    return recusar(`${produto.unidadeSigla} não aceita quantidade fracionada`);
  }
  return null;
}

export interface AlvoDoPeso {
  /** Null before the item exists. */
  itemId: string | null;
  descricao: string;
  unidadeSigla: string;
  precoUnitarioCentavos: number;
}

/** Null when the typed weight may go on; an approval is spent at that moment. */
export function exigirPesoManual(
  nucleo: NucleoVenda,
  alvo: AlvoDoPeso,
  quantidadeMilesimos: number,
  liberacaoId?: string | null,
): Recusa | null {
  // Tested first, so an operator with the right never spends an approval. Without a session the
  // approval is required.
  if (nucleo.sessao.atual()?.operador.podePesoManual) return null;
  if (nucleo.liberacao?.usarAprovacao('PESO_MANUAL', alvo.itemId, liberacaoId)) return null;
  const valorCentavos = valorBruto(quantidadeMilesimos, alvo.precoUnitarioCentavos);
  return recusarComLiberacao(nucleo, 'Peso digitado na mão precisa da liberação do fiscal.', {
    acao: 'PESO_MANUAL',
    titulo: 'Peso digitado na mão',
    alvoItemId: alvo.itemId,
    valorCentavos,
    contexto: {
      itemDescricao: alvo.descricao,
      unidade: alvo.unidadeSigla,
      pesoDigitado: emUnidades(quantidadeMilesimos),
      precoUnitario: emReais(alvo.precoUnitarioCentavos),
      valorItem: emReais(valorCentavos),
    },
  });
}

export function alterarQuantidade(
  nucleo: NucleoVenda,
  itemId: string,
  quantidadeMilesimos: number,
  origemPeso: OrigemPeso = 'MANUAL',
  liberacaoId?: string | null,
): Resposta<EstadoVenda> {
  const item = acharItem(nucleo, itemId);
  if (!item) return recusar('Item não encontrado na venda');
  const produto = produtoPorId(nucleo.banco, item.produtoId);
  const recusaQuantidade = recusaDaQuantidade(produto, quantidadeMilesimos, item.precoUnitarioCentavos);
  if (recusaQuantidade) return recusaQuantidade;
  let aprovacaoId: string | null = null;
  // A line whose product is no longer found can still change its quantity; the stock check is left
  // out.
  if (produto) {
    const antes = quantidadeDoProdutoNaVenda(nucleo, produto.id);
    // The same product may stand on several lines. With 2000 and 3000 on the sale, changing the
    // first to 4000 gives 5000 - 2000 + 4000 = 7000.
    const depois = antes - item.quantidadeMilesimos + quantidadeMilesimos;
    const estoque = conferirEstoque(nucleo, produto, antes, depois, item.precoUnitarioCentavos);
    if (estoque.recusa) return estoque.recusa;
    // Only remembered here, since the weight check below may still refuse.
    aprovacaoId = estoque.aprovacaoId;
  }
  // Must stay after the stock check: exigirPesoManual spends its approval, which would be lost if
  // stock refused afterwards.
  if (item.pesavel && origemPeso === 'MANUAL') {
    const recusa = exigirPesoManual(nucleo, { ...item, itemId: item.id }, quantidadeMilesimos, liberacaoId);
    if (recusa) return recusa;
  }

  // The first write to the line. The refusals above leave quantity and origin unchanged.
  item.quantidadeMilesimos = quantidadeMilesimos;
  // An origin has meaning only for weighed items, so whatever the caller passed is dropped for the
  // others.
  item.origemPeso = item.pesavel ? origemPeso : null;
  nucleo.venda.ultimoItemId = item.id;
  consumirAprovacaoDeEstoque(nucleo, aprovacaoId);
  return comEstado(nucleo);
}
