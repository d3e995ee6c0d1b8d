/*
 * Exercises login and PIN checking through the session handlers, with a test database and a faked
 * clock. The clock lets the wait for the store server run out without real time passing.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../testes/apoio/banco';
import { ServicoSessao } from '../servicos/operadores/sessao';
import { gerarHashPin } from '../util/senha';
import type { Remetente } from './contrato';
import { tratadoresDaSessao } from './sessao';

const JANELA = {} as Remetente;
const pedidos = { descartarEdicao: async () => {} };
let teste: BancoDeTeste;
let sessao: ServicoSessao;

beforeEach(() => {
  // Must be in place before the login starts its time limit.
  vi.useFakeTimers();
  teste = abrirBancoDeTeste();
  sessao = new ServicoSessao(teste.banco, 'balcao-1');
});
afterEach(() => {
  vi.useRealTimers();
  teste.fechar();
});

const cadastrar = () =>
  teste.banco
    .prepare(
      `insert into usuario_operador (id, organizacao_id, nome, codigo_operador, pin_hash, atualizado_em)
       values ('op-1', 'org', 'Joana', 1, ?, '')`,
    )
    .run(gerarHashPin('4862'));

// Only the first case registers Joana, and does so during the synchronisation. In the other two
// nobody is registered, so the login is refused, but it must still answer.
test.each([
  ['knows who was registered this morning', async () => void cadastrar(), true],
  ['decides by itself when the store server fails', () => Promise.reject(new Error('sem rede')), false],
  ['waits 3 s for a store server that does not answer', () => new Promise(() => {}), false],
])('handles a login on a counter: %s', async (_, sincronizar, entra) => {
  const { login } = tratadoresDaSessao({ sessao, pedidos, catalogoBalcao: { sincronizar } });
  // Not awaited yet: in the third case it settles only once the clock moves.
  const resposta = login(JANELA, '1', '4862');
  // Exactly the limit that the login handler sets for the synchronisation.
  await vi.advanceTimersByTimeAsync(3000);
  expect((await resposta).ok).toBe(entra);
});

test('gives no way to talk the clock out of the hold', async () => {
  cadastrar();
  sessao.entrar(1, '4862');
  const { conferirPin } = tratadoresDaSessao({ sessao, pedidos, catalogoBalcao: null });
  // Five wrong PINs are enough to start the hold.
  for (let vez = 0; vez < 5; vez++) conferirPin(JANELA, '0000');
  // The cast lets a third argument through, which the handler's type does not allow.
  const comRelogio = conferirPin as (...argumentos: unknown[]) => unknown;
  // The right PIN with a time 60 s ahead is still refused, because the handler passes on the PIN
  // alone.
  expect(comRelogio(JANELA, '4862', Date.now() + 60_000)).toMatchObject({ ok: false });
});
