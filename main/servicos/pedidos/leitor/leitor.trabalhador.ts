import { workerData } from 'node:worker_threads';
import { abrirParaLer } from '../../../dados/conexao';
import { atenderPedidos } from '../../../util/trabalhador-vigiado';
import type { PedidoDeLeitura } from '.';
import { LEITURAS } from './leituras';

const banco = abrirParaLer(workerData as string);

atenderPedidos(
  ({ leitura, pergunta }: PedidoDeLeitura) => LEITURAS[leitura](banco, pergunta as never),
  // Handed over instead of copied: the cashier waits on the other side.
  lido => (lido instanceof Uint8Array ? [lido.buffer as ArrayBuffer] : []),
);
