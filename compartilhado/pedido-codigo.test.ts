import { expect, test } from 'vitest';
import { codigoDoPedido, numeroDoCodigoDoPedido } from './pedido-codigo';

test('the barcode of an order leads back to its number', () => {
  expect(codigoDoPedido(57)).toBe('9900000000057');
  expect(numeroDoCodigoDoPedido(' 9900000000057 ')).toBe(57);
});

test.each(['990000000057', '99000000000057', '7891000315507', '99 0000000057', ''])(
  '"%s" is no order',
  texto => {
    expect(numeroDoCodigoDoPedido(texto)).toBeNull();
  },
);
