/*
 * Checks the text that goes into a note: omitted elements, escaping, decimals, free text and
 * dates.
 */
import { expect, test } from 'vitest';
import { bloco, dataHoraFiscal, decimal, tag, textoFiscal } from './xml';

test('leaves out what has no value, and keeps a zero', () => {
  expect([tag('a', ''), tag('a', null), tag('a', 0), tag('a', '0')]).toEqual([
    '',
    '',
    '<a>0</a>',
    '<a>0</a>',
  ]);
  expect([bloco('g', tag('a', undefined)), bloco('g', tag('a', 1))]).toEqual(['', '<g><a>1</a></g>']);
});

test('escapes exactly what the canonical form escapes', () => {
  // The input is plain text, so an "&lt;" already in it is escaped again. Quotes, tab and line
  // feed must pass unchanged.
  expect(tag('x', '&lt; A&B <C> "d"\t\'\r\n')).toBe('<x>&amp;lt; A&amp;B &lt;C&gt; "d"\t\'&#xD;\n</x>');
});

test.each([
  [0.125, 2, '0.13'],
  [2.5, 0, '3'],
  // Stored slightly below the half.
  [1.005, 2, '1.00'],
  [-1.5, 2, '1.50'],
  [0.1, 4, '0.1000'],
  [undefined, 2, '0.00'],
  [Number.POSITIVE_INFINITY, 2, '0.00'],
])('writes %s with %i decimals as %s', (valor, casas, escrito) => {
  expect(decimal(valor, casas)).toBe(escrito);
});

// An accent is split off its letter and removed, while "ª" and "½" lie within Latin-1 and stay.
// The last row shows the blank that a cut can leave.
test.each([
  ['Açúcar cristal 5 kg', 60, 'Acucar cristal 5 kg'],
  ['\t Pão   de\u00a0queijo — 1ª\r\n', 60, 'Pao de queijo 1ª'],
  ['Nº 5 ½ ß €', 60, 'Nº 5 ½ ß'],
  ['🍎🍐', 60, ''],
  ['ABC DEFGH', 4, 'ABC '],
])('writes the free text "%s" as the tax authority takes it', (texto, limite, escrito) => {
  expect(textoFiscal(texto, limite)).toBe(escrito);
});

// Without an offset, -180 minutes apply; the last row thereby falls back into the previous month.
test.each([
  ['2026-03-15T12:05:09.750Z', undefined, '2026-03-15T09:05:09-03:00'],
  ['2026-03-15T12:05:09.750Z', 0, '2026-03-15T12:05:09-00:00'],
  ['2026-03-15T12:05:09.750Z', 60, '2026-03-15T13:05:09+01:00'],
  ['2026-09-01T01:30:00Z', undefined, '2026-08-31T22:30:00-03:00'],
])('writes the instant %s at the offset %s', (instante, fuso, escrito) => {
  expect(dataHoraFiscal(new Date(instante), fuso)).toBe(escrito);
});
