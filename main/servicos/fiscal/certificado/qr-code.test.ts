/*
 * Checks the text of the QR code for normal and offline notes, and the refusal of incomplete data.
 * Each case starts from the valid `NOTA` and overrides what it is about. The expected hash is
 * computed here over the parameters followed by the trimmed token.
 */
import { createHash } from 'node:crypto';
import { expect, test } from 'vitest';
import { type DadosQrCode, montarQrCode } from './qr-code';

const CHAVE = '35260898765432000100650010000001231876543217';
/**
 * The spaces around address, identifier and token must disappear, and "000001" must come out as 1.
 */
const NOTA: DadosQrCode = {
  chaveAcesso: CHAVE,
  ambiente: 'HOMOLOGACAO',
  urlConsultaQr: ' https://www.nfce.fazenda.sp.gov.br/qrcode ',
  idCsc: ' 000001 ',
  tokenCsc: 'ABC-123 ',
  tipoEmissao: 1,
  emitidaEm: new Date('2026-09-05T02:30:00Z'),
  valorTotal: 12.5,
  digestValue: 'aZ+=',
};
const hash = (texto: string) => createHash('sha1').update(texto).digest('hex').toUpperCase();

test('writes the address, the parameters and the hash that only the store can make', () => {
  const normal = `${CHAVE}|2|2|1`;
  expect(montarQrCode(NOTA)).toBe(
    `https://www.nfce.fazenda.sp.gov.br/qrcode?p=${normal}|${hash(`${normal}ABC-123`)}`,
  );
  const producao = `${CHAVE}|2|1|1`;
  // An address that already ends in "?p=" gets no second one.
  expect(montarQrCode({ ...NOTA, ambiente: 'PRODUCAO', urlConsultaQr: 'http://uf/?p=' })).toBe(
    `http://uf/?p=${producao}|${hash(`${producao}ABC-123`)}`,
  );
});

test('shows an offline note with the day that it writes, its total and its digest', () => {
  // 02:30 UTC on the 5th is 23:30 on the 4th in São Paulo, hence "04"; "aZ+=" becomes 61 5a 2b 3d.
  const contingencia = `${CHAVE}|2|2|04|12.50|615a2b3d|1`;
  expect(montarQrCode({ ...NOTA, tipoEmissao: 9 })).toBe(
    `https://www.nfce.fazenda.sp.gov.br/qrcode?p=${contingencia}|${hash(`${contingencia}ABC-123`)}`,
  );
});

test.each([
  [{ chaveAcesso: CHAVE.slice(1) }, 'A chave de acesso tem 44 dígitos.'],
  [{ tokenCsc: ' ' }, 'CSC ausente: sem ele o QR Code nasce inconsultável.'],
  [{ idCsc: 'CSC1' }, 'O identificador do CSC precisa ser um número'],
  [{ idCsc: '' }, 'O identificador do CSC precisa ser um número'],
  [
    { tipoEmissao: 9, digestValue: '' },
    'QR Code de contingência exige data de emissão, valor total e DigestValue.',
  ],
])('refuses %o', (errado, mensagem) => {
  expect(() => montarQrCode({ ...NOTA, ...errado })).toThrow(mensagem);
});
