/*
 * Checks both outcomes of looking up a state's code; the error must quote the text as it was
 * typed.
 */
import { expect, test } from 'vitest';
import { codigoIbgeDaUf } from './ufs';

test('finds the code of a state in either case, and names the one it does not know', () => {
  expect(codigoIbgeDaUf('sp')).toBe(35);
  expect(() => codigoIbgeDaUf('ex')).toThrow('UF sem código IBGE: ex');
  expect(() => codigoIbgeDaUf('constructor')).toThrow('UF sem código IBGE: constructor');
});
