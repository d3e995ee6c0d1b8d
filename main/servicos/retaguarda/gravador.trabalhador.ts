import { setTimeout as esperar } from 'node:timers/promises';
import { workerData } from 'node:worker_threads';
import { atualizarBuscaProdutos } from '../../dados/busca-produtos';
import { abrirConexao } from '../../dados/conexao';
import { atenderPedidos } from '../../util/trabalhador-vigiado';
import type { DadosDoGravador } from './gravador';
import { lerResposta, type PedidoDeGravacao, realizar } from './gravador-tarefas';

const PRODUTOS_POR_VEZ = 100;
/** Whoever waits to write looks again at least this often. */
const VEZ_DOS_OUTROS_MS = 25;
/** The program answers every few milliseconds, unless something holds it up: mostly this thread. */
const SEM_PULSO_MS = 10;
/** On a computer that is slow anyway, giving way for ever would never finish. */
const MAXIMO_DE_DESISTENCIAS = 10;
const MAXIMO_DE_OLHADAS = 100;

const { caminho, pulso } = workerData as DadosDoGravador;
const banco = abrirConexao(caminho);
// What a power cut takes comes down again: the mark of how far it was goes with it.
banco.pragma('synchronous = NORMAL');

class Desistencia extends Error {}

atenderPedidos(async ({ corpo, ...pedido }: PedidoDeGravacao) => {
  const resposta = lerResposta(corpo);
  const resultado = await deixandoVender(ceder => realizar(banco, pedido, resposta, ceder));
  // In small steps of its own: together they would hold a sale up for twice as long.
  const indexar = () => atualizarBuscaProdutos(banco, PRODUTOS_POR_VEZ, { comReconstrucao: false });
  while ((await deixandoVender(indexar)) > 0);
  return resultado;
});

/**
 * Only one connection writes at a time. What is half written when the program waits for it is undone and begun
 * again; and after each turn the others get theirs.
 */
async function deixandoVender<T>(gravar: (ceder: () => void) => T): Promise<T> {
  for (let vez = 0; ; vez++) {
    const insistir = vez === MAXIMO_DE_DESISTENCIAS;
    const ocupado = () => !insistir && Date.now() - pulso[0]! > SEM_PULSO_MS;
    // A sale is stored in several steps: not between two of them.
    for (let olhada = 0; olhada < MAXIMO_DE_OLHADAS && ocupado(); olhada++) await esperar(SEM_PULSO_MS);
    const ceder = () => {
      if (!ocupado()) return;
      // All at once: step by step, as the error passes, it takes ten times as long.
      banco.exec('ROLLBACK');
      throw new Desistencia();
    };
    const inicio = performance.now();
    try {
      const resultado = gravar(ceder);
      await esperar(Math.max(VEZ_DOS_OUTROS_MS, performance.now() - inicio));
      return resultado;
    } catch (erro) {
      if (!(erro instanceof Desistencia)) throw erro;
    }
  }
}
