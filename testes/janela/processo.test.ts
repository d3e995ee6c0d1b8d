/*
 * Starts the built program as a child process and checks how it behaves when something around it
 * fails. One test injects a script through --import that throws and rejects on its own, then reads
 * the number of uncaught errors from a file written at exit. The other puts a shell script in the
 * browser's place and a broken database under the program, and learns from a file whether the
 * first window was gone when the warning came. Both keep their files in a temporary folder,
 * removed after the child has exited.
 */
import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { expect, test } from 'vitest';
import { acharNavegador } from '../../main/plataforma/achar-navegador.mjs';

/** Runs inside the program, as a device's driver would that fails on its own, once the program is on guard. */
const FALHAS = `import { writeFileSync } from 'node:fs';
let falhas = 0;
process.on('uncaughtExceptionMonitor', () => { falhas++; });
process.on('exit', () => writeFileSync(process.env.FALHAS, String(falhas)));
process.on('newListener', evento => {
  if (evento === 'uncaughtException') setTimeout(() => { throw new Error('porta sumiu'); });
  if (evento === 'unhandledRejection') setTimeout(() => { Promise.reject(new Error('rede sumiu')); });
});`;

test('survives an unexpected failure, even when nobody reads its report', async () => {
  const pasta = mkdtempSync(path.join(tmpdir(), 'pdv-processo-'));
  const [foto, falhas] = [path.join(pasta, 'tela.png'), path.join(pasta, 'falhas')];
  const programa = spawn(
    process.execPath,
    ['--import', `data:text/javascript,${encodeURIComponent(FALHAS)}`, 'dist/main/index.js'],
    { env: { ...process.env, XDG_CONFIG_HOME: pasta, APPDATA: pasta, PDV_CAPTURA: foto, FALHAS: falhas } },
  );
  // Closes the reading end of the pipe, so that what the program then writes to stderr fails. Left
  // unhandled, that error would be counted too.
  programa.stderr.destroy();
  // It ends by itself once the picture of its first screen is taken.
  expect(await new Promise(resolver => programa.once('exit', resolver))).toBe(0);
  // The thrown error alone counts. The rejection goes to the unhandledRejection listener whose
  // registration set it off, so it does not become an uncaught exception.
  expect(readFileSync(falhas, 'utf8')).toBe('1');
  expect(readFileSync(foto).subarray(1, 4).toString()).toBe('PNG');
  rmSync(pasta, { recursive: true, force: true, maxRetries: 5 });
});

test.skipIf(process.platform === 'win32')(
  'leaves no empty window over the warning that the PDV did not open',
  async () => {
    const pasta = mkdtempSync(path.join(tmpdir(), 'pdv-processo-'));
    const [navegador, visto] = [path.join(pasta, 'navegador'), path.join(pasta, 'visto')];
    // Says, when the warning's own window starts, whether the one begun before it still stands.
    const anotar = `case "$*" in
    *pergunta*) kill -0 $(cat ${pasta}/primeira) 2>/dev/null && echo coberto > ${visto} || echo livre > ${visto};;
    *) echo $$ > ${pasta}/primeira;;
  esac`;
    // exec keeps the shell's process number, so the one noted in primeira is the browser's own,
    // and kill -0 can ask whether it still runs.
    writeFileSync(navegador, `#!/bin/sh\n${anotar}\nexec ${acharNavegador()} "$@"`, { mode: 0o755 });
    writeFileSync(path.join(pasta, 'pdv.sqlite'), 'isto não é um banco de dados, nem de longe');
    const programa = spawn(process.execPath, ['dist/main/index.js'], {
      env: {
        ...process.env,
        XDG_CONFIG_HOME: pasta,
        PDV_NAVEGADOR: navegador,
        PDV_BANCO: path.join(pasta, 'pdv.sqlite'),
      },
    });
    await expect.poll(() => existsSync(visto) && readFileSync(visto, 'utf8')).toBe('livre\n');
    programa.kill();
    await new Promise(resolver => programa.once('exit', resolver));
    rmSync(pasta, { recursive: true, force: true, maxRetries: 5 });
  },
);
