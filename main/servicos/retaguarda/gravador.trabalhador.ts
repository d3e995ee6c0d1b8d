import { setTimeout as esperar } from 'node:timers/promises';
import { parentPort, workerData } from 'node:worker_threads';
import { atualizarBuscaProdutos } from '../../dados/busca-produtos';
import { abrirConexao } from '../../dados/conexao';
import type { PedidoDeGravacao, RespostaDaGravacao } from './gravador';
import { lerResposta, TAREFAS } from './gravador-tarefas';

const PRODUTOS_POR_VEZ = 100;

const banco = abrirConexao(workerData as string);
// What a power cut takes comes down again: the mark of how far it was goes with it.
banco.pragma('synchronous = NORMAL');

parentPort?.on('message', async (pedido: PedidoDeGravacao | null) => {
  if (pedido) {
    parentPort?.postMessage(await atender(pedido));
    return;
  }
  banco.close();
  parentPort?.close();
});

async function atender({ tarefa, corpo, contexto }: PedidoDeGravacao): Promise<RespostaDaGravacao> {
  try {
    const resposta = lerResposta(corpo);
    const resultado = await deixandoVender(() => TAREFAS[tarefa](banco, resposta, contexto as never, false));
    // In small steps of its own: together they would hold a sale up for twice as long.
    const indexar = () => atualizarBuscaProdutos(banco, PRODUTOS_POR_VEZ, { comReconstrucao: false });
    while ((await deixandoVender(indexar)) > 0);
    return { ok: true, resultado };
  } catch (erro) {
    return { ok: false, erro: (erro as Error).message };
  }
}

/** Only one connection writes at a time: after each turn, a sale that waits to be stored gets its own. */
async function deixandoVender<T>(gravar: () => T): Promise<T> {
  const inicio = performance.now();
  const resultado = gravar();
  await esperar(2 * (performance.now() - inicio));
  return resultado;
}
