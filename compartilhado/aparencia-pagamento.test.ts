/*
 * Pins down how the name of a payment form outranks its kind, and which icon and text result.
 */
import { expect, test } from 'vitest';
import { aparenciaDaForma } from './aparencia-pagamento';

// 'Valença Pix' stays pix because the pattern wants vale as a whole word; a plain substring search
// would make it a voucher.
test.each([
  ['Vale Refeição', 'DINHEIRO', 'vale', 'Pagamento com vale ou ticket'],
  ['CARTÃO ALIMENTAÇÃO', 'CARTAO_DEBITO', 'vale', 'Pagamento com vale ou ticket'],
  ['Valença Pix', 'PIX', 'pix', 'Pagamento via chave ou QR Code'],
  ['Pré-datado', 'CHEQUE', 'cheque', 'Pagamento com cheque'],
  ['Boleto 30 dias', 'PRAZO', 'crediario', 'Venda a prazo em duplicata'],
  ['Crediário', 'PRAZO', 'crediario', 'Venda a prazo no crediário do cliente'],
  ['Permuta', 'OUTRO', 'generico', 'Outra forma de pagamento'],
])('shows %s (%s) as %s', (nome, tipo, icone, descricao) => {
  expect(aparenciaDaForma({ nome, tipo })).toEqual({ icone, descricao });
});
