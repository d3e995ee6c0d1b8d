import { closeSync, fsyncSync, openSync } from 'node:fs';
import { workerData } from 'node:worker_threads';
import Database from 'better-sqlite3';

const PAGINAS_POR_VEZ = 256;

const { origem, destino } = workerData as { origem: string; destino: string };
try {
  await copiar();
} catch (erro) {
  // The database's own errors lose their text on the way out of a thread.
  const { message, code } = erro as { message: string; code?: string };
  throw Object.assign(new Error(message), { code });
}

async function copiar(): Promise<void> {
  const banco = new Database(origem, { readonly: true });
  // The shop at one moment. Without it, whatever another connection writes would start the copy over.
  banco.exec('BEGIN');
  banco.pragma('user_version');

  const arquivo = openSync(destino, 'w');
  const descanso = new Int32Array(new SharedArrayBuffer(4));
  let inicio = performance.now();
  await banco.backup(destino, {
    progress() {
      // Left to the system, these pages pile up, and a sale that has to reach the disk waits behind them all.
      fsyncSync(arquivo);
      // Half of the disk's time belongs to the sales.
      Atomics.wait(descanso, 0, 0, performance.now() - inicio);
      inicio = performance.now();
      return PAGINAS_POR_VEZ;
    },
  });
  closeSync(arquivo);
  banco.close();
  marcarComoCopia();
}

/**
 * The program's own databases keep a log beside them: this tells whoever opens a copy that none belongs to it. And it
 * is nobody's register until it is paired again.
 */
function marcarComoCopia(): void {
  const copia = new Database(destino);
  // Needs no file shared with other programs, which a folder on a server can't have.
  copia.pragma('locking_mode = EXCLUSIVE');
  copia.pragma('journal_mode = DELETE');
  // Where its key is still at hand, it would go on at once, with sale and note numbers that are long used.
  copia.exec(`UPDATE identidade_terminal SET token = ''; DELETE FROM credencial_fiscal`);
  copia.close();
}
