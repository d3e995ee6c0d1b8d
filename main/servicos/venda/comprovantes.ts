// Receipts of a finalised sale: the copy on the screen, the thermal text, the page for a Windows printer.

import type { EstadoVenda, ItemVenda, PagamentoVenda, Resposta } from '../../../compartilhado/api';
import type { NucleoVenda } from './nucleo';

export interface VendaImpressa {
  numeroLocal: number;
  criadaEm: string;
  itens: ItemVenda[];
  pagamentos: PagamentoVenda[];
  resumo: EstadoVenda;
}

export function montarCupom(_nucleo: NucleoVenda, _venda: VendaImpressa, _temFiscal: boolean): string {
  throw new Error('montarCupom ainda não existe');
}

/** False when nothing came out there: the caller then prints on the thermal queue. */
export function imprimirCupomPeloWindows(
  _nucleo: NucleoVenda,
  _venda: VendaImpressa,
  _opcoes: {
    vendedor: string;
    titulo?: string;
    confissao?: string;
    terminal?: string;
    documentoClienteHistorico?: string | null;
  },
): Promise<boolean> {
  throw new Error('imprimirCupomPeloWindows ainda não existe');
}

export function reimprimirDoPedido(
  _nucleo: NucleoVenda,
  _pedidoId: string,
): Promise<Resposta<{ impressao: string }>> {
  throw new Error('reimprimirDoPedido ainda não existe');
}
