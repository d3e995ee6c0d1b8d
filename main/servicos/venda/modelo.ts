/*
 * Defines the sale held in memory and computes its money. Lines store quantity, unit price and
 * discount settings but no totals; gross, discount and total are worked out from them at each
 * call, so a changed quantity needs no further update. The functions read the sale without
 * changing it.
 */
import type { FormaPagamentoOrcamento, OrigemPeso, PagamentoVenda } from '../../../compartilhado/api';
import { descontoPorPercentual, valorBruto } from '../../../compartilhado/dinheiro';

export type ModoDesconto = 'NENHUM' | 'PERCENTUAL' | 'VALOR';

/** One line of the sale as held. Saved orders store these keys as they are: don't rename them. */
export interface ItemLancado {
  id: string;
  sequencia: number;
  produtoId: string;
  codigoProduto: number;
  codigoBarras: string | null;
  descricao: string;
  unidadeSigla: string;
  /**
   * In thousandths of the unit: 1500 is one and a half.
   */
  quantidadeMilesimos: number;
  precoUnitarioCentavos: number;
  modoDesconto: ModoDesconto;
  /** Each discount counts only in its own mode. */
  descontoPctMil: number;
  descontoValorFixo: number;
  pesavel: boolean;
  origemPeso: OrigemPeso | null;
  // Orders saved by earlier versions lack the next three.
  precoTabelaCentavos?: number | null;
  precoOriginalCentavos?: number | null;
  precoAlteradoLiberacaoId?: string | null;
}

export interface VendaEmAndamento {
  itens: ItemLancado[];
  pagamentos: PagamentoVenda[];
  clienteId: string | null;
  cpfNaNota: string | null;
  descontoVendaPctMil: number;
  ultimoItemId: string | null;
  /**
   * Kept apart from the number of items, and saved along with an order, so that numbering goes on
   * from where it was.
   */
  proximaSequencia: number;
  origemPedidoId: string | null;
  origemPedidoNumero: number | null;
  formaPagamento: FormaPagamentoOrcamento | null;
  avisoFormaPagamento?: string | null;
  /** By payment id: the customer whose credit was tested for it. */
  debitosConferidos?: Record<string, string>;
}

/**
 * Builds new arrays at each call, so two sales never share a list. Sequences start at 1.
 */
export function vendaVazia(): VendaEmAndamento {
  return {
    itens: [],
    pagamentos: [],
    clienteId: null,
    cpfNaNota: null,
    descontoVendaPctMil: 0,
    ultimoItemId: null,
    proximaSequencia: 1,
    origemPedidoId: null,
    origemPedidoNumero: null,
    formaPagamento: null,
    avisoFormaPagamento: null,
  };
}

type Quantia = Pick<ItemLancado, 'quantidadeMilesimos' | 'precoUnitarioCentavos'>;
type Desconto = Pick<ItemLancado, 'modoDesconto' | 'descontoPctMil' | 'descontoValorFixo'>;

export function brutoDoItem(item: Quantia): number {
  return valorBruto(item.quantidadeMilesimos, item.precoUnitarioCentavos);
}

/**
 * Follows the line's current quantity. A fixed 500 cents on a line worth 800 takes 500; if the
 * line falls to 300, it takes 300, and the stored 500 counts again once the quantity rises.
 */
export function descontoDoItem(item: Quantia & Desconto): number {
  if (item.modoDesconto === 'PERCENTUAL')
    return descontoPorPercentual(brutoDoItem(item), item.descontoPctMil);
  // A fixed discount may outgrow the line when its quantity goes down afterwards.
  if (item.modoDesconto === 'VALOR') return Math.min(item.descontoValorFixo, brutoDoItem(item));
  return 0;
}

/**
 * The floor of zero keeps a discount larger than the line from giving a negative total.
 */
export function totalDoItem(item: Quantia & Desconto): number {
  return Math.max(0, brutoDoItem(item) - descontoDoItem(item));
}

/**
 * True as soon as one payment carries a PIX charge id; a sale without payments gives false.
 */
export const pagaNoBanco = ({ pagamentos }: Pick<VendaEmAndamento, 'pagamentos'>) =>
  pagamentos.some(({ cobrancaPixId }) => cobrancaPixId !== null);

/**
 * An empty list gives 0, so a sale without items has totals instead of an error.
 */
export function somar(valores: number[]): number {
  return valores.reduce((soma, valor) => soma + valor, 0);
}

export function totaisDaVenda({
  itens,
  descontoVendaPctMil,
}: Pick<VendaEmAndamento, 'itens' | 'descontoVendaPctMil'>) {
  const subtotalCentavos = somar(itens.map(brutoDoItem));
  const descontoItens = somar(itens.map(descontoDoItem));
  const totalItens = subtotalCentavos - descontoItens;
  // The sale's percentage applies to what is left after the line discounts. With a subtotal of
  // 10000 cents and 1000 off the lines, 10% is taken from 9000: 900 more, 1900 in all, and 8100 to
  // pay.
  const descontoVendaCentavos = descontoPorPercentual(totalItens, descontoVendaPctMil);
  return {
    subtotalCentavos,
    descontoVendaCentavos,
    descontoTotalCentavos: descontoItens + descontoVendaCentavos,
    totalCentavos: totalItens - descontoVendaCentavos,
  };
}
