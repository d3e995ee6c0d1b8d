import { workerData } from 'node:worker_threads';
import Database from 'better-sqlite3';

const PAGINAS_POR_VEZ = 256;

const { origem, destino } = workerData as { origem: string; destino: string };
const banco = new Database(origem, { readonly: true });
// The shop at one moment. Without it, whatever another connection writes would start the copy over.
banco.exec('BEGIN');
banco.pragma('user_version');

const descanso = new Int32Array(new SharedArrayBuffer(4));
let inicio = performance.now();
await banco.backup(destino, {
  progress() {
    // Half of the disk's time belongs to the sales.
    Atomics.wait(descanso, 0, 0, performance.now() - inicio);
    inicio = performance.now();
    return PAGINAS_POR_VEZ;
  },
});
banco.close();
