/*
 * Checks the decoding of 13-digit scale labels against masks that say where the code and the value
 * sit. Two base masks, one for weight and one for price, are varied with spreads to reach the edge
 * cases. Refusals are compared by their reason, since the order of the checks decides which one is
 * reported.
 */
import { expect, test } from 'vitest';
import { decodificarEtiqueta, digitoVerificadorEan13, type MascaraBalanca } from './etiqueta-balanca';

const peso: MascaraBalanca = {
  id: 'm-peso',
  nome: 'Açougue',
  prefixo: '2',
  formato: 'PESO',
  digitosCodigo: 6,
  digitosValor: 5,
  casasDecimais: 3,
  ativa: true,
};
/**
 * Its prefix `21` also begins with the `2` of `peso`, so a label starting with 21 matches both
 * masks and the longer prefix must win.
 */
const valor: MascaraBalanca = {
  ...peso,
  id: 'm-valor',
  nome: 'Frios',
  prefixo: '21',
  formato: 'VALOR',
  digitosCodigo: 5,
};

/** Puts the right check digit after the first twelve. */
const etiqueta = (doze: string) => `${doze}${digitoVerificadorEan13(doze)}`;

test('reads a weight and a price, taking the longest prefix', () => {
  // The label splits into 2, 000123, 01250 and the check digit 6.
  expect(decodificarEtiqueta(' 2000123012506 ', [peso, valor])).toEqual({
    ok: true,
    leitura: {
      mascaraId: 'm-peso',
      mascaraNome: 'Açougue',
      formato: 'PESO',
      codigoBalanca: 123,
      pesoGramas: 1250,
      valorCentavos: null,
      quantidadeMilesimos: 1250,
    },
  });
  // The label splits into 21, 00042, 01599 and the check digit 9.
  expect(decodificarEtiqueta('2100042015999', [peso, valor])).toEqual({
    ok: true,
    leitura: {
      mascaraId: 'm-valor',
      mascaraNome: 'Frios',
      formato: 'VALOR',
      codigoBalanca: 42,
      pesoGramas: null,
      valorCentavos: 1599,
      quantidadeMilesimos: null,
    },
  });
});

test.each([
  ['another check digit', '2000123012507', 'DIGITO_VERIFICADOR'],
  ['an ordinary barcode', '7891000315507', 'SEM_MASCARA'],
  ['an ordinary barcode with another check digit', '7891000315508', 'SEM_MASCARA'],
  ['a retired prefix', etiqueta('290012301250'), 'SEM_MASCARA'],
  ['twelve digits', '200012301250', 'FORMATO'],
  ['a blank inside', '200012 012506', 'FORMATO'],
])('refuses %s', (_nome, codigo, motivo) => {
  // The inactive mask would match the label starting with 29, so that row proves that inactive
  // masks are skipped. Both ordinary barcodes give the same reason because the prefix is tested
  // before the check digit.
  const mascaras = [
    { ...peso, prefixo: '29', ativa: false },
    { ...peso, prefixo: '20' },
  ];
  expect(decodificarEtiqueta(codigo, mascaras)).toMatchObject({ ok: false, motivo });
});

// The printed value is 01255. Two decimals make it 12.55, or 12550 thousandths, and four make it
// 125.5 thousandths, rounded to 126. With twelve code digits nothing is left for the value, which
// reads as 0.
test.each([
  [{ casasDecimais: 2 }, { quantidadeMilesimos: 12550 }],
  [{ casasDecimais: 0 }, { quantidadeMilesimos: 1255000 }],
  [{ casasDecimais: 4 }, { quantidadeMilesimos: 126 }],
  // The field runs past the code and takes the check digit with it.
  [{ digitosCodigo: 8 }, { codigoBalanca: 12301, quantidadeMilesimos: 2551 }],
  [{ digitosCodigo: 12 }, { quantidadeMilesimos: 0 }],
])('reads a label with the mask %o', (mudanca, leitura) => {
  const codigo = etiqueta('200012301255');
  expect(codigo).toBe('2000123012551');
  expect(decodificarEtiqueta(codigo, [{ ...peso, ...mudanca }])).toMatchObject({ leitura });
});

// The only non-zero digit is a 2 with weight 1, so 8 completes the sum to 10.
test.each([
  ['200000000000', 8],
  ['20000000000', null],
  ['2000000000000', null],
  ['20000000000a', null],
])('gives %s the check digit %s', (digitos, esperado) => {
  expect(digitoVerificadorEan13(digitos)).toBe(esperado);
});
