/*
 * Saves, edits and discards quotes at a counter and compares what the store server holds with what
 * the counter keeps. Each test gets its own counter `t` and store server `loja`, with separate
 * databases: `davs` reads the server's rows, `t.linha` the local ones. Faults come from
 * `loja.falhar`, which delays, refuses or loses an answer, or from a `Cabo` between the two, which
 * holds a request back and delivers it later. Most of the cases turn on a save whose answer never
 * came: the counter can't know whether the server has the quote, so a retry, a discard and another
 * terminal's change must all end well.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { montarPedidos, type PedidosDeTeste } from '../../../testes/apoio/pedidos';
import { Cabo } from '../../../testes/loja/cabo';
import { iniciarRetaguarda } from '../../../testes/retaguarda';
import { iniciarServidorDaLoja, type ServidorDaLoja } from '../../../testes/servidor-loja';
import { gravarIdentidade, identidadeDeDesenvolvimento } from '../identidade/identidade';
import { ClienteLoja } from '../loja-rede';
import { reservarNumeroDav } from './numeros-dav';

const SEM_REDE = {
  ok: false,
  erro: 'Sem conexão com o caixa do balcão. Grave de novo quando a rede voltar.',
};
const MEIO_DIA = new Date('2026-03-02T12:00:00.000Z');

let t: PedidosDeTeste;
let loja: ServidorDaLoja;
beforeEach(async () => {
  t = montarPedidos();
  t.produto(1, 1000);
  t.banco.exec(`INSERT INTO usuario_operador (id, organizacao_id, nome, codigo_operador, pin_hash, atualizado_em)
    VALUES ('rita', '', 'Rita', 7, '', '')`);
  loja = await iniciarServidorDaLoja();
  // The server has to run first, since its address is what the counter is pointed to.
  t.apontarPara(loja, 'BALCAO');
});
afterEach(async () => {
  await loja.fechar();
  t.fechar();
});

/**
 * The blanks around the note are there to be trimmed: the server is expected to receive "à tarde".
 */
const gravar = (entrega?: boolean) =>
  t.pedidos.gravarDav({ apelido: 'Obra', observacao: ' à tarde ', entrega });
/**
 * Rows come as plain arrays in the order of the columns, so index 3 is the status.
 */
const davs = () =>
  loja.banco
    .prepare('SELECT numero, operador_nome, total_centavos, status FROM pedido_salvo ORDER BY numero')
    .raw()
    .all();
/**
 * The route is compared whole, so discarding a quote, which has a longer route, doesn't count as a
 * send.
 */
const envios = () => loja.chamadas.filter(({ rota }) => rota === 'POST /davs');
const idSalvo = () => t.pedidos.listar()[0]!.id;

/**
 * Plays a second counter that takes the quote and sends it back changed. The total of 5000 is set
 * by hand, so that the assertions can tell this version from the first counter's own.
 */
async function mudarEmOutro(id: string): Promise<void> {
  const outro = new ClienteLoja(t.banco, 'organizacao');
  const dav = await outro.reservar(id, 'balcao-2', 'Balcão 2');
  const mudado = { itensJson: dav.itensJson.replace('Produto', 'Outro'), totalCentavos: 5000 };
  await outro.enviarDav({ ...dav, ...mudado, editadoPorTerminalId: 'balcao-2' });
}

test('saves a quote under the number that the store server took, once for a save key pressed twice', async () => {
  t.venda.lancarEntrada('2*1');
  const gravado = {
    ok: true,
    dados: { numero: 1, enviado: true, impressao: expect.stringContaining('DAV') },
  };
  // Both calls start before either has an answer, and both must get the same one, while the server
  // sees a single send.
  expect(await Promise.all([gravar(true), gravar(true)])).toEqual([gravado, gravado]);
  expect(envios()).toMatchObject([{ corpo: { observacao: 'à tarde', entregaSituacao: 'PENDENTE' } }]);
  expect(davs()).toEqual([[1, 'Joana', 2000, 'SALVO']]);
  expect([loja.ler(idSalvo())!.status, t.venda.estado().itens]).toEqual(['SALVO', []]);
});

test('discards a quote from the list of orders only together with the store server', async () => {
  t.venda.lancarEntrada('1');
  await gravar();
  const id = idSalvo();
  await t.pedidos.editarOrcamento(id);
  // Fails once only: the first discard must leave the quote on screen, and the second goes through
  // and changes both copies.
  loja.falhar({ rota: `POST /davs/${id}/descartar`, vezes: 1, recusar: { status: 503 } });
  expect(await t.pedidos.descartarComLoja(id)).toMatchObject({ ok: false });
  expect(t.venda.estado().itens).toHaveLength(1);
  expect(await t.pedidos.descartarComLoja(id)).toMatchObject({ ok: true });
  expect([loja.ler(id)!.status, t.linha(id).status, t.venda.estado().itens]).toEqual([
    ...['DESCARTADO', 'DESCARTADO', []],
  ]);
});

test('keeps the quote on screen while the network is down, and saves it once when it is back', async () => {
  t.venda.lancarEntrada('1');
  loja.falhar({ rota: 'POST /davs', vezes: 2, perderResposta: true });
  // The number's reservation is lost first, then the answer to the quote itself.
  expect([await gravar(), await gravar()]).toEqual([SEM_REDE, SEM_REDE]);
  // Nothing is saved locally or waiting to be sent; the product is still on screen for another
  // try.
  expect([t.pedidos.listar(), t.pedidos.davsPendentes(), t.venda.estado().itens.length]).toEqual([[], 0, 1]);
  t.venda.lancarEntrada('1');
  expect(await gravar()).toMatchObject({ ok: true });
  expect(davs()).toEqual([[1, 'Joana', 2000, 'SALVO']]);
  // Every send carries the same id, by which the retry with two products replaces the first try
  // instead of adding a second quote.
  expect(new Set(envios().map(({ corpo }) => (corpo as { id: string }).id)).size).toBe(1);
});

test('takes back from the store server what was given up, or lost with the power, before it was saved here', async () => {
  const maneiras = {
    desistir: async () => {
      loja.falhar({ rota: 'POST /davs', vezes: 1, perderResposta: true });
      expect(await gravar()).toEqual(SEM_REDE);
      await t.pedidos.descartarEdicao();
    },
    desistirAntesDaResposta: async () => {
      loja.falhar({ rota: 'POST /davs', vezes: 1, atrasoMs: 50 });
      const gravando = gravar();
      // The second row is this quote, since the way before left one behind: these ways depend on
      // their order.
      await vi.waitUntil(() => davs().length === 2, { interval: 1 });
      void t.pedidos.descartarEdicao();
      expect(await gravando).toMatchObject({ ok: false });
      // An id is passed over while a save is under way, so the quote is taken back by a sync after
      // the save has ended.
      await t.pedidos.sincronizarLoja();
    },
    cair: async () => {
      loja.falhar({ rota: 'POST /davs', vezes: 1, perderResposta: true });
      await gravar();
      // The reopened counter knows only what is on disk; the list of sent ids written before the
      // first try leads it to the quote.
      await t.reabrir().sincronizarLoja();
    },
  };
  for (const [vez, maneira] of Object.values(maneiras).entries()) {
    await t.pedidos.iniciarDav(null);
    t.venda.lancarEntrada('1');
    await maneira();
    // One more discarded row after each way, and none left for sale.
    expect(davs().map(dav => (dav as unknown[])[3])).toEqual(Array(vez + 1).fill('DESCARTADO'));
  }
  expect(t.pedidos.listar()).toEqual([]);
});

test.each<[string, () => unknown]>([
  ['is given up', () => t.pedidos.descartarEdicao()],
  [
    'is refused, and given up then',
    async () => {
      const ALTERADO = { erro: expect.stringContaining('alterado em outro terminal') };
      // Trying twice shows that the first refusal doesn't clear the way for the second save to
      // overwrite the other counter's work.
      expect([await gravar(), await gravar()]).toMatchObject([ALTERADO, ALTERADO]);
      await t.pedidos.descartarEdicao();
    },
  ],
  ['is lost with the power', () => t.reabrir().sincronizarLoja()],
])(
  'leaves what another counter made of a new quote whose answer was lost, when it %s',
  async (_, desistir) => {
    t.venda.lancarEntrada('1');
    await t.pedidos.iniciarDav(null);
    loja.falhar({ rota: 'POST /davs', vezes: 1, perderResposta: true });
    expect(await gravar()).toEqual(SEM_REDE);
    // The id comes from the request, as the counter has no saved quote to list yet.
    await mudarEmOutro((envios()[0]!.corpo as { id: string }).id);
    await desistir();
    await t.pedidos.sincronizarLoja();
    expect(davs()).toEqual([[1, 'Joana', 5000, 'SALVO']]);
  },
);

test('takes back what was given up once a register lets go of it, in whatever order the store server is told', async () => {
  const cabo = new Cabo(Number(new URL(loja.direto).port));
  await t.pedidos.iniciarDav(null);
  t.venda.lancarEntrada('1');
  loja.falhar({ rota: 'POST /davs', vezes: 1, perderResposta: true });
  await gravar();
  const { id } = envios()[0]!.corpo as { id: string };
  // A register now has the quote in use, so the server can't let it be discarded yet.
  await new ClienteLoja(t.banco, 'organizacao').reservar(id, 'caixa-2', 'Caixa 2');

  t.apontarPara({ ...loja, url: await cabo.esticar() }, 'BALCAO');
  cabo.atrasar();
  const desistindo = t.pedidos.descartarEdicao();
  // The closing brace shows that the whole request is in the cable, not just its beginning.
  await vi.waitUntil(() => cabo.retido().endsWith('}'), { interval: 1 });
  cabo.consertar();
  // The first discard is still held back, so this sync must skip the quote. A second discard
  // alongside could have its older refusal taken for a final answer, and the id would be
  // forgotten.
  await t.pedidos.sincronizarLoja();
  await cabo.entregar();
  await desistindo;

  // The register lets go. Had the id been dropped from the list before, the quote would stay for
  // sale.
  loja.mudar(id, `status = 'SALVO', em_uso_por_terminal_id = NULL, lock_expira_em = NULL`);
  await t.pedidos.sincronizarLoja();
  expect(loja.ler(id)!.status).toBe('DESCARTADO');
  cabo.recolher();
});

test('keeps the newest word on a quote when the network delivers an older one after it', async () => {
  const cabo = new Cabo(Number(new URL(loja.direto).port));
  t.apontarPara({ ...loja, url: await cabo.esticar() }, 'BALCAO');
  const gravarSemResposta = async () => {
    const desistir = new AbortController();
    // Puts the request's deadline in the test's hands, so that it runs out exactly when the
    // request is held in the cable.
    const prazo = vi.spyOn(AbortSignal, 'timeout').mockReturnValueOnce(desistir.signal);
    cabo.atrasar();
    const gravando = gravar();
    // Restored right after the call, so `gravar` has to ask for its deadline before its first
    // await; otherwise the abort below would reach nothing.
    prazo.mockRestore();
    await vi.waitUntil(() => cabo.retido().endsWith('}'), { interval: 1 });
    desistir.abort();
    expect(await gravando).toEqual(SEM_REDE);
    cabo.consertar();
  };
  await t.pedidos.iniciarDav(null);
  t.venda.lancarEntrada('1');
  await gravarSemResposta();
  t.venda.lancarEntrada('2*1');
  expect(await gravar()).toMatchObject({ ok: true });
  // The late request holds one product, 1000; the newer save has 1 + 2 products, 3000, and must
  // stand.
  await cabo.entregar();
  expect(davs()).toEqual([[1, 'Joana', 3000, 'SALVO']]);

  await t.pedidos.editarOrcamento(idSalvo());
  t.venda.lancarEntrada('1');
  await gravarSemResposta();
  await t.pedidos.descartarEdicao();
  await t.pedidos.sincronizarLoja();
  // This one would make it 4000, but the edit was given up before it arrived.
  await cabo.entregar();
  expect(davs()).toEqual([[1, 'Joana', 3000, 'SALVO']]);

  await t.pedidos.iniciarDav(null);
  t.venda.lancarEntrada('1');
  await gravarSemResposta();
  await t.pedidos.descartarEdicao();
  // The server hears of the discard before the quote itself, and must not create a row for it
  // afterwards.
  await cabo.entregar();
  expect(davs()).toEqual([[1, 'Joana', 3000, 'SALVO']]);
  cabo.recolher();
});

test.each([
  ['', async () => {}],
  [', though the store server was restarted since', () => loja.reabrir()],
])(
  'leaves alone what another counter made of a quote after an edit whose answer was lost%s',
  async (_, depois) => {
    t.venda.lancarEntrada('1');
    await gravar();
    const id = idSalvo();
    await t.pedidos.editarOrcamento(id);
    t.venda.lancarEntrada('1');
    loja.falhar({ rota: 'POST /davs', vezes: 1, perderResposta: true });
    expect(await gravar()).toEqual(SEM_REDE);

    await mudarEmOutro(id);
    // After a restart the server can't rely on anything it kept in memory to recognise the
    // outdated save.
    await depois();
    expect(await gravar()).toMatchObject({ erro: expect.stringContaining('alterado em outro terminal') });
    await t.pedidos.descartarEdicao();
    await t.pedidos.sincronizarLoja();
    expect([loja.ler(id)!.totalCentavos, t.pedidos.davsPendentes()]).toEqual([5000, 0]);

    // Opening the quote again starts from the other counter's version, so this edit may be saved.
    expect(await t.pedidos.editarOrcamento(id)).toMatchObject({ ok: true });
    t.venda.lancarEntrada('1');
    expect(await gravar()).toMatchObject({ ok: true });
  },
);

test('saves nothing that differs from what the registers will charge', async () => {
  // Runs `mexer` while a save is on its way: it waits until the server has received the send, and
  // the delay of 50 ms leaves time before the answer. The save must then end in `erro`.
  const MUDOU = expect.stringContaining('mudou enquanto era gravado');
  const duranteAGravacao = async (mexer: () => unknown, erro = MUDOU) => {
    const antes = envios().length;
    loja.falhar({ rota: 'POST /davs', vezes: 1, atrasoMs: 50 });
    const gravando = gravar();
    await vi.waitUntil(() => envios().length > antes, { interval: 1 });
    await mexer();
    expect(await gravando).toMatchObject({ erro });
  };
  await t.pedidos.iniciarDav(null);
  t.venda.lancarEntrada('1');
  await duranteAGravacao(() => t.venda.lancarEntrada('1'));
  // Until it is saved, no register may sell it without the second product.
  expect(davs()).toEqual([[1, 'Joana', 1000, 'EM_USO']]);
  expect(await gravar()).toMatchObject({ ok: true });
  // The second save sends both products, and the two databases agree on 2000.
  expect([davs(), t.linha(idSalvo()).total_centavos]).toEqual([[[1, 'Joana', 2000, 'SALVO']], 2000]);
  const id = idSalvo();
  await t.pedidos.editarOrcamento(id);
  await duranteAGravacao(() => t.venda.lancarEntrada('1'));
  // The refused save leaves the quote locked for this terminal, so that no register sells the
  // version without the new product.
  expect(loja.ler(id)).toMatchObject({ status: 'EM_USO', emUsoPorTerminalId: 'terminal' });
  await duranteAGravacao(async () => {
    await vi.waitUntil(() => loja.ler(id)!.status === 'SALVO', { interval: 1 });
    // As if a register had sold the quote between the save and its answer: now it is too late to
    // try again, and the message says so.
    loja.mudar(id, `status = 'FINALIZADO'`);
    t.venda.lancarEntrada('1');
  }, 'Este DAV já foi usado ou descartado');
  await t.pedidos.descartarEdicao();

  // The next customer's quote must not be saved as the one that was given up.
  await t.pedidos.iniciarDav(null);
  t.venda.lancarEntrada('1');
  await duranteAGravacao(() => {
    void t.pedidos.descartarEdicao();
    t.venda.lancarEntrada('3*1');
  });
  expect(await gravar()).toMatchObject({ ok: true });
  await t.pedidos.sincronizarLoja();
  // The given-up quote keeps its number 2 with its one product; the next customer's three go under
  // 3.
  expect(davs().slice(1)).toEqual([
    [2, 'Joana', 1000, 'DESCARTADO'],
    [3, 'Joana', 3000, 'SALVO'],
  ]);
});

test('sends a quote once more under another number, with its salesperson, when its own is gone', async () => {
  await t.pedidos.iniciarDav('rita');
  t.venda.lancarEntrada('1');
  loja.banco.exec('DELETE FROM reserva_numero_dav');
  // With the reservations gone, another quote takes number 1. The first send is turned down, and
  // the second goes out under 2.
  reservarNumeroDav(loja.banco, 'outro', MEIO_DIA);
  expect(await gravar()).toMatchObject({ dados: { numero: 2 } });
  expect([davs(), envios().length]).toEqual([[[2, 'Rita', 1000, 'SALVO']], 2]);
  expect(t.linha(idSalvo())).toMatchObject({ numero: 2, operador_nome: 'Rita' });
});

test('learns what became of its quotes from the store server and from the back office', async () => {
  const retaguarda = await iniciarRetaguarda();
  const { url: urlRetaguarda, token } = retaguarda;
  gravarIdentidade(t.banco, { ...identidadeDeDesenvolvimento(), urlRetaguarda, token });
  const ids: string[] = [];
  for (let vez = 0; vez < 4; vez++) {
    t.venda.lancarEntrada('1');
    await gravar();
    // Takes the one id not seen yet, so `ids` follows the order of saving whatever the order of
    // the list.
    ids.push(t.pedidos.listar().find(({ id }) => !ids.includes(id))!.id);
  }
  const [noCaixa, aqui, vendido, naRede] = ids as [string, string, string, string];
  const emUso = (dono: string) =>
    `status = 'EM_USO', em_uso_por_terminal_id = '${dono}', lock_expira_em = '2026-03-02T12:30:00.000Z'`;
  loja.mudar(noCaixa, `${emUso('caixa-2')}, entrega_situacao = 'EM_ROTA', entrega_entregador = 'Beto'`);
  // Locked by this very terminal, so no remote state is expected, even though the back office
  // reports it as in use below.
  loja.mudar(aqui, emUso('terminal'));
  loja.mudar(vendido, `status = 'FINALIZADO', encerrado_em = '2026-03-02T11:59:00.000Z'`);
  // The store server still has `naRede` for sale; only the back office knows that it was sold.
  retaguarda.orcamentos.situacoes.set(naRede, 'FINALIZADO').set(aqui, 'EM_USO');

  await t.pedidos.sincronizarLoja();
  const situacoes = () => ids.map(id => [t.linha(id).status, t.linha(id).situacao_remota]);
  const conferidas = [
    ['SALVO', 'EM_USO'],
    ['SALVO', null],
    ['FINALIZADO', 'FINALIZADO'],
    ['FINALIZADO', 'FINALIZADO'],
  ];
  expect(situacoes()).toEqual(conferidas);
  expect(t.linha(noCaixa)).toMatchObject({ entrega_situacao: 'EM_ROTA', entrega_entregador: 'Beto' });
  expect(t.linha(vendido).encerrado_em).toBe('2026-03-02T11:59:00.000Z');

  await loja.fechar();
  await retaguarda.fechar();
  // With neither server to ask, the sync must keep what it learned before.
  await t.pedidos.sincronizarLoja();
  expect(situacoes()).toEqual(conferidas);
});
