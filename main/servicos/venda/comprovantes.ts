// What every receipt of a sale is made from, and its thermal text.

import type { EstadoVenda, ItemVenda, PagamentoVenda } from '../../../compartilhado/api';
import { preparar } from '../../dados/conexao';
import { clientePorId } from '../../dados/consultas';
import { formatarDocumento } from '../../util/documento';
import { lerLojaDoDav } from '../documentos/loja-impressa';
import {
  type ClienteDoCupom,
  montarCupomTermico as montarTextoTermico,
  type ResumoDoCupom,
} from '../documentos/termico/cupom-termico';
import type { NucleoVenda } from './nucleo';

export type ResumoImpresso = ResumoDoCupom & Pick<EstadoVenda, 'clienteId' | 'origemPedidoId'>;

/** A finalised sale, on its own: the sale in memory may be the next customer's by now. */
export interface VendaImpressa {
  numeroLocal: number;
  criadaEm: string;
  itens: ItemVenda[];
  pagamentos: PagamentoVenda[];
  resumo: ResumoImpresso;
  operador: string;
  terminal: string;
  /** Of a sale restored from the back office, whose customer may be unknown here. */
  documentoHistorico?: string | null;
}

export const tituloDoCupom = ({ numeroLocal }: VendaImpressa) => `Cupom da venda ${numeroLocal}`;

export function montarCupomTermico(
  nucleo: NucleoVenda,
  venda: VendaImpressa,
  temFiscal: boolean,
  colunas?: number,
): string {
  const { numeroLocal, criadaEm, itens, pagamentos, resumo, operador, terminal } = venda;
  return montarTextoTermico(
    numeroLocal,
    criadaEm,
    itens,
    pagamentos,
    resumo,
    temFiscal,
    lerLojaDoDav(nucleo.banco),
    operador,
    terminal,
    dadosDoClienteParaCupom(nucleo, venda),
    colunas,
  );
}

export function dadosDoClienteParaCupom(
  nucleo: NucleoVenda,
  { resumo: { clienteId, origemPedidoId }, documentoHistorico }: VendaImpressa,
): ClienteDoCupom {
  const cliente = clienteId ? clientePorId(nucleo.banco, clienteId) : null;
  return {
    codigo: cliente?.codigo ?? null,
    apelido: cliente?.apelido?.trim() || nomeLivreDoPedido(nucleo, origemPedidoId),
    documento: formatarDocumento(cliente?.cpfCnpj || documentoHistorico || ''),
    endereco: cliente?.enderecoTexto?.trim() ?? '',
  };
}

/** How the program names the sale that was open when it was closed. The time follows. */
export const VENDA_INTERROMPIDA = 'Venda interrompida às';

/** What the operator called an order whose customer is not in the register. */
export function nomeLivreDoPedido(
  { banco }: Pick<NucleoVenda, 'banco'>,
  pedidoId: string | null,
): string | null {
  if (!pedidoId) return null;
  const pedido = preparar<{ apelido: string | null }>(
    banco,
    'SELECT apelido FROM pedido_salvo WHERE id = ?',
  ).get(pedidoId);
  const nome = pedido?.apelido?.trim();
  return nome && !nome.startsWith(VENDA_INTERROMPIDA) ? nome : null;
}
