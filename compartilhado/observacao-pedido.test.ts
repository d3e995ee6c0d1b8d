/*
 * Checks that a stored note is split at its first address marker, and that text without one stays
 * whole.
 */
import { expect, test } from 'vitest';
import { separarObservacaoPedido } from './observacao-pedido';

// The second marker in row two stays inside the address.
test.each([
  ['Tocar a campainha | Entrega em: Rua A, 10', 'Tocar a campainha', 'Rua A, 10'],
  ['Sem troco\r\nEntrega em: Rua A | Entrega em: Rua B', 'Sem troco', 'Rua A | Entrega em: Rua B'],
  ['  entrega EM: Rua A ', '', 'Rua A'],
  ['Combinar entrega em: domingo', 'Combinar entrega em: domingo', ''],
  [null, '', ''],
])('separates the note from the address in %j', (texto, observacao, endereco) => {
  expect(separarObservacaoPedido(texto)).toEqual({ observacao, endereco });
});
