// The one transaction that turns the sale in memory into a fact: sale, items, stock, payments, drawer,
// PIX charges, the order it came from, events and note exist together or not at all.

import type { ItemVenda, PagamentoVenda } from '../../../compartilhado/api';
import { ID_CREDITO_DEVOLUCAO } from '../../../compartilhado/tipos';
import { emTransacao, preparar } from '../../dados/conexao';
import type { DadosEmissao } from './emissor';
import type { VendaEmAndamento } from './modelo';
import type { NucleoVenda } from './nucleo';

/** The keys, in their order, of what the back office receives. */
export interface VendaFinalizada {
  id: string;
  numeroLocal: number;
  sessaoId: string;
  terminalId: string;
  operadorId: string;
  vendedorId: string | null;
  numeroDav: number | null;
  clienteId: string | null;
  cpfNaNota: string | null;
  subtotalCentavos: number;
  descontoTotalCentavos: number;
  totalCentavos: number;
  trocoCentavos: number;
  criadaEm: string;
  itens: ItemVenda[];
  pagamentos: PagamentoVenda[];
}

/** Answers whether a consumer note waits in the queue for this sale. */
export function gravarVenda(
  nucleo: NucleoVenda,
  finalizada: VendaFinalizada,
  venda: VendaEmAndamento,
  emissao: DadosEmissao | null,
): boolean {
  const { banco, fila, emissorFiscal } = nucleo;
  const { origemPedidoId } = venda;
  return emTransacao(banco, () => {
    inserirVenda(nucleo, finalizada, origemPedidoId);
    for (const item of finalizada.itens) baixarItem(nucleo, finalizada.id, item);
    for (const pagamento of finalizada.pagamentos) receberPagamento(nucleo, finalizada, pagamento);
    if (origemPedidoId) {
      encerrarPedido(nucleo, finalizada, venda, origemPedidoId);
      fila.enfileirar('PEDIDO_FINALIZADO', { pedidoId: origemPedidoId, vendaId: finalizada.id });
    }
    fila.enfileirar('VENDA_FINALIZADA', finalizada);
    return emissao !== null && emissorFiscal.registrarNaFila(emissao) !== null;
  });
}

function inserirVenda(
  { banco }: NucleoVenda,
  finalizada: VendaFinalizada,
  origemPedidoId: string | null,
): void {
  preparar(
    banco,
    `INSERT INTO venda (id, numero_local, sessao_id, terminal_id, operador_id, cliente_id, cpf_na_nota, status,
       subtotal_centavos, desconto_total_centavos, total_centavos, troco_centavos, origem_pedido_id, criada_em,
       vendedor_id)
     VALUES (@id, @numeroLocal, @sessaoId, @terminalId, @operadorId, @clienteId, @cpfNaNota, 'FINALIZADA',
       @subtotalCentavos, @descontoTotalCentavos, @totalCentavos, @trocoCentavos, @origemPedidoId, @criadaEm,
       @vendedorId)`,
  ).run({ ...finalizada, origemPedidoId });
}

/** The tax rule is frozen into the item: the note is made from this copy, whatever the catalogue says later. */
function baixarItem({ banco }: NucleoVenda, vendaId: string, item: ItemVenda): void {
  const produto = preparar<{ fiscal: string | null }>(
    banco,
    `UPDATE produto SET estoque_milesimos = estoque_milesimos - ? WHERE id = ?
     RETURNING fiscal_snapshot_json AS fiscal`,
  ).get(item.quantidadeMilesimos, item.produtoId);
  preparar(
    banco,
    `INSERT INTO venda_item (id, venda_id, sequencia, produto_id, codigo_produto, descricao_snapshot, unidade_sigla,
       quantidade_milesimos, preco_unitario_centavos, desconto_pct_mil, desconto_centavos, total_centavos, pesavel,
       origem_peso, fiscal_snapshot_json, preco_tabela_centavos, preco_original_centavos,
       preco_alterado_liberacao_id)
     VALUES (@id, @vendaId, @sequencia, @produtoId, @codigoProduto, @descricao, @unidadeSigla,
       @quantidadeMilesimos, @precoUnitarioCentavos, @descontoPctMil, @descontoCentavos, @totalCentavos, @pesavel,
       @origemPeso, @fiscal, @precoTabelaCentavos, @precoOriginalCentavos, @precoAlteradoLiberacaoId)`,
  ).run({ ...item, vendaId, pesavel: item.pesavel ? 1 : 0, fiscal: produto?.fiscal ?? null });
}

function receberPagamento(
  { banco, caixa }: NucleoVenda,
  { id: vendaId, numeroLocal, sessaoId }: VendaFinalizada,
  pagamento: PagamentoVenda,
): void {
  preparar(
    banco,
    `INSERT INTO venda_pagamento (id, venda_id, finalizadora_id, finalizadora_nome, tipo, valor_centavos,
       valor_recebido_centavos, troco_centavos, parcelas, primeiro_vencimento, bandeira, nsu, autorizacao,
       cobranca_pix_id, intervalo_dias)
     VALUES (@id, @vendaId, @finalizadoraId, @finalizadoraNome, @tipo, @valorCentavos,
       @valorRecebidoCentavos, @trocoCentavos, @parcelas, @primeiroVencimento, @bandeira, @nsu, @autorizacao,
       @cobrancaPixId, @intervaloDias)`,
  ).run({ ...pagamento, vendaId });
  const { finalizadoraId, tipo, valorCentavos, valorRecebidoCentavos, trocoCentavos, cobrancaPixId } =
    pagamento;
  if (cobrancaPixId) {
    preparar(banco, 'UPDATE cobranca_pix SET venda_local_id = ? WHERE id = ?').run(vendaId, cobrancaPixId);
  }
  // Neither brings money: one is owed, the other was paid with what came back.
  if (tipo === 'PRAZO' || finalizadoraId === ID_CREDITO_DEVOLUCAO) return;
  const troco = trocoCentavos > 0;
  const entrou = troco ? (valorRecebidoCentavos ?? valorCentavos) : valorCentavos;
  const motivo = `Venda ${numeroLocal}`;
  caixa.gravarMovimento(sessaoId, 'VENDA', 'ENTRADA', entrou, motivo, vendaId, finalizadoraId);
  if (troco) {
    const motivoDoTroco = `Troco da venda ${numeroLocal}`;
    caixa.gravarMovimento(sessaoId, 'TROCO', 'SAIDA', trocoCentavos, motivoDoTroco, vendaId, finalizadoraId);
  }
}

function encerrarPedido(
  { banco }: NucleoVenda,
  { totalCentavos, clienteId, criadaEm }: VendaFinalizada,
  { itens, descontoVendaPctMil, cpfNaNota, proximaSequencia }: VendaEmAndamento,
  pedidoId: string,
): void {
  preparar(
    banco,
    `UPDATE pedido_salvo SET status = 'FINALIZADO', em_uso_por_terminal_id = NULL, lock_expira_em = NULL,
       itens_json = @itensJson, total_centavos = @totalCentavos, cliente_id = coalesce(@clienteId, cliente_id),
       encerrado_em = coalesce(encerrado_em, @criadaEm)
     WHERE id = @pedidoId`,
  ).run({
    itensJson: JSON.stringify({ itens, descontoVendaPctMil, cpfNaNota, proximaSequencia }),
    totalCentavos,
    clienteId,
    criadaEm,
    pedidoId,
  });
}
