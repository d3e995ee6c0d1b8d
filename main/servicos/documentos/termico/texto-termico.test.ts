/*
 * Checks the helpers that fit text to the paper, and the annex of later movements on a cash
 * closing. The paper widths are state of the module, shared by its functions, so tests that change
 * them must put them back.
 */
import { afterEach, expect, test } from 'vitest';
import type { MovimentoAposFechamento } from '../../../../compartilhado/movimentos-apos-fechamento';
import * as termico from './texto-termico';

// Without this the 32 columns of the first test would carry over and shorten the rule expected at
// the end of the annex.
afterEach(() => termico.definirLarguras(48, 64));

test('measures a text for the printer configured last', () => {
  termico.definirLarguras(32, 42);
  expect([
    termico.linha('='),
    termico.centralizar('LOJA'),
    termico.esquerdaDireita('TOTAL', 'R$ 1,00'),
  ]).toEqual(['='.repeat(32), `${' '.repeat(14)}LOJA`, `TOTAL${' '.repeat(20)}R$ 1,00`]);
  // Read through the module's namespace, the exported width shows its current value; a copy taken
  // before the call would still hold the old one.
  expect(termico.LARGURA_CONDENSADA).toBe(42);
});

// Runs of white space shrink to one space, and a word longer than the line is chopped, its rest
// sharing a line with the next word if both fit. Blank text gives no line, and a width of 0 works
// as 1.
test.each([
  ['Rua das Flores,\n 120  Centro', 16, ['Rua das Flores,', '120 Centro']],
  ['ab 1234567890123 cd', 5, ['ab', '12345', '67890', '123', 'cd']],
  ['ab 123456 cd', 5, ['ab', '12345', '6 cd']],
  ['   ', 10, []],
  ['abc', 0, ['a', 'b', 'c']],
])('wraps %j to %i columns', (texto, largura, linhas) => {
  expect(termico.quebrarEmLinhas(texto, largura)).toEqual(linhas);
});

test('continues a labelled text under itself, and leaves the label of an empty one', () => {
  expect(termico.quebrarComRotulo('OPERADOR: ', 'Maria da Conceição', 20)).toEqual([
    'OPERADOR: Maria da',
    '          Conceição',
  ]);
  expect(termico.quebrarComRotulo('OPERADOR: ', '', 20)).toEqual(['OPERADOR: ']);
});

// The amount takes 12 of 24 columns. It joins the last line of the name when there is room, as
// after `quatro`, and otherwise gets a line to itself. Leading spaces survive.
test.each([
  ['  Contado', ['  Contado   R$ 10.000,00']],
  ['Crediário em vinte e quatro', ['Crediário em vinte e', 'quatro      R$ 10.000,00']],
  ['Crediário em\ndoze vezes', ['Crediário em doze vezes', '            R$ 10.000,00']],
])('keeps the amount beside %j whole', (nome, linhas) => {
  expect(termico.nomeEValor(nome, 'R$ 10.000,00', 24)).toEqual(linhas);
});

/**
 * 02:30:05 UTC on 2 March must print as 23:30:05 on the day before.
 */
const movimento = (dados: Partial<MovimentoAposFechamento>): MovimentoAposFechamento => ({
  id: 'm',
  sessaoCaixaId: 's',
  dataHora: '2026-03-02T02:30:05.000Z',
  descricao: 'Troco devolvido',
  contaOrigem: 'Caixa 1',
  contaDestino: 'Cofre',
  valorCentavos: 1000,
  sentido: 'SAIDA',
  situacao: 'CONFIRMADA',
  ...dados,
});

test('tells in the annex of a closing what came later, and can take it off again', () => {
  const texto = `FECHAMENTO DE CAIXA\nSessão: 0190-aa\n        bb-cc\nDiferença: 0,00`;
  const completo = termico.anexarMovimentosAposFechamento(texto, [
    movimento({}),
    movimento({ valorCentavos: 500, sentido: 'ENTRADA', situacao: 'PENDENTE' }),
  ]);
  // Cutting at the old length shows that the annex is purely appended. Its total adds amounts
  // whatever their direction or state: 10,00 out and 5,00 in make 15,00.
  expect(completo.slice(texto.length).split('\n')).toEqual([
    '',
    'Movimentos depois do fechamento',
    'Informativo. Não altera os valores contados.',
    '01/03/2026, 23:30:05 | Troco devolvido | Caixa 1',
    '> Cofre | Saiu do caixa | Confirmada | R$ 10,00',
    '01/03/2026, 23:30:05 | Troco devolvido | Caixa 1',
    '> Cofre | Entrou no caixa | Pendente | R$ 5,00',
    'Total dos movimentos: R$ 15,00',
    '-'.repeat(48),
  ]);
  expect(termico.semMovimentosAposFechamento(completo)).toBe(texto);
  expect(termico.anexarMovimentosAposFechamento(texto, [])).toBe(texto);
  // The id was wrapped over two lines and must come back in one piece, without the indentation.
  expect(termico.sessaoDoTextoFechamento(completo)).toBe('0190-aabb-cc');
  // A `Sessão` line is not enough: under another heading the text yields null.
  expect(termico.sessaoDoTextoFechamento('CUPOM\nSessão: 1')).toBeNull();
});
