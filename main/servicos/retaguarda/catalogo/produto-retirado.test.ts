/*
 * Checks that a saved order can still become a fiscal document once the catalogue has moved on.
 * Two products are downloaded and put in an order; then one is deleted and the other loses its
 * code to a new product. The order is recovered, sold and turned into a document, whose items must
 * carry the NCM of the product that was entered at the time.
 */
import { expect, test } from 'vitest';
import { montarPedidos } from '../../../../testes/apoio/pedidos';
import { PACOTE_DE_TESTE, snapshotDeTeste } from '../../../../testes/fiscal/loja';
import { montarDocumentoDaVendaLocal } from '../../fiscal/documento/venda-local';
import { aplicarDescida } from '.';

const produto = (id: string, codigo: number, ncm: string) => ({
  id,
  codigo,
  descricao: `Produto ${codigo}`,
  unidadeSigla: 'UN',
  precoVendaCentavos: 1000,
  fiscalSnapshotJson: snapshotDeTeste({}, { ncm }),
});

test('gives an order its note after its products were deleted or replaced under their codes', async () => {
  const t = montarPedidos();
  const descer = (...itens: object[]) =>
    aplicarDescida(t.banco, { produto: itens }, {}, { organizacaoId: 'o', agora: '' });
  t.forma('Dinheiro', 'DINHEIRO');
  descer(produto('apagado', 1, '11111111'), produto('trocado', 2, '22222222'));
  for (const codigo of ['1', '2']) t.venda.lancarEntrada(codigo);
  const pedido = t.pedidos.salvar('Ana');
  descer({ id: 'apagado', removido: true }, produto('novo', 2, '33333333'));

  t.pedidos.recuperar(pedido.ok ? pedido.dados.id : '');
  // Code 2 now belongs to `novo`, hence the third NCM. Three items at 1000 make the 3000 paid
  // below.
  t.venda.lancarEntrada('2');
  t.venda.adicionarPagamento({ finalizadoraId: 'Dinheiro', valorCentavos: 3000 });
  const venda = await t.venda.finalizar();
  const opcoes = { serie: 1, numero: 7, tipoEmissao: 1 } as const;
  const vendaId = venda.ok ? venda.dados.vendaId : venda.erro;
  const { itens } = montarDocumentoDaVendaLocal(t.banco, vendaId, PACOTE_DE_TESTE, opcoes);
  expect(itens.map(({ ncm }) => ncm)).toEqual(['11111111', '22222222', '33333333']);
  t.fechar();
});
