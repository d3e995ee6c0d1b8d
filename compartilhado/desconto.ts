import { descontoPorPercentual, multiplicarEDividir } from './dinheiro';

export type TipoDesconto = 'VALOR' | 'PERCENTUAL';

export interface ResultadoDesconto {
  descontoCentavos: number;
  percentualMil: number;
  liquidoCentavos: number;
  acimaDoLimite: boolean;
  erro: string | null;
}

export function percentualEquivalente(descontoCentavos: number, baseCentavos: number): number {
  return baseCentavos > 0 ? multiplicarEDividir(descontoCentavos, 10_000, baseCentavos) : 0;
}

function motivoDaRecusa(tipo: TipoDesconto, valor: number, baseCentavos: number): string | null {
  if (!Number.isInteger(valor) || valor < 0) return 'Desconto inválido.';
  if (tipo === 'PERCENTUAL') return valor > 10_000 ? 'O percentual vai até 100%.' : null;
  return valor > baseCentavos ? 'O desconto é maior que o valor.' : null;
}

/** Being above the limit is no refusal: the caller asks for a release then. */
export function contaDesconto(
  tipo: TipoDesconto,
  valor: number,
  baseCentavos: number,
  limitePctMil: number,
): ResultadoDesconto {
  const erro = motivoDaRecusa(tipo, valor, baseCentavos);
  if (erro) {
    return {
      descontoCentavos: 0,
      percentualMil: 0,
      liquidoCentavos: baseCentavos,
      acimaDoLimite: false,
      erro,
    };
  }
  const porPercentual = tipo === 'PERCENTUAL';
  const descontoCentavos = porPercentual ? descontoPorPercentual(baseCentavos, valor) : valor;
  const percentualMil = porPercentual ? valor : percentualEquivalente(valor, baseCentavos);
  return {
    descontoCentavos,
    percentualMil,
    liquidoCentavos: baseCentavos - descontoCentavos,
    acimaDoLimite: percentualMil > limitePctMil,
    erro: null,
  };
}

/**
 * Spreads a discount over items in proportion to their gross values. The centavos left over go to
 * the largest remainder, then to the dearer item, then to the earlier one.
 */
export function ratearDesconto(brutosCentavos: number[], descontoCentavos: number): number[] {
  const total = brutosCentavos.reduce((soma, bruto) => soma + bruto, 0);
  if (total <= 0 || descontoCentavos <= 0) return brutosCentavos.map(() => 0);

  const aRatear = Math.min(descontoCentavos, total);
  const partes = brutosCentavos.map((bruto, posicao) => {
    // The product of two large amounts passes 2^53.
    const produto = BigInt(aRatear) * BigInt(bruto);
    return {
      posicao,
      bruto,
      centavos: Number(produto / BigInt(total)),
      resto: Number(produto % BigInt(total)),
    };
  });
  const faltam = aRatear - partes.reduce((soma, parte) => soma + parte.centavos, 0);
  const naOrdemDaSobra = partes.toSorted(
    (a, b) => b.resto - a.resto || b.bruto - a.bruto || a.posicao - b.posicao,
  );
  for (const parte of naOrdemDaSobra.slice(0, faltam)) parte.centavos += 1;
  return partes.map(parte => parte.centavos);
}
