/*
 * Pins the Portuguese wording of past and coming times at the seconds where it changes. Those
 * cases measure from one fixed instant, so the results don't depend on when the tests run.
 */
import { expect, test } from 'vitest';
import { daquiA, desdeQuando, horaCurta } from './tempo';

const AGORA = Date.parse('2026-03-01T12:00:00Z');
const depoisDe = (segundos: number) => new Date(AGORA + segundos * 1000).toISOString();

// 3570 s are 59.5 minutes, which round to 60 and so to one hour.
test.each([
  [-600, 'agora mesmo'],
  [44, 'agora mesmo'],
  [45, 'há 1 minuto'],
  [89, 'há 1 minuto'],
  [90, 'há 2 minutos'],
  [3569, 'há 59 minutos'],
  [3570, 'há 1 hora'],
  [23.5 * 3600, 'há 1 dia'],
  [36 * 3600, 'há 2 dias'],
])('calls %d s ago "%s"', (segundos, texto) => {
  // The table counts seconds back, hence the minus: -600 lies ten minutes ahead.
  expect(desdeQuando(depoisDe(-segundos), AGORA)).toBe(texto);
});

test.each([
  [-60, 'a qualquer momento'],
  [5, 'a qualquer momento'],
  [6, 'em 6 segundos'],
  [89, 'em 89 segundos'],
  [90, 'em 2 minutos'],
])('calls %d s from now "%s"', (segundos, texto) => {
  expect(daquiA(depoisDe(segundos), AGORA)).toBe(texto);
});

// Built from local parts, the date reads 07:05:09 in whatever time zone runs the test.
test('writes the local time, and nothing for a missing one', () => {
  expect(horaCurta(new Date(2026, 2, 1, 7, 5, 9).toISOString())).toBe('07:05:09');
  for (const ausente of [null, undefined, '', 'ontem']) {
    expect([horaCurta(ausente), desdeQuando(ausente), daquiA(ausente)]).toEqual([null, null, null]);
  }
});
