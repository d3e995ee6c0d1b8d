/*
 * Returns goods of a sold quote against a back office run by the test, and checks the message for
 * the operator, the rows and events of the drawer, and what the office was asked. The setup sells
 * the quote in full, so each test starts from a finished sale, an open cash session and a
 * confirmation of R$ 80,00 that it may replace. The calls go through devolver, or trocarPor when
 * new products are taken, and naGaveta reads back what was recorded.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { montarPedidos, type PedidosDeTeste } from '../../../../testes/apoio/pedidos';
import { esgotarTempo } from '../../../../testes/apoio/tempo-limite';
import { iniciarRetaguarda, type Retaguarda } from '../../../../testes/retaguarda';
import type { Falha } from '../../../../testes/retaguarda/servidor';
import { gravarIdentidade, identidadeDeDesenvolvimento } from '../../identidade/identidade';
import type { EntradaDevolucao } from './devolver';

const ASSINAR = 'DAV atualizado enviado para impressão, para o cliente assinar.';

let t: PedidosDeTeste;
let retaguarda: Retaguarda;
let orcamentoId: string;
let gavetas: unknown[];

/** A quote of ten units at R$ 10,00, half of it paid on credit. */
beforeEach(async () => {
  retaguarda = await iniciarRetaguarda();
  gavetas = [];
  // The callbacks use t before it is assigned, which works because they run only once a test calls
  // them.
  t = montarPedidos({
    travaDiaAnterior: () => t.caixa.travaDiaAnterior(),
    abrirGaveta: (...pedido) => t.caixa.abrirGaveta(...pedido),
    // The printer never answers: nothing may wait for it.
    gaveta: { abrirGaveta: motivo => new Promise(() => gavetas.push(motivo)) },
  });
  const { url: urlRetaguarda, token } = retaguarda;
  gravarIdentidade(t.banco, { ...identidadeDeDesenvolvimento(), urlRetaguarda, token });
  t.produto(1, 1000);
  t.produto(2, 5000);
  t.forma('dinheiro', 'DINHEIRO', { abre_gaveta: 1 });
  t.forma('pix', 'PIX');
  t.forma('prazo', 'PRAZO');
  t.cliente('ana', 100_000);
  t.venda.lancarEntrada('10*1');
  t.venda.vincularCliente('ana');
  await t.pedidos.gravarDav({ apelido: '', observacao: '' });
  orcamentoId = t.pedidos.listar()[0]!.id;
  t.pedidos.recuperar(orcamentoId);
  // 5000 in pix and 5000 on credit cover the 10 * 1000 of the quote. The credit half is why a
  // customer had to be linked.
  for (const finalizadoraId of ['pix', 'prazo']) {
    t.venda.adicionarPagamento({ finalizadoraId, valorCentavos: 5000 });
  }
  expect(await t.venda.finalizar()).toMatchObject({ ok: true });
  // The office counts in reais and the register in centavos: 80 here is 8000 there, which is the
  // eight units that devolver sends back at 1000 each.
  retaguarda.devolucoes.confirmada = { valor: 80, abatido: 0, devolver: 80, total: false };
});
afterEach(async () => {
  vi.restoreAllMocks();
  await retaguarda.fechar();
  t.fechar();
});

const falhar = (falha: Falha) => retaguarda.falhar(falha);
const devolver = (mudanca: Partial<EntradaDevolucao> = {}, sincronizar?: () => Promise<unknown>) => {
  const itens = [{ sequencia: 1, quantidadeMilesimos: 8000 }];
  const entrada = { orcamentoId, itens, motivo: 'Sobrou', finalizadoraId: '', opcoes: undefined };
  return t.pedidos.devolverVenda({ ...entrada, ...mudanca }, sincronizar);
};
/**
 * Product 2 costs 5000, so a quantity of 1000 thousandths is an exchange of R$ 50,00 and 3000 one
 * of R$ 150,00.
 */
const trocarPor = (quantidadeMilesimos: number, finalizadoraId = '') =>
  devolver({ finalizadoraId, opcoes: { troca: [{ produtoId: 'p2', quantidadeMilesimos }] } });
/**
 * The LEFT JOIN keeps a return without any form in the result, with null in the second column.
 */
const naGaveta = () =>
  t.banco
    .prepare(
      `SELECT d.valor_centavos, group_concat(f.finalizadora_id || ' ' || f.valor_centavos) FROM devolucao_caixa d
       LEFT JOIN devolucao_caixa_forma f ON f.devolucao_id = d.id GROUP BY d.id ORDER BY d.rowid`,
    )
    .raw()
    .all();

test('takes a return out of the drawer and of the debt, once for a key pressed twice', async () => {
  retaguarda.devolucoes.confirmada = { valor: 100, abatido: 60, devolver: 40, total: true };
  const mensagem = `Devolução 1 registrada: R$ 100,00. Abatido do título: R$ 60,00. Devolver ao cliente: R$ 40,00 em dinheiro. ${ASSINAR}`;
  const entrada = { finalizadoraId: 'dinheiro' };
  // Both calls start before either has an answer. They must share one question to the office and
  // one record, and still both get the full message.
  const respostas = await Promise.all([devolver(entrada), devolver(entrada)]);
  expect(respostas).toEqual([1, 2].map(() => ({ ok: true, dados: { mensagem } })));
  expect(retaguarda.devolucoes.pedidas).toMatchObject([
    {
      orcamentoId,
      motivo: 'Sobrou',
      autor: 'Joana - Caixa 1',
      pagoNoCaixa: true,
      vendaId: expect.any(String),
    },
  ]);
  expect(naGaveta()).toEqual([[10_000, 'dinheiro 4000,prazo 6000']]);
  // The event carries the 4000 that left the drawer as cash, not the 6000 taken off the debt.
  expect(t.eventos('DEVOLUCAO_CAIXA')).toMatchObject([
    {
      payload: { numero: 1, formas: [{ finalizadoraId: 'dinheiro', tipo: 'DINHEIRO', valorCentavos: 4000 }] },
    },
  ]);
  expect(t.linha(orcamentoId).devolucao).toBe('TOTAL');
});

test('pays the new products of an exchange with what came back', async () => {
  const troca = (centavos: string, resto: string) => `registrada: R$ 80,00. ${resto}Venda ${centavos}`;
  // The exchange uses 5000 of the 8000 returned, which leaves 3000 to hand back.
  expect(await trocarPor(1000)).toMatchObject({
    dados: {
      mensagem: expect.stringContaining(
        troca('2 da troca: R$ 50,00. DAV', 'Devolver ao cliente: R$ 30,00 em pix. '),
      ),
    },
  });
  // Here the exchange costs 15000, so the 8000 are used up and 7000 are paid on top. Nothing is
  // handed back, and the record has no form.
  expect(await trocarPor(3000)).toMatchObject({
    dados: {
      mensagem: expect.stringContaining(troca('3 da troca: R$ 150,00. Diferença paga em pix: R$ 70,00.', '')),
    },
  });
  expect(naGaveta()).toEqual([
    [8000, 'pix 3000'],
    [8000, null],
  ]);
});

// The third column holds the reasons given to the drawer. An exchange dearer than the return opens
// it for the sale only, as no cash goes back to the customer.
test.each<[string, () => Promise<unknown>, string[]]>([
  ['a return', () => devolver({ finalizadoraId: 'dinheiro' }), ['devolução']],
  ['what an exchange leaves over', () => trocarPor(1000, 'dinheiro'), ['devolução']],
  ['what is paid on top of an exchange', () => trocarPor(3000, 'dinheiro'), ['venda']],
  ['no return by another form', () => devolver(), []],
  [
    'none that the office owes',
    () => {
      t.banco.exec(`UPDATE sessao_caixa SET status = 'FECHADA'`);
      return devolver({ finalizadoraId: 'dinheiro' });
    },
    [],
  ],
])('opens the drawer once for the cash of %s', async (_, fazer, motivos) => {
  expect(await fazer()).toMatchObject({ ok: true });
  expect(gavetas).toEqual(motivos);
});

test('counts a return once when the drawer is counted while its exchange is being sold', async () => {
  // The office already lists return number 1 for this shift while the register is still selling
  // its exchange, so two paths may record it. One row must remain, with the 3000 left after the
  // exchange.
  retaguarda.devolucoes.doTurno = [{ numero: 1, orcamentoId, total: false, valor: 80, valorAbatido: 0 }];
  await Promise.all([trocarPor(1000), t.pedidos.trazerDevolucoesDoTurno()]);
  expect(naGaveta()).toEqual([[8000, 'pix 3000']]);
});

// Each form demands something that the exchange can't supply, so the sale of 15000 fails once the
// return is registered. The whole 8000 is then owed to the customer.
test.each([
  ['cartão', 'CARTAO_CREDITO', { exige_nsu: 1 }, 'exige o NSU'],
  ['pix do banco', 'PIX', { pix_dinamico: 1 }, 'precisa do QR Code'],
])(
  'keeps a return whose exchange could not be sold by %s, and says not to repeat it',
  async (id, tipo, exige, motivo) => {
    t.forma(id, tipo, exige);
    const { erro } = (await trocarPor(3000, id)) as { erro: string };
    expect(erro).toMatch(
      new RegExp(
        `^Devolução 1 registrada: R\\$ 80,00. Devolver ao cliente: R\\$ 80,00 em ${id}. A troca não virou venda: .+${motivo}.+ Não confirme de novo: a devolução já entrou. DAV`,
      ),
    );
    expect(naGaveta()).toEqual([[8000, `${id} 8000`]]);
  },
);

test('registers no return for an exchange whose quantity the sale would refuse', async () => {
  // 1500 thousandths is one and a half of a product sold by UN. It has to be refused before the
  // office is asked, as the empty list shows.
  expect(await trocarPor(1500)).toEqual({ ok: false, erro: 'UN não aceita quantidade fracionada' });
  expect(retaguarda.devolucoes.pedidas).toEqual([]);
});

test('registers no return for an exchange that has to wait for the old cash session to be closed', async () => {
  // Moves the opening of the session to the day before, which makes travaDiaAnterior block new
  // sales.
  t.banco.exec(`UPDATE sessao_caixa SET aberto_em = '2026-03-01T12:00:00.000Z'`);
  expect(await trocarPor(1000)).toMatchObject({ caixaDiaAnterior: { dataAbertura: '01/03/2026' } });
  expect(retaguarda.devolucoes.pedidas).toEqual([]);
});

test("reverses a return on the customer's credit without opening the drawer", async () => {
  const estornar = (quantidadeMilesimos: number) =>
    devolver({
      opcoes: { estornarNoCrediario: true, troca: [{ produtoId: 'p2', quantidadeMilesimos }] },
    });
  // Two units cost 10000, more than the 8000 returned, and credit can't pay the difference. One
  // unit at 5000 passes.
  expect(await estornar(2000)).toMatchObject({ erro: expect.stringContaining('não paga a diferença') });
  expect(await estornar(1000)).toMatchObject({
    dados: { mensagem: expect.stringContaining('Estorno no crediário: R$ 80,00. Venda 2 da troca') },
  });
  // All of the 8000 goes to the customer's credit. No cash moved, so there is no DEVOLUCAO_CAIXA
  // event.
  expect([naGaveta(), t.eventos('DEVOLUCAO_CAIXA')]).toEqual([[[8000, 'prazo 8000']], []]);
});

test('asks again only when the sale itself had not arrived, after sending it', async () => {
  const naoChegou = { status: 409, corpo: { erro: 'A venda ainda não chegou à retaguarda.' } };
  let ciclos = 0;
  const sincronizar = async () => ++ciclos;
  // Refused once, the question is repeated after one cycle and succeeds. Refused twice, it is
  // given up after one more cycle, which brings the count to 2.
  retaguarda.falhar({ vezes: 1, recusar: naoChegou });
  expect(await devolver({}, sincronizar)).toMatchObject({ ok: true });
  expect(ciclos).toBe(1);
  retaguarda.falhar({ vezes: 2, recusar: naoChegou });
  expect(await devolver({}, sincronizar)).toMatchObject({
    erro: expect.stringContaining('A venda ainda está subindo'),
  });
  const perguntas = retaguarda.chamadas.length;
  for (const falha of [{ perderResposta: true }, { recusar: { status: 200, corpo: { ok: true } } }]) {
    retaguarda.falhar({ vezes: 1, ...falha });
    expect(await devolver({}, sincronizar)).toMatchObject({ ok: false });
  }
  // A lost answer and an answer without a return are each asked once, with no further cycle. The
  // single row belongs to the first return, which was confirmed.
  expect([retaguarda.chamadas.length - perguntas, ciclos, naGaveta().length]).toEqual([2, 2, 1]);
});

const pagina = '<html>Entre na rede</html>';

// The last column tells whether the office may have registered the return. Only a clear refusal or
// a request that never left rules that out.
test.each<[string, () => unknown, boolean]>([
  [
    'the back office refused',
    () => falhar({ recusar: { status: 409, corpo: { erro: 'Já voltou.' } } }),
    false,
  ],
  ['that never left', () => retaguarda.fechar(), false],
  ['whose answer was cut off', () => falhar({ perderResposta: true }), true],
  ['whose answer came too late', () => esgotarTempo(retaguarda), true],
  ['that a page of the network answered', () => falhar({ recusar: { status: 200, corpo: pagina } }), true],
  ['that failed in the office', () => falhar({ recusar: { status: 500, corpo: { erro: 'Falhou.' } } }), true],
])('tells whether a return may be registered: one %s', async (_, falha, talvez) => {
  await falha();
  const resposta = await trocarPor(1000);
  expect(resposta).toMatchObject({ ok: false, ...(talvez && { talvezFeito: true }) });
  // Looks for the key itself, as a flag that is present but false would not do.
  expect('talvezFeito' in resposta).toBe(talvez);
  const texto = /pode ter sido registrada.* produtos novos da troca ainda precisam ser vendidos/;
  expect(texto.test(JSON.stringify(resposta))).toBe(talvez);
});

test('leaves the money to the office while this drawer is closed', async () => {
  t.banco.exec(`UPDATE sessao_caixa SET status = 'FECHADA'`);
  expect(await devolver()).toMatchObject({
    dados: {
      mensagem: expect.stringContaining('A devolver ao cliente: R$ 80,00 (conta a pagar na retaguarda).'),
    },
  });
  // The office is not told that the drawer paid, so the debt to the customer is its own, and
  // nothing is recorded here.
  expect([retaguarda.devolucoes.pedidas, naGaveta()]).toEqual([
    [expect.not.objectContaining({ pagoNoCaixa: true })],
    [],
  ]);
  expect(await trocarPor(1000)).toMatchObject({
    erro: expect.stringContaining('Abra o caixa desta máquina'),
  });
});
