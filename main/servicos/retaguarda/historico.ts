import type { Banco } from '../../dados/conexao';
import { lerConfiguracao } from '../../dados/configuracao';
import { contarPedidoDoHistorico } from '../identidade/copia-restaurada';
import { Gravador } from './gravador';

const DIAS_PADRAO = 90;
const MAXIMO_DE_DIAS = 3650;

/**
 * One page of this terminal's past, as long as some is left to bring back; answers how many records were new.
 * `postar` sends its body to `/api/pdv/pedidos/situacao`; once `vigente` says no, nothing may be written.
 */
export async function restaurarPaginaHistorico(
  banco: Banco,
  dispositivoId: string,
  postar: (corpo: object) => Promise<Uint8Array>,
  vigente: () => boolean,
): Promise<number> {
  if (lerConfiguracao(banco, 'historicoRestauradoEm', '')) return 0;
  const terminalId = lerConfiguracao(banco, 'terminalId', '');
  if (!terminalId) return 0;
  const cursor = lerConfiguracao(banco, 'historicoRestauracaoCursor', '');
  contarPedidoDoHistorico(banco);
  const pagina = await postar({
    acao: 'historicoDoTerminal',
    dias: diasDoHistorico(banco),
    ...(cursor && { cursor: JSON.parse(cursor) }),
  });
  if (!vigente()) return 0;
  const gravador = new Gravador(banco, dispositivoId);
  try {
    return await gravador.gravar('historico', pagina, terminalId);
  } finally {
    await gravador.fechar();
  }
}

function diasDoHistorico(banco: Banco): number {
  const dias = Number(lerConfiguracao(banco, 'historicoDias', ''));
  return Number.isInteger(dias) && dias >= 1 && dias <= MAXIMO_DE_DIAS ? dias : DIAS_PADRAO;
}
