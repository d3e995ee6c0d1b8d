/*
 * Checks the two ways to a salesperson, narrowing a list while typing and finding one by the
 * complete code.
 */
import { expect, test } from 'vitest';
import { filtrarVendedores, vendedorPeloCodigo } from './vendedores';

const vendedores = [
  { id: 'd', codigo: 10, nome: 'João' },
  { id: 'a', codigo: 1, nome: 'Conceição' },
  { id: 'b', codigo: 21, nome: 'Joana' },
  { id: 'c', codigo: 100, nome: 'Inácio' },
];

// Order counts here: "1" puts code 1 before 10, though 10 stands first in the list.
test.each([
  [' ', [10, 1, 21, 100]],
  ['1', [1, 10, 100]],
  ['2', [21]],
  ['01', [1]],
  ['JOA', [10, 21]],
  ['ceicao', [1]],
])('narrows the list by "%s" to %j', (digitado, codigos) => {
  expect(filtrarVendedores(vendedores, digitado).map(v => v.codigo)).toEqual(codigos);
});

// Leading zeros are accepted up to nine digits; the last case has ten.
test.each([
  ['0021', 'b'],
  ['2', null],
  ['', null],
  ['21a', null],
  ['0000000021', null],
])('finds by the code "%s" the salesperson %s', (digitado, id) => {
  expect(vendedorPeloCodigo(vendedores, digitado)?.id ?? null).toBe(id);
});
