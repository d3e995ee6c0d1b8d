import { gravarConfiguracao, lerConfiguracao } from '../../../dados/configuracao';
import { agoraIso } from '../../../util/identificadores';
import { comoRegistro } from '../../../util/leitura';
import { aplicarOrcamentosRestaurados } from '../../pedidos/orcamentos-restaurados';
import { restaurarPaginaHistorico } from '../historico';
import { type NucleoSincronizacao, vigente } from './nucleo';
import { postar, postarSemLer } from './pedidos';
import { registrarLog } from './status';

/** One endpoint for several questions; `acao` tells them apart. */
export const ROTA_SITUACAO = '/api/pdv/pedidos/situacao';
const TEMPO_LIMITE_HISTORICO_MS = 5_000;

/** The quotes that this terminal wrote before it was installed anew. Whatever fails is tried in the next cycle. */
export async function restaurarOrcamentosUmaVez(nucleo: NucleoSincronizacao, geracao: number): Promise<void> {
  const { banco } = nucleo;
  try {
    if (lerConfiguracao(banco, 'orcamentosRestauradosEm', '')) return;
    const resposta = await postar(nucleo, ROTA_SITUACAO, { acao: 'orcamentosParaRestaurar' });
    if (!vigente(nucleo, geracao)) return;
    const { orcamentos } = comoRegistro(resposta);
    // A back office that does not know the question yet.
    if (!Array.isArray(orcamentos)) return;
    const novos = aplicarOrcamentosRestaurados(banco, orcamentos);
    gravarConfiguracao(banco, 'orcamentosRestauradosEm', agoraIso());
    registrarLog(nucleo, 'DESCIDA', 'orcamentos', novos, true);
  } catch (erro) {
    if (vigente(nucleo, geracao)) console.warn('[sync] Orçamentos não restaurados agora:', erro);
  }
}

/** One page in each cycle, until nothing is left. */
export async function restaurarHistoricoUmaVez(nucleo: NucleoSincronizacao, geracao: number): Promise<void> {
  const atual = () => vigente(nucleo, geracao);
  try {
    const registros = await restaurarPaginaHistorico(
      nucleo.banco,
      nucleo.dispositivoId,
      corpo => postarSemLer(nucleo, ROTA_SITUACAO, corpo, TEMPO_LIMITE_HISTORICO_MS),
      atual,
    );
    if (registros > 0) registrarLog(nucleo, 'DESCIDA', 'historico-terminal', registros, true);
  } catch (erro) {
    if (atual()) console.warn('[sync] Histórico não restaurado agora:', erro);
  }
}
