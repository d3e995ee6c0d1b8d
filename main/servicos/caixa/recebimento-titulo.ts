import type { Resposta } from '../../../compartilhado/api';
import { emTransacao } from '../../dados/conexao';
import { finalizadoraPorId } from '../../dados/consultas';
import { agoraIso } from '../../util/identificadores';
import { type RecebimentoNaGaveta, reciboQuitacao } from './comprovantes';
import { gravarMovimento } from './gaveta';
import { imprimirPorDestino } from './impressao';
import type { NucleoCaixa } from './nucleo';
import { sessaoAberta } from './sessao';

/**
 * The back office settles the titles, but the money is in this drawer and its count must know of it.
 * No event goes up: the back office wrote its own movement and would count the money twice.
 */
export async function registrarRecebimentoTitulo(
  nucleo: NucleoCaixa,
  recebimento: RecebimentoNaGaveta,
  /** Stands or falls with the movements. */
  junto: () => void,
): Promise<Resposta> {
  const { banco } = nucleo;
  const sessao = sessaoAberta(nucleo);
  const { clienteNome, pagamentos, trocoCentavos, sessaoId = sessao?.id } = recebimento;
  if (!sessao || sessaoId !== sessao.id) {
    return { ok: false, erro: 'Caixa fechado: recebimento não entra na gaveta' };
  }
  const motivo = `Crediário de ${clienteNome}`;
  const instante = agoraIso();
  const movimento = { sessaoId: sessao.id, motivo, operadorId: sessao.operadorAberturaId };
  emTransacao(banco, () => {
    junto();
    for (const { finalizadoraId, valorCentavos } of pagamentos) {
      gravarMovimento(nucleo, {
        ...movimento,
        tipo: 'RECEBIMENTO_TITULO',
        direcao: 'ENTRADA',
        valorCentavos,
        finalizadoraId,
      });
    }
    if (trocoCentavos > 0) {
      const comTroco = pagamentos.find(
        ({ finalizadoraId }) => finalizadoraPorId(banco, finalizadoraId)?.permiteTroco,
      );
      gravarMovimento(nucleo, {
        ...movimento,
        tipo: 'TROCO',
        direcao: 'SAIDA',
        valorCentavos: trocoCentavos,
        finalizadoraId: (comTroco ?? pagamentos[0])?.finalizadoraId,
      });
    }
  });
  await imprimirPorDestino(nucleo, 'RECIBO_QUITACAO', 'Recibo de quitação', () =>
    reciboQuitacao(nucleo, recebimento, motivo, instante),
  );
  return { ok: true, dados: null };
}
