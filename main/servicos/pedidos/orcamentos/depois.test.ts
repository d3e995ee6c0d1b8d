import { afterEach, beforeEach, expect, test } from 'vitest';
import { montarPedidos, type PedidosDeTeste } from '../../../../testes/apoio/pedidos';
import { iniciarRetaguarda, type Retaguarda } from '../../../../testes/retaguarda';
import { gravarConfiguracao } from '../../../dados/configuracao';
import { gravarIdentidade, identidadeDeDesenvolvimento } from '../../identidade/identidade';

/**
 * Matches a refusal by part of its message, so the rest of the wording may change freely.
 */
const erro = (texto: string) => ({ ok: false, erro: expect.stringContaining(texto) });

let t: PedidosDeTeste;
let retaguarda: Retaguarda;
beforeEach(async () => {
  t = montarPedidos();
  gravarConfiguracao(t.banco, 'lojaPapelFixo', 'SERVIDOR');
  t.produto(1, 1000);
  t.forma('dinheiro', 'DINHEIRO');
  t.cliente('ana', 0, { cpf_cnpj: '529.982.247-25' });
  // A document of punctuation only: the field is filled, yet it holds no digits, and the last test
  // expects it to be treated as missing.
  t.cliente('beto', 0, { cpf_cnpj: '.-' });
  retaguarda = await iniciarRetaguarda();
  const { url: urlRetaguarda, token } = retaguarda;
  gravarIdentidade(t.banco, { ...identidadeDeDesenvolvimento(), urlRetaguarda, token });
});
afterEach(async () => {
  await retaguarda.fechar();
  t.fechar();
});

/**
 * Saves a quote of 2 units of product 1, worth 2000 cents, and returns its id. It takes the last
 * entry of the list as the new one, so it depends on the order in which quotes are listed.
 */
async function gravar(clienteId: string | null = 'ana'): Promise<string> {
  t.venda.lancarEntrada('2*1');
  t.venda.vincularCliente(clienteId);
  await t.pedidos.gravarDav({ apelido: '', observacao: '' });
  return t.pedidos.listar().at(-1)!.id;
}
/**
 * Read afresh from the detail, so it shows the stored state and not the answer of an earlier call.
 */
const situacao = (id: string) => t.pedidos.detalheOrcamento(id)!.situacao;

test('marks the delivery of a quote until it is cancelled, and tells the back office of each change once', async () => {
  const id = await gravar();
  const marcar = (entrega: string, entregador: string | null = null, observacao: string | null = null) =>
    t.pedidos.registrarEntrega(id, { situacao: entrega, entregador, observacao, endereco: null });
  expect(marcar('EM_ROTA')).toEqual(erro('Informe o entregador para marcar "Em rota".'));
  expect(marcar('PENDENTE')).toMatchObject({ dados: { entrega: { situacao: 'PENDENTE' } } });
  // Marking the same state again succeeds but must add no event: the list below holds two, one for
  // the first mark and one for the change to EM_ROTA.
  expect(marcar('PENDENTE')).toMatchObject({ ok: true });
  // The extra spaces are there to be removed; the event carries "Beto Lima".
  marcar('EM_ROTA', '  Beto   Lima ');
  expect(marcar('SEM_ENTREGA')).toEqual(erro('Não é possível desmarcar a entrega'));
  const eventos = [...t.eventos('ENTREGA_DEFINIDA'), ...t.eventos('ENTREGA_ALTERADA')];
  expect(eventos.map(({ payload }) => payload)).toMatchObject([
    { orcamentoId: id, clienteId: 'ana', situacao: 'PENDENTE', vendaId: null },
    { situacao: 'EM_ROTA', entregador: 'Beto Lima', alteradaEm: t.linha(id).entrega_alterada_em },
  ]);
  await t.pedidos.cancelarOrcamento(id);
  expect(marcar('ENTREGUE')).toEqual(erro('está cancelado: não há entrega a marcar.'));
  // Takes the server role away. The quote is cancelled by now, yet the answer speaks of the
  // counter, so the role is tested before the quote's state.
  gravarConfiguracao(t.banco, 'lojaPapelFixo', '');
  expect(marcar('ENTREGUE')).toEqual(erro('A entrega é marcada no caixa do balcão'));
});

test('closes a quote with its authorised note, unless somebody is charging it by then', async () => {
  const [rascunho, autorizada, cobrada, presa] = [
    await gravar(),
    await gravar(),
    await gravar(),
    await gravar(),
  ];
  // A draft is an accepted answer that carries a message, but it does not close the quote, which
  // is why the same one can be used again for the rejection.
  retaguarda.orcamentos.nfe = { situacao: 'RASCUNHO', mensagem: 'Confira o endereço.' };
  expect(await t.pedidos.emitirNfe(rascunho!)).toEqual({
    ok: true,
    dados: { mensagem: 'Confira o endereço.' },
  });
  retaguarda.orcamentos.nfe = { situacao: 'REJEITADA', mensagem: 'CFOP inválido.' };
  expect(await t.pedidos.emitirNfe(rascunho!)).toEqual(erro('CFOP inválido.'));

  retaguarda.orcamentos.nfe = { situacao: 'AUTORIZADA' };
  // Two requests at the same moment must share one emission. The count of 3 is the draft, the
  // rejection and a single request for this quote; a fourth would mean the note was asked for
  // twice.
  const [uma, outra] = await Promise.all([1, 2].map(() => t.pedidos.emitirNfe(autorizada!)));
  expect([uma, outra, retaguarda.orcamentos.nfePedidas.length]).toEqual([uma, uma, 3]);
  expect(retaguarda.orcamentos.nfePedidas[2]).toEqual({
    ...{ id: autorizada, numero: 2, clienteId: 'ana', totalCentavos: 2000 },
    itens: [{ produtoId: 'p1', quantidadeMilesimos: 2000, precoUnitarioCentavos: 1000, descontoCentavos: 0 }],
  });

  // Puts the quote in the hands of another register until the given time on the test's day.
  const lock = (ate: string) =>
    t.banco.prepare(`UPDATE pedido_salvo SET status = 'EM_USO', em_uso_por_terminal_id = 'caixa-2',
      lock_expira_em = '2026-03-02T${ate}:00.000Z' WHERE id = ?`);
  // 12:10 is a hold still running at the test's clock and 11:50 one that has lapsed.
  for (const [id, ate] of [
    [cobrada, '12:10'],
    [presa, '11:50'],
  ] as const) {
    // The hold is set after the request went out and before its answer arrives, which is the gap
    // this case is about. The emission succeeds both times, but the quote with the running hold
    // stays NO_CAIXA and the other becomes FATURADO.
    retaguarda.falhar({ vezes: 1, antesDeResponder: () => lock(ate).run(id) });
    expect(await t.pedidos.emitirNfe(id!)).toMatchObject({ ok: true });
  }
  expect([rascunho, autorizada, cobrada, presa].map(id => situacao(id!))).toEqual([
    ...['ABERTO', 'FATURADO', 'NO_CAIXA', 'FATURADO'],
  ]);
  expect(await t.pedidos.emitirNfe(await gravar(null))).toEqual(erro('Selecione um cliente'));
  // A network login page can answer 200 with HTML. That must count as a refusal and leave the
  // quote open, not pass for an authorised note.
  retaguarda.falhar({ recusar: { status: 200, corpo: '<html>Entre na rede</html>' } });
  expect(await t.pedidos.emitirNfe(rascunho!)).toEqual(erro('A retaguarda respondeu algo'));
  expect(situacao(rascunho!)).toBe('ABERTO');
});

test('closes whatever open quote the back office knows to be sold, whoever wrote it and however many are newer', async () => {
  // Creates 1001 quotes, numbered 1000 to 2000, all with the same creation time and with another
  // terminal as their origin.
  t.banco.exec(`WITH RECURSIVE n (i) AS (SELECT 1000 UNION ALL SELECT i + 1 FROM n WHERE i < 2000)
    INSERT INTO pedido_salvo (id, numero, terminal_origem_id, operador_id, itens_json, total_centavos, criado_em, origem)
    SELECT 'dav-' || i, i, 'balcao', '', '{}', 0, '2025-03-02T12:00:00.000Z', 'BALCAO' FROM n`);
  // One at the newest end, one in the middle and one at the oldest end, so that each falls into a
  // different round.
  for (const id of ['dav-1000', 'dav-1400', 'dav-2000'])
    retaguarda.orcamentos.situacoes.set(id, 'FINALIZADO');
  const vendidos = () =>
    t.banco
      .prepare(`SELECT numero FROM pedido_salvo WHERE status = 'FINALIZADO' ORDER BY numero`)
      .pluck()
      .all();
  const rodadas: unknown[] = [];
  // One round asks about a limited slice, going from the newest down: the first closes 2000, the
  // second 1400 and the third 1000.
  for (let vez = 0; vez < 3; vez++) {
    await t.pedidos.sincronizarLoja();
    rodadas.push(vendidos());
  }
  expect(rodadas).toEqual([[2000], [1400, 2000], [1000, 1400, 2000]]);
  // And from the newest on again.
  retaguarda.orcamentos.situacoes.set('dav-1999', 'DESCARTADO');
  await t.pedidos.sincronizarLoja();
  expect(situacao('dav-1999')).toBe('CANCELADO');
});

test('asks for a note that refers to the coupon of a sold quote, in the name of a customer with a document', async () => {
  const id = await gravar(null);
  expect(t.pedidos.dadosNfeReferenciada(id)).toEqual(erro('ainda não virou venda'));
  await t.pedidos.converterEmVenda(id);
  // Adds one unit to the 2 taken from the quote, so the sale comes to 3 units and 3000 cents. The
  // note must follow the sale, not the quote.
  t.venda.lancarEntrada('1');
  t.venda.adicionarPagamento({ finalizadoraId: 'dinheiro', valorCentavos: 3000 });
  const venda = await t.venda.finalizar();
  expect(t.pedidos.dadosNfeReferenciada(id)).toEqual(erro('não tem NFC-e autorizada neste caixa'));
  // The coupon is written straight into the table, since finishing the sale here leaves no
  // authorised one, as the refusal above shows.
  t.inserir('nota_fiscal_consumidor', {
    ...{ id: 'nota', terminal_id: 'terminal', ambiente: 'P', criada_em: '', atualizada_em: '' },
    ...{ venda_id: venda.ok ? venda.dados.vendaId : '', status: 'AUTORIZADA', chave_acesso: 'chave' },
    ...{ numero: 15, serie: 2, dh_autorizacao: '2026-03-02T12:00:01.000Z' },
  });
  expect(t.pedidos.dadosNfeReferenciada(id)).toMatchObject({
    dados: { chave: 'chave', nfceNumero: 15, cliente: null, totalCentavos: 3000, itens: [{ codigo: 1 }] },
  });

  expect(await t.pedidos.emitirNfeReferenciada(id, 'beto')).toEqual(erro('está sem CPF ou CNPJ'));
  const nfeEmitida = () => t.pedidos.detalheOrcamento(id)!.nfeEmitida;
  // The rejections come first because they must leave the quote without a note; once the
  // authorised answer has been stored, that could no longer be seen. The second has no message and
  // tests the default text.
  for (const [nota, resposta] of [
    [{ situacao: 'REJEITADA', mensagem: 'Rejeição 539: duplicidade de NF-e.' }, erro('Rejeição 539')],
    [{ situacao: 'REJEITADA' }, erro('A SEFAZ rejeitou a NF-e')],
    [{ situacao: 'AUTORIZADA' }, { ok: true, dados: { mensagem: expect.any(String) } }],
  ] as const) {
    retaguarda.orcamentos.nfe = nota;
    expect(await t.pedidos.emitirNfeReferenciada(id, 'ana')).toEqual(resposta);
    expect(nfeEmitida()).toBe(resposta.ok);
  }
  // Carries the key of the coupon and the 3000 thousandths that were sold, where the quote had
  // 2000.
  expect(retaguarda.orcamentos.nfePedidas[1]).toMatchObject({
    ...{ clienteId: 'ana', chaveReferenciada: 'chave', totalCentavos: 3000 },
    itens: [{ produtoId: 'p1', quantidadeMilesimos: 3000 }],
  });
});
