/*
 * Turns the sale held in memory into the state that callers receive, and empties that sale when it
 * is discarded. Amounts are worked out anew on each read from the items and payments, while stock
 * and customer data come from the database. Changes go through estadoAposMudanca, which reconciles
 * the payment form before it reads; lerEstado alone doesn't take that step.
 */
import type { EstadoVenda, ItemVenda, Resposta } from '../../../compartilhado/api';
import { preparar } from '../../dados/conexao';
import { clientePorId } from '../../dados/consultas';
import { conciliarFormaOrcamento } from './conciliacao-orcamento';
import { descontoDoItem, type ItemLancado, somar, totaisDaVenda, totalDoItem, vendaVazia } from './modelo';
import type { NucleoVenda } from './nucleo';

/** One query for all of them: one for each made a long sale slow. */
function lerEstoques({ banco, venda: { itens } }: NucleoVenda): Map<string, number> {
  // Passing the ids as one JSON array keeps the statement the same for a sale of any length. A
  // product on several lines repeats its id, which doesn't matter inside IN.
  const linhas = preparar<{ id: string; estoque: number }>(
    banco,
    `SELECT id, estoque_milesimos AS estoque FROM produto WHERE id IN (SELECT value FROM json_each(?))`,
  ).all(JSON.stringify(itens.map(item => item.produtoId)));
  return new Map(linhas.map(({ id, estoque }) => [id, estoque]));
}

function paraItemVenda(item: ItemLancado, estoques: Map<string, number>): ItemVenda {
  // A product missing from the table gets a null stock, not zero. The percentage is reported only
  // for a percentage discount, while the discount in cents is filled in for every mode.
  return {
    id: item.id,
    sequencia: item.sequencia,
    produtoId: item.produtoId,
    codigoProduto: item.codigoProduto,
    codigoBarras: item.codigoBarras ?? null,
    estoqueMilesimos: estoques.get(item.produtoId) ?? null,
    descricao: item.descricao,
    unidadeSigla: item.unidadeSigla,
    quantidadeMilesimos: item.quantidadeMilesimos,
    precoUnitarioCentavos: item.precoUnitarioCentavos,
    descontoPctMil: item.modoDesconto === 'PERCENTUAL' ? item.descontoPctMil : 0,
    descontoCentavos: descontoDoItem(item),
    totalCentavos: totalDoItem(item),
    pesavel: item.pesavel,
    origemPeso: item.origemPeso,
    precoTabelaCentavos: item.precoTabelaCentavos ?? null,
    precoOriginalCentavos: item.precoOriginalCentavos ?? null,
    precoAlteradoLiberacaoId: item.precoAlteradoLiberacaoId ?? null,
  };
}

export function lerEstado(nucleo: NucleoVenda): EstadoVenda {
  const { venda } = nucleo;
  const totais = totaisDaVenda(venda);
  const estoques = lerEstoques(nucleo);
  const totalPagoCentavos = somar(venda.pagamentos.map(pagamento => pagamento.valorCentavos));
  const cliente = venda.clienteId ? clientePorId(nucleo.banco, venda.clienteId) : null;
  // The remaining amount goes below zero when the total drops after a payment: 2400 paid on a
  // total of 1250 leaves -1150. The undone agreement needs its own null test, or a sale without an
  // order could match an equally empty mark.
  return {
    ativa: venda.itens.length > 0,
    itens: venda.itens.map(item => paraItemVenda(item, estoques)),
    pagamentos: venda.pagamentos,
    clienteId: venda.clienteId,
    clienteNome: cliente?.nome ?? null,
    clienteLimiteDisponivelCentavos: cliente?.limiteDisponivelCentavos ?? null,
    cpfNaNota: venda.cpfNaNota,
    descontoVendaPctMil: venda.descontoVendaPctMil,
    ...totais,
    totalPagoCentavos,
    restanteCentavos: totais.totalCentavos - totalPagoCentavos,
    trocoCentavos: somar(venda.pagamentos.map(pagamento => pagamento.trocoCentavos)),
    ultimoItemId: venda.ultimoItemId,
    origemPedidoId: venda.origemPedidoId,
    origemPedidoNumero: venda.origemPedidoNumero,
    formaPagamento: venda.formaPagamento,
    avisoFormaPagamento: venda.avisoFormaPagamento ?? null,
    combinadoDesfeito: venda.origemPedidoId !== null && venda.origemPedidoId === nucleo.desfeitoNoPedido,
  };
}

/** What every change of the sale ends with. */
export function estadoAposMudanca(nucleo: NucleoVenda): EstadoVenda {
  // Must run before the read, so that whatever it changes in the sale is already in the answer.
  conciliarFormaOrcamento(nucleo);
  return lerEstado(nucleo);
}

export function comEstado(nucleo: NucleoVenda): Resposta<EstadoVenda> {
  return { ok: true, dados: estadoAposMudanca(nucleo) };
}

/**
 * Returns the item of the sale itself, not a copy, so writing to it changes the sale.
 */
export function acharItem(nucleo: NucleoVenda, itemId: string): ItemLancado | undefined {
  return nucleo.venda.itens.find(item => item.id === itemId);
}

/** Empties the sale without any permission test and lets go of the order that it edits. */
export function descartarVenda(nucleo: NucleoVenda): Promise<void> {
  // Read before the sale is replaced, because the callback at the end needs the order of the old
  // one. By then the sale is already empty, even if the callback fails.
  const { origemPedidoId } = nucleo.venda;
  nucleo.precoPendenteBalcao = null;
  nucleo.pesoLiberado = null;
  nucleo.alvoPrecoBalcao = null;
  nucleo.venda = vendaVazia();
  return nucleo.aoDescartarVenda?.(origemPedidoId) ?? Promise.resolve();
}
