/*
 * Stands between the page and the sale service, which does the work and whose answers go back
 * unchanged. Three handlers first ask whether the terminal is revoked: those that enter an item or
 * prepare a counter price. Values with a fixed set of choices are narrowed before they are passed
 * on, and the ends of a sale also involve the orders.
 */
import type { OrigemPeso } from '../../compartilhado/api';
import type { ServicoVenda } from '../servicos/venda';
import { bloqueio } from './bloqueio';
import type { Tratadores } from './contrato';

export interface ContextoDaVenda {
  venda: ServicoVenda;
  /**
   * A function and not a value, so that a revocation during the session counts from the next call.
   */
  identidade: { revogado(): boolean };
  pedidos: { aguardarLiberacao(): Promise<void>; avisarServidor(): Promise<void> };
}

/** Any other origin would pass for a weight that nobody typed. */
const origemDaTela = (origem?: OrigemPeso): OrigemPeso => (origem === 'BALANCA_CHECKOUT' ? origem : 'MANUAL');

/** Each handler names its arguments: whatever else the page sends must not reach the service. */
export function tratadoresDaVenda({ venda, identidade, pedidos }: ContextoDaVenda): Tratadores<'venda'> {
  return {
    estado: () => venda.estado(),
    // A refusal from bloqueio is the answer and the service is not called; only null or undefined
    // lets the entry through.
    lancarEntrada: (_, texto, liberacaoId, precoBalcaoId, produtoId) =>
      bloqueio(identidade) ?? venda.lancarEntrada(texto, liberacaoId, precoBalcaoId, produtoId),
    prepararPrecoBalcao: (_, produtoId, preco, liberacaoId) =>
      bloqueio(identidade) ?? venda.prepararPrecoBalcao(produtoId, preco, liberacaoId),
    // Anything but NOVA adds to the existing item.
    decidirProdutoRepetido: (_, decisao) =>
      venda.decidirProdutoRepetido(decisao === 'NOVA' ? 'NOVA' : 'SOMAR'),
    lancarProduto: (_, produtoId, quantidade, precoBalcaoId, origemPeso) =>
      bloqueio(identidade) ??
      venda.lancarProduto(produtoId, quantidade, precoBalcaoId, origemDaTela(origemPeso)),
    // No block here: a revoked terminal must be able to finish the sale it has open. An origin
    // other than the checkout scale goes on as MANUAL.
    alterarQuantidade: (_, itemId, quantidade, origemPeso, liberacaoId) =>
      venda.alterarQuantidade(itemId, quantidade, origemDaTela(origemPeso), liberacaoId),
    descontoItemPercentual: (_, itemId, percentual, liberacaoId) =>
      venda.descontoItemPercentual(itemId, percentual, liberacaoId),
    descontoItemValor: (_, itemId, valor, liberacaoId) => venda.descontoItemValor(itemId, valor, liberacaoId),
    alterarPreco: (_, itemId, precoCentavos, liberacaoId) =>
      venda.alterarPreco(itemId, precoCentavos, liberacaoId),
    descontoVendaPercentual: (_, percentual, liberacaoId) =>
      venda.descontoVendaPercentual(percentual, liberacaoId),
    // Only VALOR is taken as an amount; any other type makes the number a percentage.
    descontoVendaRateado: (_, tipo, valor, liberacaoId) =>
      venda.descontoVendaRateado(tipo === 'VALOR' ? 'VALOR' : 'PERCENTUAL', valor, liberacaoId),
    cancelarItem: (_, itemId, liberacaoId) => venda.cancelarItem(itemId, liberacaoId),
    cancelarVenda: async (_, liberacaoId) => {
      // A refused cancellation returns at once, without waiting for the order.
      const resposta = venda.cancelarVenda(liberacaoId);
      // The next operation must find the order's lock and number free.
      if (resposta.ok) await pedidos.aguardarLiberacao();
      return resposta;
    },
    vincularCliente: (_, clienteId) => venda.vincularCliente(clienteId),
    definirCpfNaNota: (_, cpf) => venda.definirCpfNaNota(cpf),
    adicionarPagamento: (_, entrada) => venda.adicionarPagamento(entrada),
    removerPagamento: (_, pagamentoId) => venda.removerPagamento(pagamentoId),
    // Without options the service gets an empty object.
    finalizar: async (_, opcoes) => {
      const resposta = await venda.finalizar(opcoes ?? {});
      // Not awaited, so telling the server can't hold up the end of the sale; it happens after a
      // refusal too.
      void pedidos.avisarServidor();
      return resposta;
    },
  };
}
