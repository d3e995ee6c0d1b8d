/*
 * Decides whether a larger quantity of a product may be sold without taking its stock below the
 * minimum. Callers add up what the sale already holds, pass the quantity before and after the
 * change, and get a refusal, a standing approval or neither. Nothing is written to the stock here.
 */
import type { Produto, Recusa } from '../../../compartilhado/api';
import { formatarQuantidade, valorBruto } from '../../../compartilhado/dinheiro';
import { lerConfiguracao } from '../../dados/configuracao';
import { somar } from './modelo';
import type { NucleoVenda } from './nucleo';
import { emReais, emUnidades, recusarComLiberacao } from './recusas';

/** A standing approval is only named here: whoever sells the quantity consumes it once that is done. */
export interface ConferenciaEstoque {
  /**
   * At most one of the two fields is set; both null means that the quantity needs no approval.
   */
  recusa: Recusa | null;
  aprovacaoId: string | null;
}

const LIVRE: ConferenciaEstoque = { recusa: null, aprovacaoId: null };

export function quantidadeDoProdutoNaVenda(nucleo: NucleoVenda, produtoId: string): number {
  return somar(
    nucleo.venda.itens.filter(item => item.produtoId === produtoId).map(item => item.quantidadeMilesimos),
  );
}

/**
 * Quantities are totals for the product in the whole sale, in thousandths. One that stays equal or
 * falls passes, even if the stock is already short.
 */
export function conferirEstoque(
  nucleo: NucleoVenda,
  produto: Produto,
  quantidadeAntes: number,
  quantidadeDepois: number,
  precoUnitarioCentavos: number,
): ConferenciaEstoque {
  if (lerConfiguracao(nucleo.banco, 'controleEstoqueNoCaixa', '0') !== '1') return LIVRE;
  // A product made on this terminal has no known stock yet.
  if (produto.codigo < 0 || quantidadeDepois <= quantidadeAntes) return LIVRE;
  // A negative minimum counts as zero. With a stock of 10000 and a minimum of 2000, selling 8000
  // leaves exactly 2000 and passes; 9000 leaves 1000 and needs an approval.
  const minimo = Math.max(0, produto.estoqueMinimoMilesimos);
  const sobra = produto.estoqueMilesimos - quantidadeDepois;
  if (sobra >= minimo) return LIVRE;
  const aprovacaoId = nucleo.liberacao?.aprovacaoValida('ESTOQUE_INSUFICIENTE', produto.id);
  if (aprovacaoId) return { recusa: null, aprovacaoId };

  // Only the added quantity is valued, while the quantity shown in the context is the whole one.
  const valorCentavos = valorBruto(quantidadeDepois - quantidadeAntes, precoUnitarioCentavos);
  const recusa = recusarComLiberacao(nucleo, textoDaRecusa(produto, minimo), {
    acao: 'ESTOQUE_INSUFICIENTE',
    titulo: 'Venda abaixo do estoque mínimo',
    alvoItemId: produto.id,
    valorCentavos,
    contexto: {
      itemDescricao: produto.descricao,
      unidade: produto.unidadeSigla,
      quantidade: emUnidades(quantidadeDepois),
      saldoEstoque: emUnidades(produto.estoqueMilesimos),
      estoqueMinimo: emUnidades(minimo),
      saldoAposVenda: emUnidades(sobra),
      valorItem: emReais(valorCentavos),
    },
  });
  return { recusa, aprovacaoId: null };
}

function textoDaRecusa(produto: Produto, minimo: number): string {
  const comUnidade = (milesimos: number) => `${formatarQuantidade(milesimos)} ${produto.unidadeSigla}`;
  // This is the limit for the whole sale, including what is already in it.
  const vendavel = produto.estoqueMilesimos - minimo;
  return [
    `Estoque de ${produto.descricao}: saldo ${comUnidade(produto.estoqueMilesimos)}`,
    minimo > 0 ? `, mínimo ${comUnidade(minimo)}. ` : '. ',
    vendavel > 0
      ? `Sem o fiscal, vendem-se até ${comUnidade(vendavel)}.`
      : 'Sem o fiscal, não dá para vender.',
  ].join('');
}

export function consumirAprovacaoDeEstoque(nucleo: NucleoVenda, aprovacaoId: string | null): void {
  if (aprovacaoId) nucleo.liberacao?.consumir(aprovacaoId);
}
