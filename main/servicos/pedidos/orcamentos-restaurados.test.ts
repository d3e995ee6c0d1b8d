/*
 * Checks what happens to local quotes when the back office sends its own back: unknown ones are
 * added, open ones that ended elsewhere are closed, and the rest stay as they are. Both tests save
 * through the order service first, apply a list, and then read the rows and the open orders. The
 * answer of `aplicarOrcamentosRestaurados` counts only new rows, so closing one here adds nothing
 * to it.
 */
import { expect, test } from 'vitest';
import type { StatusPedido } from '../../../compartilhado/orcamentos';
import { montarPedidos } from '../../../testes/apoio/pedidos';
import { lerConfiguracao } from '../../dados/configuracao';
import { aplicarOrcamentosRestaurados, type OrcamentoRestaurado } from './orcamentos-restaurados';

const comum = {
  terminalOrigemId: 'terminal',
  operadorId: 'operador-1',
  criadoEm: '2026-01-05T12:00:00.000Z',
};

test('brings quotes back as they were sold from, without touching those that are here', () => {
  const t = montarPedidos();
  t.produto(1, 1000);
  t.forma('pix', 'PIX');
  t.venda.lancarEntrada('1');
  const daqui = t.pedidos.salvar('Daqui');
  const { id: idDaqui, numero } = daqui.ok ? daqui.dados : { id: '', numero: 0 };

  // Two units at 1000 less 150 make 1850. The total of 1665 lacks another 185, which becomes a 10%
  // discount on the whole sale; together the discounts are the 335 expected below.
  const item = {
    sequencia: 3,
    produtoId: 'p1',
    codigo: 1,
    descricao: 'Produto 1',
    unidade: 'UN',
    quantidadeMilesimos: 2000,
    precoUnitarioCentavos: 1000,
    descontoCentavos: 150,
  };
  // Only 'novo' and 'vendido' get in. The second and third are held back by an id and by a number
  // that this terminal already has, 'sem-itens' because it is open and empty. 'vendido' has no
  // items either, but a finished quote may come without them.
  const lista: OrcamentoRestaurado[] = [
    { ...comum, id: 'novo', numero: 901, totalCentavos: 1665, itensJson: [item], formaPagamento: 'pix' },
    { ...comum, id: idDaqui, numero: 902, totalCentavos: 1, itensJson: [item] },
    { ...comum, id: 'numero-daqui', numero, totalCentavos: 1, itensJson: [item] },
    { ...comum, id: 'sem-itens', numero: 903, totalCentavos: 0, itensJson: [] },
    {
      ...comum,
      id: 'vendido',
      numero: 904,
      totalCentavos: 0,
      status: 'FINALIZADO',
      notaFiscal: { situacao: 'AUTORIZADA' },
    },
  ];
  expect(aplicarOrcamentosRestaurados(t.banco, lista)).toBe(2);
  expect(aplicarOrcamentosRestaurados(t.banco, lista)).toBe(0);
  const linhas = t.banco
    .prepare('SELECT id, apelido, retaguarda_pendente FROM pedido_salvo ORDER BY numero')
    .raw();
  // The local quote still waits to be sent to the back office; the restored ones came from there
  // and don't.
  expect(linhas.all()).toEqual([
    [idDaqui, 'Daqui', 1],
    ['novo', null, 0],
    ['vendido', null, 0],
  ]);
  expect(lerConfiguracao(t.banco, 'orcamentoNfeEmitida:vendido', '')).toBe('AUTORIZADA');
  expect(t.pedidos.recuperar('novo')).toMatchObject({
    dados: {
      totalCentavos: 1665,
      descontoTotalCentavos: 335,
      itens: [{ sequencia: 3, codigoProduto: 1, quantidadeMilesimos: 2000 }],
    },
  });

  // Without `numero` the insert fails. The good quote 'x' comes before it in the list and must be
  // undone with it.
  const semNumero = { ...comum, id: 'outro', totalCentavos: 1, itensJson: [item] } as OrcamentoRestaurado;
  expect(() =>
    aplicarOrcamentosRestaurados(t.banco, [{ ...lista[0]!, id: 'x', numero: 950 }, semNumero]),
  ).toThrow();
  expect(t.linha('x')).toBeUndefined();
  t.fechar();
});

test('closes what was changed, sold or cancelled after the copy from which this terminal came back', () => {
  const t = montarPedidos();
  t.produto(1, 1000);
  const encerradoEm = '2026-03-01T18:00:00.000Z';
  // Saves a quote here with its status as nickname, and returns the back office's view of it: same
  // id and number, but other goods at 300 instead of 1000.
  const salvarAqui = (status: StatusPedido): OrcamentoRestaurado => {
    t.venda.lancarEntrada('1');
    const salvo = t.pedidos.salvar(status);
    if (!salvo.ok) throw new Error(salvo.erro);
    const { id, numero } = salvo.dados;
    const item = { sequencia: 2, produtoId: 'p2', descricao: 'Feijão', quantidadeMilesimos: 1000 };
    const itensJson = [{ ...item, precoUnitarioCentavos: 300 }];
    return { ...comum, id, numero, totalCentavos: 300, itensJson, status, encerradoEm };
  };
  const lista = (['FINALIZADO', 'DESCARTADO', 'SALVO'] as const).map(salvarAqui);
  expect(aplicarOrcamentosRestaurados(t.banco, lista)).toBe(0);
  // The one that is open on both sides stays open; the sold and the discarded one leave the list.
  expect(t.pedidos.listar().map(({ apelido }) => apelido)).toEqual(['SALVO']);
  const vendido = t.linha(lista[0]!.id);
  // A sale replaces goods and total with what was really sold, and keeps the moment it ended
  // there, not the moment of restoring.
  expect(vendido).toMatchObject({ status: 'FINALIZADO', encerrado_em: encerradoEm, total_centavos: 300 });
  expect(JSON.parse(vendido.itens_json as string).itens).toMatchObject([{ sequencia: 2, produtoId: 'p2' }]);
  // The back office has it already, with what this copy lacks.
  expect(lista.map(({ id }) => t.linha(id).retaguarda_pendente)).toEqual([0, 0, 1]);
  t.fechar();
});
