/*
 * Checks two calculations for products sold by their ingredients: how much of an ingredient is
 * consumed, and how a total is split into unit prices and discounts. Fixed cases pin the results,
 * ties included; generated ones check that the sum and the limits hold.
 */
import { describe, expect, test } from 'vitest';
import { valorBruto } from './dinheiro';
import {
  type ModoIngrediente,
  quantidadeDoIngrediente,
  ratearPrecoPelosIngredientes,
} from './ingredientes-venda';

// The columns are mode, amount in ten-thousandths, base weight in thousandths, product quantity in
// thousandths and result. For the first percentage row, 25% of 2 kg is 0.5 per unit, and 1500 x
// 0.5 = 750.
test.each<[ModoIngrediente, number, number | null, number, number | null]>([
  ['KG', 5000, null, 2000, 1000],
  ['KG', 5, 0, 1000, 1],
  ['KG', 3, null, 1000, 0],
  ['UNIDADE', 20000, 2000, 3000, 6000],
  ['UNIDADE', 0, null, 3000, 0],
  ['PERCENTUAL', 250000, 2000, 1500, 750],
  ['PERCENTUAL', 250000, 0, 1500, null],
  ['PERCENTUAL', 250000, null, 1500, null],
])('works out %s of %d with a base weight of %s for %d', (modo, quantidade, pesoBase, produto, esperado) => {
  const ingrediente = {
    modo,
    quantidadeDecimilesimos: quantidade,
    pesoBaseMilesimos: pesoBase,
  };
  expect(quantidadeDoIngrediente(ingrediente, produto)).toBe(esperado);
});

const ratear = (total: number, itens: number[][]) =>
  ratearPrecoPelosIngredientes(
    total,
    itens.map(([quantidade = 0, custo = 0]) => ({
      quantidadeMilesimos: quantidade,
      custoDecimilesimos: custo,
    })),
  ).map(item => [item.precoUnitarioCentavos, item.descontoCentavos]);

describe('price split', () => {
  // In the first case the weights 50, 15 and 3 million split 1000 into 735, 221 and 44, which over
  // 1, 0.5 and 0.25 units give the prices 735, 442 and 176. With 30 units and a total of 1001 no
  // price fits, so 34 makes 1020 and a discount of 19 closes the gap.
  test.each([
    [
      'by cost',
      1000,
      [
        [1000, 50000],
        [500, 30000],
        [250, 12000],
      ],
      [
        [735, 0],
        [442, 0],
        [176, 0],
      ],
    ],
    [
      'one cost missing',
      2000,
      [
        [1000, 50000],
        [500, 0],
        [250, 12000],
      ],
      [
        [1143, 0],
        [1142, 0],
        [1144, 0],
      ],
    ],
    [
      'equal remainders',
      100,
      [
        [1000, 1],
        [1000, 1],
        [1000, 1],
      ],
      [
        [33, 0],
        [33, 0],
        [34, 0],
      ],
    ],
    [
      'first of equal searches',
      720,
      [
        [1500, 4000],
        [1250, 2500],
        [500, 2500],
      ],
      [
        [276, 0],
        [174, 0],
        [175, 0],
      ],
    ],
    ['no exact price', 1001, [[30000, 5000]], [[34, 19]]],
    [
      'nothing to divide',
      0,
      [
        [1000, 5000],
        [1000, 5000],
      ],
      [
        [1, 1],
        [1, 1],
      ],
    ],
    [
      'no quantity at all',
      0,
      [
        [0, 5000],
        [0, 0],
      ],
      [
        [1, 0],
        [1, 0],
      ],
    ],
    ['no ingredient', 10, [], []],
  ])('splits the price: %s', (_nome, total, itens, esperado) => {
    expect(ratear(total, itens)).toEqual(esperado);
  });

  test('always adds up, and leaves all but the last three at their ideal price', () => {
    // A fixed seed repeats the same 300 cases on each run. The products stay far below 2^53, so
    // the arithmetic is exact.
    let semente = 7;
    const sortear = (ate: number) => {
      semente = (semente * 48271) % 2147483647;
      return semente % ate;
    };
    for (let vez = 0; vez < 300; vez++) {
      // Quantities start at 1, but a cost may be 0, which brings in the split by quantity as well.
      const itens = Array.from({ length: 1 + sortear(6) }, () => [1 + sortear(40000), sortear(90000)]);
      const total = sortear(50000);
      const precos = ratear(total, itens);
      const soma = precos.reduce((acumulado, [preco = 0, desconto = 0], i) => {
        const valor = valorBruto(itens[i]?.[0] ?? 0, preco);
        expect(preco).toBeGreaterThanOrEqual(1);
        expect(desconto).toBeGreaterThanOrEqual(0);
        expect(desconto).toBeLessThanOrEqual(valor);
        return acumulado + valor - desconto;
      }, 0);
      expect(soma, JSON.stringify({ total, itens })).toBe(total);
    }
    const quatro = ratear(1003, [
      [3000, 1],
      [3000, 1],
      [3000, 1],
      [3000, 1],
    ]);
    // Each share is 250.75; the three spare centavos go to the later items, so the first keeps
    // 250, and 250 / 3 rounds to 83. The search for an exact sum may not move it.
    expect(quatro[0]).toEqual([83, 0]);
  });

  test('refuses a wrong total', () => {
    expect(() => ratear(-1, [[1000, 1]])).toThrow('Total inválido no rateio');
    // 2^53 is the first integer past the safe range.
    expect(() => ratear(2 ** 53, [[1000, 1]])).toThrow('Total inválido no rateio');
  });
});
