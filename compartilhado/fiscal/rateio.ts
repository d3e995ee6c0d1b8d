import { arredondar } from './arredondar';

export interface ItemRateio {
  referencia: string;
  quantidade: number;
  valorUnitario: number;
  /** The item's own discount, in reais. */
  descontoProprio?: number | null;
}

export interface ItemRateado {
  referencia: string;
  quantidade: number;
  valorUnitario: number;
  valorProdutos: number;
  /** The item's own discount and its share of the subtotal's. */
  desconto: number;
  valorLiquido: number;
}

export interface RateioDesconto {
  itens: ItemRateado[];
  valorProdutos: number;
  valorDesconto: number;
  valorTotal: number;
}

/**
 * Spreads the discount of a whole sale over its items, since a note carries discounts item by item.
 * In reais and by the rounding of the tax rules: the sale's own split in centavos gives other shares.
 */
export function ratearDesconto(itens: ItemRateio[], descontoDoSubtotal = 0): RateioDesconto {
  const brutos = itens.map(item => arredondar(item.quantidade * item.valorUnitario));
  const proprios = itens.map(item => arredondar(item.descontoProprio ?? 0));
  // A subtotal discount doesn't apply again to what the item's own discount took.
  const bases = brutos.map((bruto, i) => Math.max(0, arredondar(bruto - proprios[i]!)));
  const partes = repartir(bases, arredondar(descontoDoSubtotal));

  const rateados = itens.map(({ referencia, quantidade, valorUnitario }, i) => {
    const valorProdutos = brutos[i]!;
    const desconto = arredondar(proprios[i]! + partes[i]!);
    const valorLiquido = arredondar(valorProdutos - desconto);
    return { referencia, quantidade, valorUnitario, valorProdutos, desconto, valorLiquido };
  });
  return {
    itens: rateados,
    valorProdutos: somar(brutos),
    valorDesconto: somar(rateados.map(item => item.desconto)),
    valorTotal: somar(rateados.map(item => item.valorLiquido)),
  };
}

function somar(valores: number[]): number {
  return arredondar(valores.reduce((soma, valor) => soma + valor, 0));
}

function repartir(bases: number[], desconto: number): number[] {
  const somaDasBases = somar(bases);
  const aRepartir = Math.min(desconto, somaDasBases);
  if (aRepartir <= 0) return bases.map(() => 0);

  const partes = bases.map(base => arredondar((base / somaDasBases) * aRepartir));
  let residuo = arredondar(aRepartir - somar(partes));
  // One item can't always take what the rounding left over: its share stays between 0 and its base.
  const porBase = bases.map((_, i) => i).sort((a, b) => bases[b]! - bases[a]!);
  for (const i of porBase) {
    if (residuo === 0) break;
    const parte = Math.min(bases[i]!, Math.max(0, arredondar(partes[i]! + residuo)));
    residuo = arredondar(residuo - (parte - partes[i]!));
    partes[i] = parte;
  }
  return partes;
}

/** The kilograms that give the price printed on a label, to the scale's own precision. */
export function quantidadePorValorDaEtiqueta(valorDaEtiqueta: number, precoPorQuilo: number): number {
  return precoPorQuilo > 0 ? arredondar(valorDaEtiqueta / precoPorQuilo, 3) : 0;
}
