import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { CobrancaPix, Resposta } from '../../../compartilhado/api';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../testes/apoio/banco';
import { esgotarTempo } from '../../../testes/apoio/tempo-limite';
import { iniciarRetaguarda, type Retaguarda } from '../../../testes/retaguarda';
import { ServicoPixDinamico } from './pix-dinamico';

let retaguarda: Retaguarda;
let teste: BancoDeTeste;
let pix: ServicoPixDinamico;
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
  expect(retaguarda.chamadas.at(-1)).toMatchObject({ corpo: { cobrancaLocalId: cobranca.id, valor: 10.5 } });

  retaguarda.falhar({ recusar: indisponivel, vezes: 1 });
  expect(dados(await pix.consultar(cobranca.id))).toMatchObject({
    status: 'PENDENTE',
    erro: 'Banco fora do ar.',
  });

  // This answer was on its way before the customer paid, and arrives after the one that says so.
  const pendente = { cobranca: { ...retaguarda.pix.cobrancas.get(cobranca.id) } };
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
  expect(teste.banco.prepare('select status, ultimo_erro as erro from cobranca_pix').all()).toEqual([
    { status: 'CANCELADA', erro: 'Banco fora do ar.' },
  ]);
  const { id } = await criar();
  retaguarda.falhar({ recusar: indisponivel, vezes: 1 });
  expect(await pix.cancelar(id)).toEqual({ ok: true, dados: null });
  expect(dados(await pix.consultar(id)).status).toBe('CANCELADA');
  expect(await pix.cancelar('outra')).toEqual({ ok: true, dados: null });
  expect(await pix.consultar('outra')).toMatchObject({ ok: false });
});

test('takes no charge for cancelled that the customer paid since the last question', async () => {
  const { id } = await criar();
  retaguarda.pix.pagar(id);
  expect(await pix.cancelar(id)).toEqual({
    ok: false,
    erro: 'Este PIX já foi pago. Não dá para cancelar aqui.',
  });
  expect(dados(await pix.consultar(id))).toMatchObject({ status: 'PAGA', pagadorNome: 'Maria da Silva' });
});

test('keeps the code on the screen when a page of a public network answers for the bank', async () => {
  const { id, brcode } = await criar();
  retaguarda.falhar({ recusar: { status: 200, corpo: '<html>Entre na rede</html>' } });
  const erro = 'A retaguarda respondeu sem os dados da cobrança.';
  expect(dados(await pix.consultar(id))).toMatchObject({ status: 'PENDENTE', brcode, erro });
  expect(await pix.criar({ valorCentavos: 100 })).toMatchObject({
    ok: false,
    erro: `Não foi possível gerar o PIX: ${erro} Receba por outra forma de pagamento.`,
  });
});

test('finds at the next start what was paid while nobody looked', async () => {
  const cobrancas = [await criar(), await criar(), await criar()];
  retaguarda.pix.pagar(cobrancas[2]!.id);
  agora += 86_400_000;
  expect((await pix.resolverPendencias()).map(({ id }) => id)).toEqual([cobrancas[2]!.id]);
});

test('asks every five minutes whether the bank can be reached', async () => {
  esgotarTempo(retaguarda, { vezes: 1 });
  expect(await pix.disponivel()).toBe(false);
  const antes = retaguarda.chamadas.length;
  expect(await pix.disponivel()).toBe(false);
  expect(retaguarda.chamadas).toHaveLength(antes);
  agora += 300_000;
  expect(await pix.disponivel()).toBe(true);
  // The computer's clock was a day ahead.
  retaguarda.pix.ligado = false;
  agora -= 86_400_000;
  expect(await pix.disponivel()).toBe(false);
  retaguarda.pix.ligado = true;
});
