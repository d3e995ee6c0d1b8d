/*
 * Runs the quote operations of one terminal, in many scenarios against a store server that the
 * test starts, changes behind the terminal's back, makes fail or closes. The terminal in t is
 * built anew for each test, while inside a test the steps build on one another: rows, numbers,
 * locks and the sale on screen carry over, so their order matters. Assertions compare what the
 * operation answers with the row kept here and the row in the store. Totals follow from one
 * product that costs 1000 cents.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { montarPedidos, type PedidosDeTeste } from '../../../../testes/apoio/pedidos';
import { iniciarServidorDaLoja, type ServidorDaLoja } from '../../../../testes/servidor-loja';
import { gravarConfiguracao } from '../../../dados/configuracao';
import { gravarConfigRede } from '../../loja-rede';
import { resumoDosItens } from '../versoes';

/**
 * Assignments for an UPDATE that put a quote in the hands of another terminal. The lock ends half
 * an hour after noon, where the test clock starts.
 */
const NO_CAIXA_2 = `status = 'EM_USO', em_uso_por_terminal_id = 'caixa-2', lock_expira_em = '2026-03-02T12:30:00.000Z'`;
/**
 * Matches a refusal by part of its text, while toEqual still rejects further fields in the answer.
 */
const erro = (texto: string) => ({ ok: false, erro: expect.stringContaining(texto) });

let t: PedidosDeTeste;
beforeEach(() => {
  t = montarPedidos();
  t.produto(1, 1000);
  t.forma('dinheiro', 'DINHEIRO');
  t.forma('cartão', 'CARTAO_DEBITO');
});
afterEach(() => t.fechar());

/** The id of a quote written on this terminal. */
async function gravar(entrada = '1'): Promise<string> {
  t.venda.lancarEntrada(entrada);
  expect(await t.pedidos.gravarDav({ apelido: '', observacao: '' })).toMatchObject({ ok: true });
  // The highest rowid is the row inserted last, which is the new quote as long as the screen held
  // none being edited.
  return t.banco.prepare('SELECT id FROM pedido_salvo ORDER BY rowid DESC').pluck().get() as string;
}

/**
 * Lets the sale itself build the items, so that the JSON has the shape the program reads. Callers
 * that write it into a row set the total to 2000 to match, 2 times 1000.
 */
function comDoisItens(): string {
  t.venda.lancarEntrada('2*1');
  // Taken before the sale is discarded, which empties the screen for the test that follows.
  const { itens } = t.venda.estadoInterno();
  void t.venda.descartarVenda();
  return JSON.stringify({ itens });
}

/**
 * The server is closed even when an expectation fails. Scenarios that close it earlier to cut the
 * contact have it closed a second time here.
 */
async function noBalcao(roteiro: (loja: ServidorDaLoja) => Promise<void>): Promise<void> {
  const loja = await iniciarServidorDaLoja();
  t.apontarPara(loja, 'BALCAO');
  try {
    await roteiro(loja);
  } finally {
    await loja.fechar();
  }
}

test('goes on from what another terminal made of a quote that was still to be sent again from here', () =>
  noBalcao(async loja => {
    const id = await gravar();
    // The store has had the quote since it was saved. The 503 only makes the next send fail, which
    // leaves the quote queued here with its old total of 1000.
    loja.falhar({ recusar: { status: 503 } });
    expect(await t.pedidos.enviarAoCaixa(id)).toMatchObject({ dados: { enviado: false } });
    loja.semFalhas();
    // The store's copy now says 2000 while the queued one says 1000. Editing must show 2000, so a
    // waiting send may not overwrite what another terminal did.
    loja.mudar(id, `itens_json = '${comDoisItens()}', total_centavos = 2000`);
    expect(await t.pedidos.editarOrcamento(id)).toMatchObject({ dados: { totalCentavos: 2000 } });
  }));

test('changes a quote only while no register can charge it, from the newest version in the store', () =>
  noBalcao(async loja => {
    const id = await gravar();
    loja.mudar(id, `itens_json = '${comDoisItens()}', total_centavos = 2000`);
    // Both calls start before either has finished. The first takes the quote with the store's
    // 2000, and the second must see that it is open already instead of opening it twice.
    const [um, outro] = await Promise.all([t.pedidos.editarOrcamento(id), t.pedidos.editarOrcamento(id)]);
    expect([um, outro]).toMatchObject([{ dados: { totalCentavos: 2000 } }, erro('aberto para edição')]);
    // Waiting first lets a release that is still under way arrive. EM_USO afterwards shows that
    // the refused second call did not let go of what the first one holds.
    await t.pedidos.aguardarLiberacao();
    expect([loja.ler(id)!.status, t.linha(id).servidor_remoto]).toEqual(['EM_USO', 0]);
    expect(await t.pedidos.cancelarOrcamento(id)).toEqual(erro('aberto para edição'));
    // Ends the edit here, or the operations below would be refused for being open on this terminal
    // and never get to the register's state.
    await t.pedidos.descartarEdicao();

    loja.mudar(id, NO_CAIXA_2);
    // The local row knows nothing of the other register yet, so each operation has to learn it
    // from the store. For enviarAoCaixa this is the lookup that finds the quote and the second
    // read that refuses it.
    for (const operacao of ['editarOrcamento', 'cancelarOrcamento', 'enviarAoCaixa'] as const) {
      expect(await t.pedidos[operacao](id)).toEqual(erro('está aberto num caixa agora'));
    }
    loja.mudar(id, `status = 'FINALIZADO'`);
    expect(await t.pedidos.editarOrcamento(id)).toEqual(erro('faturado (já virou venda no caixa)'));
    expect(await t.pedidos.cancelarOrcamento(id)).toEqual(erro('já virou venda no caixa'));
  }));

test('cancels a quote with the register knowing, and leaves it alone while nobody answers', () =>
  noBalcao(async loja => {
    const [id, outro] = [await gravar(), await gravar()];
    expect(await t.pedidos.cancelarOrcamento(id)).toEqual({ ok: true, dados: null });
    // The cancellation must reach both sides: the status in the store, and the closing time in the
    // local row, taken from the test clock.
    expect([loja.ler(id)!.status, t.linha(id).encerrado_em]).toEqual([
      'DESCARTADO',
      '2026-03-02T12:00:00.000Z',
    ]);

    // From here on nobody answers. Editing and cancelling are refused, since a register could have
    // the quote open, but sending is only put off.
    await loja.fechar();
    expect(await t.pedidos.editarOrcamento(outro)).toEqual(erro('Sem contato com o caixa servidor'));
    // It waits to be sent once more, but the register has had it since it was saved.
    expect(await t.pedidos.enviarAoCaixa(outro)).toMatchObject({ ok: true, dados: { enviado: false } });
    expect(await t.pedidos.cancelarOrcamento(outro)).toEqual(erro('Sem contato com o caixa servidor'));
    // The refused cancellation left the quote as it was, and the one pending is the send just put
    // off.
    expect([t.linha(outro).status, t.pedidos.davsPendentes()]).toEqual(['SALVO', 1]);
  }));

test('asks again about a quote that a register had open, however old it is and however many are newer', () =>
  noBalcao(async loja => {
    const id = await gravar();
    loja.mudar(id, NO_CAIXA_2);
    expect(await t.pedidos.editarOrcamento(id)).toEqual(erro('está aberto num caixa agora'));
    // Three months on, the lock seen before has long run out, but the local row still carries what
    // the register's state was when last asked.
    t.irPara('2026-06-03T12:00:00.000Z');
    // Starts at 2 and goes on while i is at most 500, so the last row is 501: 500 quotes, all
    // newer. A lookup that stops at an age or at a number of rows would miss the first one.
    t.banco.exec(`WITH RECURSIVE n (i) AS (SELECT 2 UNION ALL SELECT i + 1 FROM n WHERE i <= 500)
      INSERT INTO pedido_salvo (id, numero, terminal_origem_id, operador_id, itens_json, total_centavos, criado_em, origem)
      SELECT 'novo-' || i, i, 'terminal', '', '{}', 0, '2026-06-03T11:00:00.000Z', 'BALCAO' FROM n`);
    // Freed in the store alone. Editing succeeds only if the terminal asks about this quote again.
    loja.mudar(id, `status = 'SALVO', em_uso_por_terminal_id = NULL, lock_expira_em = NULL`);
    expect(await t.pedidos.editarOrcamento(id)).toMatchObject({ ok: true });
  }));

test('brings back the quotes that the store server lost, and gives a new number to one whose own is taken', () =>
  noBalcao(async loja => {
    // Saved one after the other, so they get the numbers 1 to 4 in this order.
    const [id, semNumero, outro, cancelado] = [
      await gravar(),
      await gravar(),
      await gravar(),
      await gravar(),
    ];
    // Cancelled before the loss, so it must be missing from the list of what comes back.
    await t.pedidos.cancelarOrcamento(cancelado);
    // A copy was put back there, and its own orders went on beyond these numbers.
    loja.banco.exec('DELETE FROM pedido_salvo');
    // The floor of 9 is what makes the next number given out 10, further down.
    gravarConfiguracao(loja.banco, 'pisoNumeroDav', '9');
    // Takes number 2, which belongs to semNumero on this terminal. That one can no longer return
    // under its own number.
    loja.comDav({ numero: 2 });
    // Sent by hand, the first quote returns at once. The synchronization after it has to bring
    // back number 3.
    expect(await t.pedidos.enviarAoCaixa(id)).toMatchObject({ dados: { enviado: true } });
    await t.pedidos.sincronizarLoja();
    await t.pedidos.aguardarLiberacao();
    const naLoja = () =>
      loja.banco.prepare('SELECT id, numero FROM pedido_salvo ORDER BY numero').raw().all();
    expect(naLoja()).toEqual([
      [id, 1],
      ['dav-1', 2],
      [outro, 3],
    ]);
    // The store holds another quote under 2, so sending is refused outright and not reported as a
    // lost connection.
    expect(await t.pedidos.enviarAoCaixa(semNumero)).toEqual(erro('Número do orçamento indisponível'));
    const envios = () => loja.chamadas.filter(({ rota }) => rota === 'POST /davs').length;
    const antes = envios();
    await t.pedidos.sincronizarLoja();
    await t.pedidos.sincronizarLoja();
    // Two more rounds send nothing and leave nothing pending: a quote whose number is taken isn't
    // tried again and again.
    expect([envios(), t.pedidos.davsPendentes()]).toEqual([antes, 0]);

    // Editing is open to it although the store lacks it, and saving that edit is what gives it a
    // new number.
    expect(await t.pedidos.editarOrcamento(semNumero)).toMatchObject({ ok: true });
    // It arrives under its new number, but the answer is lost.
    const salvar = () => t.pedidos.gravarDav({ apelido: '', observacao: '' });
    const reservar = 'POST /davs/numeracao/reservar';
    // The delay holds the save at the reservation of its number, long enough to set up the next
    // failure before the quote itself is posted.
    loja.falhar({ rota: reservar, vezes: 1, atrasoMs: 50 });
    const salvando = salvar();
    // Polls each millisecond until the reservation is the latest call. Set any earlier, the lost
    // answer could replace the delay before it was used.
    await vi.waitUntil(() => loja.chamadas.at(-1)!.rota === reservar, { interval: 1 });
    loja.falhar({ rota: 'POST /davs', vezes: 1, perderResposta: true });
    expect(await salvando).toEqual(erro('Sem conexão com o caixa do balcão'));
    // The first try did store the quote under 10. Saving again must give 10 and not 11, or one
    // quote would use up two numbers.
    expect(await salvar()).toMatchObject({ dados: { numero: 10 } });
    // The list is sorted by number, so its last row is the renumbered quote, and both sides agree
    // on it.
    expect([naLoja().at(-1), t.linha(semNumero).numero]).toEqual([[semNumero, 10], 10]);
  }));

test('leaves the quotes with the register that has them when the counter points to another', () =>
  noBalcao(async loja => {
    const [id, outro] = [await gravar(), await gravar()];
    const nova = await iniciarServidorDaLoja();
    // Gives the second server the key that apontar passes for it, so that the terminal can reach
    // it.
    gravarConfiguracao(nova.banco, 'lojaChave', 'D4E5F6');
    const apontar = ({ url }: ServidorDaLoja, chaveServidor: string) =>
      gravarConfigRede(t.banco, {
        modo: 'BALCAO',
        servidorAtivo: false,
        enderecoServidor: url,
        chaveServidor,
      });
    expect(apontar(nova, 'D4E5F6')).toBeNull();
    // With the counter pointing elsewhere, a synchronization must not carry the old quotes along.
    await t.pedidos.sincronizarLoja();
    await t.pedidos.aguardarLiberacao();
    // Only a person sends one on.
    expect(await t.pedidos.enviarAoCaixa(id)).toMatchObject({ dados: { enviado: true } });
    // Only the quote sent by hand is on the new register. The other has no row there, which reads
    // as undefined, and stays SALVO on the old one.
    expect([id, outro].map(dav => nova.ler(dav)?.status)).toEqual(['SALVO', undefined]);
    expect(loja.ler(outro)!.status).toBe('SALVO');
    await nova.fechar();
  }));

test('sends again what was changed since the copy that a store server came back from, over no later change', () =>
  noBalcao(async loja => {
    const ids = [await gravar(), await gravar(), await gravar()];
    // A snapshot with all three quotes at 1000, put back further down as if the store had returned
    // from a backup.
    loja.banco.exec('CREATE TABLE copia AS SELECT * FROM pedido_salvo');
    for (const id of ids) {
      // Opens the quote, and gravar adds one more unit before saving, so each goes from 1000 to
      // 2000 after the snapshot.
      await t.pedidos.editarOrcamento(id);
      await gravar();
    }
    loja.banco.exec('DELETE FROM pedido_salvo; INSERT INTO pedido_salvo SELECT * FROM copia');
    const [aberto, outro, desfeito] = ids as [string, string, string];
    // Another terminal has seen the change, and undone it.
    const resumo = t.banco.prepare('SELECT itens_json FROM pedido_salvo WHERE id = ?').pluck().get(desfeito);
    // Records in the store's row that this terminal's 2000 version was seen. The 1000 found there
    // is then a later change and not a loss, and must stay.
    loja.mudar(desfeito, `vistos = '{"terminal":"${resumoDosItens(resumo as string)}"}'`);

    // Both ways in, by id and by number 2, must open the 2000 version although the store was set
    // back to 1000. Letting go after each leaves the screen free for the next.
    for (const abrir of [() => t.pedidos.editarOrcamento(aberto), () => t.pedidos.recuperarPorNumero(2)]) {
      expect(await abrir()).toMatchObject({ dados: { totalCentavos: 2000 } });
      await t.pedidos.descartarEdicao();
    }
    const envios = () => loja.chamadas.filter(({ rota }) => rota === 'POST /davs').length;
    await t.pedidos.sincronizarLoja();
    await t.pedidos.aguardarLiberacao();
    // Two quotes are back at their changed total. The third keeps the 1000 that another terminal
    // returned it to.
    expect([aberto, outro, desfeito].map(id => loja.ler(id)!.totalCentavos)).toEqual([2000, 2000, 1000]);
    const antes = envios();
    await t.pedidos.sincronizarLoja();
    await t.pedidos.aguardarLiberacao();
    // A second round posts nothing, so the first one settled all three, including the one it left
    // alone.
    expect(envios()).toBe(antes);
  }));

test('reopens by its number a quote of any counter, its own first', () =>
  noBalcao(async loja => {
    const recuperar = (numero: number) => t.pedidos.recuperarPorNumero(numero);
    const itensJson = comDoisItens();
    const alheio = loja.comDav({ itensJson });
    loja.comDav({ id: 'dav-2', numero: 57, criadoEm: '2026-02-01T12:00:00.000Z' });
    // Both open quotes come from the same counter, so its name appears once although the count is
    // 2.
    expect(await recuperar(57)).toEqual(erro('Há 2 orçamentos em aberto com o número 57 (Balcão 1)'));
    // With one of the two closed, a single open quote is left and the number is clear again.
    loja.mudar('dav-2', `status = 'DESCARTADO'`);
    expect(await recuperar(57)).toMatchObject({ dados: { totalCentavos: 2000, origemPedidoNumero: 57 } });
    // The foreign quote is held in the store and now has a row here as well.
    expect([loja.ler(alheio.id)!.status, t.linha(alheio.id).servidor_remoto]).toEqual(['EM_USO', 0]);
    expect(await recuperar(57)).toEqual(erro('Grave (F2) ou cancele (F4) o orçamento aberto'));
    await t.pedidos.descartarEdicao();
    expect(loja.ler(alheio.id)!.status).toBe('SALVO');

    const proprio = await gravar();
    const numero = t.linha(proprio).numero as number;
    // Another counter's open quote under the same number. The terminal's own must win without the
    // refusal for two open ones.
    loja.comDav({ id: 'dav-3', numero, itensJson });
    expect(await recuperar(numero)).toMatchObject({ dados: { origemPedidoId: proprio } });
    await t.pedidos.descartarEdicao();
    loja.mudar(proprio, `status = 'FINALIZADO'`);
    // Even closed, its own quote decides: the open one of the other counter isn't opened in its
    // place.
    expect(await recuperar(numero)).toEqual(erro(`Orçamento ${numero} já foi faturado`));
    // The refusal also brought the final status into the local row.
    expect(t.linha(proprio).status).toBe('FINALIZADO');
    expect(await recuperar(99)).toEqual(erro('Orçamento 99 não encontrado.'));
    expect(await recuperar(0)).toEqual(erro('Digite o número do orçamento'));
    await loja.fechar();
    // Number 57 came from another counter, so no copy of this terminal's own steps in when the
    // store is silent.
    expect(await recuperar(57)).toEqual(erro('Sem conexão com o caixa do balcão'));
  }));

test('turns a quote into a sale on the register that keeps them, and gives it back unless money came in', async () => {
  gravarConfiguracao(t.banco, 'lojaPapelFixo', 'SERVIDOR');
  t.venda.lancarEntrada('1');
  const metade = { finalizadoraId: 'dinheiro', valorCentavos: 500 };
  // Half of the 1000 in cash and half by card, as agreed at the counter. Nothing is paid yet.
  t.venda.escolherFormaOrcamento([metade, { ...metade, finalizadoraId: 'cartão' }]);
  const gravado = await t.pedidos.gravarDav({ apelido: '', observacao: '' });
  expect(gravado).toMatchObject({ dados: { impressao: '' } });
  const id = t.pedidos.listar()[0]!.id;
  const converter = () => t.pedidos.converterEmVenda(id);
  const situacao = () => t.pedidos.detalheOrcamento(id)!.situacao;

  // Pulling the quote enters the agreed payments at once, 500 and 500, so nothing remains to pay.
  expect(await converter()).toMatchObject({ dados: { restanteCentavos: 0 } });
  // The state is read before the second attempt, which the sale now on screen stops.
  expect([situacao(), await converter()]).toEqual(['NO_CAIXA', erro('Finalize, salve ou cancele')]);
  // Both payments match an agreed line, so they don't count as money received and the quote may go
  // back.
  expect(await t.pedidos.devolverOrcamento()).toEqual({ ok: true, dados: null });
  expect([situacao(), t.venda.estado().itens]).toEqual(['ABERTO', []]);

  // Two payments of one half each, of which only one was agreed in cash.
  await converter();
  // Takes out the card half. The cash half added next has the right amount, but no agreed line is
  // left for it.
  t.venda.removerPagamento(t.venda.estado().pagamentos[1]!.id);
  t.venda.adicionarPagamento(metade);
  expect(await t.pedidos.devolverOrcamento()).toEqual(erro('Remova os pagamentos lançados'));
  expect(await t.venda.finalizar()).toMatchObject({ ok: true });
  expect([situacao(), await converter()]).toEqual(['FATURADO', erro('está faturado')]);

  const vencido = await gravar();
  gravarConfiguracao(t.banco, 'davValidadeDias', '1');
  // Two days after saving, with a validity of one. An expired quote can't be sold any more but can
  // still be cancelled.
  t.irPara('2026-03-04T12:00:00.000Z');
  expect(await t.pedidos.converterEmVenda(vencido)).toEqual(erro('vencido: o balcão monta um novo.'));
  expect(await t.pedidos.cancelarOrcamento(vencido)).toMatchObject({ ok: true });
});

// Two ways of undoing the agreement: removing an entered payment, and turning down one that was
// offered without being entered.
test.each([
  ['took back a payment', () => t.venda.removerPagamento(t.venda.estado().pagamentos[0]!.id)],
  ['refused one that was only offered', () => t.venda.removerPagamento(null)],
])('enters nothing agreed for a customer who %s, until another quote is pulled', async (_, mudar) => {
  // This form asks for an NSU, so pulling the quote offers its 500 but enters only the cash of
  // 1500. That is why one payment is counted below, not two.
  t.forma('crédito', 'CARTAO_CREDITO', { exige_nsu: 1 });
  const combinar = async () => {
    const pedidoId = await gravar('2*1');
    await t.pedidos.editarOrcamento(pedidoId);
    t.venda.escolherFormaOrcamento([
      { finalizadoraId: 'dinheiro', valorCentavos: 1500 },
      { finalizadoraId: 'crédito', valorCentavos: 500 },
    ]);
    await t.pedidos.gravarDav({ apelido: '', observacao: '' });
    return pedidoId;
  };
  const [id, outro] = [await combinar(), await combinar()];
  const pagosAoPuxar = async (pedidoId: string) => {
    // Clears the sale of the previous pull first, since converting refuses while items are on
    // screen.
    await t.pedidos.devolverOrcamento();
    expect(await t.pedidos.converterEmVenda(pedidoId)).toMatchObject({ ok: true });
    return t.venda.estado().pagamentos.length;
  };
  expect(await pagosAoPuxar(id)).toBe(1);
  expect(mudar()).toMatchObject({ dados: { combinadoDesfeito: true } });
  // Runs in order. The same quote pulled again enters nothing, another enters its cash, and that
  // pull in between makes the first one's agreement count again.
  expect([await pagosAoPuxar(id), await pagosAoPuxar(outro), await pagosAoPuxar(id)]).toEqual([0, 1, 1]);
});

test('leaves a changed quote with its salesperson, whoever was chosen for one that was given up', async () => {
  t.banco.exec(`INSERT INTO usuario_operador (id, organizacao_id, nome, codigo_operador, pin_hash, atualizado_em)
    VALUES ('rita', '', 'Rita', 7, '', '')`);
  const id = await gravar();
  // Starts a new quote for another salesperson, which the edit below gives up. That choice must
  // not pass to the quote being edited.
  await t.pedidos.iniciarDav('rita');
  expect(await t.pedidos.editarOrcamento(id)).toMatchObject({ ok: true });
  expect(t.pedidos.davAberto()).toBeNull();
  expect(await t.pedidos.gravarDav({ apelido: '', observacao: '' })).toMatchObject({ ok: true });
  expect(t.linha(id).operador_nome).toBe('Joana');
});
