/*
 * Pins down rounding and money notation with fixed cases, among them halves that no double holds
 * exactly.
 */
import { expect, test } from 'vitest';
import { arredondar, dinheiro } from './arredondar';

test.each([
  [1.005, 2, 1.01],
  [2.675, 2, 2.68],
  [-1.005, 2, -1.01],
  [-0.001, 2, 0],
  [1.23456, 4, 1.2346],
  [Number.NaN, 2, 0],
  [Number.POSITIVE_INFINITY, 2, 0],
])('rounds %d to %i decimals as %d', (valor, casas, esperado) => {
  // toBe tells -0 from 0, so the -0.001 case also fails when a negative zero comes back.
  expect(arredondar(valor, casas)).toBe(esperado);
});

test('writes reais in the country’s notation', () => {
  expect([1500.25, 1.005, 0, -3.5].map(dinheiro)).toEqual(['1.500,25', '1,01', '0,00', '-3,50']);
});
