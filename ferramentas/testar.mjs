// Types, lint and layers, then every test. Arguments go to Vitest: `npm test -- main/dados`.
import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { preparar, RAIZ } from './preparar.mjs';

preparar({ testes: true });

/** @param {string} arquivo @param {string[]} argumentos */
const rodar = (arquivo, ...argumentos) =>
  new Promise(resolver => {
    const filho = spawn(process.execPath, [join(RAIZ, 'node_modules', arquivo), ...argumentos], {
      cwd: RAIZ,
      stdio: 'inherit',
    });
    filho.on('exit', codigo => resolver(codigo === 0));
  });

const verificados = await Promise.all([
  rodar('typescript/bin/tsc', '--noEmit', '-p', '.'),
  rodar('@biomejs/biome/bin/biome', 'check', '--error-on-warnings', '.'),
]);
const testados = await rodar('vitest/vitest.mjs', 'run', ...process.argv.slice(2));
process.exit(verificados.every(Boolean) && testados ? 0 : 1);
