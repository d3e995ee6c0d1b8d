/*
 * Runs the back-office call against a test server that can be slow, drop its answer or refuse, and
 * checks the error each case ends in. One server is started for all the tests; its faults are
 * cleared before each of them, so a failure set by one row doesn't reach the next.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { iniciarRetaguarda, type Retaguarda } from '../../testes/retaguarda';
import { chamarRetaguarda } from './chamada-retaguarda';

let retaguarda: Retaguarda;

beforeAll(async () => {
  retaguarda = await iniciarRetaguarda();
});
afterAll(() => retaguarda.fechar());
beforeEach(() => retaguarda.semFalhas());

/**
 * The 200 ms limit lies below the 400 ms delay of the first row, so that row times out. The
 * defaults are read on each call, once beforeAll has filled `retaguarda`.
 */
const chamar = (token = retaguarda.token, urlBase = retaguarda.url) =>
  chamarRetaguarda({ urlBase, token, tempoLimiteMs: 200 }, 'GET', '/api/pdv/terminal');

test.each([
  [{ atrasoMs: 400 }, 'ErroTempoEsgotado', 'A retaguarda não respondeu a tempo.'],
  [{ perderResposta: true }, 'Error', 'Sem conexão com a retaguarda.'],
  [{ recusar: { status: 409, corpo: { erro: 'Loja fechada.' } } }, 'Error', 'Loja fechada.'],
  [{ recusar: { status: 502, corpo: '<html>' } }, 'Error', 'Retaguarda respondeu 502.'],
])('fails with words for the operator: %o', async (falha, name, message) => {
  retaguarda.falhar(falha);
  await expect(chamar()).rejects.toMatchObject({ name, message });
});

test('asks nothing without a token', async () => {
  retaguarda.chamadas.length = 0;
  await expect(chamar('')).rejects.toThrow('Caixa sem token de pareamento.');
  expect(retaguarda.chamadas).toEqual([]);
});
