import type { Banco } from '../../dados/conexao';
import type { ServicoFilaEnvio } from './fila-envio';

/** The back office takes no more in one question. */
export const LOTE_CONFERENCIA_VENDAS = 500;

export interface ReferenciaVenda {
  id: string;
  numeroLocal: number;
}

export interface ResultadoReenfileiramento {
  vendas: number;
  /** Orders that went along with their sale. */
  pedidos: number;
  /** Missing sales that cannot be rebuilt. */
  ignoradas: number;
}

/** The sales that the back office should hold by now, oldest first. */
export function listarVendasFinalizadasRecentes(_banco: Banco, _agoraMs: number): ReferenciaVenda[] {
  return [];
}

/** Puts each missing sale into the outbox again, unless its event still waits there. */
export function enfileirarVendasAusentes(
  _banco: Banco,
  _fila: ServicoFilaEnvio,
  _ausentes: ReferenciaVenda[],
): ResultadoReenfileiramento {
  return { vendas: 0, pedidos: 0, ignoradas: 0 };
}
