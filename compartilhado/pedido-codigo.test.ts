/*
 * Checks that an order number survives its barcode and that other texts give null.
 */
import { expect, test } from 'vitest';
import { codigoDoPedido, numeroDoCodigoDoPedido } from './pedido-codigo';

test('reads the number of an order back from its barcode', () => {
  expect(codigoDoPedido(57)).toBe('9900000000057');
  expect(numeroDoCodigoDoPedido(' 9900000000057 ')).toBe(57);
});

// Twelve and fourteen digits fail as well as foreign prefixes.
test.each(['990000000057', '99000000000057', '7891000315507', '99 0000000057', ''])(
  'finds no order in "%s"',
  texto => {
    expect(numeroDoCodigoDoPedido(texto)).toBeNull();
  },
);
