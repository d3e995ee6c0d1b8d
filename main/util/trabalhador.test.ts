/*
 * Starts a real thread and checks its first message; `once` gives the event's arguments as an
 * array.
 */
import { once } from 'node:events';
import { expect, test } from 'vitest';
import { abrirTrabalhador } from './trabalhador';

test('runs a script of the source in a thread of its own', async () => {
  const trabalhador = abrirTrabalhador(new URL('../../testes/apoio/eco.trabalhador', import.meta.url), 'oi');
  expect(await once(trabalhador, 'message')).toEqual([{ workerData: 'oi', id: 36 }]);
});
