/*
 * Tries the building, splitting, checking and printing of keys against one worked key, then the
 * refusals, the check digit's edge case and the random code. A fixed numeric code in the shared
 * data keeps the built keys repeatable.
 */
import { afterEach, expect, test, vi } from 'vitest';
import {
  chaveFormatada,
  chaveValida,
  type DadosChave,
  decomporChave,
  digitoVerificador,
  montarChaveAcesso,
  sortearCodigoNumerico,
} from './chave-acesso';

const DADOS: DadosChave = {
  codigoUf: 35,
  emitidaEm: new Date('2026-08-15T12:00:00Z'),
  cnpj: '98.765.432/0001-00',
  modelo: 65,
  serie: 1,
  numero: 123,
  tipoEmissao: 1,
  codigoNumerico: 87654321,
};
/**
 * Reads as 35, 26, 08, the fourteen digits of the CNPJ, 65, 001, 000000123, 1, 87654321 and the
 * check digit 7.
 */
const CHAVE = '35260898765432000100650010000001231876543217';

// Takes the replaced random source away again, so no later test draws from it.
afterEach(() => {
  vi.restoreAllMocks();
});

test('builds the key, and a whole new one for the same note in contingency', () => {
  expect(montarChaveAcesso(DADOS)).toBe(CHAVE);
  expect(montarChaveAcesso({ ...DADOS, tipoEmissao: 9 })).toBe(
    '35260898765432000100650010000001239876543212',
  );
  // A longer code keeps its last eight digits: 987654321 becomes 87654321 and the key stays the
  // same.
  expect(montarChaveAcesso({ ...DADOS, codigoNumerico: 987654321 })).toBe(CHAVE);
});

test('takes the month that the note writes, whatever the zone of the computer', () => {
  // Still 23:59:59 on 31 August at three hours behind UTC, but already September at offset 0.
  const viradaDoMes = new Date('2026-09-01T02:59:59Z');
  expect(montarChaveAcesso({ ...DADOS, emitidaEm: viradaDoMes }).slice(2, 6)).toBe('2608');
  expect(montarChaveAcesso({ ...DADOS, emitidaEm: viradaDoMes, minutosDeFuso: 0 }).slice(2, 6)).toBe('2609');
});

test('splits, prints and checks a key, punctuated or not', () => {
  const impressa = '3526 0898 7654 3200 0100 6500 1000 0001 2318 7654 3217';
  expect(chaveFormatada(CHAVE)).toBe(impressa);
  expect(decomporChave(impressa)).toEqual({
    codigoUf: 35,
    ano: 26,
    mes: 8,
    cnpj: '98765432000100',
    modelo: 65,
    serie: 1,
    numero: 123,
    tipoEmissao: 1,
    codigoNumerico: 87654321,
    digito: 7,
  });
  expect([impressa, CHAVE.replace('7', '8'), CHAVE.slice(1), ''].map(chaveValida)).toEqual([
    true,
    false,
    false,
    false,
  ]);
  expect(() => decomporChave(CHAVE.slice(1))).toThrow('A chave de acesso tem 44 dígitos.');
});

test.each([
  [{ serie: 1000 }, 'Série fora da faixa 0 a 999: 1000'],
  [{ serie: -1 }, 'Série fora da faixa 0 a 999: -1'],
  [{ numero: 0 }, 'Número fora da faixa 1 a 999999999: 0'],
  [{ numero: 1_000_000_000 }, 'Número fora da faixa 1 a 999999999: 1000000000'],
  [{ cnpj: '9876543200010' }, 'CNPJ do emitente precisa ter 14 dígitos.'],
  [{ tipoEmissao: 10 }, 'Chave montada com 44 dígitos, esperado 43.'],
])('refuses %o', (errado, mensagem) => {
  expect(() => montarChaveAcesso({ ...DADOS, ...errado })).toThrow(mensagem);
});

test('writes 0 where the check digit would have two figures', () => {
  // Weighted, 43 ones sum to 229, remainder 9, hence 2; zeros leave remainder 0, written as 0.
  expect([digitoVerificador('0'.repeat(43)), digitoVerificador('1'.repeat(43))]).toEqual([0, 2]);
});

test('never draws the note number as its code, and always ends', () => {
  // 123 equals the note number, 4,294,967,295 lies above the draw limit, 123 collides again and
  // 456 is accepted. Once the list is empty, each draw gives 7.
  const sorteios = [123, 4_294_967_295, 123, 456];
  vi.spyOn(crypto, 'getRandomValues').mockImplementation(vetor => {
    (vetor as unknown as Uint32Array)[0] = sorteios.shift() ?? 7;
    return vetor;
  });
  expect(sortearCodigoNumerico(123)).toBe(456);
  // Sixteen draws of 7 in a row end in the neighbour below.
  expect(sortearCodigoNumerico(7)).toBe(6);
});
