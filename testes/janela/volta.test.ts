/*
 * Puts the program through the loss of its browser and checks that it recovers or says why it
 * can't. The first test crashes a running browser through its own debugging protocol and counts
 * the page requests a local server gets. The other two put a shell script or a missing path in
 * `PDV_NAVEGADOR` and read what was left in a temporary folder, which `afterEach` removes.
 */
import { spawn } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Page } from 'puppeteer-core';
import { afterEach, expect, test, vi } from 'vitest';
import { acharNavegador } from '../../main/plataforma/achar-navegador.mjs';
import { abrirPrograma } from '../apoio/programa';

const pastas: string[] = [];
function pastaNova(): string {
  const pasta = mkdtempSync(path.join(tmpdir(), 'pdv-volta-'));
  pastas.push(pasta);
  return pasta;
}
afterEach(() => {
  vi.unstubAllEnvs();
  // `splice(0)` empties the list as it hands it over, so the next test starts with none.
  for (const pasta of pastas.splice(0)) rmSync(pasta, { recursive: true, force: true, maxRetries: 5 });
});

const derrubar = async (pagina: Page) => {
  const cdp = await pagina.createCDPSession();
  // Not awaited, because a crashing browser may never answer. Opening the session is awaited, so a
  // page that is already gone rejects here.
  cdp.send('Browser.crash').catch(() => {});
};

test('comes back also when the browser falls again while it loads the page', async () => {
  const pedidos: ServerResponse[] = [];
  const servidor = createServer(({ url }, resposta) => {
    // The browser also asks for an icon, when it finds the time.
    if (url !== '/') return resposta.end();
    // The second request is kept without an answer, which holds the restarted browser in the
    // middle of loading. The first and the third get the page.
    pedidos.push(resposta);
    if (pedidos.length !== 2) resposta.end('<title>PDV</title>');
  }).listen(0, '127.0.0.1');
  await new Promise(resolver => servidor.once('listening', resolver));
  const { port } = servidor.address() as AddressInfo;
  const programa = await abrirPrograma({ enderecoDaPagina: `http://127.0.0.1:${port}/` });
  const { janela, pagina } = programa;
  await derrubar(pagina);
  await expect.poll(() => pedidos.length).toBe(2);
  // The page before may still be on its way out.
  const derrubada = () =>
    derrubar(janela.pagina!).then(
      () => true,
      () => false,
    );
  // Each try reads `janela.pagina` again, until it is a page that still takes a session.
  await expect.poll(derrubada).toBe(true);
  await expect.poll(() => pedidos.length).toBe(3);
  await expect.poll(() => janela.pagina!.evaluate(() => document.readyState)).toBe('complete');
  await programa.fechar();
  servidor.close();
});

test.skipIf(process.platform === 'win32')(
  'tries once more when the browser ends at its first start',
  async () => {
    const pasta = pastaNova();
    const [navegador, vezes] = [path.join(pasta, 'navegador'), path.join(pasta, 'vezes')];
    // Each start adds a line to `vezes`. With one line there the script ends at once; from the
    // second start on it becomes the real browser, with the same arguments.
    const script = `#!/bin/sh\necho vez >> ${vezes}\n[ $(wc -l < ${vezes}) = 1 ] && exit 0\nexec ${acharNavegador()} "$@"`;
    writeFileSync(navegador, script, { mode: 0o755 });
    vi.stubEnv('PDV_NAVEGADOR', navegador);
    const programa = await abrirPrograma();
    // The one that prints may have started by now, too.
    expect(readFileSync(vezes, 'utf8')).toMatch(/^vez\nvez\n/);
    await programa.fechar();
  },
);

test.skipIf(process.platform !== 'linux')(
  'says in a box of the system that the browser is missing',
  async () => {
    const pasta = pastaNova();
    const visto = path.join(pasta, 'visto');
    // First in the `PATH`, it is found before a `zenity` of the system, and writes the text of the
    // box to `visto`.
    writeFileSync(path.join(pasta, 'zenity'), `#!/bin/sh\necho "$@" > ${visto}`, { mode: 0o755 });
    const programa = spawn(process.execPath, ['dist/main/index.js'], {
      env: {
        ...process.env,
        XDG_CONFIG_HOME: pasta,
        PATH: `${pasta}:${process.env.PATH}`,
        PDV_NAVEGADOR: path.join(pasta, 'nenhum'),
      },
    });
    expect(await new Promise(resolver => programa.once('exit', resolver))).toBe(1);
    expect(readFileSync(visto, 'utf8')).toMatch(/O PDV não abriu[\s\S]*Instale o Microsoft Edge/);
  },
);
