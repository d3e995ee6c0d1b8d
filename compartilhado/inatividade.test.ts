/*
 * Checks when an idle screen locks: the limit itself already counts (5 min = 300,000 ms), while a
 * limit of zero or NaN, or another phase, never locks.
 */
import { expect, test } from 'vitest';
import { deveBloquearTela } from './inatividade';

test.each([
  [299_999, 5, 'venda', false],
  [300_000, 5, 'venda', true],
  [300_000, 5, 'abertura', true],
  [30_000, 0.5, 'venda', true],
  [9_000_000, 5, 'finalizacao', false],
  [9_000_000, 5, 'login', false],
  [9_000_000, 0, 'venda', false],
  [9_000_000, Number.NaN, 'venda', false],
])('judges %i ms idle with a limit of %d min, in %s', (parado, minutos, fase, bloqueia) => {
  expect(deveBloquearTela(1000, 1000 + parado, minutos, fase)).toBe(bloqueia);
});
