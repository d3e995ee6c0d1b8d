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
): Promise<Resposta> {
  const { banco } = nucleo;
  const sessao = sessaoAberta(nucleo);
  if (!sessao) return { ok: false, erro: 'Caixa fechado: recebimento não entra na gaveta' };
  const { clienteNome, pagamentos, trocoCentavos } = recebimento;
  const motivo = `Crediário de ${clienteNome}`;
  const instante = agoraIso();
  emTransacao(banco, () => {
    for (const { finalizadoraId, valorCentavos } of pagamentos) {
      gravarMovimento(nucleo, {
        sessaoId: sessao.id,
        tipo: 'RECEBIMENTO_TITULO',
        direcao: 'ENTRADA',
        valorCentavos,
        motivo,
        finalizadoraId,
      });
    }
    if (trocoCentavos > 0) {
      const comTroco = pagamentos.find(
        ({ finalizadoraId }) => finalizadoraPorId(banco, finalizadoraId)?.permiteTroco,
      );
      gravarMovimento(nucleo, {
        sessaoId: sessao.id,
        tipo: 'TROCO',
        direcao: 'SAIDA',
        valorCentavos: trocoCentavos,
        motivo,
        finalizadoraId: (comTroco ?? pagamentos[0])?.finalizadoraId,
      });
    }
  });
  await imprimirPorDestino(nucleo, 'RECIBO_QUITACAO', 'Recibo de quitação', () =>
    reciboQuitacao(nucleo, recebimento, motivo, instante),
  );
  return { ok: true, dados: null };
}
