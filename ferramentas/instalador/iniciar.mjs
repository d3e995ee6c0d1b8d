// Node's own modules alone: this runs before anything is installed.
import { spawnSync } from 'node:child_process';
import { noCaminho } from '../../main/plataforma/achar-navegador.mjs';
import { instalarDependencias, RAIZ } from '../preparar.mjs';

/** Debian's packages by a program of theirs. */
const PARA_FAZER = { makensis: 'nsis', 'x86_64-w64-mingw32-gcc': 'gcc-mingw-w64-x86-64' };
const PARA_TESTAR = { ...PARA_FAZER, wine: 'wine' };

/**
 * Only "testar" chooses the tests; another first word, or none, builds. That word is dropped and
 * the rest is passed on.
 */
const [acao, ...argumentos] = process.argv.slice(2);
const testar = acao === 'testar';
/**
 * Looks for programs but reports packages: a missing makensis is listed as nsis.
 */
const faltam = Object.entries(testar ? PARA_TESTAR : PARA_FAZER)
  .filter(([programa]) => !noCaminho(programa))
  .map(([, pacote]) => pacote);
if (faltam.length > 0) {
  console.error(`Falta instalar: ${faltam.join(', ')} (no Debian: apt-get install ${faltam.join(' ')}).`);
  process.exit(1);
}
// Has to come before the command below, which runs vitest or tsx out of node_modules.
instalarDependencias();
const comando = testar
  ? ['node_modules/vitest/vitest.mjs', 'run', '--root', '.', '--config', 'testes/instalador/vitest.config.ts']
  : ['node_modules/tsx/dist/cli.mjs', 'ferramentas/instalador/index.ts'];
const opcoes = /** @type {const} */ ({ cwd: RAIZ, stdio: 'inherit' });
const { status } = spawnSync(process.execPath, [...comando, ...argumentos], opcoes);
// The status is null when the child was ended by a signal or never started; that counts as
// failure.
process.exit(status ?? 1);
