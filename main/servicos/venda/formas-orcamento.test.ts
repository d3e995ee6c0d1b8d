/*
 * Runs quotes through a test terminal and checks which payment forms it accepts, what they turn
 * into at the register and what survives a change of total, customer or form. Each test starts
 * from one quote of three units at 40_000 cents, 120_000 in all, dated 1 March 2026 at noon, and
 * the test bodies change that quote through the terminal or its database. The clock is a variable
 * that the terminal reads through a closure, so a test moves time by assigning it. Customer Ana
 * has 50_000 of credit, which puts the full quote above her limit and half of it below.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import type { EntradaFormaOrcamento } from '../../../compartilhado/api';
import { montarTerminal, type TerminalDeTeste } from '../../../testes/apoio/venda';

/**
 * Replaced before each test, so neither a payment nor a release carries over to the next one.
 */
let t: TerminalDeTeste;
let itemId: string;
let agora: Date;

beforeEach(() => {
  agora = new Date(2026, 2, 1, 12);
  // The closure reads the variable again on each call; passing the date itself would freeze the
  // clock for the test that moves it.
  t = montarTerminal({ agora: () => agora });
  t.produto(1, 40_000);
  t.forma('Dinheiro', 'DINHEIRO');
  t.forma('PIX', 'PIX', { pix_dinamico: 1 });
  t.forma('Crédito', 'CARTAO_CREDITO', { maximo_parcelas: 6, exige_nsu: 1 });
  t.forma('Crediário', 'PRAZO');
  // A form with its own fixed term: 28 days from 1 March gives 29 March as the first due date, the
  // one several tests expect.
  t.forma('28 dias', 'PRAZO', { prazo_dias: 28, parcelas: 3, intervalo_dias: 15 });
  t.cliente('Ana', 50_000);
  t.venda.lancarEntrada('3*1');
  // Quantities are in thousandths from here on, so 1000 sets this line to one unit and the total
  // to 40_000.
  itemId = t.venda.estado().ultimoItemId!;
});
afterEach(() => t.fechar());

/**
 * Shorthand for the grid: form, amount and optional extras per line. The same terminal method
 * takes a plain form id when one form pays for everything.
 */
const escolher = (linhas: [string, number, Partial<EntradaFormaOrcamento>?][], liberacaoId?: string) =>
  t.venda.escolherFormaOrcamento(
    linhas.map(([finalizadoraId, valorCentavos, outros]) => ({ finalizadoraId, valorCentavos, ...outros })),
    liberacaoId,
  );
const pagamentos = () => t.venda.estado().pagamentos;

const TROCAR_A_FORMA = 'Altere o orçamento, troque a forma de pagamento e grave de novo.';

describe('a grid of lines', () => {
  test.each<[Parameters<typeof escolher>[0], string]>([
    [[], 'Lance de 1 a 99 formas de pagamento.'],
    [[['Dinheiro', 0]], 'Informe um valor maior que zero em cada forma.'],
    [[['Cheque', 1]], 'Forma de pagamento não encontrada. Sincronize e tente de novo.'],
    [
      [['Crediário', 2, { parcelas: 3 }]],
      'Informe de 1 a 99 parcelas, com pelo menos um centavo por parcela.',
    ],
    [[['Crédito', 120_000, { parcelas: 7 }]], 'Crédito parcela em até 6 vezes.'],
    [
      [['Crediário', 120_000, { intervaloDias: 0 }]],
      'Informe prazo de 0 a 3650 dias e intervalo de 1 a 3650 dias.',
    ],
    [
      [['Dinheiro', 120_001]],
      'A soma das formas deve ser igual ao total do orçamento. No balcão não há troco.',
    ],
    [[['28 dias', 120_000]], 'Esta forma exige cliente: escolha o cliente (F8) antes de gravar.'],
  ])('refuses %j', (linhas, erro) => {
    // A refusal has to leave the quote without a form, so the second check matters as much as the
    // message.
    expect(escolher(linhas)).toEqual({ ok: false, erro });
    expect(t.venda.estado().formaPagamento).toBeNull();
  });

  test('turns the lines into payments at the register, but for those that a card or a phone confirms there', () => {
    t.venda.vincularCliente('Ana');
    escolher([
      ['Dinheiro', 50_000],
      ['PIX', 20_000],
      ['Crédito', 20_000],
      ['28 dias', 30_000],
    ]);
    // PIX and Crédito, 20_000 each, wait for the operator, which leaves 40_000 to receive.
    expect(t.venda.aplicarPagamentosOrcamento()).toMatchObject({ dados: { restanteCentavos: 40_000 } });
    expect(pagamentos()).toMatchObject([
      { finalizadoraId: 'Dinheiro', valorRecebidoCentavos: 50_000, trocoCentavos: 0 },
      { finalizadoraId: '28 dias', parcelas: 3, intervaloDias: 15, primeiroVencimento: '2026-03-29' },
    ]);
  });

  test('keeps the agreed due date until it has passed, and counts from the sale then', () => {
    t.venda.vincularCliente('Ana');
    escolher([
      ['Dinheiro', 80_000],
      ['Crediário', 20_000, { primeiroVencimentoDias: 10 }],
      ['28 dias', 20_000],
    ]);
    // Applies the same quote on a given day of March and then removes the payments, so that the
    // next day starts from an empty list.
    const vencimentos = (dia: number) => {
      agora = new Date(2026, 2, dia, 12);
      t.venda.aplicarPagamentosOrcamento();
      const datas = pagamentos().map(pagamento => pagamento.primeiroVencimento);
      for (const { id } of pagamentos()) t.venda.removerPagamento(id);
      return datas;
    };
    // The 11th itself still counts as in time: a date has passed only from the following day.
    expect(vencimentos(11)).toEqual([null, '2026-03-11', '2026-03-29']);
    // Both dates are over by the 30th. Crediário falls back to 30 days from the sale, not to the
    // 10 once agreed, and 28 dias counts its 28 days again.
    expect(vencimentos(30)).toEqual([null, '2026-04-29', '2026-04-27']);
  });

  test('applies all lines or none', () => {
    escolher([
      ['Dinheiro', 50_000],
      ['PIX', 70_000],
    ]);
    // The cash line comes first and is accepted; the second line then fails, so an empty list
    // proves that the first was taken back.
    t.banco.exec(`update finalizadora set ativa = 0 where id = 'PIX'`);
    expect(t.venda.aplicarPagamentosOrcamento()).toEqual({
      ok: false,
      erro: `Finalizadora não encontrada. ${TROCAR_A_FORMA}`,
    });
    expect(pagamentos()).toEqual([]);
  });

  test('says how a customer who was blocked since can still pay', () => {
    t.venda.vincularCliente('Ana');
    t.venda.alterarQuantidade(itemId, 1000);
    escolher([['Crediário', 40_000]]);
    // Blocked after the form was accepted, so the refusal can come only when the register applies
    // it.
    t.banco.exec(`update cliente set crediario_bloqueado = 1 where id = 'Ana'`);
    expect(t.venda.aplicarPagamentosOrcamento()).toEqual({
      ok: false,
      erro: `Ana está bloqueado para crediário. ${TROCAR_A_FORMA}`,
    });
  });

  test('asks once for the whole debt, however it came to pass the limit', async () => {
    t.cliente('Rui', 200_000);
    t.venda.vincularCliente('Rui');
    escolher([
      ['Crediário', 40_000],
      ['28 dias', 80_000],
    ]);
    // Leaves Rui 10_000 of credit, less than the first line alone, yet the request must name both
    // lines together: 120_000.
    t.banco.exec(`update cliente set saldo_devedor_centavos = 190000 where id = 'Rui'`);
    const aoPuxar = t.venda.aplicarPagamentosOrcamento();
    expect(aoPuxar).toMatchObject({ liberacao: { clienteId: 'Rui', valorCentavos: 120_000 } });
    t.aprovar(aoPuxar);
    expect(t.venda.aplicarPagamentosOrcamento()).toMatchObject({ dados: { restanteCentavos: 0 } });

    // The release was given for Rui. With Ana on the sale the same 120_000 has to be asked for
    // again, now by the finalization.
    t.venda.vincularCliente('Ana');
    const aoFinalizar = await t.venda.finalizar();
    expect(aoFinalizar).toMatchObject({ liberacao: { clienteId: 'Ana', valorCentavos: 120_000 } });
    t.aprovar(aoFinalizar);
    expect(await t.venda.finalizar()).toMatchObject({ ok: true });
  });

  test('refuses new lines under a payment that was already confirmed', () => {
    // Carries an NSU, which makes it a confirmed receipt and no longer a mere plan.
    t.venda.adicionarPagamento({ finalizadoraId: 'Crédito', valorCentavos: 100, nsu: '1' });
    expect(escolher([['Dinheiro', 120_000]])).toEqual({
      ok: false,
      erro: 'Remova os recebimentos confirmados antes de trocar as formas do DAV.',
    });
  });
});

describe('a total that changes afterwards', () => {
  test('follows the new total with a single line, and takes out its payment', () => {
    escolher([['Dinheiro', 120_000]]);
    t.venda.aplicarPagamentosOrcamento();
    // Two units make 80_000. The single line can follow by itself, but the cash payment of 120_000
    // no longer fits and goes.
    t.venda.alterarQuantidade(itemId, 2000);
    expect(t.venda.estado()).toMatchObject({
      formaPagamento: { valorCentavos: 80_000, pagamentos: [{ valorCentavos: 80_000 }] },
      avisoFormaPagamento: null,
      pagamentos: [],
      restanteCentavos: 80_000,
    });
  });

  test('drops several lines, and says so', () => {
    escolher([
      ['Dinheiro', 50_000],
      ['PIX', 70_000],
    ]);
    // With two lines nobody can tell which one should shrink, so both go and the notice gives the
    // old and the new total.
    t.venda.alterarQuantidade(itemId, 2000);
    expect(t.venda.estado()).toMatchObject({
      formaPagamento: null,
      avisoFormaPagamento:
        'O total do orçamento mudou de R$ 1.200,00 para R$ 800,00: lance as formas de pagamento de novo.',
    });
  });

  test('never takes a debt past what was allowed', () => {
    t.venda.vincularCliente('Ana');
    t.venda.alterarQuantidade(itemId, 1000);
    escolher([['Crediário', 40_000]]);
    // Even a single line does not follow here: 80_000 would pass the 50_000 Ana has, and no
    // release covers it.
    t.venda.alterarQuantidade(itemId, 2000);
    expect(t.venda.estado().formaPagamento).toBeNull();

    const recusa = escolher([['Crediário', 80_000]]);
    expect(recusa).toMatchObject({ erro: 'Limite disponível de R$ 500,00 insuficiente.' });
    // The refusal carries the request, and its approval yields the id that the second attempt
    // hands in.
    escolher([['Crediário', 80_000]], t.aprovar(recusa));
    expect(t.venda.estado().formaPagamento).toMatchObject({
      limiteLiberadoPor: 'Fiscal',
      limiteLiberadoClienteId: 'Ana',
      limiteLiberadoCentavos: 80_000,
    });
    // The release travels with the quote: the register asks nobody.
    expect(t.venda.aplicarPagamentosOrcamento()).toMatchObject({ dados: { restanteCentavos: 0 } });
    // Three units make 120_000, above the 80_000 released, so the form and the payment already
    // applied both go.
    t.venda.alterarQuantidade(itemId, 3000);
    expect(t.venda.estado()).toMatchObject({ formaPagamento: null, pagamentos: [] });
  });
});

describe('one form for the whole quote', () => {
  test('keeps its release for this customer and up to this total', () => {
    t.venda.vincularCliente('Ana');
    // The excess is 120_000 less the limit of 50_000, hence the R$ 700,00 in the message.
    const recusa = t.venda.escolherFormaOrcamento('28 dias');
    expect(recusa).toMatchObject({
      erro: 'Limite disponível de R$ 500,00 insuficiente. Estouro de R$ 700,00.',
      liberacao: { titulo: 'Orçamento a prazo acima do limite', contexto: { valorVenda: 1200 } },
    });
    expect(t.venda.escolherFormaOrcamento('28 dias', t.aprovar(recusa))).toMatchObject({
      dados: {
        formaPagamento: {
          parcelas: 3,
          intervaloDias: 15,
          primeiroVencimento: '2026-03-29',
          limiteLiberadoCentavos: 120_000,
        },
      },
    });
    // No release id this time: same form, same customer and a total within the 120_000 released,
    // so changing the instalments asks nobody.
    expect(t.venda.escolherFormaOrcamento('28 dias', null, 2)).toMatchObject({
      dados: { formaPagamento: { parcelas: 2, limiteLiberadoPor: 'Fiscal' } },
    });
    // 160_000 is above the released 120_000, and the old release no longer serves.
    t.venda.alterarQuantidade(itemId, 4000);
    expect(t.venda.escolherFormaOrcamento('28 dias')).toMatchObject({ ok: false });
  });

  test('needs one release for the form, not one for every payment', () => {
    t.venda.vincularCliente('Ana');
    // The inner call runs first and is refused; its approval feeds the outer one, which stores a
    // release of 120_000.
    t.venda.escolherFormaOrcamento('Crediário', t.aprovar(t.venda.escolherFormaOrcamento('Crediário')));
    t.venda.alterarQuantidade(itemId, 6000);
    const pagar = (valorCentavos: number) =>
      t.venda.adicionarPagamento({ finalizadoraId: 'Crediário', valorCentavos });
    // Two payments use up exactly the 120_000 released; the third would bring the debt to 180_000
    // and is refused, although the sale of 240_000 still has room for it.
    expect([pagar(60_000).ok, pagar(60_000).ok, pagar(60_000).ok]).toEqual([true, true, false]);
  });

  test('takes the old debt out of the sale when it changes', () => {
    t.venda.alterarQuantidade(itemId, 1000);
    t.venda.vincularCliente('Ana');
    t.venda.escolherFormaOrcamento('Crediário');
    t.venda.adicionarPagamento({ finalizadoraId: 'Crediário', valorCentavos: 10_000 });
    // Cash replaces Crediário as the agreed form, so the 10_000 entered as debt must not stay
    // behind.
    t.venda.escolherFormaOrcamento('Dinheiro');
    expect(pagamentos()).toEqual([]);
  });
});
