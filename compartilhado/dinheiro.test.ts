/*
 * Checks the money arithmetic, the texts written from it and the parsing of typed text. All values
 * are integers in the smallest unit: centavos, thousandths of a quantity or hundredths of a
 * percentage point. The rounding cases matter most, since line values, discounts and scale labels
 * are all built on the same division. A final round trip ties the editable field's text to the
 * money reader.
 */
import { describe, expect, test } from 'vitest';
import {
  arredondarDivisao,
  descontoPorPercentual,
  fecharEtiquetaPorValor,
  formatarCentavos,
  formatarPercentual,
  formatarQuantidade,
  formatarReais,
  lerPercentualMil,
  lerQuantidadeEmMilesimos,
  lerValorEmCentavos,
  paraCampoDecimal,
  quantidadePorValor,
  valorBruto,
} from './dinheiro';

describe('rounding', () => {
  // Halves move away from zero on both sides, so -15 / 10 is -2. The row -1 / 10 also guards
  // against -0, which `toBe` tells apart from 0. In the last row, adding half the divisor leaves
  // the safe integer range, which forces the BigInt path.
  test.each([
    [5, 10, 1],
    [-5, 10, -1],
    [14, 10, 1],
    [-15, 10, -2],
    [0, 7, 0],
    [-1, 10, 0],
    [1, 3, 0],
    [2, 3, 1],
    [Number.MAX_SAFE_INTEGER, 2, 4503599627370496],
  ])('rounds %d / %d to %d', (numerador, denominador, esperado) => {
    expect(arredondarDivisao(numerador, denominador)).toBe(esperado);
  });

  test('refuses a wrong denominator or price', () => {
    expect(() => arredondarDivisao(1, 0)).toThrow('Denominador inválido no arredondamento');
    expect(() => quantidadePorValor(100, 0)).toThrow('Preço unitário inválido');
  });

  test('computes lines and discounts exactly, even beyond 2^53', () => {
    // 1500 thousandths at 333 make 499.5 centavos, which rounds up to 500; one thousandth at 499
    // is 0.499 and rounds to nothing.
    expect(valorBruto(1500, 333)).toBe(500);
    expect(valorBruto(1, 499)).toBe(0);
    expect(valorBruto(9_999_999_999, 99_999_999)).toBe(999_999_989_900_000);
    expect(descontoPorPercentual(1999, 1000)).toBe(200);
  });
});

// For 810 at 8990 the estimate is 90 thousandths, worth only 809 at the table price, so the price
// derived from the label, 9000, is taken. For 27723 no nearby pair fits, and the closest one, a
// centavo off, comes back with `exato` false. In the last row the estimated quantity rounds to
// zero, so no search takes place.
test.each([
  [1000, 3999, { quantidade: 250, precoUnitario: 3999, exato: true }],
  [810, 8990, { quantidade: 90, precoUnitario: 9000, exato: true }],
  [27723, 18990, { quantidade: 1460, precoUnitario: 18988, exato: false }],
  [27745, 18990, { quantidade: 1461, precoUnitario: 18990, exato: false }],
  [1, 999_999, { quantidade: 0, precoUnitario: 0, exato: false }],
])('works out the quantity on a scale label of %d at %d', (valor, preco, esperado) => {
  expect(fecharEtiquetaPorValor(valor, preco)).toEqual(esperado);
});

// Quantities lose their decimals only when they are whole units; otherwise all three places are
// written. The editable field has no thousands dots, because the reader would refuse them.
test.each([
  [formatarCentavos, 987654, '9.876,54'],
  [formatarCentavos, 100000000, '1.000.000,00'],
  [formatarCentavos, 99999, '999,99'],
  [formatarCentavos, 5, '0,05'],
  [formatarCentavos, -5, '-0,05'],
  [formatarCentavos, 0, '0,00'],
  [formatarReais, -150000, 'R$ -1.500,00'],
  [formatarQuantidade, 5678000, '5678'],
  [formatarQuantidade, 0, '0'],
  [formatarQuantidade, -3000, '-3'],
  [formatarQuantidade, 1001, '1,001'],
  [formatarQuantidade, 5, '0,005'],
  [formatarQuantidade, -1500, '-1,500'],
  [formatarPercentual, 0, '0,00%'],
  [formatarPercentual, 5, '0,05%'],
  [formatarPercentual, 10000, '100,00%'],
  [paraCampoDecimal, 987654, '9876,54'],
  [paraCampoDecimal, Number.NaN, ''],
])('uses %o to write %d as %s', (formatar, valor, esperado) => {
  expect(formatar(valor)).toBe(esperado);
});

// Each row pairs a reader with the texts it must accept and those it must refuse. A dot is read as
// a decimal mark, so `1.000` has too many decimals for money, while blanks are removed and `10
// 000` passes.
test.each<[string, (texto: string) => number | null, Record<string, number>, string[]]>([
  [
    'money',
    lerValorEmCentavos,
    {
      '27,90': 2790,
      '27.9': 2790,
      ' r$10 ': 1000,
      '12,': 1200,
      'R$-3,5': -350,
      '-R$\u00a03,5': -350,
      '-0': 0,
      '10 000': 1000000,
      '999999999999,99': 99999999999999,
    },
    ['', 'R$ 9.876,54', '1.000', '1,567', ',50', '+5', '-', 'R$', '1e3', '٣', '1234567890123'],
  ],
  [
    'quantities',
    lerQuantidadeEmMilesimos,
    { '2,5': 2500, '0,125': 125, '1.': 1000, '0': 0, '9999999,999': 9999999999 },
    ['-1', '1,5678', '12345678'],
  ],
  [
    'percentages',
    lerPercentualMil,
    { '10,5%': 1050, '% 10': 1000, '999,99': 99999 },
    ['1000', '-5', '10.555'],
  ],
])('reads typed %s', (_nome, ler, aceitos, recusados) => {
  // The second argument of `expect` names the typed text that failed.
  for (const [texto, valor] of Object.entries(aceitos)) expect(ler(texto), texto).toBe(valor);
  for (const texto of recusados) expect(ler(texto), texto).toBeNull();
});

test('reads back what an editable field shows', () => {
  // Includes a value below one real and the largest amount the reader takes, twelve digits before
  // the comma.
  for (const valor of [0, 7, -7, 2790, -987654, 99999999999999]) {
    expect(lerValorEmCentavos(paraCampoDecimal(valor))).toBe(valor);
  }
});
