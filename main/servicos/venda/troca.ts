// The new sale of an exchange, rung up beside the sale that the operator has open.

import type { Resposta, ResultadoFinalizacao } from '../../../compartilhado/api';
import type { NucleoVenda } from './nucleo';

export interface EntradaTroca {
  clienteId: string | null;
  itens: { produtoId: string; quantidadeMilesimos: number }[];
  creditoCentavos: number;
  formaComplementoId: string | null;
}

export function venderTroca(
  _nucleo: NucleoVenda,
  _entrada: EntradaTroca,
): Promise<Resposta<ResultadoFinalizacao>> {
  throw new Error('venderTroca ainda não existe');
}
