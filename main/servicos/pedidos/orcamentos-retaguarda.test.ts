/*
 * Checks the sweep that copies changed counter quotes into the outbox. Quotes are written straight
 * into the database and swept, and the queued ORCAMENTO_BALCAO payloads are then read back. The
 * cases cover a quote's content before and after its sale, which computer may report it, and the
 * batch limit. A fresh fixture comes before each test, so marks and events do not carry over.
 */
import { beforeEach, expect, test } from 'vitest';
import { montarPedidos, type PedidosDeTeste } from '../../../testes/apoio/pedidos';
import { gravarConfiguracao } from '../../dados/configuracao';
import { enfileirarOrcamentosNaRetaguarda } from './orcamentos-retaguarda';

let t: PedidosDeTeste;
beforeEach(() => {
  t = montarPedidos();
});

const varrer = (ligado = false) => enfileirarOrcamentosNaRetaguarda(t.banco, t.fila, 'terminal', ligado);
const retratos = () => t.eventos('ORCAMENTO_BALCAO').map(({ payload }) => payload);
/**
 * The total is fixed at 1800 whatever the content says, so a test that compares totals must pass
 * content that works out to the same sum.
 */
const orcar = (id: string, terminal = 'terminal', conteudo = '{"itens":[]}') =>
  t.banco
    .prepare(
      `INSERT INTO pedido_salvo (id, numero, terminal_origem_id, operador_id, operador_nome, itens_json,
         total_centavos, criado_em, origem) VALUES (?, 7, ?, 'v', 'Rita', ?, 1800, '2026-03-02', 'BALCAO')`,
    )
    .run(id, terminal, conteudo);

test('tells the back office of a quote when it is written, and again when it is sold', async () => {
  t.produto(1, 1000);
  const forma = t.forma('Crediário', 'PIX');
  const item = { id: 'i', sequencia: 1, produtoId: 'p1', codigoProduto: 1, descricao: 'Produto 1' };
  // 2000 thousandths are 2 units, at 1000 cents each 2000; the sale discount takes 200 of that and
  // leaves the stored 1800.
  const quantia = { quantidadeMilesimos: 2000, precoUnitarioCentavos: 1000, modoDesconto: 'NENHUM' };
  const formaPagamento = { finalizadoraId: forma, nome: 'Crediário', tipo: 'PIX', parcelas: 3 };
  const conteudo = { itens: [{ ...item, ...quantia }], descontoVendaPctMil: 1000, formaPagamento };
  orcar('a', 'terminal', JSON.stringify(conteudo));
  // The second sweep finds nothing because the first cleared the mark.
  expect([varrer(), varrer()]).toEqual([1, 0]);
  expect(retratos()).toMatchObject([
    {
      id: 'a',
      numero: 7,
      operadorNome: 'Rita',
      formaPagamento: 'Crediário 3x',
      itens: [{ codigo: 1, totalCentavos: 2000 }],
      subtotalCentavos: 2000,
      descontoCentavos: 200,
      totalCentavos: 1800,
      status: 'SALVO',
      vendaId: null,
    },
  ]);

  // Taken up and set aside again, nothing is new.
  t.banco.exec(`UPDATE pedido_salvo SET status = 'EM_USO'; UPDATE pedido_salvo SET status = 'SALVO'`);
  expect(varrer()).toBe(0);
  // PIX is paid twice to show that a repeated name appears once, in alphabetical order.
  t.banco.exec(`
    INSERT INTO venda (id, numero_local, sessao_id, terminal_id, operador_id, status, subtotal_centavos,
      total_centavos, origem_pedido_id, criada_em) VALUES ('v', 1, '', '', '', 'FINALIZADA', 1, 1, 'a', '2026-03-03');
    INSERT INTO venda_pagamento (id, venda_id, finalizadora_id, finalizadora_nome, tipo, valor_centavos)
      VALUES ('1', 'v', '', 'PIX', 'PIX', 1), ('2', 'v', '', 'Dinheiro', '', 1), ('3', 'v', '', 'PIX', 'PIX', 1);
    UPDATE pedido_salvo SET status = 'FINALIZADO'`);
  varrer();
  expect(retratos().at(-1)).toMatchObject({
    status: 'FINALIZADO',
    vendaId: 'v',
    formaPagamento: 'Dinheiro, PIX',
    encerradoEm: '2026-03-03',
  });
});

test('leaves the quotes to the store server, which tells of those of every counter', () => {
  orcar('daqui');
  orcar('de-outro', 'outro');
  expect(varrer(true)).toBe(0);
  gravarConfiguracao(t.banco, 'lojaServidorAtivo', '1');
  // The quote of the other terminal counts now, which a counter without the server role would
  // leave out.
  expect(varrer()).toBe(2);
});

test('sends a few at a time, past those that nobody can read any more', () => {
  // These 201 are older in insertion and more than one batch, so if they were selected they could
  // fill a whole sweep.
  for (let i = 0; i < 201; i++) orcar(`estragado-${i}`, 'terminal', '{');
  for (let i = 0; i < 250; i++) orcar(`bom-${i}`);
  expect([varrer(), varrer(), varrer()]).toEqual([200, 50, 0]);
});
