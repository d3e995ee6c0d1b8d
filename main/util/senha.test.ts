/*
 * Checks PIN hashes from both ends: what gerarHashPin writes, and what conferirPin accepts or
 * refuses when the stored text was put together by hand.
 */
import { scryptSync } from 'node:crypto';
import { expect, test } from 'vitest';
import { conferirPin, gerarHashPin } from './senha';

test('matches a PIN with its own hashes only', () => {
  const [um, outro] = [gerarHashPin('1234'), gerarHashPin('1234')];
  expect(um).not.toBe(outro);
  expect(um).toMatch(/^scrypt\$[0-9a-f]{32}\$[0-9a-f]{64}$/);
  expect([conferirPin('1234', um), conferirPin('1234', outro), conferirPin('1235', um)]).toEqual([
    true,
    true,
    false,
  ]);
});

test('compares a longer hash from the back office at its own length', () => {
  const sal = Buffer.from('00112233445566778899aabbccddeeff', 'hex');
  // 64 bytes instead of 32: conferirPin has to derive as many as are stored, because
  // timingSafeEqual throws on unequal lengths.
  const chave = scryptSync('9', sal, 64, { N: 16384, r: 8, p: 1 });
  expect(conferirPin('9', `scrypt$${sal.toString('hex')}$${chave.toString('hex')}`)).toBe(true);
});

const [, sal, chave] = gerarHashPin('1').split('$') as [string, string, string];
/**
 * The true key of this PIN under an empty salt, so that only the check of the form can refuse it.
 */
const semSal = scryptSync('1', '', 32).toString('hex');

// Decoding hex stops at the first pair that isn't hex: with "zz" or a lone "0" behind it, the
// right key would still come out and match.
test.each([
  ['nothing', ''],
  ['no key', `scrypt$${sal}$`],
  ['a key cut to one byte', `scrypt$${sal}$${chave.slice(0, 2)}`],
  ['a key that ends in other text', `scrypt$${sal}$${chave}zz`],
  ['half a byte too much', `scrypt$${sal}$${chave}0`],
  ['an empty salt', `scrypt$$${semSal}`],
  ['a fourth part', `scrypt$${sal}$${chave}$`],
  ['another algorithm', `Scrypt$${sal}$${chave}`],
])('matches no PIN to a stored hash with %s', (_, hash) => {
  expect(conferirPin('1', hash)).toBe(false);
});
