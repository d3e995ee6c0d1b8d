/*
 * Runs in a worker thread, where it answers catalogue requests from its own read connection to the
 * database file. The path and the server's identity arrive once, as `workerData`; after that each
 * request goes through `responderCatalogo`, and the resulting bytes are transferred back.
 */
import { workerData } from 'node:worker_threads';
import { abrirParaLer } from '../../../dados/conexao';
import { atenderPedidos } from '../../../util/trabalhador-vigiado';
import type { QuemServe } from './montagem';
import {
  type GuardaCatalogo,
  type PedidoCatalogo,
  type RespostaCatalogo,
  responderCatalogo,
} from './respostas';

const { caminho, quem } = workerData as { caminho: string; quem: QuemServe };
const banco = abrirParaLer(caminho);
/**
 * Lives as long as the thread: the next assembly takes over the tables whose signature is
 * unchanged, and reads only the others.
 */
const guarda: GuardaCatalogo = { montado: null };

atenderPedidos(
  (pedido: PedidoCatalogo) => {
    const inicio = performance.now();
    const resposta = responderCatalogo(banco, quem, guarda, pedido);
    if (process.env.PDV_MEDIR_REDE === '1') {
      const [montagem, total] = [resposta.montagemMs, performance.now() - inicio].map(ms => ms.toFixed(1));
      console.log(`[catálogo worker] montagem ${montagem} ms, total ${total} ms`);
    }
    return resposta;
  },
  // Handed over instead of copied: copying a large catalogue would hold up the cashier on the other side.
  ({ json, pronto }: RespostaCatalogo) =>
    [json, pronto?.hashes, ...(pronto?.tabelas.map(([, linhas]) => linhas) ?? [])].flatMap(bytes =>
      bytes ? [bytes.buffer as ArrayBuffer] : [],
    ),
);
