// The payment agreed in a counter quote: chosen at the counter, kept in step with the total, charged at
// the cash register.

import type { EntradaFormaOrcamento, EstadoVenda, Resposta } from '../../../compartilhado/api';
import type { NucleoVenda } from './nucleo';

export function escolherFormaOrcamento(
  _nucleo: NucleoVenda,
  _finalizadora: string | EntradaFormaOrcamento[],
  _liberacaoId?: string | null,
  _parcelas?: number,
): Resposta<EstadoVenda> {
  throw new Error('escolherFormaOrcamento ainda não existe');
}

export function aplicarPagamentosOrcamento(_nucleo: NucleoVenda): Resposta<EstadoVenda> {
  throw new Error('aplicarPagamentosOrcamento ainda não existe');
}

/** Runs at every reading of the sale's state, before the payments are added up. */
export function conciliarFormaOrcamento(nucleo: NucleoVenda, _totalCentavos: number): void {
  if (!nucleo.venda.formaPagamento?.pagamentos) return;
  throw new Error('conciliarFormaOrcamento ainda não existe');
}
