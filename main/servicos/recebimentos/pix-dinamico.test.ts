/*
 * Follows PIX charges from their creation to payment or cancellation, with a test back office in
 * the place of the bank. The tests compare what the service tells the operator with what the
 * terminal's table and the office hold, because the two may differ while an answer is missing.
 * Time comes from a variable that the tests move, so no test waits for a code to run out. A
 * restart is played by a new service on the same database, which then has to find payments that
 * nobody saw.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { CobrancaPix, Resposta } from '../../../compartilhado/api';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../testes/apoio/banco';
import { esgotarTempo } from '../../../testes/apoio/tempo-limite';
import { iniciarRetaguarda, type Retaguarda } from '../../../testes/retaguarda';
import type { Falha } from '../../../testes/retaguarda/servidor';
import { ServicoPixDinamico } from './pix-dinamico';

let retaguarda: Retaguarda;
let teste: BancoDeTeste;
let pix: ServicoPixDinamico;
/**
 * The service reads its clock through a function that returns this variable, so a change takes
 * effect at once, also backwards.
 */
let agora: number;

beforeAll(async () => {
  retaguarda = await iniciarRetaguarda();
});
afterAll(() => retaguarda.fechar());
beforeEach(() => {
  teste = abrirBancoDeTeste();
  agora = Date.now();
  pix = new ServicoPixDinamico(teste.banco, retaguarda.acesso, undefined, () => agora);
});
afterEach(() => {
  vi.restoreAllMocks();
  retaguarda.semFalhas();
  teste.fechar();
});

/**
 * Unwraps a successful answer. A failed one throws its own text, so a test stops at the real
 * reason and not at a missing field later.
 */
const dados = (resposta: Resposta<CobrancaPix>) => {
  if (!resposta.ok) throw new Error(resposta.erro);
  return resposta.dados;
};
const criar = async () => dados(await pix.criar({ valorCentavos: 1050, descricao: 'Venda no PIX' }));
const indisponivel = { status: 503, corpo: { erro: 'Banco fora do ar.' } };

test('follows a charge from its code to the money, which no later answer takes back', async () => {
  const cobranca = await criar();
  expect(cobranca).toMatchObject({ status: 'PENDENTE', valorCentavos: 1050, erro: null });
  expect(cobranca.segundosRestantes).toBeGreaterThan(290);
  // The amount leaves in reais, 1050 centavos as 10.5, together with the id given here, by which
  // the office's copy is found later.
  expect(retaguarda.chamadas.at(-1)).toMatchObject({ corpo: { cobrancaLocalId: cobranca.id, valor: 10.5 } });

  // A failed question says nothing about the money: the charge stays pending and just carries the
  // error along.
  retaguarda.falhar({ recusar: indisponivel, vezes: 1 });
  expect(dados(await pix.consultar(cobranca.id))).toMatchObject({
    status: 'PENDENTE',
    erro: 'Banco fora do ar.',
  });

  // This answer was on its way before the customer paid, and arrives after the one that says so.
  const pendente = { cobranca: { ...retaguarda.pix.cobrancas.get(cobranca.id) } };
  // Resolves once the office is about to answer, and hands over the function that releases the
  // answer. Awaiting it makes sure that the old question is really under way before the customer
  // pays.
  const aCaminho = new Promise<() => void>(chegou => {
    const antesDeResponder = () => new Promise<void>(soltar => chegou(soltar));
    retaguarda.falhar({ recusar: { status: 200, corpo: pendente }, vezes: 1, antesDeResponder });
  });
  const atrasada = pix.consultar(cobranca.id);
  const soltar = await aCaminho;
  retaguarda.pix.pagar(cobranca.id);
  expect(dados(await pix.consultar(cobranca.id))).toMatchObject({
    status: 'PAGA',
    pagadorNome: 'Maria da Silva',
  });
  soltar();
  // The late answer still says pending. Taking it over would reopen a paid charge, and the
  // operator might ask for the money twice.
  expect(dados(await atrasada)).toMatchObject({ status: 'PAGA', segundosRestantes: 0 });
  expect(await pix.cancelar(cobranca.id)).toEqual({
    ok: false,
    erro: 'Este PIX já foi pago. Não dá para cancelar aqui.',
  });
});

test('gives up a charge that could not be made, and one that the operator gives up', async () => {
  expect(await pix.criar({ valorCentavos: 0 })).toEqual({
    ok: false,
    erro: 'Informe um valor maior que zero.',
  });
  retaguarda.falhar({ recusar: indisponivel, vezes: 1 });
  expect(await pix.criar({ valorCentavos: 100 })).toEqual({
    ok: false,
    erro: 'Não foi possível gerar o PIX: Banco fora do ar. Receba por outra forma de pagamento.',
  });
  // One row for two attempts: the charge of zero was turned down before anything was stored, while
  // the one that the office failed to make is kept as cancelled with its reason.
  expect(teste.banco.prepare('select status, ultimo_erro as erro from cobranca_pix').all()).toEqual([
    { status: 'CANCELADA', erro: 'Banco fora do ar.' },
  ]);
  const { id } = await criar();
  retaguarda.falhar({ recusar: indisponivel, vezes: 1 });
  // The operator is free to go on even though the office can't be reached. The charge stays
  // pending underneath, as the code might still be paid, and a later cancellation completes it.
  expect(await pix.cancelar(id)).toEqual({ ok: true, dados: null });
  expect(dados(await pix.consultar(id)).status).toBe('PENDENTE');
  expect(await pix.cancelar(id)).toEqual({ ok: true, dados: null });
  expect(dados(await pix.consultar(id)).status).toBe('CANCELADA');
  expect(await pix.cancelar('outra')).toEqual({ ok: true, dados: null });
  expect(await pix.consultar('outra')).toMatchObject({ ok: false });
});

test('takes no charge for cancelled that the customer paid since the last question', async () => {
  const { id } = await criar();
  // The office knows of the payment but the terminal doesn't yet. Cancelling has to discover it,
  // or a paid charge would be given up.
  retaguarda.pix.pagar(id);
  expect(await pix.cancelar(id)).toEqual({
    ok: false,
    erro: 'Este PIX já foi pago. Não dá para cancelar aqui.',
  });
  expect(dados(await pix.consultar(id))).toMatchObject({ status: 'PAGA', pagadorNome: 'Maria da Silva' });
});

test('keeps the code on the screen when a page of a public network answers for the bank', async () => {
  const { id, brcode } = await criar();
  // Without `vezes` the page answers the question and the new charge alike. The first keeps its
  // code and status, and the second fails with the same reason.
  retaguarda.falhar({ recusar: { status: 200, corpo: '<html>Entre na rede</html>' } });
  const erro = 'A retaguarda respondeu sem os dados da cobrança.';
  expect(dados(await pix.consultar(id))).toMatchObject({ status: 'PENDENTE', brcode, erro });
  expect(await pix.criar({ valorCentavos: 100 })).toMatchObject({
    ok: false,
    erro: `Não foi possível gerar o PIX: ${erro} Receba por outra forma de pagamento.`,
  });
});

/** As after a power cut. */
const aoLigar = async (naVenda: string[] = []) => {
  // The last argument lists the charges that a sale in progress already holds. They are not
  // reported as payments without a sale.
  pix = new ServicoPixDinamico(
    teste.banco,
    retaguarda.acesso,
    undefined,
    () => agora,
    () => naVenda,
  );
  return (await pix.resolverPendencias()).map(({ id }) => id);
};

test('finds at the next start what was paid while nobody looked, and gives up the rest', async () => {
  const cobrancas = [await criar(), await criar(), await criar()].map(({ id }) => id);
  retaguarda.pix.pagar(cobrancas[2]!);
  // Moves the clock on by a day, long after the codes were shown.
  agora += 86_400_000;
  expect(await aoLigar()).toEqual([cobrancas[2]]);
  // The power went before anybody had read of it.
  expect(await aoLigar()).toEqual([cobrancas[2]]);
  // A found payment is reported at each start until it is marked here. Being told once isn't
  // enough, since the power may fail before anybody reads it.
  pix.marcarConferidas([cobrancas[2]!]);
  expect(await aoLigar()).toEqual([]);
  // Nobody sees these codes any more.
  expect(cobrancas.map(id => retaguarda.pix.cobrancas.get(id)?.status)).toEqual([
    'CANCELADA',
    'CANCELADA',
    'PAGA',
  ]);
});

// In each row the operator gives up a charge while the office leaves its end uncertain, either at
// the cancellation or at the question before it. Even a code that had run out must not be dropped,
// because a payment may still turn up.
test.each<[string, string, Falha]>([
  ['the cancellation never arrived', 'PENDENTE', { rota: 'DELETE', recusar: { status: 502 } }],
  ['nor did that of a code that had run out', 'EXPIRADA', { rota: 'DELETE', recusar: { status: 502 } }],
  [
    'the office had no time for that of a code that had run out',
    'EXPIRADA',
    { rota: 'DELETE', recusar: { status: 429, corpo: { erro: 'Muitas chamadas.' } } },
  ],
  ['nobody said whether it was paid', 'PENDENTE', { rota: 'GET', perderResposta: true }],
])('looks after a charge that was given up when %s', async (_, status, falha) => {
  const { id } = await criar();
  retaguarda.pix.cobrancas.get(id)!.status = status;
  expect(dados(await pix.consultar(id)).status).toBe(status);
  retaguarda.falhar(falha);
  expect(await pix.cancelar(id)).toMatchObject({ ok: true });
  retaguarda.semFalhas();
  // The cancellation succeeded for the operator, yet the row is pending, also where it was expired
  // before. This is what makes the next start ask about it and find the payment.
  expect(teste.banco.prepare('SELECT status FROM cobranca_pix').pluck().all()).toEqual(['PENDENTE']);
  retaguarda.pix.pagar(id);
  expect(await aoLigar()).toEqual([id]);
});

test('tells of a payment that no sale has, because the power went in between', async () => {
  const [vendida, naVenda, perdida] = [await criar(), await criar(), await criar()].map(({ id }) => id);
  // All three are known here as paid before the restart, so they differ only in their sale: one is
  // stored with it, one is held by a sale in progress, and one has none.
  for (const id of [vendida, naVenda, perdida]) {
    retaguarda.pix.pagar(id!);
    await pix.consultar(id!);
  }
  teste.banco.exec(`
    INSERT INTO venda (id, numero_local, sessao_id, terminal_id, operador_id, status, subtotal_centavos,
      total_centavos, criada_em) VALUES ('v', 1, 's', 't', 'o', 'FINALIZADA', 1050, 1050, '');
    UPDATE cobranca_pix SET venda_local_id = 'v' WHERE id = '${vendida}'`);
  expect(await aoLigar([naVenda!])).toEqual([perdida]);
  pix.marcarConferidas([perdida!]);
  // The power goes again, now before this sale is stored.
  expect(await aoLigar()).toEqual([naVenda]);
});

test('asks every five minutes whether the bank can be reached', async () => {
  esgotarTempo(retaguarda, { vezes: 1 });
  expect(await pix.disponivel()).toBe(false);
  const antes = retaguarda.chamadas.length;
  // The failed attempt is remembered as well. Within the five minutes the same answer comes back
  // without a call, which spares the operator another wait.
  expect(await pix.disponivel()).toBe(false);
  expect(retaguarda.chamadas).toHaveLength(antes);
  agora += 300_000;
  expect(await pix.disponivel()).toBe(true);
  // The computer's clock was a day ahead.
  retaguarda.pix.ligado = false;
  agora -= 86_400_000;
  // The last question now lies a day in the future. Comparing times alone would keep the old
  // `true` for that whole day, so a clock that went back must lead to a new question, and `false`
  // shows that it was asked.
  expect(await pix.disponivel()).toBe(false);
  retaguarda.pix.ligado = true;
});
