/*
 * Checks how a sale is set aside as an order, listed, taken up, saved again and discarded, all
 * within one terminal and its database. The state in t is built anew for each test. Other
 * terminals and restarts are played by changing rows directly, moving the clock or building a
 * second instance on the same database. Refusals are checked along with what they must leave
 * alone: the sale on screen, the row and the events.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { EstadoVenda } from '../../../compartilhado/api';
import { montarPedidos, type PedidosDeTeste } from '../../../testes/apoio/pedidos';
import { gravarConfiguracao } from '../../dados/configuracao';
import { vendaVazia } from '../venda';
import { guardarVendaInterrompida } from '../venda/venda-interrompida';

let t: PedidosDeTeste;
beforeEach(() => {
  t = montarPedidos();
  t.produto(1, 1000);
  t.produto(2, 250);
  t.forma('dinheiro', 'DINHEIRO');
});
afterEach(() => t.fechar());

/**
 * Enters an item only when the screen is empty, so an order just taken up is saved with its own
 * items. Returns the id, which stays the same when an order is saved again.
 */
function salvar(...argumentos: Parameters<typeof t.pedidos.salvar>): string {
  if (t.venda.estado().itens.length === 0) t.venda.lancarEntrada('1');
  const resposta = t.pedidos.salvar(...argumentos);
  expect(resposta).toMatchObject({ ok: true });
  return resposta.ok ? resposta.dados.id : '';
}
/**
 * Demands the exact text of the refusal, nothing more and nothing less.
 */
const recusa = (erro: string) => ({ ok: false, erro });
/**
 * Has no WHERE and so changes every order in the table. It fits scenarios with a single one.
 */
const mudar = (mudanca: string) => t.banco.exec(`UPDATE pedido_salvo SET ${mudanca}`);

test('brings a sale set aside back as it was, even after a restart', () => {
  t.cliente('Ana', 0);
  t.venda.lancarEntrada('3*1');
  t.venda.lancarEntrada('2');
  t.venda.descontoItemPercentual(t.venda.estado().itens[0]!.id, 500);
  t.venda.vincularCliente('Ana');
  t.venda.definirCpfNaNota('529.982.247-25');
  // Kept to compare against after the order is taken up again, as saving empties the screen.
  const antes = t.venda.estado();

  const id = salvar('Moça de azul');
  expect(t.venda.estado()).toMatchObject({ itens: [], clienteId: null });
  // Three units of one product and one of another make a quantidadeItens of 2: lines are counted,
  // not units.
  expect(t.pedidos.listar()).toEqual([
    {
      id,
      numero: 1,
      apelido: 'Moça de azul',
      operadorNome: 'Joana',
      terminalOrigemNome: 'Caixa 1',
      quantidadeItens: 2,
      totalCentavos: antes.totalCentavos,
      criadoEm: '2026-03-02T12:00:00.000Z',
      status: 'SALVO',
      emUsoPorTerminalId: null,
      idadeMinutos: 0,
      origem: 'CAIXA',
      remoto: false,
      vencido: false,
    },
  ]);
  expect(t.eventos('PEDIDO_SALVO')).toMatchObject([
    { payload: { id, numero: 1, operadorId: 'operador-1', clienteId: 'Ana', itens: antes.itens } },
  ]);

  // Only the link to the order may differ from the sale that was set aside.
  const depois: EstadoVenda = { ...antes, origemPedidoId: id, origemPedidoNumero: 1 };
  expect(t.pedidos.recuperar(id)).toEqual({ ok: true, dados: depois });
  t.venda.lancarEntrada('2');
  // Saving again updates the same order: id and number stay, and the empty name replaces the old
  // one with null. The count is still 2, since the added product already had a line.
  expect(salvar('')).toBe(id);
  expect(t.pedidos.listar()).toMatchObject([{ id, numero: 1, apelido: null, quantidadeItens: 2 }]);
});

test('keeps the sale on screen at each refusal, and writes nothing', async () => {
  expect(t.pedidos.salvar('')).toEqual(recusa('Nenhum item para salvar'));
  t.venda.lancarEntrada('1');
  t.sair();
  expect(t.pedidos.salvar('')).toEqual(recusa('Nenhum operador autenticado'));
  t.entrar();
  t.venda.adicionarPagamento({ finalizadoraId: 'dinheiro', valorCentavos: 1000 });
  expect(t.pedidos.salvar('')).toEqual(recusa('Remova os pagamentos antes de salvar o pedido'));

  // Not awaited on purpose, so that the next save meets a sale in the middle of being finalized.
  const fim = t.venda.finalizar();
  expect(t.pedidos.salvar('')).toEqual(recusa('A venda está sendo finalizada. Aguarde a conclusão.'));
  await fim;
  t.venda.lancarEntrada('1');
  // Turns the terminal into a counter with no store server set up, so the save has nowhere to send
  // the quote.
  gravarConfiguracao(t.banco, 'modoTerminal', 'BALCAO');
  const semRede = 'Sem conexão com o caixa do balcão. Grave de novo quando a rede voltar.';
  expect(t.pedidos.salvar('')).toEqual(recusa(semRede));
  // The item on screen is the one entered after the finalized sale. No refusal along the way left
  // an order or an event behind.
  expect([t.venda.estado().itens.length, t.pedidos.listar(), t.eventos('PEDIDO_SALVO')]).toEqual([1, [], []]);
});

test('needs the customer of an agreed payment, and amounts that still add up', () => {
  t.venda.lancarEntrada('1');
  // This is the live state: what combinar sets on it is what salvar reads.
  const interno = t.venda.estadoInterno();
  const combinar = (tipo: 'PRAZO' | 'DINHEIRO', ...valores: number[]) => {
    const linha = { finalizadoraId: tipo, nome: tipo, tipo, valorCentavos: 600, parcelas: 1 };
    const pagamentos = valores.map(valorCentavos => ({ ...linha, valorCentavos }));
    interno.formaPagamento = { ...linha, pagamentos };
    return t.pedidos.salvar('');
  };
  // 600 and 400 make up the total of 1000, so the missing customer is all that can be refused
  // here.
  expect(combinar('PRAZO', 600, 400)).toMatchObject({
    erro: 'Esta forma exige cliente: escolha o cliente (F2) antes de gravar.',
  });
  // 600 and 300 give 900 against a total of 1000, so the agreement no longer covers the sale.
  expect(combinar('DINHEIRO', 600, 300)).toMatchObject({ erro: expect.stringContaining('O total mudou.') });
});

test('never saves over, takes up or discards an order that ended elsewhere', () => {
  const id = salvar('');
  t.pedidos.recuperar(id);
  // Plays a register that finished the order while it was on screen here.
  mudar(`status = 'FINALIZADO'`);
  const virouVenda = 'Este DAV virou venda no caixa enquanto era editado. Descarte a edição (F4).';
  expect(t.pedidos.salvar('')).toEqual(recusa(virouVenda));
  const indisponivel = recusa('Este pedido não está mais disponível');
  expect(t.pedidos.descartar(id)).toEqual(indisponivel);
  // Clears the screen, or taking the order up would be refused for the open sale before its status
  // is looked at.
  void t.venda.descartarVenda();
  expect(t.pedidos.recuperar(id)).toEqual(indisponivel);
  // None of the three attempts changed the final status or recorded a discard.
  expect([t.linha(id).status, t.eventos('PEDIDO_DESCARTADO')]).toEqual(['FINALIZADO', []]);
});

test('locks an order on screen for half an hour, or until it is let go', () => {
  const id = salvar('');
  t.pedidos.recuperar(id);
  const emUso = { status: 'EM_USO', emUsoPorTerminalId: 'terminal' };
  expect(t.pedidos.listar()).toMatchObject([emUso]);
  t.venda.cancelarVenda();
  expect(t.pedidos.listar()).toMatchObject([{ status: 'SALVO', emUsoPorTerminalId: null }]);

  // The refusals show the terminal's name, which is looked up by id in this table.
  t.inserir('terminal', { id: 'caixa-2', organizacao_id: '', nome: 'Caixa 2', atualizado_em: '' });
  const ate = '2026-03-02T12:30:00.000Z';
  mudar(`status = 'EM_USO', em_uso_por_terminal_id = 'caixa-2', lock_expira_em = '${ate}'`);
  // One millisecond before the lock ends it still holds. At exactly 12:30 it no longer does, so
  // the end itself is outside.
  t.irPara('2026-03-02T12:29:59.999Z');
  const emUsoLa = recusa('Pedido em uso no terminal Caixa 2');
  expect([t.pedidos.recuperar(id), t.pedidos.descartar(id)]).toEqual([emUsoLa, emUsoLa]);
  t.irPara(ate);
  expect(t.pedidos.listar()).toMatchObject([{ status: 'SALVO', emUsoPorTerminalId: null, idadeMinutos: 30 }]);
  expect(t.pedidos.recuperar(id)).toMatchObject({ ok: true });
  // The new lock runs from the moment of taking up: 12:30 plus half an hour.
  expect(t.linha(id).lock_expira_em).toBe('2026-03-02T13:00:00.000Z');

  // A clock that was a day ahead locks nothing for a day.
  t.venda.cancelarVenda();
  // Ends 24 hours from now, far beyond the half hour that a lock lasts, so it can't be a valid one
  // and is passed over.
  mudar(`status = 'EM_USO', em_uso_por_terminal_id = 'caixa-2', lock_expira_em = '2026-03-03T12:30:00.000Z'`);
  expect(t.pedidos.recuperar(id)).toMatchObject({ ok: true });

  // The lock taken here at 12:30 has just run out, and the other terminal has taken the order
  // until 13:30. Saving must not overwrite its work, yet the items stay on screen.
  t.irPara('2026-03-02T13:00:00.000Z');
  mudar(`em_uso_por_terminal_id = 'caixa-2', lock_expira_em = '2026-03-02T13:30:00.000Z'`);
  const perdido = recusa('O pedido 1 foi aberto no terminal Caixa 2. Descarte a edição (F4).');
  expect([t.pedidos.salvar(''), t.venda.estado().itens.length]).toEqual([perdido, 1]);
});

test('lets go of an order whose items were all cancelled when another is taken up', () => {
  const [um, dois] = [salvar(''), salvar('')];
  t.pedidos.recuperar(um);
  expect(t.pedidos.recuperar(dois)).toMatchObject({ erro: expect.stringContaining('salve a venda atual') });
  // Cancels the single item, so there is nothing left to save. The order is still held, and taking
  // up the next one must free it.
  t.venda.cancelarItem(t.venda.estado().itens[0]!.id);
  expect(t.pedidos.recuperar(dois)).toMatchObject({ dados: { origemPedidoId: dois } });
  expect([t.linha(um).status, t.linha(dois).status]).toEqual(['SALVO', 'EM_USO']);
});

test('takes a discarded order off the list and the screen', () => {
  const id = salvar('');
  t.pedidos.recuperar(id);
  // The order is on screen, so discarding it has to clear the sale as well, or it could be saved
  // once more.
  expect(t.pedidos.descartar(id)).toEqual({ ok: true, dados: null });
  expect([t.pedidos.listar(), t.venda.estado().itens]).toEqual([[], []]);
  expect(t.eventos('PEDIDO_DESCARTADO')).toMatchObject([{ payload: { pedidoId: id } }]);
  expect(t.pedidos.descartar('outro')).toEqual(recusa('Pedido não encontrado'));
});

test('keeps the name of an order that is on screen when the program is closed', () => {
  const id = salvar('Obra do Zé', { origem: 'BALCAO' });
  t.pedidos.recuperar(id);
  // Goes through the path for interrupted sales, which must keep the name the order already has.
  expect(guardarVendaInterrompida(t)).toEqual({ ok: true, dados: { numero: 1 } });
  expect(t.linha(id)).toMatchObject({ apelido: 'Obra do Zé', status: 'SALVO' });
});

test('prints a sale that was interrupted without that as the name of its customer', async () => {
  t.venda.lancarEntrada('1');
  guardarVendaInterrompida(t);
  t.pedidos.recuperar(t.pedidos.listar()[0]!.id);
  // Far above the price, so that the sale can be finalized whatever else it holds.
  t.venda.adicionarPagamento({ finalizadoraId: 'dinheiro', valorCentavos: 100_000 });
  // Stands in the place of the receipt text and passes if the word for an interrupted sale isn't
  // in it.
  const impressao = expect.not.stringContaining('interrompida');
  expect(await t.venda.finalizar()).toMatchObject({ ok: true, dados: { impressao } });
});

test('lists the other orders when one cannot be read', () => {
  const [um, dois] = [salvar(''), salvar('')];
  // Cuts the JSON off in the middle. The list shows that order with 0 items and goes on to the
  // next, while taking it up is refused.
  t.banco.prepare(`UPDATE pedido_salvo SET itens_json = '{"itens":' WHERE id = ?`).run(um);
  expect(t.pedidos.listar()).toMatchObject([{ quantidadeItens: 0 }, { id: dois, quantidadeItens: 1 }]);
  expect(t.pedidos.recuperar(um)).toEqual(recusa('Não foi possível ler os itens deste pedido'));
});

test('expires a quote by its validity', () => {
  const id = salvar('', { origem: 'BALCAO' });
  t.irPara('2026-03-05T12:00:00.000Z');
  // Three days have passed but no validity is set yet, so nothing has expired. Setting 2 days
  // below changes that without touching the row.
  expect(t.pedidos.listar()).toMatchObject([{ vencido: false }]);
  gravarConfiguracao(t.banco, 'davValidadeDias', '2');
  expect(t.pedidos.listar()).toMatchObject([{ vencido: true }]);
  expect(t.pedidos.recuperar(id)).toEqual(
    recusa('DAV 1 vencido (validade de 2 dia(s)). Monte um novo no balcão.'),
  );
});

test('keeps or replaces the observation and the delivery when an order is saved again', () => {
  // The blank in front is trimmed before the text is cut to 820. The other way round, 819 letters
  // would remain.
  const id = salvar('', { observacao: ` ${'a'.repeat(900)}`, entrega: true });
  // Takes the order up and saves it with the given options, then returns the columns that the
  // options may change.
  const regravar = (opcoes: Parameters<typeof t.pedidos.salvar>[1]) => {
    t.pedidos.recuperar(id);
    salvar('', opcoes);
    const { observacao, entrega_situacao, entrega_alterada_em, entrega_entregador } = t.linha(id);
    return [observacao, entrega_situacao, entrega_alterada_em, entrega_entregador];
  };
  const marcada = '2026-03-02T12:00:00.000Z';
  t.irPara('2026-03-02T13:00:00.000Z');
  // Options left out keep what is stored, and the delivery keeps its time of 12:00 although it is
  // 13:00 now.
  expect(regravar({})).toEqual(['a'.repeat(820), 'PENDENTE', marcada, null]);
  mudar(`entrega_situacao = 'EM_ROTA', entrega_entregador = 'Beto', entrega_endereco = 'Rua A'`);
  // An empty observation clears the old one, unlike a missing one. Asking again for a delivery
  // doesn't set one on its way back to pending.
  expect(regravar({ observacao: '', entrega: true })).toEqual([null, 'EM_ROTA', marcada, 'Beto']);
  // Ending the delivery is a real change, so the time moves to 13:00 and the courier goes. The
  // address stays in the row.
  expect(regravar({ entrega: false })).toEqual([null, 'SEM_ENTREGA', '2026-03-02T13:00:00.000Z', null]);
  expect(t.linha(id).entrega_endereco).toBe('Rua A');
});

test('leaves the sale on screen and its number free when a save breaks', () => {
  t.venda.lancarEntrada('1');
  // Breaks the save at its queueing step. What was written before that must be undone along with
  // it.
  const enfileirar = vi.spyOn(t.fila, 'enfileirar').mockImplementation(() => {
    throw new Error('disco cheio');
  });
  expect(() => t.pedidos.salvar('')).toThrow('disco cheio');
  enfileirar.mockRestore();
  expect([t.pedidos.listar(), t.venda.estado().itens.length]).toEqual([[], 1]);
  salvar('');
  // The broken save used up no number: the first order that is really saved gets 1.
  expect(t.pedidos.listar()).toMatchObject([{ numero: 1 }]);
});

test('gives a quote its number from the first item on, and its salesperson', async () => {
  const operador = { organizacao_id: '', pin_hash: '', atualizado_em: '' };
  t.inserir('usuario_operador', { ...operador, id: 'rita', nome: 'Rita', codigo_operador: 2 });
  t.inserir('usuario_operador', { ...operador, id: 'joana', nome: 'Joana', codigo_operador: 1 });
  // While no operator is marked as a salesperson, all are offered, not in the order in which they
  // were inserted.
  expect(t.pedidos.vendedores().map(({ id }) => id)).toEqual(['joana', 'rita']);
  // Once one operator carries the mark, only those marked are offered, and choosing another is
  // refused.
  t.banco.exec(`UPDATE usuario_operador SET vendedor = 1 WHERE id = 'rita'`);
  const rita = { id: 'rita', codigo: 2, nome: 'Rita' };
  expect(t.pedidos.vendedores()).toEqual([rita]);

  expect(await t.pedidos.iniciarDav('joana')).toEqual(recusa('Vendedor não encontrado ou inativo.'));
  expect(t.pedidos.davAberto()).toBeNull();
  const iniciado = (numero: number, vendedor: unknown) => ({ ok: true, dados: { numero, vendedor } });
  // Both start before either has finished. They must share number 1, and the null of the second
  // doesn't take away the salesperson of the first.
  const inicios = [t.pedidos.iniciarDav('rita'), t.pedidos.iniciarDav(null)];
  expect(await Promise.all(inicios)).toEqual([iniciado(1, rita), iniciado(1, rita)]);

  const id = salvar('', { origem: 'BALCAO' });
  expect(t.linha(id)).toMatchObject({ numero: 1, operador_id: 'rita', operador_nome: 'Rita' });
  // Saving ends the quote that was begun, and the number after it comes next.
  expect([t.pedidos.davAberto(), await t.pedidos.proximoNumeroDav()]).toEqual([null, 2]);

  t.pedidos.recuperar(id);
  // An order taken up already has its number, so that one is answered and no other is reserved, as
  // the empty table below shows.
  expect(await t.pedidos.iniciarDav(null)).toEqual(iniciado(1, null));
  expect(t.banco.prepare('SELECT * FROM reserva_numero_dav').all()).toEqual([]);
  await t.pedidos.descartarEdicao();
  expect(t.linha(id).status).toBe('SALVO');
});

test('frees at the next start what a broken-off run left reserved', async () => {
  await t.pedidos.iniciarDav(null);
  // A second instance on the same database plays the next start, with the reservation of the first
  // still in the table.
  const depois = montarPedidos({ banco: t.banco, venda: t.venda });
  await depois.pedidos.inicializarNumeracao();
  expect(t.banco.prepare('SELECT * FROM reserva_numero_dav').all()).toEqual([]);
  depois.fechar();
});

test('reads an order of years ago without what came later', () => {
  const id = salvar('');
  const { itens } = JSON.parse(String(t.linha(id).itens_json));
  t.banco.prepare('UPDATE pedido_salvo SET itens_json = ?').run(JSON.stringify({ itens }));
  expect(t.pedidos.recuperar(id)).toMatchObject({ dados: { totalCentavos: 1000 } });
  // Missing fields take the values of an empty sale. The next sequence and the last item are
  // worked out from the items: one item, so 2 and its id.
  expect(t.venda.estadoInterno()).toEqual({
    ...vendaVazia(),
    itens,
    proximaSequencia: 2,
    ultimoItemId: itens[0].id,
    origemPedidoId: id,
    origemPedidoNumero: 1,
  });
});
