// Usage: node ferramentas/rodar.mjs FILE.ts [arguments]. Sets up what is missing, then runs one of the project's scripts.
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { preparar } from './preparar.mjs';

preparar();
const { register } = await import('tsx/esm/api');
register();
// The programs that the script starts are of the project too.
process.execArgv.push('--import', import.meta.resolve('tsx'));
// The script finds its arguments where it would if it had been started by itself.
process.argv.splice(1, 1);
try {
  await import(pathToFileURL(resolve(process.argv[1] ?? '')).href);
} catch (/** @type {any} */ erro) {
  if (erro?.code !== 'EADDRINUSE') throw erro;
  console.error(
    `A porta ${erro.port} já está em uso, talvez por outro destes programas. Encerre-o, ou escolha outra porta: npm run ${process.env.npm_lifecycle_event} -- ${erro.port + 1}`,
  );
  process.exit(1);
}
