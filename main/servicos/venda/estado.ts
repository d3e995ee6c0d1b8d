import type { EstadoVenda, ItemVenda, Resposta } from '../../../compartilhado/api';
import { descontoPorPercentual } from '../../../compartilhado/dinheiro';
import { preparar } from '../../dados/conexao';
import { clientePorId } from '../../dados/consultas';
import { conciliarFormaOrcamento } from './formas-orcamento';
import { brutoDoItem, descontoDoItem, type ItemLancado, totalDoItem, vendaVazia } from './modelo';
import type { NucleoVenda } from './nucleo';

export function somar(valores: number[]): number {
  return valores.reduce((soma, valor) => soma + valor, 0);
}

function estoqueDoProduto({ banco }: NucleoVenda, produtoId: string): number | null {
  const linha = preparar<{ estoque: number }>(
    banco,
    'select estoque_milesimos as estoque from produto where id = ?',
  ).get(produtoId);
  return linha?.estoque ?? null;
}

function paraItemVenda(nucleo: NucleoVenda, item: ItemLancado): ItemVenda {
  return {
    id: item.id,
    sequencia: item.sequencia,
    produtoId: item.produtoId,
    codigoProduto: item.codigoProduto,
    codigoBarras: item.codigoBarras ?? null,
    estoqueMilesimos: estoqueDoProduto(nucleo, item.produtoId),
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

/** Not a pure read: a quote's payment form is first brought in step with the total. */
export function lerEstado(nucleo: NucleoVenda): EstadoVenda {
  const { itens } = nucleo.venda;
  const subtotalCentavos = somar(itens.map(brutoDoItem));
  const descontoItens = somar(itens.map(descontoDoItem));
  const totalItens = subtotalCentavos - descontoItens;
  const descontoVendaCentavos = descontoPorPercentual(totalItens, nucleo.venda.descontoVendaPctMil);
  const totalCentavos = totalItens - descontoVendaCentavos;
  conciliarFormaOrcamento(nucleo, totalCentavos);

  const { venda } = nucleo;
  const totalPagoCentavos = somar(venda.pagamentos.map(pagamento => pagamento.valorCentavos));
  const cliente = venda.clienteId ? clientePorId(nucleo.banco, venda.clienteId) : null;
  return {
    ativa: itens.length > 0,
    itens: itens.map(item => paraItemVenda(nucleo, item)),
    pagamentos: venda.pagamentos,
    clienteId: venda.clienteId,
    clienteNome: cliente?.nome ?? null,
    clienteLimiteDisponivelCentavos: cliente?.limiteDisponivelCentavos ?? null,
    cpfNaNota: venda.cpfNaNota,
    descontoVendaPctMil: venda.descontoVendaPctMil,
    descontoVendaCentavos,
    subtotalCentavos,
    descontoTotalCentavos: descontoItens + descontoVendaCentavos,
    totalCentavos,
    totalPagoCentavos,
    restanteCentavos: totalCentavos - totalPagoCentavos,
    trocoCentavos: somar(venda.pagamentos.map(pagamento => pagamento.trocoCentavos)),
    ultimoItemId: venda.ultimoItemId,
    origemPedidoId: venda.origemPedidoId,
    origemPedidoNumero: venda.origemPedidoNumero,
    formaPagamento: venda.formaPagamento,
    avisoFormaPagamento: venda.avisoFormaPagamento ?? null,
  };
}

export function comEstado(nucleo: NucleoVenda): Resposta<EstadoVenda> {
  return { ok: true, dados: lerEstado(nucleo) };
}

export function acharItem(nucleo: NucleoVenda, itemId: string): ItemLancado | undefined {
  return nucleo.venda.itens.find(item => item.id === itemId);
}

/** Empties the sale without any permission test and lets go of the order that it edits. */
export function descartarVenda(nucleo: NucleoVenda): Promise<void> {
  const { origemPedidoId } = nucleo.venda;
  nucleo.precoPendenteBalcao = null;
  nucleo.alvoPrecoBalcao = null;
  nucleo.venda = vendaVazia();
  return nucleo.aoDescartarVenda?.(origemPedidoId) ?? Promise.resolve();
}
