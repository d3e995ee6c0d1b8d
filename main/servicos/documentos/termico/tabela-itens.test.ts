/*
 * Pins the item table at several paper widths: where its columns stand, what is cut, and when a
 * product takes more than one line.
 */
import { expect, test } from 'vitest';
import { type ItemImpresso, larguraCodigoItem, tabelaDeItens } from './tabela-itens';

const queijo: ItemImpresso = {
  sequencia: 1,
  codigoProduto: 12345678901234,
  descricao: 'Queijo minas frescal Serra',
  unidadeSigla: 'KG',
  quantidadeMilesimos: 1250,
  precoUnitarioCentavos: 3990,
  totalCentavos: 123456,
};
/**
 * No code leaves its column blank, the line break becomes a space so that `<<QR>>` stays inside
 * the row, and `UNID` is cut to two letters.
 */
const sacola: ItemImpresso = {
  sequencia: 12,
  codigoProduto: null,
  descricao: 'Sacola\n<<QR>>verde',
  unidadeSigla: 'UNID',
  quantidadeMilesimos: 2000,
  precoUnitarioCentavos: 10,
  totalCentavos: 20,
};
const MINIMAS = { quantidade: 5, valor: 8, total: 9 };

test('fills the paper exactly with item rows, and cuts long codes and descriptions', () => {
  expect(tabelaDeItens([queijo, sacola], 64, MINIMAS)).toEqual({
    cabecalho: ['It  Cód           Descrição            Qtd UN    Valor     Total'],
    linhas: [
      '001 1234567890123 Queijo minas fr... 1,250 KG    39,90  1.234,56',
      '012               Sacola <<QR>>verde     2 UN     0,10      0,20',
    ],
  });
  expect(larguraCodigoItem([])).toBe(3);
});

test('takes the room of a large quantity or amount from the description', () => {
  // The quantity grows to 6 columns and the total to 12, so the description falls from 18 to 14.
  const caro = { ...queijo, quantidadeMilesimos: 10_250, totalCentavos: 123_456_789 };
  expect(tabelaDeItens([caro], 64, MINIMAS).linhas).toEqual([
    '001 1234567890123 Queijo mina... 10,250 KG    39,90 1.234.567,89',
  ]);
});

// The amounts need 27 columns. They fit in 42, set to the right; in 24 they are wrapped again,
// which drops their padding.
test.each([
  [42, ['001 1234567890123 Queijo minas frescal...', '               1,250 KG    39,90  1.234,56']],
  [24, ['001 1234567890123 Que...', ' 1,250 KG 39,90 1.234,56']],
])('names a product above its amounts on paper of %i columns', (colunas, linhas) => {
  expect(tabelaDeItens([queijo], colunas, MINIMAS).linhas).toEqual(linhas);
});
