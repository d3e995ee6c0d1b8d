/*
 * Checks cash payment in whole cents around its limits: exact payment, one cent short, nothing
 * typed. A refused payment reports zero change along with its message.
 */
import { expect, test } from 'vitest';
import { contaTrocoEmDinheiro, dinheiroFechaAVenda } from './troco-finalizacao';

test.each([
  [1590, 2000, { valido: true, trocoCentavos: 410, erro: null }],
  [1590, 1590, { valido: true, trocoCentavos: 0, erro: null }],
  [0, 0, { valido: true, trocoCentavos: 0, erro: null }],
  [1590, 1589, { valido: false, trocoCentavos: 0, erro: 'O valor pago é menor que o valor da venda.' }],
  [1590, null, { valido: false, trocoCentavos: 0, erro: 'Informe o valor pago.' }],
])('works out the change for %d due and %s paid', (devido, pago, esperado) => {
  expect(contaTrocoEmDinheiro(devido, pago)).toEqual(esperado);
});

// With 0 remaining there is nothing to close, so even 500 in cash gives false.
test.each([
  [500, 500, true],
  [499, 500, false],
  [500, 0, false],
])('checks whether %d in cash with %d remaining closes the sale: %s', (dinheiro, restante, esperado) => {
  expect(dinheiroFechaAVenda(dinheiro, restante)).toBe(esperado);
});
