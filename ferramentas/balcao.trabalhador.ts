/*
 * Polls the store's server from a worker thread, waiting 200 ms after each round, and finally
 * posts how many product hashes it holds. Each request carries the hashes of the last usable
 * answer.
 */
import { setTimeout } from 'node:timers/promises';
import { parentPort, workerData } from 'node:worker_threads';
import type { HashesDoCatalogo } from '../main/servicos/loja-rede/balcao/catalogo';
import {
  baixarDelta,
  pedirAtualizacaoDaRetaguarda,
  type ServidorDoBalcao,
} from '../main/servicos/loja-rede/balcao/chamadas';

/** A counter that asks for the changes again and again, with all its hashes. */
const [servidor, vezes] = workerData as [ServidorDoBalcao, number];
let hashes: HashesDoCatalogo = {};
for (let vez = 0; vez < vezes; vez++) {
  await pedirAtualizacaoDaRetaguarda(servidor);
  const delta = await baixarDelta(servidor, '', hashes);
  // Without a usable delta the old hashes stay for the next round.
  if (delta && delta !== 'antigo') hashes = delta.hashes;
  await setTimeout(200);
}
parentPort?.postMessage(Object.keys(hashes.produto ?? {}).length);
