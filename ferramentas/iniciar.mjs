import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { preparar, RAIZ } from './preparar.mjs';

preparar();
const programa = spawn(process.execPath, [join(RAIZ, 'dist/main/index.js'), ...process.argv.slice(2)], {
  stdio: 'inherit',
});
// On Windows `kill` ends it at once, with the sale on its screen. There the console tells it by itself, and gives
// it time to close as long as this process stays.
for (const sinal of /** @type {const} */ (['SIGINT', 'SIGTERM', 'SIGHUP']))
  process.on(sinal, () => process.platform === 'win32' || programa.kill(sinal));
programa.on('exit', codigo => process.exit(codigo ?? 1));
