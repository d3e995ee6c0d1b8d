/*
 * Exercises the cash handlers against a cash service set up anew before each test. The helper
 * montar joins that service with quiet stubs for returns, receipts and the treasury, and a test
 * replaces just the part it is about. Some tests open the shift on the service itself, which keeps
 * the handler's own checks out of the preparation. Answers, stored movements and printed documents
 * are then compared.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type CaixaDeTeste, montarCaixa } from '../../testes/apoio/caixa';
import { type ContextoDoCaixa, tratadoresDoCaixa } from './caixa';
import type { Remetente } from './contrato';

/**
 * An empty object will do, because the cash handlers ignore their first argument.
 */
const JANELA = {} as Remetente;
let t: CaixaDeTeste;

beforeEach(() => {
  t = montarCaixa();
});
afterEach(() => t.fechar());

/**
 * The spread comes last, so an override replaces a whole entry such as pedidos, not single methods
 * inside it.
 */
const montar = (outros: Partial<ContextoDoCaixa> = {}, aposFechamento = () => {}) =>
  tratadoresDoCaixa(
    {
      caixa: t.caixa,
      liberacao: t.liberacao,
      identidade: { revogado: () => false },
      pedidos: { trazerDevolucoesDoTurno: async () => {} },
      crediario: { repetir: async () => {} },
      sync: { contasTesouraria: async () => null },
      ...outros,
    },
    { aposFechamento },
  );
/** What a page may send whatever the types say. */
const qualquer = (valor: unknown) => valor as never;

test('bars only the opening on a revoked terminal', async () => {
  // Opened on the service, since the handler under test would refuse this terminal.
  await t.caixa.abrir(0);
  const caixa = montar({ identidade: { revogado: () => true } });
  expect(await caixa.abrir(JANELA, 0)).toMatchObject({
    erro: expect.stringContaining('bloqueado na retaguarda'),
  });
  expect(await caixa.suprimento(JANELA, 100, 'Fundo')).toMatchObject({ ok: true });
  expect(await caixa.fechar(JANELA, [], '')).toMatchObject({ ok: true });
});

// The opening is listed as a movement too, so three accounts come back: null for the opening, the
// 75 letters cut to 60, and null for the empty text. The withdrawal passes false for printing and
// leaves no paper, while the 0 of the supply still prints.
test('cuts the destination account and stores none for an empty one', async () => {
  const caixa = montar();
  await caixa.abrir(JANELA, 1000);
  await caixa.sangria(JANELA, 100, 'Cofre', null, null, false, '', 'x'.repeat(75));
  await caixa.suprimento(JANELA, 100, 'Fundo', null, qualquer(0), '');
  const contas = (await caixa.movimentos(JANELA)).map(({ contaDestino }) => contaDestino);
  expect(contas).toEqual([null, 'x'.repeat(60), null]);
  // Only an exact false keeps the receipt from printing.
  expect(t.impressos.map(({ documento }) => documento)).toEqual(['Comprovante de suprimento']);
});

test('brings returns and receipts of the shift before it counts, and copies the database after a closing', async () => {
  await t.caixa.abrir(10_000);
  const aposFechamento = vi.fn();
  // The mock counts a call before it runs the body, so the length is 1 during the first call. The
  // return is entered once, however often the shift is completed.
  const trazerDevolucoesDoTurno = vi.fn(async () => {
    if (trazerDevolucoesDoTurno.mock.calls.length === 1) t.devolver('dinheiro', 4000);
  });
  const repetir = vi.fn(async () => {
    if (repetir.mock.calls.length > 1) return;
    const pagamentos = [{ finalizadoraId: 'dinheiro', valorCentavos: 500 }];
    const recebimento = { clienteNome: 'Ana', pagamentos, trocoCentavos: 0, quantidadeTitulos: 1 };
    await t.caixa.registrarRecebimentoTitulo(recebimento);
  });
  const caixa = montar({ pedidos: { trazerDevolucoesDoTurno }, crediario: { repetir } }, aposFechamento);
  // 10000 from the opening, less 4000 returned, plus 500 received, makes 6500. The sum is right
  // only if both were awaited before counting.
  expect(await caixa.resumoFechamento(JANELA)).toMatchObject({ dados: { saldoEmCaixaCentavos: 6500 } });
  for (const id of ['', null, 5]) {
    expect(await caixa.resumoFechamento(JANELA, qualquer(id))).toMatchObject({
      erro: 'Informe o caixa anterior.',
    });
  }
  expect(await caixa.fechar(JANELA, [])).toMatchObject({ ok: false });
  expect(aposFechamento).not.toHaveBeenCalled();
  await caixa.fechar(JANELA, [{ finalizadoraId: 'dinheiro', valorCentavos: 6500 }]);
  expect(aposFechamento).toHaveBeenCalledOnce();
  // The summary, the refused closing and the accepted one make three. The summaries with an
  // invalid id are turned away before anything is fetched.
  expect(trazerDevolucoesDoTurno).toHaveBeenCalledTimes(3);
  expect(repetir).toHaveBeenCalledTimes(3);
});

test('keeps the last accounts of the treasury for when it does not answer', async () => {
  // An empty list and a null both count as no answer, so the first list has to survive the second
  // and third call.
  const respostas = [['Cofre da loja', 'Banco'], [], null];
  const caixa = montar({ sync: { contasTesouraria: async () => respostas.shift() ?? null } });
  const contas = ['Cofre da loja', 'Banco'];
  expect(await caixa.contasDestino(JANELA)).toEqual({ contas, daTesouraria: true });
  expect(await caixa.contasDestino(JANELA)).toEqual({ contas, daTesouraria: false });
  expect(await caixa.contasDestino(JANELA)).toEqual({ contas, daTesouraria: false });
});

test('shows the totals of the day to a supervisor only', async () => {
  await t.caixa.abrir(10_000);
  const resumo = montar().resumoDoDia;
  expect(await resumo(JANELA, 'ana', '1234')).toEqual({ ok: false, erro: 'Fiscal ou senha não confere.' });
  // Replaces the real check, which refused the same name and password just before. The name in the
  // answer comes from this result, not from what was typed.
  const conferirFiscal = () => ({ ok: true, dados: { nome: 'Ana' } }) as const;
  expect(await montar({ liberacao: { conferirFiscal } }).resumoDoDia(JANELA, 'ana', '1234')).toMatchObject({
    dados: { fiscalNome: 'Ana', dinheiroEmCaixaCentavos: 10_000 },
  });
});

test('reads a blind closing and the kind of movement strictly', async () => {
  const caixa = montar();
  expect(await caixa.definirFechamentoAsCegas(JANELA, false)).toBe(false);
  // Anything but an exact false switches blind closing on, and a kind in lower case falls back to
  // SANGRIA, whose reasons are the ones listed here.
  expect(await caixa.definirFechamentoAsCegas(JANELA, qualquer(0))).toBe(true);
  expect(await caixa.motivosMovimento(JANELA, qualquer('suprimento'))).toEqual([
    'Vale (adiantamento a funcionário)',
  ]);
});
