/*
 * Checks how card brands become codes and which payment types count as cards.
 */
import { expect, test } from 'vitest';
import { codigoBandeira, ehCartao } from './cartoes';

// The trailing space exercises trimming, SODEXO the fallback code, and the last two rows the
// absence of a brand.
test.each([
  ['visa ', '01'],
  ['Elo', '06'],
  ['DINERS', '05'],
  ['SODEXO', '99'],
  ['', null],
  [null, null],
])('writes the brand "%s" to the tax document as %s', (bandeira, codigo) => {
  expect(codigoBandeira(bandeira)).toBe(codigo);
});

test('asks for brand and authorisation on cards only', () => {
  const tipos = ['CARTAO_DEBITO', 'CARTAO_CREDITO', 'PIX', 'DINHEIRO', 'PRAZO'];
  expect(tipos.filter(ehCartao)).toEqual(['CARTAO_DEBITO', 'CARTAO_CREDITO']);
});
