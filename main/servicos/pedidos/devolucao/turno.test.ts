/*
 * Runs the fetch of the shift's returns against a local back office whose reply each test sets,
 * and then looks at the drawer, the quote and the event queue. The first test covers the choice of
 * payment form, repeated and malformed entries, and an office that can't be reached. The second
 * covers a return number that turns up again in a later session.
 */
import { expect, test, vi } from 'vitest';
import { montarPedidos } from '../../../../testes/apoio/pedidos';
import { iniciarRetaguarda } from '../../../../testes/retaguarda';
import { gravarIdentidade, identidadeDeDesenvolvimento } from '../../identidade/identidade';

test('takes the office’s returns of this shift out of the drawer once, in the form that the customer paid in', async () => {
  const avisos = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const retaguarda = await iniciarRetaguarda();
  const t = montarPedidos();
  const { url: urlRetaguarda, token } = retaguarda;
  gravarIdentidade(t.banco, { ...identidadeDeDesenvolvimento(), urlRetaguarda, token });
  t.produto(1, 1000);
  t.forma('dinheiro', 'DINHEIRO');
  t.forma('pix', 'PIX');
  t.forma('prazo', 'PRAZO');
  t.cliente('ana', 100_000);
  // Ten units at 1000 cents make 10000, which the three payments below add up to.
  t.venda.lancarEntrada('10*1');
  t.venda.vincularCliente('ana');
  const pedido = t.pedidos.salvar('Ana');
  const pedidoId = pedido.ok ? pedido.dados.id : '';
  // Taking the quote up again ties the sale to it; the payment form is later looked up through
  // that link.
  t.pedidos.recuperar(pedidoId);
  for (const [finalizadoraId, valorCentavos] of [
    ['dinheiro', 1000],
    ['pix', 3000],
    ['prazo', 6000],
  ] as const)
    t.venda.adicionarPagamento({ finalizadoraId, valorCentavos });
  expect(await t.venda.finalizar()).toMatchObject({ ok: true });

  const criadoEm = '2026-03-02T13:00:00.000Z';
  // The repeated 7 adds no second row but still moves the quote to TOTAL. The plain string has no
  // number and is skipped, and 8 names no order.
  retaguarda.devolucoes.doTurno = [
    { numero: 7, pedidoId, total: false, valor: 50.1, valorAbatido: 30, criadoEm },
    { numero: 7, pedidoId, total: true, valor: 50.1 },
    'outra coisa',
    { numero: 8, valor: 5 },
  ];
  await t.pedidos.trazerDevolucoesDoTurno();
  await t.pedidos.trazerDevolucoesDoTurno();

  const linhas = t.banco
    .prepare(
      `SELECT numero_devolucao, d.valor_centavos, criado_em, group_concat(f.tipo || ' ' || f.valor_centavos)
       FROM devolucao_caixa d JOIN devolucao_caixa_forma f ON f.devolucao_id = d.id GROUP BY d.id ORDER BY 1`,
    )
    .raw();
  // For 7, 5010 less the 3000 written off leaves 2010, in PIX because that was the largest payment
  // other than instalments. With no order to look up, 8 falls back to cash, and without a date it
  // takes the test's clock.
  expect(linhas.all()).toEqual([
    [7, 5010, criadoEm, 'PIX 2010,PRAZO 3000'],
    [8, 500, '2026-03-02T12:00:00.000Z', 'DINHEIRO 500'],
  ]);
  expect(t.linha(pedidoId).devolucao).toBe('TOTAL');
  expect(t.eventos('DEVOLUCAO_CAIXA')).toEqual([]);
  expect(avisos).not.toHaveBeenCalled();

  await retaguarda.fechar();
  // With the office gone the call must still resolve, leaving one warning behind.
  await t.pedidos.trazerDevolucoesDoTurno();
  expect(avisos.mock.calls).toEqual([
    [
      expect.stringContaining(
        'Devoluções do turno não vieram da retaguarda (Sem conexão com a retaguarda.).',
      ),
    ],
  ]);
  t.fechar();
});

test('takes a return out of one drawer only when the next opens on a clock that is behind the office’s', async () => {
  const retaguarda = await iniciarRetaguarda();
  const t = montarPedidos();
  const { url: urlRetaguarda, token } = retaguarda;
  gravarIdentidade(t.banco, { ...identidadeDeDesenvolvimento(), urlRetaguarda, token });
  t.forma('dinheiro', 'DINHEIRO');
  retaguarda.devolucoes.doTurno = [{ numero: 7, pedidoId: 'pedido-1', total: false, valor: 50 }];
  await t.pedidos.trazerDevolucoesDoTurno();
  // The order is unknown to this terminal, so the return falls back to cash and takes 5000 from a
  // drawer that had nothing.
  expect(t.caixa.saldoDinheiro()).toBe(-5000);
  expect(await t.caixa.fechar([], 'teste')).toMatchObject({ ok: true });

  t.entrar();
  await t.caixa.abrir(0);
  await t.pedidos.trazerDevolucoesDoTurno();
  // The new session has no row for 7, but the closed one has it for the same order, so it isn't
  // booked again.
  expect(t.caixa.saldoDinheiro()).toBe(0);
  // Another company's orders are others, whatever the numbers of its returns.
  retaguarda.devolucoes.doTurno = [{ numero: 7, pedidoId: 'pedido-2', total: false, valor: 20 }];
  await t.pedidos.trazerDevolucoesDoTurno();
  // Same number, but another order and no such row in this session: it counts as a new return.
  expect(t.caixa.saldoDinheiro()).toBe(-2000);
  t.fechar();
  await retaguarda.fechar();
});
