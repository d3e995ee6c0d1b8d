/*
 * Builds a page of scenes with Vite, opens it from disk in Chromium and saves a PNG of the chosen
 * scenes at the chosen sizes. The command line picks scenes, widths and target folder. The page
 * itself holds the list of scenes with their steps, so it is loaded once to read that list and
 * again for each picture. Page and bundle live in a temporary folder that goes away at the end,
 * while the pictures stay.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import react from '@vitejs/plugin-react';
import puppeteer, { type KeyInput, type Page } from 'puppeteer-core';
import { build } from 'vite';
import type { Passo } from '../renderer/apoio/cena';

/**
 * Pictures of the screens at the sizes that shops have; 1093 is 1366×768 enlarged to 125 %:
 *   npm run telas                        all of them, into telas/
 *   npm run telas -- login troco 1366    scenes whose name starts so, at one width
 *   npm run telas -- login --em /tmp/x   into another folder
 */
const TAMANHOS = [
  [1024, 768],
  [1093, 614, 1.25],
  [1100, 700],
  [1366, 768],
  [1920, 1080],
] as const;

const raiz = resolve(import.meta.dirname, '..');

/**
 * Returns a file URL. The bundle is a single IIFE, which a plain script tag can run from disk, so
 * no server is needed.
 */
async function montarPagina(pasta: string): Promise<string> {
  await build({
    configFile: false,
    root: raiz,
    logLevel: 'error',
    plugins: [react()],
    define: { 'process.env.NODE_ENV': '"production"' },
    build: {
      outDir: pasta,
      emptyOutDir: true,
      minify: false,
      assetsInlineLimit: 0,
      lib: {
        entry: join(raiz, 'renderer/aplicacao/telas.tsx'),
        formats: ['iife'],
        name: 'telas',
        fileName: 'telas',
      },
      rolldownOptions: { output: { entryFileNames: 'telas.js', assetFileNames: '[name][extname]' } },
    },
  });
  // Written only after the build, because emptyOutDir clears the folder first.
  const pagina = join(pasta, 'index.html');
  writeFileSync(
    pagina,
    `<!doctype html><html lang="pt-BR"><meta charset="utf-8"><link rel="stylesheet" href="telas.css">
<style>* { animation: none !important; }</style>
<body><div id="raiz"></div><script src="telas.js"></script></body></html>`,
  );
  return pathToFileURL(pagina).href;
}

async function darPasso(pagina: Page, passo: Passo): Promise<void> {
  if (typeof passo === 'string') {
    // "Ctrl+F2" becomes Control and F2: Control goes down, F2 is pressed, Control comes up. A lone
    // key has nothing to hold.
    const teclas = passo.replace('Ctrl', 'Control').split('+') as KeyInput[];
    const ultima = teclas.pop()!;
    for (const tecla of teclas) await pagina.keyboard.down(tecla);
    await pagina.keyboard.press(ultima);
    for (const tecla of teclas.reverse()) await pagina.keyboard.up(tecla);
  } else if ('digitar' in passo) {
    await pagina.keyboard.type(passo.digitar);
  } else {
    await new Promise(pronto => setTimeout(pronto, passo.esperarMs));
  }
  // Gives the page a moment to react before the next step or the picture.
  await new Promise(pronto => setTimeout(pronto, 60));
}

async function fotografar(): Promise<void> {
  const argumentos = process.argv.slice(2);
  const em = argumentos.indexOf('--em');
  // The splice takes the flag and its folder out of the list, so it must run before the filters
  // below: "login 1366 --em /tmp/x" leaves the name login and the width 1366.
  const destino = resolve(em < 0 ? join(raiz, 'telas') : argumentos.splice(em, 2)[1]!);
  const larguras = argumentos.filter(texto => /^\d+$/.test(texto)).map(Number);
  const nomes = argumentos.filter(texto => !/^\d+$/.test(texto));
  mkdirSync(destino, { recursive: true });

  const temporaria = mkdtempSync(join(tmpdir(), 'telas-'));
  // Chromium refuses to run as root with its sandbox, hence the extra flag for that user alone.
  // Leaving out --hide-scrollbars keeps scrollbars in the pictures.
  const navegador = await puppeteer.launch({
    executablePath: process.env.PDV_NAVEGADOR ?? '/usr/bin/chromium',
    pipe: true,
    ignoreDefaultArgs: ['--hide-scrollbars'],
    args: ['--allow-file-access-from-files', ...(process.getuid?.() === 0 ? ['--no-sandbox'] : [])],
  });
  try {
    const endereco = await montarPagina(join(temporaria, 'pagina'));
    const pagina = await navegador.newPage();
    pagina.on('pageerror', erro => console.error(erro));
    pagina.on('console', mensagem => {
      if (mensagem.type() === 'error') console.error(mensagem.text());
    });
    await pagina.goto(endereco);
    const todas = (await pagina.evaluate('window.cenas')) as { nome: string; passos: Passo[] }[];
    const cenas = todas.filter(({ nome }) => nomes.length === 0 || nomes.some(n => nome.startsWith(n)));
    for (const [width, height, deviceScaleFactor] of TAMANHOS) {
      // A width missing from TAMANHOS matches nothing and yields no picture.
      if (larguras.length > 0 && !larguras.includes(width)) continue;
      await pagina.setViewport({ width, height, deviceScaleFactor });
      for (const { nome, passos } of cenas) {
        // A fresh load per picture, so the steps of one scene leave nothing behind for the next.
        await pagina.goto(`${endereco}?cena=${nome}`);
        await pagina.evaluate('document.fonts.ready');
        await new Promise(pronto => setTimeout(pronto, 150));
        for (const passo of passos) await darPasso(pagina, passo);
        // The last item shines for a moment after it came.
        await pagina.waitForFunction(`!document.querySelector('.entrou')`);
        const arquivo = join(destino, `${nome}-${width}.png`);
        await pagina.screenshot({ path: arquivo as `${string}.png` });
        console.log(arquivo);
      }
    }
  } finally {
    // The browser goes first, since its page was loaded from the folder removed next.
    await navegador.close();
    rmSync(temporaria, { recursive: true, force: true });
  }
}

await fotografar();
