/*
 * Compares the bytes built by the ESC/POS functions with the expected ones, mostly as spaced hex,
 * without any device. Cases start from `PERFIL_PADRAO` and override only the settings they are
 * about, so a changed default can break many of them.
 */
import { expect, test } from 'vitest';
import * as escpos from './escpos';

const { PERFIL_PADRAO } = escpos;
const hex = (bytes: Buffer) => bytes.toString('hex').replace(/(..)(?=.)/g, '$1 ');
/**
 * Feeds the default 6 lines, then cuts.
 */
const CORTE = '1b 64 06 1d 56 42 00';

// The emoji takes two UTF-16 units yet gives a single 3f, because `codificar` walks by code point.
test.each([
  ['CP860', 'ãÃçº°Ê€🙂', '84 8e 87 a7 f8 89 3f 3f'],
  ['CP850', 'ãÃõÕÁÚ°Ê', 'c6 c7 e4 e5 b5 e9 f8 3f'],
  ['CP858', 'ô€ö', '93 3f 94'],
  ['WPC1252', 'ãÇ°è', 'e3 c7 b0 3f'],
] as const)('prints what %s has, and "?" for the rest', (pagina, texto, bytes) => {
  expect(hex(escpos.codificar(texto, pagina))).toBe(bytes);
});

// The third column leaves out the opening and the cut. An empty QR or bar code adds nothing, not
// even a line feed; `<<FONTE_B>>` with a blank after it is plain text, since that marker must fill
// its line.
test.each([
  ['', {}, '0a'],
  ['pão', { semAcentos: true }, '70 61 6f 0a'],
  ['1º', { semAcentos: true }, '31 a7 0a'],
  ['<<QR>>  \n<<BARRAS>>', {}, ''],
  ['<<NEGRITO>> a\nb', {}, '1b 45 01 20 61 0a 1b 45 00 62 0a'],
  ['<<GRANDE>>a', {}, '1b 45 01 1d 21 01 61 0a 1d 21 00 1b 45 00'],
  ['<<NEGRITO>><<QR>>', {}, '1b 45 01 3c 3c 51 52 3e 3e 0a 1b 45 00'],
  ['<<FONTE_B>> ', {}, '3c 3c 46 4f 4e 54 45 5f 42 3e 3e 20 0a'],
  // Font A and double size for the number, then back to the condensed font.
  [
    '<<FONTE_B>>\n<<BARRAS>> 99 ',
    {},
    '1b 4d 01 1b 61 01 1d 68 3c 1d 48 00 1d 66 00 1d 6b 49 04 7b 42 39 39 0a 1b 4d 00 1d 21 11 39 39 ' +
      '1d 21 00 1b 4d 01 0a 1b 61 00',
  ],
])('renders %j %j', (texto, perfil, esperado) => {
  const bytes = hex(escpos.renderizar(texto, { ...PERFIL_PADRAO, ...perfil }));
  // Dropping an empty expectation avoids a double space in the joined string.
  expect(bytes).toBe(['1b 40 1b 74 03', esperado, CORTE].filter(Boolean).join(' '));
});

test('narrows the bars of an order that the paper would have no room for', () => {
  const barras = (colunas: number) => {
    const bytes = escpos.renderizar('<<BARRAS>>9900000000123', { ...PERFIL_PADRAO, colunas });
    // Skips 5 bytes of set-up and 3 of centring.
    return hex(bytes.subarray(8, 14));
  };
  // 13 digits and the two bytes before them make 11 * 15 + 13 = 178 bars, or 534 dots at 3 each:
  // 48 columns hold 576, 42 only 504.
  expect([48, 42, 32].map(barras)).toEqual(['1d 68 3c 1d 48 00', ...Array(2).fill('1d 77 02 1d 68 3c')]);
});

test('returns to double height after every enlarged line', () => {
  const bytes = escpos.renderizar('<<GRANDE>>a\nb', { ...PERFIL_PADRAO, alturaDobrada: true });
  expect(hex(bytes)).toBe(`1b 40 1b 74 03 1d 21 01 1b 45 01 1d 21 01 61 0a 1d 21 01 1b 45 00 62 0a ${CORTE}`);
});

test('lets no product name command the printer', () => {
  const bytes = escpos.renderizar('Café\x1bp\x00\x3c\x3c\tmoído\r', { ...PERFIL_PADRAO, semAcentos: true });
  // Tab and carriage return survive; the "p" after the removed ESC is mere text.
  expect(bytes.subarray(5, -7).toString('latin1')).toBe('Cafep<<\tmoido\r\n');
});

test('feeds the paper to where it is torn on a printer without cutter', () => {
  const bytes = escpos.renderizar('a', { ...PERFIL_PADRAO, possuiGuilhotina: false, linhasAntesDoCorte: 2 });
  // The 2 lines asked for are ignored: without a cutter the feed is fixed at 6.
  expect(hex(bytes)).toBe('1b 40 1b 74 03 61 0a 1b 64 06');
});

test('writes the length of the data of a QR code in two bytes', () => {
  const qr = (tamanho: number) => escpos.qrCode('x'.repeat(tamanho), 20);
  expect(hex(qr(0))).toBe(
    '1d 28 6b 04 00 31 41 32 00 1d 28 6b 03 00 31 43 10 1d 28 6b 03 00 31 45 31 ' +
      '1d 28 6b 03 00 31 50 30 1d 28 6b 03 00 31 51 30',
  );
  // The length counts three bytes besides the data, low byte first: 203 is cb 00, 303 is 2f 01.
  expect([qr(200), qr(300)].map(bytes => hex(bytes.subarray(28, 30)))).toEqual(['cb 00', '2f 01']);
});

test('keeps the drawer pulse within what the printer takes', () => {
  const pulso = (duracaoPulsoMs: number, pinoGaveta = 2) =>
    hex(escpos.pulsoGaveta({ ...PERFIL_PADRAO, duracaoPulsoMs, pinoGaveta }));
  // Half the milliseconds, rounded and held between 1 and 255: 121 gives 61, or 3d. Any pin but 5
  // selects 0.
  expect([pulso(120), pulso(121, 5), pulso(0, 3), pulso(1000)]).toEqual([
    '1b 70 00 3c 3c',
    '1b 70 01 3d 3d',
    '1b 70 00 01 01',
    '1b 70 00 ff ff',
  ]);
});

test('feeds whole lines before the cut, from 0 to 20, and 6 when nobody said', () => {
  const valores = [25, -3, 7.9, '9', Number.NaN, undefined];
  expect(valores.map(escpos.limitarLinhasAntesDoCorte)).toEqual([20, 0, 7, 6, 6, 6]);
});

test('shows the accents on the test page even where documents go without', () => {
  const pagina = escpos.paginaDeTeste({ ...PERFIL_PADRAO, semAcentos: true, alturaDobrada: true }, 'Balcão');
  const texto = pagina.toString('latin1');
  expect(texto).toContain('\nTESTE DE IMPRESSAO\nBalc\x84o\n48 colunas, CP860\n');
  expect(texto).toContain('a\x87\x84o');
  expect(texto).not.toContain('\x1d!');
});
