import type { ItemVenda } from '../../../compartilhado/api';
import { type Banco, preparar } from '../../dados/conexao';
import { lerPagamentos, type VendaFinalizada } from '../venda';

export interface VendaReconstruida {
  /** The order or quote that it came from. */
  pedidoId: string | null;
  payload: VendaFinalizada;
}

/**
 * The event of a sale once more, from what stands in the tables: the same keys in the same order as the sale wrote
 * it. Null for one that the back office would refuse, or that came from it.
 */
export function montarVendaFinalizada(banco: Banco, vendaId: string): VendaReconstruida | null {
  const linha = preparar<Omit<VendaFinalizada, 'itens' | 'pagamentos'> & { pedidoId: string | null }>(
    banco,
    `SELECT id, numero_local AS numeroLocal, sessao_id AS sessaoId, terminal_id AS terminalId,
       operador_id AS operadorId, vendedor_id AS vendedorId,
       (SELECT numero FROM pedido_salvo WHERE id = v.origem_pedido_id) AS numeroDav,
       cliente_id AS clienteId, cpf_na_nota AS cpfNaNota, subtotal_centavos AS subtotalCentavos,
       desconto_total_centavos AS descontoTotalCentavos, total_centavos AS totalCentavos,
       troco_centavos AS trocoCentavos, criada_em AS criadaEm, origem_pedido_id AS pedidoId
     FROM venda v WHERE id = ? AND status = 'FINALIZADA' AND historico_restaurado = 0`,
  ).get(vendaId);
  if (!linha) return null;
  const { pedidoId, ...venda } = linha;
  const itens = lerItens(banco, vendaId);
  const pagamentos = lerPagamentos(banco, vendaId);
  if (itens.length === 0 || pagamentos.length === 0) return null;
  return { pedidoId, payload: { ...venda, itens, pagamentos } };
}

/** Barcode and stock are today's: the sale doesn't keep them. */
function lerItens(banco: Banco, vendaId: string): ItemVenda[] {
  return preparar<Omit<ItemVenda, 'pesavel'> & { pesavel: number }>(
    banco,
    `SELECT id, sequencia, produto_id AS produtoId, codigo_produto AS codigoProduto,
       (SELECT codigo FROM codigo_barras_produto WHERE produto_id = i.produto_id
        ORDER BY principal DESC, codigo LIMIT 1) AS codigoBarras,
       (SELECT estoque_milesimos FROM produto WHERE id = i.produto_id) AS estoqueMilesimos,
       descricao_snapshot AS descricao, unidade_sigla AS unidadeSigla,
       quantidade_milesimos AS quantidadeMilesimos, preco_unitario_centavos AS precoUnitarioCentavos,
       desconto_pct_mil AS descontoPctMil, desconto_centavos AS descontoCentavos,
       total_centavos AS totalCentavos, pesavel,
       CASE WHEN origem_peso IN ('ETIQUETA', 'BALANCA_CHECKOUT', 'MANUAL') THEN origem_peso END AS origemPeso,
       preco_tabela_centavos AS precoTabelaCentavos, preco_original_centavos AS precoOriginalCentavos,
       preco_alterado_liberacao_id AS precoAlteradoLiberacaoId
     FROM venda_item i WHERE venda_id = ? AND cancelado = 0 ORDER BY sequencia`,
  )
    .all(vendaId)
    .map(item => ({ ...item, pesavel: item.pesavel === 1 }));
}
