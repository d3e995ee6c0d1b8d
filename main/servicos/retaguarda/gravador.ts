import { once } from 'node:events';
import type { Worker } from 'node:worker_threads';
import type { Banco } from '../../dados/conexao';
import { abrirTrabalhador } from '../../util/trabalhador';
import { lerResposta, type Resultado, TAREFAS, type Tarefa } from './gravador-tarefas';

/** Up to here a handful of changes is written before a thread would have started. */
const RESPOSTA_PEQUENA_BYTES = 32 * 1024;

export interface PedidoDeGravacao {
  tarefa: Tarefa;
  corpo: Uint8Array;
  contexto: unknown;
}

export type RespostaDaGravacao = { ok: true; resultado: unknown } | { ok: false; erro: string };

/**
 * Writes what the back office answers. A large answer is read and written in a thread of its own, so that the
 * cashier goes on selling. One at a time; close it when the last one is written.
 */
export class Gravador {
  private trabalhador: Worker | null = null;

  constructor(private readonly banco: Banco) {}

  async gravar<T extends Tarefa>(
    tarefa: T,
    corpo: Uint8Array,
    contexto: Parameters<(typeof TAREFAS)[T]>[2],
  ): Promise<Resultado<T>> {
    const aqui = corpo.byteLength <= RESPOSTA_PEQUENA_BYTES || this.banco.memory;
    if (aqui) return TAREFAS[tarefa](this.banco, lerResposta(corpo), contexto as never) as Resultado<T>;
    this.trabalhador ??= abrirTrabalhador(
      new URL('./gravador.trabalhador', import.meta.url),
      this.banco.name,
    );
    const resposta = await pedir(this.trabalhador, { tarefa, corpo, contexto });
    if (!resposta.ok) throw new Error(resposta.erro);
    return resposta.resultado as Resultado<T>;
  }

  fechar(): void {
    this.trabalhador?.postMessage(null);
    this.trabalhador = null;
  }
}

/** Fails too when the thread ends without an answer. */
async function pedir(trabalhador: Worker, pedido: PedidoDeGravacao): Promise<RespostaDaGravacao> {
  const espera = new AbortController();
  const resposta = once(trabalhador, 'message', espera);
  const fim = once(trabalhador, 'exit', espera).then(() => {
    throw new Error('A gravação parou antes do fim.');
  });
  try {
    trabalhador.postMessage(pedido);
    return (await Promise.race([resposta, fim]))[0];
  } finally {
    espera.abort();
  }
}
