/*
 * Checks that the print queue runs its tasks in order and one at a time, and goes on after a
 * failed task.
 */
import { expect, test } from 'vitest';
import { criarFilaDeImpressao } from './fila-segundo-plano';

test('prints one document after the other, whatever happens to each', async () => {
  const passos: string[] = [];
  const fila = criarFilaDeImpressao();
  const documento = (nome: string, falha?: unknown) =>
    fila.enfileirar(
      async () => {
        passos.push(`${nome} começou`);
        // Gives up a turn of the event loop, so tasks started together would mix their steps.
        await new Promise(setImmediate);
        if (falha !== undefined) throw falha;
        passos.push(`${nome} saiu`);
        // Added while c still runs: aguardarVazia has to wait for d as well.
        if (nome === 'c') documento('d');
      },
      motivo => {
        passos.push(`${nome}: ${motivo}`);
        throw new Error('ninguém para avisar');
      },
    );
  await fila.aguardarVazia();
  documento('a', new Error(' sem papel. '));
  // Neither an Error nor a text, so the default reason is used.
  documento('b', {});
  documento('c');
  expect(passos).toEqual([]);
  await fila.aguardarVazia();
  expect(passos).toEqual([
    'a começou',
    'a: sem papel',
    'b começou',
    'b: a impressora recusou',
    'c começou',
    'c saiu',
    'd começou',
    'd saiu',
  ]);
});
