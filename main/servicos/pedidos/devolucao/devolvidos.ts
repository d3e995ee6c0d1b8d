import type { QuantidadeDevolvida, Resposta } from '../../../../compartilhado/api';
import { comoRegistro } from '../../../util/leitura';
import { type NucleoPedidos, recusar } from '../nucleo';
import { perguntarARetaguarda } from '../retaguarda';
import { vendaDoOrcamento } from './formas';

const TEMPO_LIMITE_MS = 30_000;

/** What came back of a billed quote, at any register or in the back office, which alone knows it. */
export async function devolvidos(
  { banco }: NucleoPedidos,
  pedidoId: string,
): Promise<Resposta<QuantidadeDevolvida[]>> {
  const vendaId = vendaDoOrcamento(banco, pedidoId) ?? undefined;
  const pergunta = { acao: 'devolvidosDaVenda', devolucao: { orcamentoId: pedidoId, vendaId } };
  try {
    const resposta = await perguntarARetaguarda(banco, pergunta, TEMPO_LIMITE_MS);
    if (!resposta) return recusar('Este caixa precisa estar pareado com a retaguarda para a devolução.');
    const lista = resposta.devolvidos;
    return { ok: true, dados: Array.isArray(lista) ? lista.filter(ehQuantidade) : [] };
  } catch (erro) {
    return recusar((erro as Error).message || 'Não foi possível falar com a retaguarda.');
  }
}

function ehQuantidade(valor: unknown): valor is QuantidadeDevolvida {
  const { sequencia, quantidadeMilesimos } = comoRegistro(valor);
  return Number.isSafeInteger(sequencia) && Number.isSafeInteger(quantidadeMilesimos);
}
