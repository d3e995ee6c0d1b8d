import { readdirSync } from 'node:fs';
import { cp } from 'node:fs/promises';
import path from 'node:path';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';

const SO_O_PROPRIO = [
  "default-src 'none'",
  "script-src 'self'",
  "style-src 'self' 'unsafe-inline'",
  "img-src 'self' data:",
  "font-src 'self' data:",
].join('; ');

/** A page that opens from a file, without a server, and loads nothing from anywhere else. */
const paginaLocal: Plugin = {
  name: 'pagina-local',
  apply: 'build',
  enforce: 'post',
  transformIndexHtml: html => ({
    // The browser refuses module scripts of `file:` pages; the one bundle is a classic script.
    html: html.replace(/<script type="module" crossorigin/g, '<script defer').replace(/ crossorigin/g, ''),
    tags: [{ tag: 'meta', attrs: { 'http-equiv': 'Content-Security-Policy', content: SO_O_PROPRIO } }],
  }),
};

const migracoesAoLado: Plugin = {
  name: 'migracoes-ao-lado',
  applyToEnvironment: ambiente => ambiente.name === 'ssr',
  // Not `cpSync`: on Windows it ends the process, without a word, in a folder with an accent in its name.
  writeBundle: () => cp('main/dados/migracoes', 'dist/main/migracoes', { recursive: true }),
};

/** Scripts that run in threads of their own: each `nome.trabalhador.ts` stands beside the built program. */
const trabalhadores = readdirSync('main', { recursive: true, encoding: 'utf8' })
  .filter(arquivo => arquivo.endsWith('.trabalhador.ts'))
  .map(arquivo => path.join('main', arquivo));

export default defineConfig({
  base: './',
  publicDir: false,
  plugins: [react(), paginaLocal, migracoesAoLado],
  builder: {},
  environments: {
    client: {
      build: {
        outDir: 'dist',
        assetsDir: 'renderer',
        emptyOutDir: true,
        modulePreload: false,
        // The font too: in a style sheet, a path with "(x86)" would cut its address short.
        assetsInlineLimit: 100_000,
        target: 'chrome120',
        chunkSizeWarningLimit: 2000,
        rolldownOptions: {
          input: 'renderer/index.html',
          output: {
            format: 'iife',
            entryFileNames: 'renderer/pagina.js',
            assetFileNames: 'renderer/[name][extname]',
          },
        },
      },
    },
    ssr: {
      build: {
        outDir: 'dist/main',
        emptyOutDir: true,
        ssr: true,
        target: 'node20',
        sourcemap: true,
        rolldownOptions: {
          input: ['main/index.ts', ...trabalhadores],
          output: { entryFileNames: '[name].js', chunkFileNames: '[name].js' },
        },
      },
    },
  },
});
