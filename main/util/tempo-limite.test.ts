/*
 * Checks limitarTempo on a fake clock, with work that ends before the limit and work that fails
 * after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ErroTempoEsgotado, limitarTempo } from './tempo-limite';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test('passes on work that ends in time, and leaves no timer', async () => {
  await expect(limitarTempo(Promise.resolve(7), 1000, 'tarde')).resolves.toBe(7);
  await expect(limitarTempo(Promise.reject(new Error('sem papel')), 1000, 'tarde')).rejects.toThrow(
    'sem papel',
  );
  expect(vi.getTimerCount()).toBe(0);
});

test('stops waiting at the limit, and ignores what the work reports later', async () => {
  // The test runner fails the run on any rejection that nobody handled.
  const lenta = new Promise((_, recusar) => setTimeout(() => recusar(new Error('caiu')), 5000));
  // The expectation listens before the clock moves, so the rejection at 1000 ms finds a handler.
  const espera = expect(limitarTempo(lenta, 1000, 'A balança não respondeu')).rejects.toThrow(
    new ErroTempoEsgotado('A balança não respondeu'),
  );
  await vi.advanceTimersByTimeAsync(1000);
  await espera;
  // Goes past the 5000 ms at which the work itself fails, long after the race was decided.
  await vi.advanceTimersByTimeAsync(5000);
});
