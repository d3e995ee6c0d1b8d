/*
 * Checks the texts shown for a fiscal note and the parsing of its list filters. Values not known
 * yet are written as a dash, and filter texts outside the offered options become null.
 */
import { expect, test } from 'vitest';
import {
  formatarNumeroNfce,
  formatarSerieNfce,
  GRUPOS_NFCE,
  rotuloClienteNfce,
  rotuloTipoEmissao,
  STATUS_NFCE_TELA,
  statusNfceDoFiltro,
  textoTentativas,
  tpEmisDoFiltro,
} from './apresentacao';

test('shows every state on one card', () => {
  // Sorting both sides ignores order but keeps duplicates, so a status missing from the groups or
  // placed in two of them fails.
  expect(Object.values(GRUPOS_NFCE).flat().sort()).toEqual([...STATUS_NFCE_TELA].sort());
});

test('takes from a filter only what it offers', () => {
  expect(['REJEITADA', 'rejeitada', 'TODAS'].map(statusNfceDoFiltro)).toEqual(['REJEITADA', null, null]);
  // Type 2 can't be filtered by, although it still gets a label below.
  expect(['1', '9', '', '2'].map(tpEmisDoFiltro)).toEqual([1, 9, null, null]);
});

test('writes what a note has not got yet as a dash', () => {
  expect([123, 1_234_567_890, null].map(formatarNumeroNfce)).toEqual(['000000123', '1234567890', '-']);
  expect([1, null].map(formatarSerieNfce)).toEqual(['001', '-']);
  expect([1, 9, 2, null].map(rotuloTipoEmissao)).toEqual(['Emissão normal', 'Off-line', 'Tipo 2', '-']);
  // Zero attempts read as a dash without a date, but as 0 once there is one.
  expect([textoTentativas(0, null), textoTentativas(0, '2026-08-15'), textoTentativas(3, null)]).toEqual([
    '-',
    '0',
    '3',
  ]);
});

// A blank name counts as missing, just like null.
test.each([
  [' Maria ', '52998224725', 'Maria (529.982.247-25)'],
  ['Maria', null, 'Maria'],
  [null, '11222333000181', '11.222.333/0001-81'],
  [' ', '', 'Consumidor final (CPF não informado)'],
])('names the customer %j with the document %j', (nome, documento, rotulo) => {
  expect(rotuloClienteNfce(nome, documento)).toBe(rotulo);
});
