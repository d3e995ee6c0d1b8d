import { parentPort, workerData } from 'node:worker_threads';
import { abrirConexao } from '../../dados/conexao';
import type { PedidoDeGravacao, RespostaDaGravacao } from './gravador';
import { lerResposta, TAREFAS } from './gravador-tarefas';

const banco = abrirConexao(workerData as string);
// What a power cut takes comes down again: the mark of how far it was goes with it.
banco.pragma('synchronous = NORMAL');

parentPort?.on('message', (pedido: PedidoDeGravacao | null) => {
  if (!pedido) {
    banco.close();
    parentPort?.close();
    return;
  }
  const { tarefa, corpo, contexto } = pedido;
  let resposta: RespostaDaGravacao;
  try {
    resposta = { ok: true, resultado: TAREFAS[tarefa](banco, lerResposta(corpo), contexto as never) };
  } catch (erro) {
    resposta = { ok: false, erro: (erro as Error).message };
  }
  parentPort?.postMessage(resposta);
});
