// From the sale in memory to the fact: one transaction, then drawer, emission and printing.

import type { OpcoesFinalizacao, Resposta, ResultadoFinalizacao } from '../../../compartilhado/api';
import type { NucleoVenda } from './nucleo';

export function finalizar(
  _nucleo: NucleoVenda,
  _opcoes: OpcoesFinalizacao,
): Promise<Resposta<ResultadoFinalizacao>> {
  throw new Error('finalizar ainda não existe');
}
