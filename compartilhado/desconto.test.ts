/*
 * Checks in tables how a discount is computed, refused and spread over items. Amounts are whole
 * centavos and percentages count 10000 as 100%, so the limit of 500 used here means 5%.
 */
import { expect, test } from 'vitest';
import { contaDesconto, percentualEquivalente, ratearDesconto, type TipoDesconto } from './desconto';

// descontoCentavos, percentualMil, liquidoCentavos, acimaDoLimite
test.each<[TipoDesconto, number, number, [number, number, number, boolean]]>([
  ['PERCENTUAL', 1000, 1999, [200, 1000, 1799, true]],
  ['PERCENTUAL', 10000, 1999, [1999, 10000, 0, true]],
  ['PERCENTUAL', 0, 1999, [0, 0, 1999, false]],
  ['VALOR', 150, 1999, [150, 750, 1849, true]],
  ['VALOR', 25, 500, [25, 500, 475, false]],
  ['VALOR', 500, 500, [500, 10000, 0, true]],
  ['VALOR', 0, 0, [0, 0, 0, false]],
])('works out a discount of %s %d on %d', (tipo, valor, base, [desconto, percentual, liquido, acima]) => {
  // 10% of 1999 is 199.9, which rounds to 200. A discount of 25 on 500 is exactly 5% and so not
  // above the limit, because the comparison is strict.
  expect(contaDesconto(tipo, valor, base, 500)).toEqual({
    descontoCentavos: desconto,
    percentualMil: percentual,
    liquidoCentavos: liquido,
    acimaDoLimite: acima,
    erro: null,
  });
});

test.each<[TipoDesconto, number, number, string]>([
  ['VALOR', 2000, 1999, 'O desconto é maior que o valor.'],
  ['VALOR', 1, 0, 'O desconto é maior que o valor.'],
  ['VALOR', -500, 1999, 'Desconto inválido.'],
  ['VALOR', 1.5, 1999, 'Desconto inválido.'],
  ['PERCENTUAL', Number.NaN, 1999, 'Desconto inválido.'],
  ['PERCENTUAL', 10001, 1999, 'O percentual vai até 100%.'],
])('refuses a discount of %s %d on %d', (tipo, valor, base, erro) => {
  // A refusal leaves the net value equal to the base, as if no discount had been given.
  expect(contaDesconto(tipo, valor, base, 500)).toEqual({
    descontoCentavos: 0,
    percentualMil: 0,
    liquidoCentavos: base,
    acimaDoLimite: false,
    erro,
  });
});

test('gives the percentage of a value', () => {
  // A base of zero gives 0 instead of reaching the division.
  expect([percentualEquivalente(1, 3), percentualEquivalente(1, 8), percentualEquivalente(5, 0)]).toEqual([
    3333, 1250, 0,
  ]);
});

// In the first row the whole shares are 16, 33 and 50, and the missing centavo goes to the first
// item, which has the largest remainder. In the second, 300 and 100 tie on the remainder, so the
// dearer one gets it. A discount above the total is capped at the total.
test.each([
  [[1000, 2000, 3000], 100, [17, 33, 50]],
  [[300, 600, 100], 5, [2, 3, 0]],
  [[100, 100, 100], 2, [1, 1, 0]],
  [[500, 0, 250], 1000, [500, 0, 250]],
  [[0, 0], 10, [0, 0]],
  [[], 10, []],
  // Exact although the products pass 2^53.
  [[900_000_000_001, 900_000_000_002], 900_000_000_002, [450_000_000_001, 450_000_000_001]],
])('spreads over %j a discount of %d', (brutos, desconto, partes) => {
  expect(ratearDesconto(brutos, desconto)).toEqual(partes);
});
