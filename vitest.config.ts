import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';

const NA_JANELA = 'testes/janela/**/*.test.ts';

export default defineConfig({
  plugins: [react()],
  test: {
    projects: [
      {
        extends: true,
        test: {
          name: 'regras',
          include: ['{compartilhado,main,renderer,testes,ferramentas}/**/*.test.{ts,tsx}'],
          exclude: [NA_JANELA],
          setupFiles: 'testes/apoio/pagina.ts',
          testTimeout: 15_000,
          hookTimeout: 30_000,
        },
      },
      {
        extends: true,
        test: {
          name: 'janela',
          include: [NA_JANELA],
          // Its printer is one of Linux.
          exclude: process.platform === 'win32' ? ['**/documentos.test.ts'] : [],
          globalSetup: 'testes/apoio/tela.ts',
          testTimeout: 60_000,
          hookTimeout: 60_000,
          // Real windows with real time limits: after the others, and few at a time.
          sequence: { groupOrder: 1 },
          maxWorkers: 3,
        },
      },
    ],
  },
});
