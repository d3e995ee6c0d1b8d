/*
 * Checks that renewing the reservation of the order on screen keeps it while it is being paid, and
 * that selling is refused once another terminal has taken it. Two registers, each with its own
 * tables, share a store server started for each test. Quotes are placed on that server, pulled by
 * a register, and then time is moved past or short of the half-hour lock before renewal and sale
 * are tried.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { montarPedidos, type PedidosDeTeste } from '../../../testes/apoio/pedidos';
import { iniciarServidorDaLoja, type ServidorDaLoja } from '../../../testes/servidor-loja';

let t: PedidosDeTeste;
/** Another register of the store. */
let outro: PedidosDeTeste;
let loja: ServidorDaLoja;
/**
 * The server reads this at each call through its closure, while the registers have to be told:
 * move it with `passar`, or the two sides disagree on which locks have run out.
 */
let agora: string;

beforeEach(async () => {
  agora = '2026-03-02T12:00:00.000Z';
  loja = await iniciarServidorDaLoja({ agora: () => new Date(agora) });
  [t, outro] = [montarPedidos(), montarPedidos({ terminalId: 'caixa-2', terminalNome: 'Caixa 2' })];
  for (const terminal of [t, outro]) {
    terminal.produto(1, 1000);
    terminal.forma('dinheiro', 'DINHEIRO');
    terminal.apontarPara(loja);
  }
});
afterEach(async () => {
  await loja.fechar();
  for (const terminal of [t, outro]) {
    await terminal.pedidos.encerrar();
    terminal.fechar();
  }
});

function passar(minutos: number): void {
  agora = new Date(Date.parse(agora) + minutos * 60_000).toISOString();
  for (const terminal of [t, outro]) terminal.irPara(agora);
}

/**
 * The items come from a real entry, so their JSON has the shape a register reads back. The sale is
 * then dropped because `recuperarComLoja` refuses while items are on screen.
 */
function comDav(): string {
  t.venda.lancarEntrada('1');
  const { itens } = t.venda.estadoInterno();
  void t.venda.descartarVenda();
  return loja.comDav({ itensJson: JSON.stringify({ itens }), totalCentavos: 1000 }).id;
}

async function vender({ venda }: PedidosDeTeste, valorCentavos = 1000) {
  venda.adicionarPagamento({ finalizadoraId: 'dinheiro', valorCentavos });
  return venda.finalizar();
}

test('keeps a quote for the register that is being paid for it, however long that takes', async () => {
  const id = comDav();
  await t.pedidos.recuperarComLoja(id);
  passar(25);
  // Renewed at 12:25, the lock runs to 12:55 and still holds at 12:50. The first one would have
  // ended at 12:30.
  expect(await t.pedidos.renovarReserva()).toMatchObject({ ok: true });
  passar(25);
  expect(await outro.pedidos.recuperarComLoja(id)).toMatchObject({ erro: expect.stringContaining('em uso') });
  expect(await vender(t)).toMatchObject({ ok: true });
});

const SAIDA = ' Devolva o que foi pago, exclua os pagamentos (F6) e saia com Esc.';
const OUTRO = 'O orçamento 57 foi aberto em outro terminal.';

test.each<[string, string, (id: string) => Promise<unknown>]>([
  ['open', OUTRO, async () => {}],
  [
    'sold',
    'O orçamento 57 já virou venda em outro caixa.',
    () => vender(outro).then(() => outro.pedidos.avisarServidor()),
  ],
  ['cancelled', 'O orçamento 57 foi cancelado em outro terminal.', id => outro.pedidos.descartarComLoja(id)],
  [
    'changed',
    OUTRO,
    async () => {
      // The other register saves and gives the quote back, so the server grants the renewal. Only
      // the differing `itensJson` tells that the quote was changed.
      outro.venda.lancarEntrada('1');
      outro.pedidos.salvar('');
      await outro.pedidos.aguardarLiberacao();
    },
  ],
])('neither sells nor saves a quote that was %s elsewhere once its lock had run out', async (_, erro, la) => {
  const id = comDav();
  await t.pedidos.recuperarComLoja(id);
  passar(31);
  expect(await outro.pedidos.recuperarComLoja(id)).toMatchObject({ ok: true });
  await la(id);
  const naLoja = loja.ler(id);
  expect(await t.pedidos.renovarReserva()).toEqual({ ok: false, erro });
  // After a change the renewal hands its new reservation back in the queue, without waiting for
  // it. The comparison with `naLoja` needs that call finished.
  await t.pedidos.aguardarLiberacao();
  expect(await vender(t)).toEqual({ ok: false, erro: erro + SAIDA });
  t.venda.removerPagamento(t.venda.estado().pagamentos[0]!.id);
  expect(t.pedidos.salvar('')).toMatchObject({ ok: false });
  // Nothing of it is held there, or written over.
  await t.pedidos.sincronizarLoja();
  expect(loja.ler(id)).toEqual(naLoja);
  expect(t.banco.prepare('SELECT count(*) FROM venda').pluck().get()).toBe(0);
});

test('sells what the bank has been paid for, whoever else has had the quote', async () => {
  const id = comDav();
  t.forma('pix', 'PIX');
  await t.pedidos.recuperarComLoja(id);
  // A payment settled at the bank makes `renovarNaLoja` ignore the server's refusal, so the local
  // lock stays.
  t.venda.adicionarPagamento({ finalizadoraId: 'pix', valorCentavos: 1000, cobrancaPixId: 'cobranca' });
  passar(31);
  await outro.pedidos.recuperarComLoja(id);
  expect(await t.pedidos.renovarReserva()).toMatchObject({ ok: true });
  expect(await t.venda.finalizar()).toMatchObject({ ok: true });
});

test('goes on being paid while the store server is silent, and when its answer comes too late', async () => {
  const id = comDav();
  await t.pedidos.recuperarComLoja(id);
  passar(31);
  loja.falhar({ vezes: 1, perderResposta: true });
  expect(await t.pedidos.renovarReserva()).toMatchObject({ ok: true });

  loja.mudar(id, `status = 'DESCARTADO'`);
  loja.falhar({ atrasoMs: 50 });
  // Left pending on purpose: the sale ends during the 50 ms, and the refusal that follows must not
  // touch the finished order.
  const renovada = t.pedidos.renovarReserva();
  expect(await vender(t)).toMatchObject({ ok: true });
  expect(await renovada).toMatchObject({ ok: true });
  expect(t.linha(id)).toMatchObject({ status: 'FINALIZADO', situacao_remota: null });
});

test('keeps an order of its own table, where the other terminals look too', async () => {
  t.venda.lancarEntrada('1');
  const salvo = t.pedidos.salvar('');
  const id = salvo.ok ? salvo.dados.id : '';
  t.pedidos.recuperar(id);
  passar(25);
  expect(await t.pedidos.renovarReserva()).toMatchObject({ ok: true });
  expect(t.linha(id).lock_expira_em).toBe('2026-03-02T12:55:00.000Z');

  // Renewal leaves a row held by another terminal as it is, and the refusal comes from
  // `pedidoPerdido`.
  t.banco.exec(`UPDATE pedido_salvo SET em_uso_por_terminal_id = 'caixa-2'`);
  const erro = 'O pedido 1 foi aberto em outro terminal.';
  expect(await t.pedidos.renovarReserva()).toEqual({ ok: false, erro });
  expect(await vender(t)).toEqual({ ok: false, erro: erro + SAIDA });
  expect(loja.chamadas).toEqual([]);
});
