import { fileURLToPath } from 'node:url';
import { Worker, type WorkerOptions } from 'node:worker_threads';

/**
 * Starts a script in a thread of its own, for work that would keep the sale waiting. `script` is its address
 * without extension, `new URL('./nome.trabalhador', import.meta.url)`: it stands beside its caller in the source
 * and in the built program alike.
 */
export function abrirTrabalhador(script: URL, workerData: unknown, opcoes: WorkerOptions = {}): Worker {
  if (!import.meta.url.endsWith('.ts')) {
    return new Worker(`${fileURLToPath(script)}.js`, { ...opcoes, workerData });
  }
  // Run from the source, a thread doesn't inherit what reads TypeScript.
  const carregar = `import('tsx/esm/api').then(({ register }) => { register(); return import('${script}.ts'); })`;
  return new Worker(carregar, { ...opcoes, workerData, eval: true });
}
