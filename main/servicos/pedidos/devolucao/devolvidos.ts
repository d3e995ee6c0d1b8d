import type { QuantidadeDevolvida, Resposta } from '../../../../compartilhado/api';
import { comoRegistro } from '../../../util/leitura';
import { lerIdentidade } from '../../identidade/identidade';
import { chamarRetaguarda, urlDaRetaguarda } from '../../retaguarda/chamada-retaguarda';
import { type NucleoPedidos, recusar } from '../nucleo';
import { vendaDoOrcamento } from './formas';

const TEMPO_LIMITE_MS = 30_000;

/** What came back of a billed quote, at any register or in the back office, which alone knows it. */
export async function devolvidos(
  { banco }: NucleoPedidos,
  pedidoId: string,
): Promise<Resposta<QuantidadeDevolvida[]>> {
  const identidade = lerIdentidade(banco);
  if (!identidade?.token || !identidade.urlRetaguarda) {
    return recusar('Este caixa precisa estar pareado com a retaguarda para a devolução.');
  }
  const vendaId = vendaDoOrcamento(banco, pedidoId) ?? undefined;
  try {
    const resposta = await chamarRetaguarda(
      {
        urlBase: urlDaRetaguarda(banco),
        token: identidade.token,
        tempoLimiteMs: TEMPO_LIMITE_MS,
      },
      'POST',
      '/api/pdv/pedidos/situacao',
      { acao: 'devolvidosDaVenda', devolucao: { orcamentoId: pedidoId, vendaId } },
    );
    const lista = comoRegistro(resposta).devolvidos;
    return { ok: true, dados: Array.isArray(lista) ? lista.filter(ehQuantidade) : [] };
  } catch (erro) {
    return recusar((erro as Error).message || 'Não foi possível falar com a retaguarda.');
  }
}

function ehQuantidade(valor: unknown): valor is QuantidadeDevolvida {
  const { sequencia, quantidadeMilesimos } = comoRegistro(valor);
  return Number.isSafeInteger(sequencia) && Number.isSafeInteger(quantidadeMilesimos);
}
