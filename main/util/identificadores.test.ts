/*
 * Checks uuidV7 by its written form and by reading its time back.
 */
import { expect, test } from 'vitest';
import { uuidV7 } from './identificadores';

test('gives an identifier its time, version and variant', () => {
  const antes = Date.now();
  const id = uuidV7();
  expect(id).toMatch(/^[0-9a-f]{8}-[0-9a-f]{4}-7[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/);
  // The first 12 hex digits are 6 bytes of milliseconds.
  const feitoEm = Number.parseInt(id.replace('-', '').slice(0, 12), 16);
  expect(feitoEm).toBeGreaterThanOrEqual(antes);
  expect(feitoEm).toBeLessThanOrEqual(Date.now());
});
