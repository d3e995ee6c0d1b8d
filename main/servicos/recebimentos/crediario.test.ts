/*
 * Drives the receipts of the caderneta through a test terminal with its own database and till,
 * against a test back office that can refuse, delay or lose its answers. A test queues a failure,
 * sends or repeats a receipt, and then looks in three places: the result for the panel, the
 * notices given to `avisar`, and the cash movements in the database. The back office is started
 * once and shared by the tests, while terminal, access and service are made anew for each. Where a
 * power cut matters, a second service is built on the same database, so what it knows can come
 * only from what was stored.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { AvisoDeRecebimento, RecebimentoCaderneta } from '../../../compartilhado/api';
import { esgotarTempo } from '../../../testes/apoio/tempo-limite';
import { montarTerminal, type TerminalDeTeste } from '../../../testes/apoio/venda';
import { iniciarRetaguarda, type Retaguarda } from '../../../testes/retaguarda';
import type { Falha } from '../../../testes/retaguarda/servidor';
import { clientePorId } from '../../dados/consultas';
import type { AcessoRetaguarda } from '../ligacao-retaguarda/acesso';
import { ServicoCrediario } from './crediario';

/**
 * Shared by the tests, so its record of calls and the receipts it has settled carry over from one
 * to the next.
 */
let retaguarda: Retaguarda;
let t: TerminalDeTeste;
let acesso: AcessoRetaguarda;
let crediario: ServicoCrediario;
let gavetas: unknown[][];

beforeAll(async () => {
  retaguarda = await iniciarRetaguarda();
});
afterAll(() => retaguarda.fechar());
beforeEach(() => {
  gavetas = [];
  // The printer never answers: nothing may wait for it.
  t = montarTerminal({
    gaveta: { abrirGaveta: (...pedido) => new Promise(() => gavetas.push(pedido)) },
  });
  t.forma('Dinheiro', 'DINHEIRO', { abre_gaveta: 1 });
  t.forma('Débito', 'CARTAO_DEBITO');
  t.cliente('Ana', 0, { codigo: 17, apelido: 'Aninha' });
  // The service is given this very object. A test that replaces `urlRetaguarda` in it therefore
  // moves a running service to another address, and the copy keeps that change away from the other
  // tests.
  acesso = { ...retaguarda.acesso };
  crediario = new ServicoCrediario(t.banco, acesso, t.caixa);
  const comum = { descricao: 'Compra', vencimento: '2026-01-10' };
  // The fields are mixed on purpose: numbers as text, text where an amount belongs, and a missing
  // `diasAtraso`. Together the titles come to 150 + 0 + 3290 + 10 = 3450 centavos.
  retaguarda.caderneta.titulos.set('Ana', [
    { ...comum, id: 'a', numero: 7, saldo: 1.5, encargos: 'isento', diasAtraso: '3' },
    { ...comum, id: 'b', numero: '8', saldo: 32.9, encargos: 0.1 },
  ]);
});
afterEach(() => {
  vi.restoreAllMocks();
  retaguarda.semFalhas();
  t.fechar();
});

/**
 * Pays title `a`, which stands at 150 centavos, with 200 in cash, so a settled receipt gives 50
 * back. It has no key of its own: unless a test adds one, `receber` makes a new key for each call.
 */
const recebimento: RecebimentoCaderneta = {
  clienteId: 'Ana',
  clienteNome: 'Ana',
  tituloIds: ['a'],
  valorRecebidoCentavos: 200,
  descontoCentavos: 0,
  pagamentos: [{ finalizadoraId: 'Dinheiro', valorCentavos: 200 }],
  sessaoCaixaId: 'sessao-caixa',
};
const movimentos = () =>
  t.banco.prepare('select tipo, direcao, valor_centavos as v, motivo from movimento_caixa').all();

test('reads what a customer owes, in centavos', async () => {
  // `encargos: 'isento'` is no number and reads as 0, and the missing `diasAtraso` becomes NaN and
  // then 0. An odd field must not make the whole caderneta unreadable.
  expect(await crediario.consultar('Ana')).toEqual({
    clienteId: 'Ana',
    nome: 'Cliente da caderneta',
    documento: null,
    saldoDevedorCentavos: 3450,
    titulos: [
      {
        id: 'a',
        numero: '7',
        descricao: 'Compra',
        vencimento: '2026-01-10',
        saldoCentavos: 150,
        encargosCentavos: 0,
        diasAtraso: 3,
      },
      expect.objectContaining({ numero: '8', saldoCentavos: 3290, encargosCentavos: 10, diasAtraso: 0 }),
    ],
  });
  // No receipt waits for an answer here, so the time runs out on the reading of the titles itself.
  // That is why the text sends the customer to the office and does not warn of a payment that may
  // have been stored.
  esgotarTempo(retaguarda, { vezes: 1 });
  expect(await crediario.consultar('Ana')).toEqual({
    erro: 'A retaguarda não respondeu. Sem conexão, o recebimento da caderneta é feito no escritório.',
  });
});

const SEM_RESPOSTA = {
  ok: false,
  erro: 'A retaguarda não respondeu. O recebimento pode ter sido gravado: fique com o dinheiro e não receba de novo.',
  talvezFeito: true,
};
/** As after a power cut. */
const religar = () => {
  const avisos: AvisoDeRecebimento[] = [];
  // A new service has no turns in progress and no listener. `avisar` is set before anything is
  // repeated, or the notices would go to the empty default.
  crediario = new ServicoCrediario(t.banco, acesso, t.caixa);
  crediario.avisar = aviso => avisos.push(aviso);
  return avisos;
};
/**
 * Keeps the bodies of the POSTs alone, because the questions for titles and balance would blur the
 * count of receipts sent.
 */
const enviados = () => retaguarda.chamadas.filter(({ rota }) => rota.startsWith('POST')).map(c => c.corpo);

test('settles once, however often it is sent, and puts money and change into the drawer', async () => {
  retaguarda.chamadas.length = 0;
  const comChave = { ...recebimento, chaveIdempotencia: `chave-${Date.now()}` };
  // The office stores the receipt but its answer comes too late. The terminal can't tell this from
  // a receipt that got lost, so it must put nothing into the drawer yet.
  esgotarTempo(retaguarda, { vezes: 1 });
  expect(await crediario.receber(comChave)).toEqual(SEM_RESPOSTA);
  expect(movimentos()).toEqual([]);
  // The office has settled this amount under this key, whatever the page sends by now.
  const outroValor = {
    ...comChave,
    valorRecebidoCentavos: 900,
    pagamentos: [{ finalizadoraId: 'Dinheiro', valorCentavos: 900 }],
  };
  // Two clicks at once under one key. Both get the same answer, with the change worked out from
  // the stored 200 and not from the 900 on the page: 200 - 150 = 50.
  expect(await Promise.all([crediario.receber(outroValor), crediario.receber(outroValor)])).toEqual(
    [1, 2].map(() => ({ ok: true, baixaId: expect.any(String), trocoCentavos: 50 })),
  );
  const [primeiro, ...outros] = enviados();
  // Exactly one more POST, equal to the first. The second click was answered without sending, and
  // the 900 never left the terminal.
  expect(outros).toEqual([primeiro]);
  const motivo = 'Crediário de 17 - Ana (Aninha)';
  expect(movimentos()).toEqual([
    { tipo: 'RECEBIMENTO_TITULO', direcao: 'ENTRADA', v: 200, motivo },
    { tipo: 'TROCO', direcao: 'SAIDA', v: 50, motivo },
  ]);
});

const html = '<html>Entre na rede</html>';

// The last column says whether the receipt stays here to be sent again. Only the 409 is a decision
// about the receipt itself. A 403 speaks of the till that asks, and a page or a 500 doesn't tell
// what was stored, so each of these must count as perhaps settled.
test.each<[string, Falha, boolean]>([
  ['a refusal', { recusar: { status: 409, corpo: { erro: 'Título já pago.' } } }, false],
  ['a lost answer', { perderResposta: true }, true],
  ['a page of the network', { recusar: { status: 200, corpo: html } }, true],
  ['a failure in the office', { recusar: { status: 500, corpo: { erro: 'Falhou.' } } }, true],
  ['a token that is not accepted', { recusar: { status: 403, corpo: { erro: 'Caixa bloqueado.' } } }, true],
])('after %s a receipt is repeated only when it may have been settled', async (_, falha, fica) => {
  retaguarda.falhar({ ...falha, vezes: 1 });
  const resposta = await crediario.receber(recebimento);
  expect(resposta).toEqual(fica ? SEM_RESPOSTA : { ok: false, erro: 'Título já pago.' });
  expect(movimentos()).toEqual([]);
  const avisos = religar();
  // The failure was good for one call, so this time the office answers properly. A refused receipt
  // already has its result stored and isn't sent at all.
  await crediario.repetir();
  const texto = 'O recebimento de R$ 2,00 de Ana foi gravado na retaguarda. Troco R$ 0,50.';
  expect(avisos).toEqual(fica ? [{ chave: expect.any(String), texto, resolvido: true }] : []);
  expect(movimentos()).toHaveLength(fica ? 2 : 0);
  // The first repetition stored the result, which takes the receipt off the list of those without
  // an answer. Another round must neither send it nor tell of it twice.
  await crediario.repetir();
  expect(avisos).toHaveLength(fica ? 1 : 0);
});

const PERDIDA: Falha = { perderResposta: true };
const RECUSA: Falha = { recusar: { status: 409, corpo: { erro: 'Título já pago.' } } };

// Steps and the number of openings they must cause. Cash goes in at the first attempt unless it is
// refused, even when the answer is lost. On a later attempt it lies there already, so the drawer
// opens just for change or to hand the money back: 200 with a lost answer and then a settled one
// opens twice, once for the cash and once for the 50.
test.each<[string, string, number, (Falha | 'repetir')[], number]>([
  ['a receipt that is settled', 'Dinheiro', 150, [{}], 1],
  ['one by card', 'Débito', 200, [{}], 0],
  ['one that is refused', 'Dinheiro', 150, [RECUSA], 0],
  ['one that is settled when it is sent again', 'Dinheiro', 150, [PERDIDA, PERDIDA, {}], 1],
  ['one that gives change when it is sent again', 'Dinheiro', 200, [PERDIDA, {}], 2],
  ['one that is refused when it is sent again', 'Dinheiro', 150, [PERDIDA, RECUSA], 2],
  ['one that is sent again by itself', 'Dinheiro', 200, [PERDIDA, 'repetir'], 1],
])(
  'opens the drawer each time that cash goes in or out: %s',
  async (_, finalizadoraId, valorCentavos, passos, vezes) => {
    const pago = {
      ...recebimento,
      chaveIdempotencia: `gaveta-${Date.now()}`,
      valorRecebidoCentavos: valorCentavos,
      pagamentos: [{ finalizadoraId, valorCentavos }],
    };
    for (const passo of passos) {
      if (passo !== 'repetir') retaguarda.falhar({ ...passo, vezes: 1 });
      // `repetir` runs without anybody at the till, so it opens no drawer even when there is
      // change. The notice tells the amount instead.
      await (passo === 'repetir' ? crediario.repetir() : crediario.receber(pago));
    }
    expect(gavetas).toEqual(Array(vezes).fill(['crediário', 'operador-1']));
  },
);

test('keeps a receipt that never left only when it may have left before', async () => {
  // Starting a back office and closing it again yields an address where nothing listens any more,
  // so the connection fails before the receipt can leave.
  const { url, fechar } = await iniciarRetaguarda();
  await fechar();
  const semRede = { urlRetaguarda: () => url };
  const comRede = retaguarda.acesso;
  Object.assign(acesso, semRede);
  const erro = 'Sem conexão com a retaguarda. O recebimento da caderneta é feito no escritório.';
  // On a first attempt a failed connection proves that nothing was settled. The refusal is stored,
  // and the repetition below finds nothing to send.
  expect(await crediario.receber(recebimento)).toEqual({ ok: false, erro });
  const avisos = religar();
  await crediario.repetir();
  expect(avisos).toEqual([]);

  Object.assign(acesso, comRede);
  // Now the receipt does reach the office and just the answer is lost. From here on a failed
  // connection proves nothing, since the earlier attempt may have been settled.
  retaguarda.falhar({ perderResposta: true, vezes: 1 });
  await crediario.receber(recebimento);
  Object.assign(acesso, semRede);
  // The titles that Ana has paid must not be offered again.
  expect(await crediario.consultar('Ana')).toEqual({ erro: SEM_RESPOSTA.erro });
  const texto = `R$ 2,00 de Ana: ${SEM_RESPOSTA.erro}`;
  expect(avisos).toEqual([{ chave: null, texto, resolvido: false }]);
  Object.assign(acesso, comRede);
  // With the network back, the same question settles the receipt on its way and then reads the
  // titles, so `a` is gone from the list and the money is in the drawer.
  expect(await crediario.consultar('Ana')).toMatchObject({ titulos: [{ id: 'b' }] });
  expect(movimentos()).toHaveLength(2);
});

test('tells every new window that a repeated receipt was refused, until somebody has read it', async () => {
  const comChave = { ...recebimento, chaveIdempotencia: `recusada-${Date.now()}` };
  // A 502 leaves open what happened, so the receipt is kept. The 409 on the repetition is then the
  // final word on it.
  retaguarda.falhar({ recusar: { status: 502 }, vezes: 1 });
  await crediario.receber(comChave);
  const recusa = { status: 409, corpo: { erro: 'Título já pago.' } };
  retaguarda.falhar({ recusar: recusa, vezes: 1 });
  const avisos = religar();
  await crediario.repetir();
  const [aviso] = avisos;
  expect(aviso?.texto).toContain('Devolva o dinheiro ao cliente ou receba de novo.');

  // The power went. The money may be back with the customer: the office must not be asked again.
  retaguarda.chamadas.length = 0;
  const depois = religar();
  crediario.avisarDeNovo();
  await crediario.repetir();
  // The stored refusal is told again, but no POST goes out. If the office accepted it now, the
  // debt would be settled with money that was already handed back.
  expect([depois, enviados()]).toEqual([[aviso], []]);
  expect(await crediario.receber(comChave)).toEqual({ ok: false, erro: 'Título já pago.' });
  // Reading the notice is what ends it: the next `avisarDeNovo` adds nothing to the list.
  crediario.confirmarAviso(aviso!.chave!);
  crediario.avisarDeNovo();
  expect([depois, enviados()]).toEqual([[aviso], []]);
});

// A refusal of a repeated receipt tells the operator to return the money. These statuses concern
// the caller or the moment, and the first attempt may have been settled, so the receipt has to
// stay open and the notice must not speak of giving back.
test.each([403, 408, 423, 425, 429])(
  'has no money given back while the office answers a repeated receipt with %i',
  async status => {
    retaguarda.falhar({ ...PERDIDA, vezes: 1 });
    await crediario.receber(recebimento);
    retaguarda.falhar({ recusar: { status, corpo: { erro: 'Agora não.' } }, vezes: 1 });
    const avisos = religar();
    await crediario.repetir();
    expect(avisos).toEqual([
      { chave: null, texto: `R$ 2,00 de Ana: ${SEM_RESPOSTA.erro}`, resolvido: false },
    ]);
    await crediario.repetir();
    expect(avisos).toMatchObject([{}, { resolvido: true }]);
  },
);

// The receipt remembers the cash session in which the money was taken. Repeated under a later
// session it is settled in the office, but the till turns it down, and the notice stays unresolved
// because the old drawer's count lacks this money.
test('puts money that was taken before a closing into no other drawer', async () => {
  retaguarda.falhar({ perderResposta: true, vezes: 1 });
  await crediario.receber(recebimento);
  expect(await t.caixa.fechar([], 'teste')).toMatchObject({ ok: true });
  t.entrar();
  await t.caixa.abrir(0);
  const avisos = religar();
  await crediario.repetir();
  expect(avisos).toEqual([
    {
      chave: expect.any(String),
      texto: expect.stringContaining('ATENÇÃO: Caixa fechado: recebimento não entra na gaveta'),
      resolvido: false,
    },
  ]);
  expect(t.caixa.saldoDinheiro()).toBe(0);
});

test('keeps no closing waiting for an answer that a panel waits for', async () => {
  retaguarda.falhar({ perderResposta: true, vezes: 1 });
  await crediario.receber(recebimento);
  let responder = () => {};
  const parada = new Promise<void>(r => (responder = r));
  // Holds back the answer to the next call until `responder` runs. That call is the repeated
  // receipt, which `consultar` sends before it asks for titles.
  retaguarda.falhar({ vezes: 1, antesDeResponder: () => parada });
  const consulta = crediario.consultar('Ana');
  // The consultation has the turn for this receipt, so `repetir` can only wait behind it. It gives
  // up after 20 ms and leaves the work to the consultation, which still puts both movements into
  // the drawer once the answer comes.
  await crediario.repetir(20);
  expect(movimentos()).toEqual([]);
  responder();
  expect(await consulta).toHaveProperty('titulos');
  expect(movimentos()).toHaveLength(2);
});

// The first two addresses fail on connecting and on the name. Null leaves the working address in
// place and lets the office refuse, and then the advice to pay at the office must not be added.
test.each([
  ['http://127.0.0.1:1', 'Sem conexão com a retaguarda.', true],
  ['http://retaguarda.invalid', 'Sem conexão com a retaguarda.', true],
  ['', 'O endereço da retaguarda não é válido.', true],
  [null, 'Título já pago.', false],
])('tells where to pay when the office is out of reach, as at "%s"', async (url, motivo, longe) => {
  if (url === null) retaguarda.falhar(RECUSA);
  else acesso.urlRetaguarda = () => url;
  const erro = longe ? `${motivo} O recebimento da caderneta é feito no escritório.` : motivo;
  expect(await crediario.consultar('Ana')).toEqual({ erro });
});

/**
 * Limits a failure to the reading of titles and balance, so that the payment itself still gets
 * through.
 */
const CONSULTA = 'GET /api/pdv/receber';
const deve = () => clientePorId(t.banco, 'Ana')?.saldoDevedorCentavos;

test('sells on credit to whoever has just paid, also in the middle of a sale', async () => {
  t.forma('Prazo', 'PRAZO');
  t.produto(1, 3000);
  t.banco.exec(`update cliente set limite_credito_centavos = 6000, saldo_devedor_centavos = 450`);
  const comprar = () => {
    t.venda.vincularCliente('Ana');
    t.venda.lancarEntrada('1');
    return t.venda.adicionarPagamento({ finalizadoraId: 'Prazo', valorCentavos: 3000 });
  };
  // The office has this one already, among the titles.
  expect(comprar()).toMatchObject({ ok: true });
  expect(await t.venda.finalizar()).toMatchObject({ ok: true });
  // Marks the sale as delivered, so the office's balance may include it. The terminal's balance is
  // still the old 450, hence 6000 - 450 - 3000 leaves 2550 and the next 3000 is refused.
  t.banco.exec(`update fila_envio set status = 'ENVIADO'`);
  expect(comprar()).toMatchObject({ ok: false, erro: expect.stringContaining('R$ 25,50 insuficiente') });

  expect(await crediario.receber({ ...recebimento, tituloIds: ['b'] })).toMatchObject({ ok: true });
  expect(deve()).toBe(150);
  // After title `b` is paid the office reports 150, with the first sale already in it. That leaves
  // 5850 of the limit; counting the sale once more would leave 2850, too little for these 3000.
  expect(t.venda.adicionarPagamento({ finalizadoraId: 'Prazo', valorCentavos: 3000 })).toMatchObject({
    ok: true,
  });
});

// Each answer lacks a balance that can be believed for Ana. The blank one is the trap: `Number('
// ')` is 0 and would pass for a customer who owes nothing.
test.each<[string, Falha]>([
  ['of another customer', { recusar: { status: 200, corpo: { cliente: { id: 'Rui', saldoDevedor: 1 } } } }],
  ['without a balance', { recusar: { status: 200, corpo: { cliente: { id: 'Ana', saldoDevedor: ' ' } } } }],
  ['from a page of the network', { recusar: { status: 200, corpo: html } }],
  ['that never comes', { perderResposta: true }],
])('neither a payment nor the balance suffers from an answer %s', async (_, falha) => {
  t.banco.exec(`update cliente set saldo_devedor_centavos = 9000`);
  retaguarda.falhar({ ...falha, rota: CONSULTA });
  expect(await crediario.receber(recebimento)).toMatchObject({ ok: true, trocoCentavos: 50 });
  expect(deve()).toBe(9000);
});

test('keeps no balance that was asked for before the payment', async () => {
  let responder = () => {};
  const parada = new Promise<void>(r => (responder = r));
  retaguarda.falhar({ rota: CONSULTA, vezes: 1, antesDeResponder: () => parada });
  const antiga = crediario.consultar('Ana');
  // The question has to reach the office before the payment starts, or the two could swap places
  // and the test would prove nothing.
  await vi.waitFor(() => expect(retaguarda.chamadas.at(-1)?.rota).toContain(CONSULTA));
  await crediario.receber(recebimento);
  responder();
  await antiga;
  // The payment brings 3450 - 150 = 3300 through its own reading. The held answer belongs to a
  // question from before that write, so its balance isn't taken and the office is asked again.
  expect(deve()).toBe(3300);
});

test('takes no page of a public network for the caderneta', async () => {
  retaguarda.falhar({ recusar: { status: 200, corpo: html } });
  const erro = 'A retaguarda respondeu sem os dados da caderneta.';
  expect(await crediario.consultar('Ana')).toEqual({ erro });
});

test('never calls a settled debt unpaid because of the drawer', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // The trigger makes each insert of a cash movement fail after the office has settled the debt.
  // The result must stay `ok` with a warning, since a failure would invite a second payment.
  t.banco.exec(
    `create trigger cheio before insert on movimento_caixa begin select raise(abort, 'cheio'); end`,
  );
  expect(await crediario.receber(recebimento)).toMatchObject({
    ok: true,
    aviso: 'O recebimento foi gravado na retaguarda, mas não entrou na gaveta deste caixa.',
  });
  // Now the till itself declines, and its own reason replaces the general warning. Title `b` is
  // used because `a` has been settled above.
  t.banco.exec(`update sessao_caixa set status = 'FECHADA'`);
  expect(await crediario.receber({ ...recebimento, tituloIds: ['b'] })).toMatchObject({
    ok: true,
    aviso: 'Caixa fechado: recebimento não entra na gaveta',
  });
});
