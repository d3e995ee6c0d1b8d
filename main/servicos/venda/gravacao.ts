// The one transaction that turns the sale in memory into a fact: sale, items, stock, payments, drawer,
// PIX charges, the order it came from, events and note exist together or not at all.

import type { ItemVenda, PagamentoVenda } from '../../../compartilhado/api';
import { ID_CREDITO_DEVOLUCAO } from '../../../compartilhado/tipos';
import { type Banco, emTransacao, preparar } from '../../dados/conexao';
import { regraFiscalDoProduto } from '../../dados/consultas';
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

function inserirVenda({ banco }: NucleoVenda, venda: VendaFinalizada, origemPedidoId: string | null): void {
  inserir(banco, 'venda', {
    id: venda.id,
    numero_local: venda.numeroLocal,
    sessao_id: venda.sessaoId,
    terminal_id: venda.terminalId,
    operador_id: venda.operadorId,
    cliente_id: venda.clienteId,
    cpf_na_nota: venda.cpfNaNota,
    status: 'FINALIZADA',
    subtotal_centavos: venda.subtotalCentavos,
    desconto_total_centavos: venda.descontoTotalCentavos,
    total_centavos: venda.totalCentavos,
    troco_centavos: venda.trocoCentavos,
    origem_pedido_id: origemPedidoId,
    criada_em: venda.criadaEm,
    vendedor_id: venda.vendedorId,
  });
}

function baixarItem({ banco }: NucleoVenda, vendaId: string, item: ItemVenda): void {
  const { produtoId, quantidadeMilesimos } = item;
  preparar(banco, 'UPDATE produto SET estoque_milesimos = estoque_milesimos - ? WHERE id = ?').run(
    quantidadeMilesimos,
    produtoId,
  );
  inserir(banco, 'venda_item', {
    id: item.id,
    venda_id: vendaId,
    sequencia: item.sequencia,
    produto_id: produtoId,
    codigo_produto: item.codigoProduto,
    descricao_snapshot: item.descricao,
    unidade_sigla: item.unidadeSigla,
    quantidade_milesimos: quantidadeMilesimos,
    preco_unitario_centavos: item.precoUnitarioCentavos,
    desconto_pct_mil: item.descontoPctMil,
    desconto_centavos: item.descontoCentavos,
    total_centavos: item.totalCentavos,
    pesavel: item.pesavel ? 1 : 0,
    origem_peso: item.origemPeso,
    // Frozen here: the note is made from this copy, whatever the catalogue says later.
    fiscal_snapshot_json: regraFiscalDoProduto(banco, produtoId),
    preco_tabela_centavos: item.precoTabelaCentavos,
    preco_original_centavos: item.precoOriginalCentavos,
    preco_alterado_liberacao_id: item.precoAlteradoLiberacaoId,
  });
}

function receberPagamento(
  { banco, caixa }: NucleoVenda,
  { id: vendaId, numeroLocal, sessaoId }: VendaFinalizada,
  pagamento: PagamentoVenda,
): void {
  inserir(banco, 'venda_pagamento', {
    id: pagamento.id,
    venda_id: vendaId,
    finalizadora_id: pagamento.finalizadoraId,
    finalizadora_nome: pagamento.finalizadoraNome,
    tipo: pagamento.tipo,
    valor_centavos: pagamento.valorCentavos,
    valor_recebido_centavos: pagamento.valorRecebidoCentavos,
    troco_centavos: pagamento.trocoCentavos,
    parcelas: pagamento.parcelas,
    primeiro_vencimento: pagamento.primeiroVencimento,
    bandeira: pagamento.bandeira,
    nsu: pagamento.nsu,
    autorizacao: pagamento.autorizacao,
    cobranca_pix_id: pagamento.cobrancaPixId,
    intervalo_dias: pagamento.intervaloDias,
  });
  const { finalizadoraId, cobrancaPixId } = pagamento;
  if (cobrancaPixId) {
    preparar(banco, 'UPDATE cobranca_pix SET venda_local_id = ? WHERE id = ?').run(vendaId, cobrancaPixId);
  }
  for (const { tipo, direcao, valorCentavos, motivo } of movimentosDoPagamento(numeroLocal, pagamento)) {
    caixa.gravarMovimento(sessaoId, tipo, direcao, valorCentavos, motivo, vendaId, finalizadoraId);
  }
}

/** What a payment puts into the drawer, and what it takes out of it as change. */
export function movimentosDoPagamento(
  numeroLocal: number,
  pagamento: Pick<PagamentoVenda, 'finalizadoraId' | 'tipo' | 'valorCentavos' | 'trocoCentavos'>,
) {
  const { finalizadoraId, tipo, valorCentavos, trocoCentavos } = pagamento;
  // Neither brings money: one is owed, the other was paid with what came back.
  if (tipo === 'PRAZO' || finalizadoraId === ID_CREDITO_DEVOLUCAO) return [];
  const entrada = {
    tipo: 'VENDA',
    direcao: 'ENTRADA',
    valorCentavos: valorCentavos + trocoCentavos,
    motivo: `Venda ${numeroLocal}`,
  } as const;
  if (trocoCentavos === 0) return [entrada];
  const motivo = `Troco da venda ${numeroLocal}`;
  return [entrada, { tipo: 'TROCO', direcao: 'SAIDA', valorCentavos: trocoCentavos, motivo } as const];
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

/** By table, whose columns are the same at every row: thirty items would put the same text together again. */
const insercoes = new Map<string, string>();

/** By position: binding thirty items by name would take twice as long. */
function inserir(banco: Banco, tabela: string, linha: Record<string, string | number | null>): void {
  let sql = insercoes.get(tabela);
  if (!sql) {
    const colunas = Object.keys(linha);
    sql = `INSERT INTO ${tabela} (${colunas}) VALUES (${colunas.map(() => '?')})`;
    insercoes.set(tabela, sql);
  }
  preparar(banco, sql).run(...Object.values(linha));
}
