import { setTimeout } from 'node:timers/promises';
import type { PedidoListado } from '../../../compartilhado/api';
import { preparar } from '../../dados/conexao';
import { davVencido, lerValidadeDav } from '../documentos/config-dav';
import { type DavListado, lerConfigRede } from '../loja-rede';
import { lerAbertos } from './abertos';
import type { LeitorDePedidos } from './leitor';
import { comoDavs } from './leitor/leituras';
import { lojaConfigurada, type NucleoPedidos } from './nucleo';

/** The open orders of this computer, oldest first. */
export function listar(nucleo: NucleoPedidos): PedidoListado[] {
  return lerAbertos(nucleo.banco, nucleo.agora()).map(comoListado(nucleo, false));
}

/** Then the quotes that wait on the store server. Without it, a register still lists its own. */
export async function listarComLoja(
  nucleo: NucleoPedidos,
  leitor: LeitorDePedidos,
): Promise<PedidoListado[]> {
  const { banco, agora } = nucleo;
  const lista = lerConfigRede(banco).servidorAtivo
    ? // This computer is the store server, and may hold thousands.
      comoDavs(await leitor.ler('abertos', agora())).map(comoListado(nucleo, false))
    : await listarComADaLoja(nucleo);
  // On its way to the page a long list takes as long again: in between the cashier gets a turn.
  await setTimeout(1);
  return lista;
}

async function listarComADaLoja(nucleo: NucleoPedidos): Promise<PedidoListado[]> {
  const loja = lojaConfigurada(nucleo);
  const daLoja = (await loja?.listar().catch(() => [])) ?? [];
  const conhecido = preparar(nucleo.banco, 'SELECT 1 FROM pedido_salvo WHERE id = ?');
  const remotos = daLoja.filter(({ id }) => !conhecido.get(id)).map(comoListado(nucleo, true));
  return [...listar(nucleo), ...remotos];
}

/** One validity and one clock for all of them. */
function comoListado({ banco, agora }: NucleoPedidos, remoto: boolean): (dav: DavListado) => PedidoListado {
  const agoraMs = agora().getTime();
  const validadeDias = lerValidadeDav(banco);
  return dav => ({
    id: dav.id,
    numero: dav.numero,
    apelido: dav.apelido,
    operadorNome: dav.operadorNome,
    terminalOrigemNome: dav.terminalOrigemNome,
    quantidadeItens: dav.quantidadeItens,
    totalCentavos: dav.totalCentavos,
    criadoEm: dav.criadoEm,
    status: dav.status,
    emUsoPorTerminalId: dav.emUsoPorTerminalId,
    // A quote may come from a computer whose clock is ahead.
    idadeMinutos: Math.max(0, Math.floor((agoraMs - Date.parse(dav.criadoEm)) / 60_000)),
    origem: dav.origem,
    remoto,
    vencido: dav.origem === 'BALCAO' && davVencido(dav.criadoEm, validadeDias, agoraMs),
  });
}
