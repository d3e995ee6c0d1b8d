// The receipt of a finished sale once more, from the stored rows.

import type { ItemVenda, OrigemPeso, PagamentoVenda, Resposta } from '../../../compartilhado/api';
import { type Banco, preparar } from '../../dados/conexao';
import { clientePorId, nomeOperador, nomeTerminal } from '../../dados/consultas';
import { montarCupomTermico, nomeLivreDoPedido, tituloDoCupom, type VendaImpressa } from './comprovantes';
import { imprimirCupom } from './cupom-no-destino';
import type { NucleoVenda } from './nucleo';
import { recusar } from './recusas';

/**
 * One row as the SELECT in lerVendaDoPedido returns it. The field names must match the aliases
 * there, because nothing compares the two at run time.
 */
interface LinhaVenda {
  id: string;
  numeroLocal: number;
  criadaEm: string;
  operadorId: string;
  /**
   * May be null; the name is then looked up through operadorId.
   */
  operadorNome: string | null;
  terminalId: string;
  clienteId: string | null;
  clienteNome: string | null;
  clienteDocumento: string | null;
  cpfNaNota: string | null;
  subtotalCentavos: number;
  descontoTotalCentavos: number;
  totalCentavos: number;
  trocoCentavos: number;
}

/**
 * Rebuilds the receipt from the database and does not look at the sale that is open on the
 * nucleus. The same printed text goes to the thermal path and back to the caller.
 */
export async function reimprimirDoPedido(
  nucleo: NucleoVenda,
  pedidoId: string,
): Promise<Resposta<{ impressao: string }>> {
  const venda = lerVendaDoPedido(nucleo, pedidoId);
  // The lookup finds finished sales only, so an order whose sale has another status ends here too.
  if (!venda) return recusar('Venda ainda não sincronizada neste computador.');
  const impressao = montarCupomTermico(nucleo, venda, false);
  await imprimirCupom(nucleo, venda, {
    titulo: 'CUPOM NÃO FISCAL',
    // Handed over as a function, so the text is stored only if imprimirCupom calls it.
    termica: () => nucleo.impressao.guardar(tituloDoCupom(venda), impressao),
  });
  return { ok: true, dados: { impressao } };
}

/**
 * Gathers sale, items and payments into the shape that the receipt builder takes, or gives null
 * when no finished sale belongs to the order.
 */
function lerVendaDoPedido(nucleo: NucleoVenda, pedidoId: string): VendaImpressa | null {
  const { banco } = nucleo;
  // Several finished sales may name the same order; the newest wins. The id settles a tie between
  // equal creation times, so a repeated call picks the same row.
  const linha = preparar<LinhaVenda>(
    banco,
    `SELECT id, numero_local AS numeroLocal, criada_em AS criadaEm, operador_id AS operadorId,
       operador_nome AS operadorNome, terminal_id AS terminalId, cliente_id AS clienteId,
       cliente_nome AS clienteNome, cliente_documento AS clienteDocumento, cpf_na_nota AS cpfNaNota,
       subtotal_centavos AS subtotalCentavos, desconto_total_centavos AS descontoTotalCentavos,
       total_centavos AS totalCentavos, troco_centavos AS trocoCentavos
     FROM venda WHERE origem_pedido_id = ? AND status = 'FINALIZADA' ORDER BY criada_em DESC, id DESC LIMIT 1`,
  ).get(pedidoId);
  if (!linha) return null;
  // Read only to fill in a missing name. A sale without a customer id skips the lookup.
  const cliente = linha.clienteId ? clientePorId(banco, linha.clienteId) : null;
  // What was stored with the sale goes before what the registers say now, so a later change of
  // name does not alter an old receipt. The customer's name falls back from the sale to the
  // customer record and then to the free name of the order. The operator's name falls back in the
  // same way, while the terminal's name is looked up by id each time.
  return {
    numeroLocal: linha.numeroLocal,
    criadaEm: linha.criadaEm,
    itens: lerItens(nucleo, linha.id),
    pagamentos: lerPagamentos(banco, linha.id),
    resumo: {
      clienteId: linha.clienteId,
      clienteNome: linha.clienteNome || cliente?.nome || nomeLivreDoPedido(nucleo, pedidoId),
      cpfNaNota: linha.cpfNaNota,
      origemPedidoId: pedidoId,
      subtotalCentavos: linha.subtotalCentavos,
      descontoTotalCentavos: linha.descontoTotalCentavos,
      totalCentavos: linha.totalCentavos,
      trocoCentavos: linha.trocoCentavos,
    },
    operador: linha.operadorNome || nomeOperador(banco, linha.operadorId),
    terminal: nomeTerminal(banco, linha.terminalId),
    documentoHistorico: linha.clienteDocumento,
  };
}

/**
 * Cancelled lines are left out, and the rest keep the order of their sequence numbers, which may
 * therefore have gaps.
 */
function lerItens({ banco }: NucleoVenda, vendaId: string): ItemVenda[] {
  // The type replaces the boolean pesavel with the number that the column holds; the final map
  // turns 1 into true and anything else into false. Barcode and stock are selected as NULL so that
  // the rows still have these two fields of ItemVenda.
  return preparar<Omit<ItemVenda, 'pesavel'> & { pesavel: number; origemPeso: OrigemPeso | null }>(
    banco,
    `SELECT id, sequencia, produto_id AS produtoId, codigo_produto AS codigoProduto, NULL AS codigoBarras,
       NULL AS estoqueMilesimos, descricao_snapshot AS descricao, unidade_sigla AS unidadeSigla,
       quantidade_milesimos AS quantidadeMilesimos, preco_unitario_centavos AS precoUnitarioCentavos,
       desconto_pct_mil AS descontoPctMil, desconto_centavos AS descontoCentavos, total_centavos AS totalCentavos,
       pesavel, origem_peso AS origemPeso, preco_tabela_centavos AS precoTabelaCentavos,
       preco_original_centavos AS precoOriginalCentavos, preco_alterado_liberacao_id AS precoAlteradoLiberacaoId
     FROM venda_item WHERE venda_id = ? AND cancelado = 0 ORDER BY sequencia`,
  )
    .all(vendaId)
    .map(item => ({ ...item, pesavel: item.pesavel === 1 }));
}

/**
 * Sorting by rowid normally gives the order in which the payments were written. A sale without
 * payments gives an empty list.
 */
export function lerPagamentos(banco: Banco, vendaId: string): PagamentoVenda[] {
  // The aliases must keep the field names of PagamentoVenda, since the rows are returned without
  // any mapping.
  return preparar<PagamentoVenda>(
    banco,
    `SELECT id, finalizadora_id AS finalizadoraId, finalizadora_nome AS finalizadoraNome, tipo,
       valor_centavos AS valorCentavos, valor_recebido_centavos AS valorRecebidoCentavos,
       troco_centavos AS trocoCentavos, parcelas, primeiro_vencimento AS primeiroVencimento,
       intervalo_dias AS intervaloDias, bandeira, nsu, autorizacao, cobranca_pix_id AS cobrancaPixId
     FROM venda_pagamento WHERE venda_id = ? ORDER BY rowid`,
  ).all(vendaId);
}
