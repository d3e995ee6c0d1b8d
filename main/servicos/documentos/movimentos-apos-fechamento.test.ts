/*
 * Exercises the query for movements after a closing against a test back office, both directly and
 * through the prints of a real closing. Before each test a new till and a new back office are
 * started and paired; the test then sets what the back office will answer. The cases cover which
 * rows survive the check, that a reprint asks again, and that failures or a missing pairing end in
 * an empty list.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type CaixaDeTeste, montarCaixa } from '../../../testes/apoio/caixa';
import { acessoDoTeste } from '../../../testes/apoio/retaguarda';
import { esgotarTempo } from '../../../testes/apoio/tempo-limite';
import { iniciarRetaguarda, type Retaguarda } from '../../../testes/retaguarda';
import { movimentoPosterior } from '../../../testes/retaguarda/tesouraria';
import { gravarIdentidade, identidadeDeDesenvolvimento } from '../identidade/identidade';
import { buscarMovimentosAposFechamento } from './movimentos-apos-fechamento';

let t: CaixaDeTeste;
let retaguarda: Retaguarda;

beforeEach(async () => {
  t = montarCaixa();
  retaguarda = await iniciarRetaguarda();
  parear();
});
afterEach(async () => {
  // The timeout test leaves AbortSignal.timeout mocked; without this, later tests would inherit
  // it.
  vi.restoreAllMocks();
  t.fechar();
  await retaguarda.fechar();
});

/**
 * Writes the whole identity again, so a test can call it a second time to replace the pairing made
 * in beforeEach.
 */
function parear(campos: { token?: string; revogadoEm?: string } = {}): void {
  const { token, url } = retaguarda;
  gravarIdentidade(t.banco, { ...identidadeDeDesenvolvimento(), urlRetaguarda: `${url}/`, token, ...campos });
}

const buscar = () =>
  buscarMovimentosAposFechamento({ banco: t.banco, retaguarda: acessoDoTeste(t.banco) }, 's1');

test('keeps the movements that make sense, in their order', async () => {
  const bons = [
    movimentoPosterior('s1'),
    movimentoPosterior('s1', { sentido: 'ENTRADA', situacao: 'PENDENTE' }),
  ];
  // Each row between the first and the last breaks one rule: no object, another session, an amount
  // that is zero, fractional or text, an unreadable date, a lower-case direction, a missing
  // description.
  retaguarda.tesouraria.movimentos = [
    bons[0],
    null,
    movimentoPosterior('s2'),
    { ...bons[0], valorCentavos: 0 },
    { ...bons[0], valorCentavos: 12.5 },
    { ...bons[0], valorCentavos: '100' },
    { ...bons[0], dataHora: 'ontem' },
    { ...bons[0], sentido: 'entrada' },
    { ...bons[0], descricao: undefined },
    bons[1],
  ];
  expect(await buscar()).toEqual(bons);
});

test('adds them to every print as they are at that moment, and never to the kept text', async () => {
  await t.caixa.abrir(0);
  const { id } = t.caixa.sessaoAberta()!;
  retaguarda.tesouraria.movimentos = [movimentoPosterior(id, { descricao: 'Depósito' })];
  expect(await t.caixa.fechar([])).toMatchObject({
    dados: { impressao: expect.stringMatching(/Movimentos depois do fechamento.*Depósito/s) },
  });
  // Emptied between the two prints: had the closing saved its movements with the text, the reprint
  // would still show them.
  retaguarda.tesouraria.movimentos = [];
  const { dados } = (await t.caixa.reimprimirFechamento()) as { dados: string };
  expect(dados).not.toContain('Movimentos depois do fechamento');
});

test('answers nothing after two seconds, or when the back office refuses', async () => {
  // One valid movement is waiting, so an empty result can only come from the failure.
  retaguarda.tesouraria.movimentos = [movimentoPosterior('s1')];
  retaguarda.falhar({ recusar: { status: 500 }, vezes: 1 });
  expect(await buscar()).toEqual([]);
  esgotarTempo(retaguarda);
  expect(await buscar()).toEqual([]);
  expect(AbortSignal.timeout).toHaveBeenCalledWith(2000);
});

test.each([{ token: '' }, { revogadoEm: '2026-01-01T00:00:00.000Z' }])(
  'asks nothing with %j',
  async campos => {
    parear(campos);
    expect(await buscar()).toEqual([]);
    // The empty list alone would not prove it, since a failed request gives the same result.
    expect(retaguarda.chamadas).toEqual([]);
  },
);
