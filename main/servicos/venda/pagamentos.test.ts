/*
 * Builds a fresh test terminal for each test, with one item of 60 000 centavos on the sale, and
 * then adds, refuses and removes payments against that total. Nearly every check compares the
 * whole answer or the stored list of payments, so both the error texts and the saved fields are
 * pinned. A debt is tested twice on its way through: when the payment is added and again when the
 * sale is finalised, since the customer can change in between.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import type { EntradaPagamento } from '../../../compartilhado/api';
import { montarTerminal, type TerminalDeTeste } from '../../../testes/apoio/venda';
import { gravarConfiguracao } from '../../dados/configuracao';

let t: TerminalDeTeste;

beforeEach(() => {
  // Late in the evening: in London the next day has begun.
  t = montarTerminal({ agora: () => new Date(2026, 11, 21, 22, 30) });
  // This price is the total of every sale below, because the setup enters the product once at its
  // end.
  t.produto(1, 60_000);
  t.forma('Dinheiro', 'DINHEIRO');
  t.forma('PIX', 'PIX');
  t.forma('Débito', 'CARTAO_DEBITO');
  // The flags make both slip numbers compulsory, and the cap of 6 is what the case with 7
  // instalments runs into.
  t.forma('Crédito', 'CARTAO_CREDITO', { maximo_parcelas: 6, exige_nsu: 1, exige_autorizacao: 1 });
  t.forma('Crediário', 'PRAZO');
  // A term of its own makes this a fixed-term form, unlike Crediário, whose first due date comes
  // from the configuration.
  t.forma('28 dias', 'PRAZO', { prazo_dias: 28, parcelas: 3 });
  t.cliente('Ana', 50_000);
  t.cliente('Bia', 99_999, { crediario_bloqueado: 1 });
  t.cliente('Rui', 100_000);
  t.venda.lancarEntrada('1');
});
afterEach(() => t.fechar());

/**
 * Forms are found by the name they were set up with, so the name doubles as the id here.
 */
const pagar = (finalizadoraId: string, valorCentavos: number, outros: Partial<EntradaPagamento> = {}) =>
  t.venda.adicionarPagamento({ finalizadoraId, valorCentavos, ...outros });

/**
 * Spaces and lower case are deliberate: the stored payment must hold '123' and 'VISA'.
 */
const cartao = { nsu: ' 123 ', autorizacao: 'A9', bandeira: ' visa' };

test('keeps the change of cash, and caps every other form at what is still owed', () => {
  // Slip data sent with a form that is no card is dropped, which the null `nsu` further down
  // confirms.
  expect(pagar('PIX', 56_250, cartao)).toMatchObject({ dados: { restanteCentavos: 3750 } });
  // One centavo above the 3750 still owed is enough for a refusal.
  expect(pagar('PIX', 3751)).toEqual({
    ok: false,
    erro: 'PIX não aceita valor acima do restante (R$ 37,50)',
  });
  // The amount received outranks `valorCentavos`: of 10 000 handed over, 3750 pays the rest and
  // 6250 goes back.
  expect(pagar('Dinheiro', 1, { valorRecebidoCentavos: 10_000 })).toMatchObject({
    ok: true,
    dados: { restanteCentavos: 0, trocoCentavos: 6250 },
  });
  expect(t.venda.estado().pagamentos).toMatchObject([
    { valorCentavos: 56_250, valorRecebidoCentavos: null, nsu: null, parcelas: 1 },
    { valorCentavos: 3750, valorRecebidoCentavos: 10_000, trocoCentavos: 6250 },
  ]);
  expect(pagar('Dinheiro', 100)).toEqual({ ok: false, erro: 'A venda já está totalmente paga' });
});

// Each row breaks one rule and satisfies those tested before it. The row with 7 instalments
// therefore carries complete slip data, or the missing NSU would be reported first.
test.each<[string, number, Partial<EntradaPagamento>, string]>([
  ['Cheque', 100, {}, 'Finalizadora não encontrada'],
  ['Dinheiro', 0, {}, 'Informe o valor recebido'],
  ['Dinheiro', Number.NaN, {}, 'Informe o valor recebido'],
  ['PIX', 10.5, {}, 'Informe um valor maior que zero'],
  ['Crédito', 100, { autorizacao: 'A9' }, 'Crédito exige o NSU impresso no comprovante'],
  ['Crédito', 100, { nsu: '1', autorizacao: ' ' }, 'Crédito exige o código de autorização do comprovante'],
  ['Crédito', 100, { ...cartao, parcelas: 7 }, 'Crédito aceita no máximo 6x'],
  ['PIX', 100, { parcelas: 2.5 }, 'Digite quantas vezes, de 1 a 99.'],
  ['Crediário', 100, {}, 'Crediário exige cliente vinculado (F2)'],
])('refuses %s %s %o', (forma, valor, entrada, erro) => {
  expect(pagar(forma, valor, entrada)).toEqual({ ok: false, erro });
  // A refusal must leave the sale as it was, with no half-accepted payment.
  expect(t.venda.estado().pagamentos).toEqual([]);
});

test('agrees instalments and due dates on the shop calendar', () => {
  // Text that is no number makes the reader fall back to 30 days, so 21 December leads to 20
  // January.
  gravarConfiguracao(t.banco, 'prazoPrimeiroVencimentoDias', 'trinta');
  t.venda.vincularCliente('Rui');
  pagar('Crédito', 10_000, { ...cartao, parcelas: 6 });
  // Debit is always stored as one payment, whatever number was asked for.
  pagar('Débito', 10_000, { parcelas: 3 });
  // Zero instalments are raised to 1 instead of being refused.
  pagar('Crediário', 10_000, { parcelas: 0 });
  // The form supplies what the entry leaves out: 3 instalments, the first 28 days after 21
  // December, on 18 January.
  pagar('28 dias', 10_000);
  pagar('28 dias', 10_000, { parcelas: 2, primeiroVencimento: '2027-02-10' });
  expect(t.venda.estado().pagamentos).toMatchObject([
    { parcelas: 6, bandeira: 'VISA', nsu: '123', autorizacao: 'A9', primeiroVencimento: null },
    { parcelas: 1, bandeira: null, intervaloDias: null },
    { parcelas: 1, primeiroVencimento: '2027-01-20', intervaloDias: null },
    { parcelas: 3, primeiroVencimento: '2027-01-18', intervaloDias: 30 },
    { parcelas: 2, primeiroVencimento: '2027-02-10', intervaloDias: 30 },
  ]);
});

test('sells on credit up to the limit, and above it once with a release', () => {
  t.venda.vincularCliente('Bia');
  // The block counts before the limit: 100 centavos would fit easily into Bia's 99 999.
  expect(pagar('Crediário', 100)).toMatchObject({ erro: 'Bia está bloqueado para crediário' });
  t.venda.vincularCliente('Ana');
  const recusa = pagar('Crediário', 60_000);
  expect(recusa).toEqual({
    ok: false,
    erro: 'Limite disponível de R$ 500,00 insuficiente. Estouro de R$ 100,00.',
    liberacao: {
      acao: 'LIMITE_CREDITO_EXCEDIDO',
      titulo: 'Venda a prazo acima do limite',
      alvoItemId: null,
      clienteId: 'Ana',
      valorCentavos: 60_000,
      contexto: { cliente: 'Ana', limiteCredito: 500, saldoDevedor: 0, valorVenda: 600, totalCupom: 600 },
    },
  });
  const liberacaoId = t.aprovar(recusa);
  const paga = pagar('Crediário', 60_000, { liberacaoId });
  expect(paga).toMatchObject({ ok: true, dados: { restanteCentavos: 0 } });
  t.venda.removerPagamento(t.venda.estado().pagamentos[0]!.id);
  // Removing the payment doesn't give the release back, so the same id can't cover a second debt.
  expect(pagar('Crediário', 60_000, { liberacaoId })).toMatchObject({ ok: false });
});

describe('customer of a debt', () => {
  // Runs after the outer setup. Rui's limit of 100 000 admits the full 60 000, so each test starts
  // with a paid sale.
  beforeEach(() => {
    t.venda.vincularCliente('Rui');
    pagar('Crediário', 60_000);
  });

  test('settles no debt without a customer', async () => {
    t.venda.vincularCliente(null);
    expect(await t.venda.finalizar()).toEqual({ ok: false, erro: 'Crediário exige cliente vinculado (F2)' });
  });

  // Changing the customer leaves the payments in place, so the debt accepted for Rui has to pass
  // again for whoever is linked at the end. The approval works here without its id being handed to
  // `finalizar`.
  test('checks another customer before settling the debt', async () => {
    t.venda.vincularCliente('Bia');
    expect(await t.venda.finalizar()).toMatchObject({ erro: 'Bia está bloqueado para crediário' });
    t.venda.vincularCliente('Ana');
    const recusa = await t.venda.finalizar();
    expect(recusa).toMatchObject({ liberacao: { clienteId: 'Ana', valorCentavos: 60_000 } });
    t.aprovar(recusa);
    expect(await t.venda.finalizar()).toMatchObject({ ok: true });
  });
});

test('formats the document on the note, and refuses one that does not exist', () => {
  expect(t.venda.definirCpfNaNota('52998224725')).toMatchObject({ dados: { cpfNaNota: '529.982.247-25' } });
  // A refused document doesn't erase the one accepted before it.
  expect(t.venda.definirCpfNaNota('111.111.111-11')).toEqual({ ok: false, erro: 'CPF ou CNPJ inválido' });
  expect(t.venda.estado().cpfNaNota).toBe('529.982.247-25');
  // Blank text counts as no document and clears the field.
  expect(t.venda.definirCpfNaNota(' ')).toMatchObject({ dados: { cpfNaNota: null } });
  expect(t.venda.vincularCliente('ninguém')).toEqual({ ok: false, erro: 'Cliente não encontrado' });
  expect(t.venda.removerPagamento('x')).toEqual({ ok: false, erro: 'Pagamento não encontrado' });
});
