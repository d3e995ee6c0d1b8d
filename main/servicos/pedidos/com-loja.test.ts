/*
 * Runs the register's saved orders and quotes against a store server started anew for each test,
 * and checks both ends: what the register answers and what is left in the server's table. Most
 * scenarios put a quote on the server with comDav, pull it with recuperarComLoja and then sell it,
 * save it or give it back. Failures are armed with loja.falhar before the call they are to hit,
 * and stay until semFalhas unless they were limited by vezes. Much of the register's talk with the
 * server goes on in the background, so a test awaits aguardarLiberacao or a sincronizarLoja cycle
 * before it reads the server's row.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { montarPedidos, type PedidosDeTeste } from '../../../testes/apoio/pedidos';
import { iniciarServidorDaLoja, type ServidorDaLoja } from '../../../testes/servidor-loja';
import { gravarConfiguracao } from '../../dados/configuracao';
import { ClienteLoja } from '../loja-rede';
import { reservarNumeroDav } from './numeros-dav';
import { aplicarSituacao } from './situacao';

let t: PedidosDeTeste;
let loja: ServidorDaLoja;
/**
 * Read through a closure at the moment of each call, so a test can set or lift the block after
 * montarPedidos has run. Null lets everything pass.
 */
let trava: { ok: false; erro: string } | null;

beforeEach(async () => {
  trava = null;
  t = montarPedidos({ travaDiaAnterior: () => trava });
  t.produto(1, 1000);
  t.forma('dinheiro', 'DINHEIRO');
  loja = await iniciarServidorDaLoja();
  t.apontarPara(loja);
});
afterEach(async () => {
  // The awaited encerrar comes before t.fechar, so that whatever it still has to finish finds the
  // fixture standing.
  await loja.fechar();
  await t.pedidos.encerrar();
  t.fechar();
});

/** A quote of one item, with the payment that was agreed for it. */
function comDav(valorCentavos = 1000) {
  // The items come out of a real sale, which gives the JSON the shape that the register itself
  // writes. They are read before the sale is discarded, and the discard leaves the screen empty
  // for the test.
  t.venda.lancarEntrada('1');
  const { itens } = t.venda.estadoInterno();
  void t.venda.descartarVenda();
  const linha = {
    finalizadoraId: 'dinheiro',
    nome: 'dinheiro',
    tipo: 'DINHEIRO',
    valorCentavos,
    parcelas: 1,
  };
  // The one payment appears twice: its fields at the top level, and the same line again as the
  // sole entry of pagamentos.
  const formaPagamento = { ...linha, pagamentos: [linha] };
  // The quote exists on the server alone. The register's own listar doesn't show it until it has
  // been pulled.
  return loja.comDav({ itensJson: JSON.stringify({ itens, formaPagamento }), totalCentavos: 1000 });
}
/**
 * Routes in the order in which the server received them, without the common prefix: 'POST
 * /davs/dav-1/reservar' reads 'dav-1/reservar'. A call to plain 'POST /davs' keeps its whole name.
 */
const rotas = () => loja.chamadas.map(({ rota }) => rota.replace('POST /davs/', ''));

test('takes a counter quote to the register, sells it and says so', async () => {
  const dav = comDav();
  t.venda.lancarEntrada('1');
  t.pedidos.salvar('Da casa');
  expect(await t.pedidos.listarComLoja()).toMatchObject([
    { apelido: 'Da casa', remoto: false },
    { id: dav.id, numero: 57, operadorNome: 'Rita', quantidadeItens: 1, remoto: true, origem: 'BALCAO' },
  ]);
  // The store server has them all itself.
  gravarConfiguracao(t.banco, 'lojaServidorAtivo', '1');
  // A register that is the store server lists its own table and nothing else. The length of 1
  // shows that the quote on the other server was left out, not merely that two lists agree.
  const daqui = t.pedidos.listar();
  expect([await t.pedidos.listarComLoja(), daqui.length]).toEqual([daqui, 1]);
  gravarConfiguracao(t.banco, 'lojaServidorAtivo', '0');

  trava = { ok: false, erro: 'Feche o caixa de ontem' };
  // The block is handed on as it is, and the same quote can be taken as soon as the block is
  // lifted.
  expect(await t.pedidos.recuperarComLoja(dav.id)).toEqual(trava);
  trava = null;
  // The agreed payment of 1000 comes along with the quote of 1000, so nothing remains to be paid
  // and finalizar works without adding a payment.
  expect(await t.pedidos.recuperarComLoja(dav.id)).toMatchObject({
    dados: { origemPedidoNumero: 57, totalCentavos: 1000, restanteCentavos: 0 },
  });
  expect(loja.ler(dav.id)).toMatchObject({ status: 'EM_USO', emUsoPorTerminalId: 'terminal' });
  expect(await t.venda.finalizar()).toMatchObject({ ok: true });

  // The sale is complete here although the server can't be told. Its row stays EM_USO until a
  // later cycle gets the report through.
  loja.falhar({ recusar: { status: 503 } });
  await t.pedidos.sincronizarLoja();
  expect(loja.ler(dav.id)!.status).toBe('EM_USO');
  loja.semFalhas();
  await t.pedidos.sincronizarLoja();
  await t.pedidos.sincronizarLoja();
  expect(loja.ler(dav.id)).toMatchObject({
    status: 'FINALIZADO',
    encerradoEm: '2026-03-02T12:00:00.000Z',
  });
  // Three cycles but two reports: the refused one and the one that arrived. The last cycle had
  // nothing left to tell.
  expect(rotas().filter(rota => rota.endsWith('/finalizar'))).toHaveLength(2);
});

test('tells the store server what was sold in the place of what the counter wrote', async () => {
  t.produto(2, 250);
  t.cliente('ana', 0);
  const dav = comDav();
  // No WHERE is needed, as the server holds a single quote in this test. raw() gives the row as an
  // array, ready to compare in column order.
  const naLoja = () =>
    loja.banco.prepare('SELECT itens_json, total_centavos, cliente_id FROM pedido_salvo').raw().get();
  await t.pedidos.recuperarComLoja(dav.id);
  // Everything that was agreed is replaced: the payment of 1000 goes, product 2 at 250 comes in,
  // and itens[0], still the item of the quote, is cancelled. That leaves 250 to pay.
  t.venda.removerPagamento(t.venda.estado().pagamentos[0]!.id);
  t.venda.lancarEntrada('2');
  t.venda.cancelarItem(t.venda.estado().itens[0]!.id);
  t.venda.vincularCliente('ana');
  t.venda.adicionarPagamento({ finalizadoraId: 'dinheiro', valorCentavos: 250 });
  expect(await t.venda.finalizar()).toMatchObject({ ok: true });
  // The back office may have told it first that the quote was sold.
  aplicarSituacao({ banco: loja.banco, agora: () => new Date() }, dav.id, 'FINALIZADO');
  // The report now meets a quote that is already FINALIZADO over there, and still has to replace
  // its items, total and customer with those of the sale.
  await t.pedidos.avisarServidor();
  const { itens_json, total_centavos, cliente_id } = t.linha(dav.id);
  expect([total_centavos, cliente_id]).toEqual([250, 'ana']);
  expect(naLoja()).toEqual([itens_json, total_centavos, cliente_id]);

  // Sold on the store server itself, it is as that one says.
  const vendido = { itensJson: '{"itens":[]}', totalCentavos: 0, clienteId: null };
  // A second report for the same quote, with no items and a total of 0, must not overwrite what
  // the first one wrote.
  await new ClienteLoja(t.banco, 'organizacao').avisar(dav.id, 'finalizar', undefined, null, vendido);
  expect(naLoja()).toEqual([itens_json, total_centavos, cliente_id]);
});

test('frees a quote that is let go before it takes the next one', async () => {
  const dav = comDav();
  await t.pedidos.recuperarComLoja(dav.id);
  t.venda.removerPagamento(t.venda.estado().pagamentos[0]!.id);
  // Holding the release back for 30 ms gives a reservation that didn't wait the chance to overtake
  // it, and the late release would then free a quote that is on screen.
  loja.falhar({ rota: 'POST /davs/dav-1/liberar', atrasoMs: 30 });
  // Cancelling the sale starts the release by itself and nobody awaits it here, so the next
  // recuperarComLoja has to wait for it.
  t.venda.cancelarVenda();
  expect(await t.pedidos.recuperarComLoja(dav.id)).toMatchObject({ ok: true });
  expect(rotas()).toEqual(['dav-1/reservar', 'dav-1/liberar', 'dav-1/reservar']);
});

test('lets the next customer come while the store server is not told yet of a quote that was given back', async () => {
  await t.pedidos.recuperarComLoja(comDav().id);
  loja.falhar({ atrasoMs: 1000 });
  let respondeu = false;
  void t.pedidos.devolverOrcamento().then(({ ok }) => (respondeu = ok));
  // One turn of the event loop is enough for promises that are already settled, and far shorter
  // than the 1000 ms delay. An answer by now can't have waited for the server.
  await new Promise(setImmediate);
  expect([respondeu, t.venda.estado().itens]).toEqual([true, []]);
});

test('frees a quote that was given back while the store server was silent, once it answers', async () => {
  const { id } = comDav();
  await t.pedidos.recuperarComLoja(id);
  // A 502 says nothing about the quote, so the release stays owed. The call itself and the first
  // cycle both fail on it, and the cycle after semFalhas delivers it.
  loja.falhar({ recusar: { status: 502, corpo: 'a router, in its place' } });
  await t.pedidos.devolverOrcamento();
  await t.pedidos.sincronizarLoja();
  expect(loja.ler(id)!.status).toBe('EM_USO');
  loja.semFalhas();
  await t.pedidos.sincronizarLoja();
  expect(loja.ler(id)!.status).toBe('SALVO');
});

test('never frees a quote that it has sold meanwhile, before the store server knows of the sale', async () => {
  const { id } = comDav();
  await t.pedidos.recuperarComLoja(id);
  loja.falhar({ recusar: { status: 502, corpo: 'a router, in its place' } });
  // This leaves a release owed to the server, which is out of date as soon as the same quote is
  // pulled again and sold.
  await t.pedidos.devolverOrcamento();
  await t.pedidos.aguardarLiberacao();
  loja.semFalhas();
  await t.pedidos.recuperarComLoja(id);
  expect(await t.venda.finalizar()).toMatchObject({ ok: true });
  // The report of the sale fails once, so the cycle has only the old release left that could
  // change the row. If that went out, the status would be SALVO and another register could charge
  // a quote already paid.
  loja.falhar({ rota: `POST /davs/${id}/finalizar`, vezes: 1, recusar: { status: 503 } });
  await t.pedidos.sincronizarLoja();
  expect(loja.ler(id)!.status).toBe('EM_USO');
});

test('leaves no quote locked by a terminal that never learned that it had it', async () => {
  const { id } = comDav();
  // The server carries out the reservation but its answer is lost, so the caller sees a failure
  // while the row is locked. The register has to send a release unasked, which aguardarLiberacao
  // waits for.
  const perderResposta = async (abrir: () => Promise<{ ok: boolean }>) => {
    loja.falhar({ rota: `POST /davs/${id}/reservar`, vezes: 1, perderResposta: true });
    expect(await abrir()).toMatchObject({ ok: false });
    await t.pedidos.aguardarLiberacao();
    expect(loja.ler(id)!.status).toBe('SALVO');
  };
  await perderResposta(() => t.pedidos.recuperarComLoja(id));
  t.apontarPara(loja, 'BALCAO');
  await perderResposta(() => t.pedidos.recuperarPorNumero(57));
  // This time the answer arrives and the edit is dropped, so the last way of opening starts from a
  // quote that was held here before and is free again.
  await t.pedidos.recuperarPorNumero(57);
  await t.pedidos.descartarEdicao();
  await perderResposta(() => t.pedidos.editarOrcamento(id));
});

test('keeps a quote asked for twice at once locked for the one on screen', async () => {
  const dav = comDav();
  // Both calls come from the same terminal, so the server can't tell their locks apart. The
  // refused one must not clean up after itself, or it would free the quote that the other has just
  // put on screen.
  const respostas = await Promise.all([1, 2].map(() => t.pedidos.recuperarComLoja(dav.id)));
  await t.pedidos.aguardarLiberacao();
  expect(respostas.map(({ ok }) => ok)).toEqual([true, false]);
  expect([loja.ler(dav.id)!.status, t.linha(dav.id).status, t.venda.estado().origemPedidoId]).toEqual([
    ...['EM_USO', 'EM_USO', dav.id],
  ]);
});

test('brings back an order of the sale screen without asking the store server anything', async () => {
  t.venda.lancarEntrada('1');
  t.pedidos.salvar('Da casa');
  await t.pedidos.recuperarComLoja(comDav().id);
  void t.pedidos.descartarEdicao();
  loja.falhar({ atrasoMs: 1000 });
  let respondeu = false;
  // The quote pulled a moment ago may be in the same list, so the order is picked by its origin.
  const daCasa = t.pedidos.listar().find(({ origem }) => origem === 'CAIXA')!;
  void t.pedidos.recuperarComLoja(daCasa.id).then(({ ok }) => (respondeu = ok));
  // The answer has to come within one turn, although the discarded quote may still be on its way
  // back to a server that takes 1000 ms.
  await new Promise(setImmediate);
  expect(respondeu).toBe(true);
});

test('sends the server what a register adds to a quote and sets aside, and loses nothing before', async () => {
  const dav = comDav();
  await t.pedidos.recuperarComLoja(dav.id);
  t.venda.removerPagamento(t.venda.estado().pagamentos[0]!.id);
  // Two more units of product 1 make 1000 + 2 * 1000 = 3000.
  t.venda.lancarEntrada('2*1');
  // The upload of the changed quote is refused once. Saving still succeeds, one quote is counted
  // as pending, and the server goes on showing 1000.
  loja.falhar({ rota: 'POST /davs', vezes: 1, recusar: { status: 503 } });
  expect(t.pedidos.salvar('')).toMatchObject({ ok: true });
  await t.pedidos.aguardarLiberacao();
  expect([t.pedidos.davsPendentes(), loja.ler(dav.id)!.totalCentavos]).toEqual([1, 1000]);

  // The cycle comes round while the reservation is on its way.
  loja.falhar({ rota: 'POST /davs/dav-1/reservar', atrasoMs: 60 });
  const puxado = t.pedidos.recuperarComLoja(dav.id);
  // Waits until the server has received the reservation but not answered it, so that the cycle
  // below runs inside that 60 ms gap.
  await vi.waitUntil(() => rotas().at(-1) === 'dav-1/reservar', { interval: 1 });
  await t.pedidos.sincronizarLoja();
  // The register's unsent 3000 wins over the server's 1000, and the cycle in between must not have
  // released the quote again.
  expect(await puxado).toMatchObject({ dados: { totalCentavos: 3000 } });
  expect(loja.ler(dav.id)).toMatchObject({ status: 'EM_USO', totalCentavos: 3000 });
  await t.pedidos.descartarEdicao();
  await t.pedidos.sincronizarLoja();
  expect(loja.ler(dav.id)).toMatchObject({ status: 'SALVO', totalCentavos: 3000 });
  expect(t.pedidos.davsPendentes()).toBe(0);
});

test('takes up what another terminal made of a quote since this one changed it, though nobody said so', async () => {
  const dav = comDav();
  await t.pedidos.recuperarComLoja(dav.id);
  t.venda.removerPagamento(t.venda.estado().pagamentos[0]!.id);
  t.venda.lancarEntrada('2*1');
  // Unlike a refusal, this upload does reach the server, which then has 3000 while the register
  // doesn't know that it arrived.
  loja.falhar({ rota: 'POST /davs', vezes: 1, perderResposta: true });
  t.pedidos.salvar('');
  await t.pedidos.aguardarLiberacao();
  expect(loja.ler(dav.id)!.totalCentavos).toBe(3000);
  // Written straight into the server's table, as another terminal's change would stand there.
  // Sending the 3000 again would wipe it out, so the pull must come back with 1000.
  loja.mudar(dav.id, `itens_json = '${dav.itensJson}', total_centavos = 1000`);
  expect(await t.pedidos.recuperarComLoja(dav.id)).toMatchObject({ dados: { totalCentavos: 1000 } });
});

test('takes what was sold elsewhere off the list, in the words of the server', async () => {
  const dav = comDav();
  await t.pedidos.recuperarComLoja(dav.id);
  await t.pedidos.descartarEdicao();
  loja.mudar(dav.id, `status = 'FINALIZADO'`);
  expect(await t.pedidos.recuperarComLoja(dav.id)).toEqual({
    ok: false,
    erro: 'Este DAV já foi usado ou descartado',
  });
  // The refusal also corrects the register's own copy, which would otherwise stay on the list as
  // open.
  expect(t.pedidos.listar()).toEqual([]);
});

test('gives back at once a quote that cannot be charged here', async () => {
  const dav = comDav();
  gravarConfiguracao(t.banco, 'davValidadeDias', '2');
  // The sale in the first test closes on 2 March 2026 by the fixture's clock. This date lies 29
  // days before that, well past the 2 days allowed.
  loja.mudar(dav.id, `criado_em = '2026-02-01T12:00:00.000Z'`);
  expect(await t.pedidos.recuperarComLoja(dav.id)).toMatchObject({
    erro: expect.stringContaining('vencido'),
  });
  await t.pedidos.aguardarLiberacao();
  expect([loja.ler(dav.id)!.status, t.venda.estado().itens]).toEqual(['SALVO', []]);
});

test('keeps a damaged quote off the screen, where it could not even be cancelled', async () => {
  const [item] = JSON.parse(comDav().itensJson).itens;
  // Each case spoils a good item in one way: no item, an empty one, a quantity as text, a price of
  // zero, a negative discount. The undefined description vanishes in JSON.stringify, so that item
  // arrives without the field.
  for (const estragado of [
    null,
    {},
    { ...item, quantidadeMilesimos: '1000' },
    { ...item, precoUnitarioCentavos: 0 },
    { ...item, modoDesconto: 'PERCENTUAL', descontoPctMil: -900 },
    { ...item, descricao: undefined },
  ]) {
    const { id } = loja.comDav({ itensJson: JSON.stringify({ itens: [estragado] }) });
    const erro = 'Não foi possível ler os itens deste pedido';
    expect(await t.pedidos.recuperarComLoja(id)).toEqual({ ok: false, erro });
    expect(t.venda.estado().itens).toEqual([]);
  }
});

test('sells a quote whose items came without code, unit or place', async () => {
  t.produto(2, 300, { unidade_sigla: 'KG' });
  const comum = { quantidadeMilesimos: 1000, precoUnitarioCentavos: 300, descricao: 'Arroz' };
  // Item a takes code 2 and KG from the catalogue, b keeps its own 9 and CX because its product is
  // gone, and c has neither and is sold with code 0. Three times 300 makes the 900 paid below.
  const itens = [
    { ...comum, id: 'a', produtoId: 'p2' },
    { ...comum, id: 'b', produtoId: 'apagado', codigo: 9, unidade: 'CX' },
    { ...comum, id: 'c', produtoId: 'apagado' },
  ];
  const { id } = loja.comDav({ itensJson: JSON.stringify({ itens }), totalCentavos: 900 });
  await t.pedidos.recuperarComLoja(id);
  t.venda.adicionarPagamento({ finalizadoraId: 'dinheiro', valorCentavos: 900 });
  expect(await t.venda.finalizar()).toMatchObject({ ok: true });
  expect(
    t.banco
      .prepare('SELECT sequencia, codigo_produto, unidade_sigla FROM venda_item ORDER BY id')
      .raw()
      .all(),
  ).toEqual([
    [1, 2, 'KG'],
    [2, 9, 'CX'],
    [3, 0, ''],
  ]);
});

test('sends the other reports when the server has no use for one', async () => {
  // Both quotes have the number 57, so only the id can tell their reports apart. The plain
  // descartar changes the register alone and leaves each report to be sent.
  for (const id of ['dav-1', 'dav-2']) {
    loja.comDav({ id, numero: 57 });
    await t.pedidos.recuperarComLoja(id);
    await t.pedidos.descartarEdicao();
    t.pedidos.descartar(id);
  }
  loja.banco.exec(`DELETE FROM pedido_salvo WHERE id = 'dav-1'`);
  await t.pedidos.avisarServidor();
  expect(loja.ler('dav-2')!.status).toBe('DESCARTADO');
  // Nothing more is sent afterwards, so the report on the deleted quote counts as settled too.
  // Otherwise it would be repeated in each round.
  const chamadas = loja.chamadas.length;
  await t.pedidos.avisarServidor();
  expect(loja.chamadas).toHaveLength(chamadas);
});

test("goes on with the register's own orders without the server", async () => {
  t.venda.lancarEntrada('1');
  t.pedidos.salvar('Da casa');
  await loja.fechar();
  const [pedido, ...outros] = await t.pedidos.listarComLoja();
  expect([pedido!.apelido, outros]).toEqual(['Da casa', []]);
  expect(await t.pedidos.recuperarComLoja(pedido!.id)).toMatchObject({ ok: true });
  void t.pedidos.descartarEdicao();
  // A quote that was never pulled can only come from the server, so here its silence is an error.
  expect(await t.pedidos.recuperarComLoja('dav-1')).toEqual({
    ok: false,
    erro: 'Servidor da loja não respondeu',
  });
});

test("gets a counter's numbers from the server, and gives them back in order", async () => {
  t.apontarPara(loja, 'BALCAO');
  // A number still held for this terminal, as an earlier run would leave it. It has to be given
  // back before a new one is reserved.
  reservarNumeroDav(loja.banco, 'terminal', new Date('2026-03-02T12:00:00.000Z'));
  loja.falhar({ rota: 'POST /davs/numeracao/liberar', atrasoMs: 20 });
  const iniciado = { ok: true, dados: { numero: 1, vendedor: null } };
  const inicios = [t.pedidos.inicializarNumeracao(), t.pedidos.iniciarDav(null), t.pedidos.iniciarDav(null)];
  // Both starts answer number 1 out of a single reservation: the second finds the number already
  // open. The slice leaves out the answer of inicializarNumeracao.
  expect((await Promise.all(inicios)).slice(1)).toEqual([iniciado, iniciado]);
  await t.pedidos.sincronizarLoja();

  void t.venda.descartarVenda();
  expect(await t.pedidos.iniciarDav(null)).toEqual(iniciado);
  await t.pedidos.liberarNumeroAberto();
  // With true the release is sent even though the call before has just given the number back,
  // hence the two 'liberar' at the end of the list.
  await t.pedidos.liberarNumeroAberto(true);
  expect(rotas().map(rota => rota.replace('numeracao/', ''))).toEqual([
    ...['liberar', 'reservar', 'renovar', 'liberar', 'reservar', 'liberar', 'liberar'],
  ]);

  await loja.fechar();
  expect(await t.pedidos.proximoNumeroDav()).toBeNull();
  expect(await t.pedidos.iniciarDav(null)).toMatchObject({ erro: expect.stringContaining('Sem conexão') });
  // Without the server a cycle must resolve quietly; a rejection would fail the test here.
  await t.pedidos.sincronizarLoja();
});
