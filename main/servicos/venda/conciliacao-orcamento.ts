// What was agreed for a counter quote follows its total, or is dropped with a word to the operator.

import type {
  FormaPagamentoOrcamento,
  LinhaFormaOrcamento,
  PagamentoVenda,
} from '../../../compartilhado/api';
import { formatarReais } from '../../../compartilhado/dinheiro';
import { clientePorId, finalizadoraPorId } from '../../dados/consultas';
import { formaExigeCliente } from './credito';
import { somar, totaisDaVenda, type VendaEmAndamento } from './modelo';
import type { NucleoVenda } from './nucleo';

/** Runs after every change of the sale: what follows reads a form that fits the total. */
export function conciliarFormaOrcamento(nucleo: NucleoVenda): void {
  const { venda } = nucleo;
  const forma = venda.formaPagamento;
  const linhas = forma?.pagamentos;
  // A single form pays whatever the total is.
  if (!forma || !linhas?.length || venda.itens.length === 0) return;
  const { totalCentavos } = totaisDaVenda(venda);
  const combinado = somar(linhas.map(linha => linha.valorCentavos));
  if (combinado === totalCentavos) return;

  soltarPagamentosPrevistos(venda, linhas);
  const [linha] = linhas;
  if (linha && linhas.length === 1 && podeSeguirOTotal(nucleo, forma, linha, totalCentavos)) {
    const nova = { ...linha, valorCentavos: totalCentavos };
    venda.formaPagamento = { ...forma, ...nova, pagamentos: [nova] };
    venda.avisoFormaPagamento = null;
    return;
  }
  venda.formaPagamento = null;
  venda.avisoFormaPagamento = `O total do orçamento mudou de ${formatarReais(combinado)} para ${formatarReais(totalCentavos)}: lance as formas de pagamento de novo.`;
}

/** Not when an instalment would have no centavo, nor when the customer's debt would pass what was allowed. */
function podeSeguirOTotal(
  { banco, venda }: NucleoVenda,
  forma: FormaPagamentoOrcamento,
  linha: LinhaFormaOrcamento,
  totalCentavos: number,
): boolean {
  if (totalCentavos < Math.max(1, linha.parcelas ?? 1)) return false;
  if (totalCentavos <= linha.valorCentavos) return true;
  const ativa = finalizadoraPorId(banco, linha.finalizadoraId);
  const aPrazo = linha.tipo === 'PRAZO' || (ativa !== null && formaExigeCliente(ativa));
  const cliente = aPrazo && venda.clienteId ? clientePorId(banco, venda.clienteId) : null;
  const liberado = forma.limiteLiberadoCentavos ?? 0;
  return !cliente || totalCentavos <= Math.max(cliente.limiteDisponivelCentavos, liberado);
}

/** Money that has already changed hands, as far as the terminal knows. */
export function reciboConfirmado(pagamento: PagamentoVenda): boolean {
  return Boolean(pagamento.cobrancaPixId || pagamento.nsu || pagamento.autorizacao);
}

/** Takes out what was entered from the lines of a quote; confirmed receipts stay. */
function soltarPagamentosPrevistos(venda: VendaEmAndamento, linhas: LinhaFormaOrcamento[]): void {
  const previstas = new Set(linhas.map(linha => linha.finalizadoraId));
  venda.pagamentos = venda.pagamentos.filter(
    pagamento => reciboConfirmado(pagamento) || !previstas.has(pagamento.finalizadoraId),
  );
}
