/*
 * Keeps a table of handlers by channel and answers the page's requests from it. A result passes
 * through one memory of known items per bridge, while a missing handler or an error becomes an
 * answer with a reason.
 */
import type { Ponte, Remetente } from '../ipc';
import { ItensConhecidos } from '../ipc/itens-conhecidos';
import { argumentosDoPedido, type PedidoDaPagina, type RespostaAPagina } from '../ipc/pagina';
import { mensagemDoErro } from '../ipc/protegido';

export interface PonteDaJanela extends Ponte {
  atender(dados: unknown): Promise<RespostaAPagina>;
}

/** Brings each request of the page to the handler of its channel. */
export function criarPonte(remetente: Remetente): PonteDaJanela {
  const tratadores = new Map<string, Parameters<Ponte['tratar']>[1]>();
  const itens = new ItensConhecidos();
  return {
    // Registering a channel again replaces its earlier handler.
    tratar: (canal, tratador) => void tratadores.set(canal, tratador),
    async atender(dados) {
      const pedido = dados as PedidoDaPagina;
      const tratador = tratadores.get(pedido[0]);
      if (!tratador) return { falha: 'Esta função ainda não está disponível neste caixa.' };
      try {
        // The await stays inside the try: a handler that rejects later must also end in the catch.
        return itens.resumir(await tratador(remetente, ...argumentosDoPedido(pedido)), pedido[2]);
      } catch (erro) {
        console.error(`Falha em ${pedido[0]}:`, erro);
        return { falha: mensagemDoErro(erro) };
      }
    },
  };
}
