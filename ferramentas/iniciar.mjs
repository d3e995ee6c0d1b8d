import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { preparar, RAIZ } from './preparar.mjs';

preparar();
const programa = spawn(process.execPath, [join(RAIZ, 'dist/main/index.js'), ...process.argv.slice(2)], {
  stdio: 'inherit',
});
for (const sinal of /** @type {const} */ (['SIGINT', 'SIGTERM']))
  process.on(sinal, () => programa.kill(sinal));
programa.on('exit', codigo => process.exit(codigo ?? 1));
