/*
 * Follows a cash session through the service: opening, the float, the lock of another day, closing
 * and opening again. Each test gets a new register and a clock that starts at 8:00 on 2 March 2026
 * and moves only when the test sets it. The dates are built in local time because the lock
 * compares calendar days of this computer.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type CaixaDeTeste, montarCaixa } from '../../../testes/apoio/caixa';

let t: CaixaDeTeste;

beforeEach(() => {
  // Only `Date` is faked, so real timers keep running under the awaited calls. Months count from
  // zero, hence 2 for March.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 2, 8, 0) });
  t = montarCaixa();
});
afterEach(() => {
  t.fechar();
  vi.useRealTimers();
});

test('opens once, with its float in the drawer and its event on the way', async () => {
  const aberta = await t.caixa.abrir(10_000, '');
  expect(aberta).toEqual({
    ok: true,
    dados: {
      id: expect.any(String),
      terminalId: 'terminal',
      operadorAberturaId: 'joana',
      operadorAberturaNome: 'Joana',
      abertoEm: new Date().toISOString(),
      valorAberturaCentavos: 10_000,
      status: 'ABERTA',
    },
  });
  expect(t.caixa.saldoDinheiro()).toBe(10_000);
  expect(t.eventos()).toMatchObject([
    { tipo: 'CAIXA_ABERTO', payload: { id: t.caixa.sessaoAberta()!.id, valorAberturaCentavos: 10_000 } },
  ]);
  expect(await t.caixa.abrir(0)).toEqual({ ok: false, erro: 'Já existe um caixa aberto neste terminal' });
});

test('opens with an empty drawer, and not without an operator or below zero', async () => {
  expect(await t.caixa.abrir(-1)).toMatchObject({ erro: 'O valor de abertura não pode ser negativo' });
  expect(await t.caixa.abrir(0)).toMatchObject({ ok: true });
  // A float of zero leaves no movement behind, though the session is open.
  expect(t.caixa.movimentos()).toEqual([]);
  await t.caixa.fechar([]);
  // The closing ended the operator's login, so this is refused for the login and not for an open
  // session.
  expect(await t.caixa.abrir(0)).toEqual({ ok: false, erro: 'Faça o login antes de abrir o caixa' });
});

test.each([
  ['opened one minute before midnight', new Date(2026, 2, 1, 23, 59), true],
  ['opened one minute after midnight', new Date(2026, 2, 2, 0, 1), false],
  ['opened on a later day, by a clock set back since', new Date(2026, 2, 3, 8, 0), true],
])('checks whether a session %s locks: %s %s', async (_, abertura, trava) => {
  vi.setSystemTime(abertura);
  await t.caixa.abrir(0);
  // At 00:02 the session of 23:59 is three minutes old and locks, while that of 00:01 does not:
  // the day counts, not the age.
  vi.setSystemTime(new Date(2026, 2, 2, 0, 2));
  expect(t.caixa.travaDiaAnterior() !== null).toBe(trava);
});

test('holds the new day back until the old session is closed', async () => {
  await t.caixa.abrir(0);
  vi.setSystemTime(new Date(2026, 2, 3, 7, 0));
  const recusa = {
    ok: false,
    erro: 'Caixa aberto em 02/03/2026 ainda não foi fechado. Feche o caixa de 02/03/2026 para abrir o de hoje.',
    caixaDiaAnterior: { dataAbertura: '02/03/2026' },
  };
  expect(t.caixa.travaDiaAnterior()).toEqual(recusa);
  expect(await t.caixa.abrir(0)).toEqual(recusa);
  await t.caixa.fechar([]);
  // Logs in again, since the closing ended the login.
  t.entrar();
  expect(await t.caixa.abrir(0)).toMatchObject({ ok: true });
});
