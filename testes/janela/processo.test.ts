import { spawn } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { expect, test } from 'vitest';

/** Runs inside the program, as a device's driver would that fails on its own. */
const FALHAS = `setTimeout(() => { throw new Error('porta sumiu'); }, 1000);
setTimeout(() => { Promise.reject(new Error('rede sumiu')); }, 1100);`;

test('uma falha que ninguém esperava não derruba o programa', async () => {
  const pasta = mkdtempSync(path.join(tmpdir(), 'pdv-processo-'));
  const foto = path.join(pasta, 'tela.png');
  const programa = spawn(
    process.execPath,
    ['--import', `data:text/javascript,${encodeURIComponent(FALHAS)}`, 'dist/main/index.js'],
    { env: { ...process.env, XDG_CONFIG_HOME: pasta, APPDATA: pasta, PDV_CAPTURA: foto } },
  );
  let erros = '';
  programa.stderr.on('data', dados => {
    erros += dados;
  });
  // It ends by itself once the picture of its first screen is taken.
  expect(await new Promise(resolver => programa.once('exit', resolver))).toBe(0);
  expect([erros.includes('porta sumiu'), erros.includes('rede sumiu')]).toEqual([true, true]);
  expect(readFileSync(foto).subarray(1, 4).toString()).toBe('PNG');
  rmSync(pasta, { recursive: true, force: true, maxRetries: 5 });
});
