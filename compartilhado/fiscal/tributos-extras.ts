/*
 * Computes the taxes that a store defines in extra fields, from typed text to amounts. Blank
 * fields go first, then those with a formula and a positive rate become taxes, and what is left is
 * reported in avisos so that the operator knows it had no effect. The resulting list also feeds
 * the text printed for the item.
 */
import { arredondar, dinheiro, interna, percentual } from './arredondar';
import type { ItemEmCalculo, ItemFiscal, TributoExtraCalculado } from './calculo-fiscal';
import type { CampoExtraFiscal } from './regra-fiscal';

/** "1.500,25" and "1500.25" are the same number; null for what is none. */
function numeroDoCampo(texto: string): number | null {
  let limpo = texto.replace(/\s/g, '').replace('%', '');
  if (!limpo) return null;
  // A comma makes the dots thousands separators, so "1.500,25" becomes 1500.25. Without one the
  // dot is the decimal mark, and "1.500" reads as 1.5.
  if (limpo.includes(',')) limpo = limpo.replaceAll('.', '').replace(',', '.');
  const numero = Number(limpo);
  return Number.isFinite(numero) ? numero : null;
}

/** Taxes that a store registers by itself, in the extra fields of a tax category. */
export function calcularTributosExtras(
  campos: CampoExtraFiscal[],
  item: { base: number; quantidade: number },
): TributoExtraCalculado[] {
  const tributos: TributoExtraCalculado[] = [];
  for (const { slug, rotulo, valor: texto, ...campo } of campos) {
    const calculo = campo.calculo ?? 'NENHUM';
    if (calculo === 'NENHUM') continue;
    const aliquota = numeroDoCampo(texto);
    // A field dropped here isn't lost: extrasDoItem finds it without a tax and names it in a
    // warning.
    if (aliquota === null || aliquota <= 0) continue;
    // A percentage works on the unrounded base and only shows the rounded one. A value per unit
    // keeps the quantity as its base: 1.5 x 0.10 = 0.15.
    const [base, valor] =
      calculo === 'PERCENTUAL_SOBRE_ITEM'
        ? [arredondar(item.base), percentual(item.base, aliquota)]
        : [item.quantidade, interna(item.quantidade * aliquota)];
    tributos.push({ slug, rotulo, calculo, base, aliquota, valor: arredondar(valor) });
  }
  return tributos;
}

/** The item's extra fields that hold something, and the taxes that come of them. */
export function extrasDoItem(item: ItemFiscal, { baseCheia, memoria, avisos }: ItemEmCalculo) {
  // Drops null entries and blank values, and lets the slug stand in for a missing label, so later
  // steps can rely on both texts.
  const camposExtras = (item.camposExtras ?? []).flatMap(campo =>
    campo?.valor?.trim() ? { ...campo, valor: campo.valor, rotulo: campo.rotulo || campo.slug } : [],
  );
  const tributosExtras = calcularTributosExtras(camposExtras, {
    base: baseCheia,
    quantidade: item.quantidade,
  });
  for (const { rotulo, calculo, base, aliquota, valor } of tributosExtras) {
    memoria.push(
      calculo === 'PERCENTUAL_SOBRE_ITEM'
        ? `${rotulo}: ${dinheiro(base)} x ${aliquota}% = ${dinheiro(valor)}`
        : `${rotulo}: ${base} x ${dinheiro(aliquota)} por unidade = ${dinheiro(valor)}`,
    );
  }
  const semCalculo = camposExtras.filter(campo => !tributosExtras.some(({ slug }) => slug === campo.slug));
  if (semCalculo.length) {
    avisos.push(
      `Campos extras informados (${semCalculo.map(campo => campo.rotulo).join(', ')}): ` +
        'guardados com a regra, mas ainda sem fórmula de cálculo publicada.',
    );
  }
  // Adds the values already rounded, so the total matches the lines shown. The last rounding
  // clears what binary fractions leave in the sum.
  const valorTributosExtras = arredondar(tributosExtras.reduce((soma, { valor }) => soma + valor, 0));
  return { camposExtras, tributosExtras, valorTributosExtras };
}

/** The layout of the note has no element for these taxes: they go into the item's free text. */
export function textoTributosExtras(tributos: TributoExtraCalculado[]): string {
  return tributos
    .map(({ rotulo, calculo, aliquota, valor }) =>
      calculo === 'PERCENTUAL_SOBRE_ITEM'
        ? `${rotulo} ${aliquota.toLocaleString('pt-BR')}%: R$ ${dinheiro(valor)}`
        : `${rotulo} R$ ${dinheiro(aliquota)}/un: R$ ${dinheiro(valor)}`,
    )
    .join('; ');
}
