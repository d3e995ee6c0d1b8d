import type { Recusa } from '../../../compartilhado/api';
import type { StatusPedido } from '../../../compartilhado/orcamentos';
import { preparar } from '../../dados/conexao';
import { nomeTerminal } from '../../dados/consultas';
import { pagaNoBanco } from './modelo';
import type { NucleoVenda } from './nucleo';
import { recusar } from './recusas';

interface PedidoDeOrigem {
  numero: number;
  origem: string;
  operadorId: string;
  status: StatusPedido;
  emUsoPorTerminalId: string | null;
}

/** The saved order or quote that the sale came from. */
export function lerPedidoDeOrigem({ banco, venda }: NucleoVenda): PedidoDeOrigem | undefined {
  if (!venda.origemPedidoId) return undefined;
  return preparar<PedidoDeOrigem>(
    banco,
    `SELECT numero, origem, operador_id AS operadorId, status, em_uso_por_terminal_id AS emUsoPorTerminalId
     FROM pedido_salvo WHERE id = ?`,
  ).get(venda.origemPedidoId);
}

/**
 * Whoever took the order since may have sold or changed it. A lock that merely ran out still names this terminal.
 * Money that the bank has is never refused: the customer can't take it along.
 */
export function recusaDePedidoPerdido(nucleo: NucleoVenda): Recusa | null {
  const pedido = lerPedidoDeOrigem(nucleo);
  if (!pedido || pedido.emUsoPorTerminalId === nucleo.terminalId || pagaNoBanco(nucleo.venda)) return null;
  const { numero, origem, status, emUsoPorTerminalId: dono } = pedido;
  const nome = dono && nomeTerminal(nucleo.banco, dono);
  // Of most other terminals only the id is known here, which tells nobody anything.
  const aberto = `foi aberto ${nome && nome !== dono ? `no terminal ${nome}` : 'em outro terminal'}`;
  const fim = {
    FINALIZADO: 'já virou venda em outro caixa',
    DESCARTADO: 'foi cancelado em outro terminal',
    EM_USO: aberto,
    SALVO: aberto,
  }[status];
  return recusar(`O ${origem === 'BALCAO' ? 'orçamento' : 'pedido'} ${numero} ${fim}.`);
}
