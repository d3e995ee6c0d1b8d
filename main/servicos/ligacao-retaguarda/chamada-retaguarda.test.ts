/*
 * Calls a simulated back office through `ligarRetaguarda` and checks what the operator gets to
 * read when a call fails. One server lives through the whole file, so its failures are cleared
 * before each test.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { iniciarRetaguarda, type Retaguarda } from '../../../testes/retaguarda';
import { ligarRetaguarda } from './chamada-retaguarda';

let retaguarda: Retaguarda;

beforeAll(async () => {
  retaguarda = await iniciarRetaguarda();
});
afterAll(() => retaguarda.fechar());
beforeEach(() => retaguarda.semFalhas());

const chamar = ({ token = retaguarda.token, tempoLimiteMs = 10_000 } = {}) =>
  ligarRetaguarda({ ...retaguarda.acesso, token: () => token }, tempoLimiteMs)('GET', '/api/pdv/terminal');

// The first case waits 60000 ms against a limit of 50. The 409 brings its own `erro` text, which
// is passed on; the 502 brings HTML without one, so the message falls back to the status.
test.each([
  [{ atrasoMs: 60_000 }, 50, 'ErroTempoEsgotado', 'A retaguarda não respondeu a tempo.'],
  [{ perderResposta: true }, undefined, 'Error', 'Sem conexão com a retaguarda.'],
  [{ recusar: { status: 409, corpo: { erro: 'Loja fechada.' } } }, undefined, 'Error', 'Loja fechada.'],
  [{ recusar: { status: 502, corpo: '<html>' } }, undefined, 'Error', 'Retaguarda respondeu 502.'],
])('fails with words for the operator: %o', async (falha, tempoLimiteMs, name, message) => {
  retaguarda.falhar(falha);
  await expect(chamar({ tempoLimiteMs })).rejects.toMatchObject({ name, message });
});

test('says that it speaks JSON also where it sends nothing', async () => {
  const fetch = vi.spyOn(globalThis, 'fetch');
  await chamar();
  expect(fetch.mock.lastCall![1]).toMatchObject({ headers: { 'Content-Type': 'application/json' } });
  fetch.mockRestore();
});

test('asks nothing without a token', async () => {
  // The list of calls is shared with the earlier tests, so it is emptied before counting.
  retaguarda.chamadas.length = 0;
  await expect(chamar({ token: '' })).rejects.toThrow('Caixa sem token de pareamento.');
  expect(retaguarda.chamadas).toEqual([]);
});
