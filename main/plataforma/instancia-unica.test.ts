/*
 * Tests the lock on a data folder and the message to its holder, with real folders, sockets and
 * processes. Several instances inside this process can compete, since each opens the lock file
 * through its own connection; where a process has to be killed, reopened or ended, a script runs
 * in another Node. instancia and pastaNova note what they hand out in shared lists, which are
 * cleaned up after each test.
 */
import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import { afterEach, expect, test, vi } from 'vitest';
import { criarInstanciaUnica } from './instancia-unica';

const abertas: { soltar(): void }[] = [];
const pastas: string[] = [];
function instancia(pasta: string) {
  const nova = criarInstanciaUnica(pasta);
  abertas.push(nova);
  return nova;
}
/**
 * Only the parent folder is created; with a name, the path returned does not exist yet.
 */
function pastaNova(nome = '') {
  const pasta = mkdtempSync(path.join(tmpdir(), 'pdv-instancia-'));
  pastas.push(pasta);
  return path.join(pasta, nome);
}
const modulo = (nome: string) => pathToFileURL(path.join(import.meta.dirname, nome)).href;
afterEach(() => {
  // Locks are let go before the folders are removed, since Windows keeps files that are still
  // open. splice(0) also empties the list for the next test.
  for (const aberta of abertas.splice(0)) aberta.soltar();
  for (const pasta of pastas.splice(0)) rmSync(pasta, { recursive: true, force: true });
});

// The second name has 21 × 9 = 189 characters, past the limit for a socket's path, so outside
// Windows the socket moves to the system's temporary folder.
test.each(['', 'pasta muito comprida '.repeat(9)])(
  'tells the first instance of a second start, which does not stay (%#)',
  async nome => {
    const pasta = pastaNova(nome);
    const avisado = vi.fn();
    expect(await instancia(pasta).obter(avisado, vi.fn())).toBe(true);
    expect(await instancia(pasta).obter(vi.fn(), vi.fn())).toBe(false);
    await expect.poll(() => avisado).toHaveBeenCalledTimes(1);
    // A different folder has its own lock and is not held back.
    expect(await instancia(pastaNova()).obter(vi.fn(), vi.fn())).toBe(true);
  },
);

test.skipIf(process.platform === 'win32')('keeps other users out of the data folder', async () => {
  const pasta = pastaNova('dados');
  await instancia(pasta).obter(vi.fn(), vi.fn());
  // The mask keeps the rights of the group and of others; a folder made with 0o700 leaves 0.
  expect(statSync(pasta).mode & 0o077).toBe(0);
});

test('frees the folder of a killed process, and still hears of a second start', async () => {
  // Short in letters, too long in bytes.
  const pasta = pastaNova('ação '.repeat(11));
  const programa = `import { criarInstanciaUnica } from '${modulo('instancia-unica.ts')}';
    await criarInstanciaUnica(${JSON.stringify(pasta)}).obter(() => {}, () => {}); console.log('pronto'); setInterval(() => {}, 1000);`;
  const outro = spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '-e', programa]);
  // The first output comes after obter, so the other process holds the lock from here on.
  await new Promise(resolver => outro.stdout.once('data', resolver));
  expect(await instancia(pasta).obter(vi.fn(), vi.fn())).toBe(false);
  // Killed this way, it can't call soltar: the system frees the lock, but outside Windows the
  // socket's file stays behind, and obter has to remove it before listening.
  outro.kill('SIGKILL');
  await new Promise(resolver => outro.once('exit', resolver));

  const avisado = vi.fn();
  expect(await instancia(pasta).obter(avisado, vi.fn())).toBe(true);
  await instancia(pasta).obter(vi.fn(), vi.fn());
  await expect.poll(() => avisado).toHaveBeenCalledTimes(1);
});

test('finds the folder free when it reopens itself, and does not come back hidden as before', async () => {
  const pasta = pastaNova();
  const [programa, visto] = [path.join(pasta, 'programa.mts'), path.join(pasta, 'visto')];
  // Empty marks the first run: the script reopens itself only if it finds nothing here, so the
  // second run does not start a third.
  writeFileSync(visto, '');
  writeFileSync(
    programa,
    `import { readFileSync, writeFileSync } from 'node:fs';
    import { criarPlataforma } from '${modulo('index.ts')}';
    const plataforma = criarPlataforma({ pasta: ${JSON.stringify(pasta)}, alturaDaBarra: 0 });
    const livre = await plataforma.instancia.obter(() => {}, () => {});
    const primeira = readFileSync(${JSON.stringify(visto)}, 'utf8') === '';
    writeFileSync(${JSON.stringify(visto)}, JSON.stringify([livre, process.argv.slice(2)]));
    if (primeira) plataforma.reabrir();
    plataforma.terminar(0);`,
  );
  spawn(process.execPath, ['--import', 'tsx', programa, '--segundo-plano']);
  // The first run writes its own argument into the list. Only the reopened one can write an empty
  // list, and its true shows that it got the folder.
  await expect.poll(() => readFileSync(visto, 'utf8')).toBe('[true,[]]');
});

test('lets the next start in while the old process still waits, as for a silent name server', async () => {
  const pasta = pastaNova();
  // Both keep the system's exit waiting for a thread.
  const programa = `import { pbkdf2 } from 'node:crypto';
    import { criarPlataforma } from '${modulo('index.ts')}';
    const plataforma = criarPlataforma({ pasta: ${JSON.stringify(pasta)}, alturaDaBarra: 0 });
    await plataforma.instancia.obter(() => {}, () => {});
    pbkdf2('', '', 1e8, 64, 'sha512', () => {});
    process.on('exit', () => console.log('saindo'));
    plataforma.terminar(0);`;
  const antigo = spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '-e', programa]);
  // The output comes from the exit handler, when terminar has already let go of the folder.
  await new Promise(resolver => antigo.stdout.once('data', resolver));
  expect(await instancia(pasta).obter(vi.fn(), vi.fn())).toBe(true);
  // Still null, so the process had not ended: the folder was freed by soltar, not by the end of
  // the process.
  expect(antigo.exitCode).toBeNull();
  antigo.kill('SIGKILL');
});

test('ends the running program for the installer, and makes no data folder where there is none', async () => {
  const pasta = pastaNova('dados');
  // fecharOutra looks for the lock only while the folder exists, so a missing one answers true at
  // once.
  expect(await instancia(pasta).fecharOutra()).toBe(true);
  expect(existsSync(pasta)).toBe(false);
  const primeira = instancia(pasta);
  const aberto = vi.fn();
  // It lets go as soon as it is asked to end, and fecharOutra then gets the lock on a later try.
  await primeira.obter(aberto, () => primeira.soltar());
  expect(await instancia(pasta).fecharOutra()).toBe(true);
  // The request to end must not be taken for a second start, which would bring up the window.
  expect(aberto).not.toHaveBeenCalled();
});
