import { cpSync } from 'node:fs';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';

/** The browser refuses module scripts of `file:` pages, so the page's one bundle loads as a classic script. */
const semModulos: Plugin = {
  name: 'sem-modulos',
  enforce: 'post',
  transformIndexHtml: html =>
    html.replace(/<script type="module" crossorigin/g, '<script defer').replace(/ crossorigin/g, ''),
};

const migracoesAoLado: Plugin = {
  name: 'migracoes-ao-lado',
  applyToEnvironment: ambiente => ambiente.name === 'ssr',
  writeBundle: () => cpSync('main/dados/migracoes', 'dist/main/migracoes', { recursive: true }),
};

export default defineConfig({
  base: './',
  publicDir: false,
  plugins: [react(), semModulos, migracoesAoLado],
  builder: {},
  environments: {
    client: {
      build: {
        outDir: 'dist',
        assetsDir: 'renderer',
        emptyOutDir: true,
        modulePreload: false,
        target: 'chrome120',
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
        ssr: 'main/index.ts',
        target: 'node20',
        sourcemap: true,
        rolldownOptions: { output: { entryFileNames: 'index.js', codeSplitting: false } },
      },
    },
  },
});
