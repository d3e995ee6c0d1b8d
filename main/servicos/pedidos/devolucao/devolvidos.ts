import type { QuantidadeDevolvida, Resposta } from '../../../../compartilhado/api';
import { comoRegistro } from '../../../util/leitura';
import type { NucleoPedidos } from '../nucleo';
import { chamarDevolucao } from './chamada';

/** What came back of a billed quote, at any register or in the back office, which alone knows it. */
export async function devolvidos(
  nucleo: NucleoPedidos,
  pedidoId: string,
): Promise<Resposta<QuantidadeDevolvida[]>> {
  const resposta = await chamarDevolucao(nucleo, 'devolvidosDaVenda', { orcamentoId: pedidoId });
  if (!resposta.ok) return resposta;
  const lista = resposta.dados.devolvidos;
  return { ok: true, dados: Array.isArray(lista) ? lista.filter(ehQuantidade) : [] };
}

export function ehQuantidade(valor: unknown): valor is QuantidadeDevolvida {
  const { sequencia, quantidadeMilesimos } = comoRegistro(valor);
  return Number.isSafeInteger(sequencia) && Number.isSafeInteger(quantidadeMilesimos);
}
