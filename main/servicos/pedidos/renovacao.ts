// Whoever is paying for an order keeps it, however long that takes.

import type { Resposta } from '../../../compartilhado/api';
import { preparar } from '../../dados/conexao';
import { type ClienteLoja, ErroServidorLoja } from '../loja-rede';
import { pagaNoBanco } from '../venda/modelo';
import { fimDoLock, type LinhaPedido, lerPedido } from './modelo';
import { lojaConfigurada, type NucleoPedidos } from './nucleo';
import { naVezDaLoja } from './reservas';
import { aplicarSituacao } from './situacao';

/** Takes the lock of the order on screen anew; refuses once somebody else had it. A silent store server changes nothing. */
export async function renovarReserva(nucleo: NucleoPedidos): Promise<Resposta> {
  const { banco, venda, terminalId, agora } = nucleo;
  const naTela = venda.estadoInterno();
  const pedido = lerPedido(banco, naTela.origemPedidoId);
  if (pedido?.emUsoPorTerminalId === terminalId) {
    preparar(banco, 'UPDATE pedido_salvo SET lock_expira_em = ? WHERE id = ?').run(
      fimDoLock(agora()),
      pedido.id,
    );
    const loja = pedido.servidorRemoto ? lojaConfigurada(nucleo) : null;
    if (loja) await renovarNaLoja(nucleo, loja, pedido);
  }
  // The sale may have ended meanwhile, or made way for another.
  const outra = venda.finalizando || venda.estadoInterno() !== naTela;
  return (outra ? null : venda.pedidoPerdido()) ?? { ok: true, dados: null };
}

/** Not in line with what is given back: the next customer would wait for it. The server knows the order of our words. */
async function renovarNaLoja(nucleo: NucleoPedidos, loja: ClienteLoja, pedido: LinhaPedido): Promise<void> {
  const { venda, terminalId, terminalNome } = nucleo;
  const naTela = venda.estadoInterno();
  const decidida = () => venda.finalizando || venda.estadoInterno() !== naTela || pagaNoBanco(naTela);
  try {
    const { itensJson } = await loja.reservar(pedido.id, terminalId, terminalNome);
    if (itensJson === pedido.itensJson || decidida()) return;
    largar(nucleo, pedido.id);
    // Having reserved it, this terminal could write over the change. A call that is lost costs half an hour.
    naVezDaLoja(nucleo, () => loja.avisar(pedido.id, 'liberar', terminalId)).catch(() => {});
  } catch (erro) {
    if (!(erro instanceof ErroServidorLoja && erro.situacao) || decidida()) return;
    largar(nucleo, pedido.id);
    aplicarSituacao(nucleo, pedido.id, erro.situacao);
  }
}

function largar({ banco }: NucleoPedidos, pedidoId: string): void {
  preparar(
    banco,
    `UPDATE pedido_salvo SET status = 'SALVO', em_uso_por_terminal_id = NULL, lock_expira_em = NULL
     WHERE id = ? AND status = 'EM_USO'`,
  ).run(pedidoId);
}
