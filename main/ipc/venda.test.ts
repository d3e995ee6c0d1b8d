import { afterEach, beforeEach, expect, test } from 'vitest';
import { montarTerminal, type TerminalDeTeste } from '../../testes/apoio/venda';
import type { Remetente } from './contrato';
import { tratadoresDaVenda } from './venda';

const JANELA = {} as Remetente;
const PEDIDOS = { aguardarLiberacao: async () => {}, avisarServidor: async () => {} };
let t: TerminalDeTeste;

beforeEach(() => {
  t = montarTerminal();
  t.produto(1, 1000);
});
afterEach(() => t.fechar());

test('lets a revoked terminal finish its sale, and begin nothing', async () => {
  let revogado = false;
  const venda = tratadoresDaVenda({
    venda: t.venda,
    identidade: { revogado: () => revogado },
    pedidos: PEDIDOS,
  });
  // Puts an item in while the terminal is still allowed, so there is a sale to finish.
  await venda.lancarEntrada(JANELA, '1');
  // The same handlers must notice this, since they ask at each call.
  revogado = true;
  const bloqueado = { ok: false, erro: expect.stringContaining('bloqueado na retaguarda') };
  expect(await venda.lancarEntrada(JANELA, '1')).toEqual(bloqueado);
  expect(await venda.lancarProduto(JANELA, 'p1', 1000)).toEqual(bloqueado);
  expect(await venda.prepararPrecoBalcao(JANELA, 'p1', 1000)).toEqual(bloqueado);
  const { id } = t.venda.estado().itens[0]!;
  // Changing an existing item stays possible: 2000 thousandths are 2 units, at 1000 cents each
  // 2000 cents.
  expect(await venda.alterarQuantidade(JANELA, id, 2000)).toMatchObject({ dados: { totalCentavos: 2000 } });
});

test('answers a cancelled sale only once its order is free again', async () => {
  let soltar = () => {};
  const pedidos = {
    ...PEDIDOS,
    // Stays pending until the test calls soltar.
    aguardarLiberacao: () => new Promise<void>(resolve => (soltar = resolve)),
  };
  const venda = tratadoresDaVenda({ venda: t.venda, identidade: { revogado: () => false }, pedidos });
  let respondeu = false;
  const resposta = Promise.resolve(venda.cancelarVenda(JANELA)).then(() => (respondeu = true));
  // Lets the promises already due run, so a handler that did not wait would have answered by now.
  await new Promise(resolve => setImmediate(resolve));
  expect(respondeu).toBe(false);
  soltar();
  await resposta;
});

test('asks the supervisor for every weight that the checkout scale did not read', async () => {
  t.pesavel(2, 1000, 2);
  const venda = tratadoresDaVenda({
    venda: t.venda,
    identidade: { revogado: () => false },
    pedidos: PEDIDOS,
  });
  await venda.lancarEntrada(JANELA, '2');
  const { id } = t.venda.estado().itens[0]!;
  // A missing origin, a label and an unknown word must all be treated as typed by hand.
  for (const origem of [undefined, 'ETIQUETA', 'outra'] as never[]) {
    expect(await venda.alterarQuantidade(JANELA, id, 350, origem)).toMatchObject({
      liberacao: { acao: 'PESO_MANUAL' },
    });
  }
  // The same weight passes without a release once it comes from the checkout scale.
  expect(await venda.alterarQuantidade(JANELA, id, 350, 'BALANCA_CHECKOUT')).toMatchObject({ ok: true });
  await venda.lancarProduto(JANELA, 'p2', 420, null, 'BALANCA_CHECKOUT');
  await venda.lancarProduto(JANELA, 'p2', 1000, null, 'ETIQUETA');
  // The first line took its 350 from the change above; the label's 1000 was entered as MANUAL.
  expect(t.venda.estado().itens.map(item => [item.quantidadeMilesimos, item.origemPeso])).toEqual([
    [350, 'BALANCA_CHECKOUT'],
    [420, 'BALANCA_CHECKOUT'],
    [1000, 'MANUAL'],
  ]);
});
