/*
 * Drives TrabalhadorVigiado with real threads but a clock set by hand, so that the pauses after a
 * failure pass without waiting. Requests go through `pedir`, and the state is read between them.
 */
import { Worker } from 'node:worker_threads';
import { afterEach, expect, test } from 'vitest';
import { abrirTrabalhador } from './trabalhador';
import { TrabalhadorVigiado } from './trabalhador-vigiado';

let vigiado: TrabalhadorVigiado<{ fazer: string }, string>;
let agora = 0;
afterEach(() => vigiado.parar());

test('names the reason where the database fails a thread before it listens', async () => {
  // Fails while the script loads, so the answer can only come from the thread's error event.
  const script = `require('better-sqlite3')('').exec('isto não é SQL')`;
  vigiado = new TrabalhadorVigiado({ abrir: () => new Worker(script, { eval: true }), nome: 'de teste' });
  await expect(vigiado.pedir({ fazer: 'a' })).rejects.toThrow('A worker de teste falhou (SQLITE_ERROR).');
});

test('starts a thread again after it failed, later each time, and then answers as before', async () => {
  const avisos: unknown[] = [];
  vigiado = new TrabalhadorVigiado({
    abrir: () => abrirTrabalhador(new URL('../../testes/apoio/obediente.trabalhador', import.meta.url), null),
    nome: 'de teste',
    tempoLimiteMs: 20_000,
    recuoMs: [10, 20],
    agora: () => agora,
    avisar: (...aviso) => avisos.push(aviso),
  });
  const pedir = (fazer: string) => vigiado.pedir({ fazer });
  expect(await Promise.all([pedir('a'), pedir('b')])).toEqual(['feito: a', 'feito: b']);

  // Whoever waits behind the one that ends it learns of it too, and it counts once.
  const recusas = await Promise.allSettled([pedir('sair'), pedir('c')]);
  expect(recusas.map(recusa => recusa.status)).toEqual(['rejected', 'rejected']);
  // Both requests fell with one failure, so the pause is the first step, 10, and not the second.
  expect([vigiado.emRecuo(), vigiado.ultimoErro]).toEqual([true, 'A worker de teste encerrou.']);
  agora = 10;
  expect(vigiado.emRecuo()).toBe(false);
  // `pedir` itself doesn't look at the pause; callers ask `emRecuo` first.
  await expect(pedir('falhar')).rejects.toThrow('falhou');
  agora = 29;
  expect(vigiado.emRecuo()).toBe(true);
  // The second failure came at 10 and its step is 20: 29 is still within the pause, 30 no longer.
  agora = 30;
  expect(await pedir('d')).toBe('feito: d');
  // Two failures, one warning; its 10 ms round to 0 seconds.
  expect([vigiado.ultimoErro, avisos]).toEqual([null, [['A worker de teste encerrou.', 0]]]);
});
