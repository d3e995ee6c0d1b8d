/*
 * Tests how a sale's discount is split over its items, with chosen cases, a long run of generated
 * ones and the limits. The expected shares show where the rounding residue goes: to the largest
 * item first, and on to the next when one can't take it all.
 */
import { expect, test } from 'vitest';
import { quantidadePorValorDaEtiqueta, ratearDesconto } from './rateio';

const deValor = (valorUnitario: number, descontoProprio = 0) => ({
  referencia: String(valorUnitario),
  quantidade: 1,
  valorUnitario,
  descontoProprio,
});

// With 0.02 over three items of 10, each share rounds up to 0.01, one centavo too many, and the
// first item gives it back. Among unequal items the two largest, 2.73 and 2.70, give back one
// each.
test.each([
  ['by value', [10, 10, 3.33], 1, [0.43, 0.43, 0.14]],
  ['with a residue for the largest item', [1, 1, 1], 0.1, [0.04, 0.03, 0.03]],
  ['of one centavo', [10, 10, 10], 0.01, [0.01, 0, 0]],
  ['with a residue to take back', [10, 10, 10], 0.02, [0, 0.01, 0.01]],
  [
    'with a residue that one item can’t give back',
    Array(10).fill(1),
    0.05,
    [0, 0, 0, 0, 0, 0.01, 0.01, 0.01, 0.01, 0.01],
  ],
  [
    'with unequal items and few centavos',
    [1.78, 2.38, 1.71, 1.71, 2.7, 2.73],
    0.04,
    [0.01, 0.01, 0.01, 0.01, 0, 0],
  ],
  ['that takes the whole sale', [0.01, 0.02, 7.77], 9, [0.01, 0.02, 7.77]],
])('spreads a discount %s', (_, valores, desconto, esperado) => {
  const { itens, valorDesconto, valorTotal } = ratearDesconto(
    valores.map(valor => deValor(valor)),
    desconto,
  );
  expect(itens.map(item => item.desconto)).toEqual(esperado);
  expect(valorDesconto).toBeCloseTo(
    esperado.reduce((soma, parte) => soma + parte, 0),
    10,
  );
  expect(valorTotal).toBeCloseTo(valores.reduce((soma, valor) => soma + valor, 0) - valorDesconto, 10);
});

test('keeps every share within its item and gives away exactly what was asked', () => {
  for (let caso = 0; caso < 2000; caso++) {
    // Any fixed sequence does: a fault shows its case number.
    const acaso = (limite: number) => Math.floor(Math.abs(Math.sin(caso * 97 + ++passo)) * limite);
    let passo = 0;
    const centavos = Array.from({ length: 1 + acaso(12) }, () => 1 + acaso(300));
    const soma = centavos.reduce((total, valor) => total + valor, 0);
    // About half the discounts fall anywhere up to the sum; the rest stay within 8 centavos of it,
    // where shares have least room. None exceeds the sum, so the full discount must come out.
    const desconto = acaso(2) ? acaso(soma + 1) : Math.max(0, soma - acaso(9));
    const { itens, valorDesconto } = ratearDesconto(
      centavos.map(valor => deValor(valor / 100)),
      desconto / 100,
    );
    expect({ caso, valorDesconto }).toEqual({ caso, valorDesconto: desconto / 100 });
    expect({ caso, fora: itens.filter(item => item.desconto < 0 || item.valorLiquido < 0) }).toEqual({
      caso,
      fora: [],
    });
  }
});

test('gives no discount twice', () => {
  // The first item has only 4 left after its own discount, so the 20 is cut to 14.
  const { itens, valorTotal } = ratearDesconto([deValor(5, 1), deValor(10)], 20);
  expect(itens.map(item => item.desconto)).toEqual([5, 10]);
  expect(valorTotal).toBe(0);
  expect(ratearDesconto([])).toEqual({ itens: [], valorProdutos: 0, valorDesconto: 0, valorTotal: 0 });
});

test('finds the weight behind a label’s price', () => {
  expect([quantidadePorValorDaEtiqueta(10, 39.99), quantidadePorValorDaEtiqueta(10, 0)]).toEqual([0.25, 0]);
});
