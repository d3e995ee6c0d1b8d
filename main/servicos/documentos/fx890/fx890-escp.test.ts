/*
 * Pins the exact bytes sent to the printer for each letter, and how sheets are read back from a
 * page.
 */
import { expect, test } from 'vitest';
import { portador } from '../pagina/pagina-html';
import { extrairFolhasDoHtml, montarEscpFx890 } from './fx890-escp';

/**
 * The blank row must still take up a line, and the escape character must come out as '?' or it
 * would start a command.
 */
const FOLHA = [{ texto: '  Pág 001/002 Nº 1ª €  ' }, { texto: '   ' }, { texto: 'a\x1bpb' }];
const IMPRESSA = '  Pag 001/002 No 1a ?\r\n\r\na?pb\r\n\f';

test.each([
  ['roman', false, '1b40 1b7801 1b6b00 1b5501 1b50 12 1b32 1b4321'],
  ['sans', false, '1b40 1b7801 1b6b01 1b5501 1b50 12 1b32 1b4321'],
  ['rascunho', true, '1b40 1b7800 1b45 1b5501 1b50 12 1b32 1b4321'],
  ['painel', false, '1b40 1b5501 1b32 1b4321'],
] as const)('prints two sheets in %s', (letra, negrito, inicio) => {
  // 10 mm are 85 steps of 1/216 inch (10 / 25.4 * 216 = 85.04), which is 0x55. The feed goes
  // before each sheet, the empty one too, and is left out at 0 mm.
  const bytes = montarEscpFx890([FOLHA, []], 10, { letra, negrito });
  const comandos = Buffer.from(inicio.replaceAll(' ', ''), 'hex').toString('latin1');
  expect(bytes.toString('latin1')).toBe(`${comandos}\x1bJ\x55${IMPRESSA}\x1bJ\x55\f`);
  expect(montarEscpFx890([FOLHA], 0, { letra, negrito }).toString('latin1')).toBe(comandos + IMPRESSA);
});

test.each([
  ['<p>sem folhas</p>', null],
  [portador('fx890-folhas', 'não é JSON'), null],
  [portador('fx890-folhas', '{}'), null],
  [portador('fx890-folhas', '[]'), null],
  [portador('fx890-folhas', '[[null]]'), null],
  [
    portador('fx890-folhas', '[7,[{"texto":"a","negrito":"true"},{"negrito":true}]]'),
    [[], [{ texto: 'a' }, { texto: '', negrito: true }]],
  ],
])('reads the sheets of a page: %#', (html, folhas) => {
  expect(extrairFolhasDoHtml(html)).toEqual(folhas);
});
