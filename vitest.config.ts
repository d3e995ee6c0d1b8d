import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';

const NA_JANELA = 'testes/janela/**/*.test.ts';

export default defineConfig({
  plugins: [react()],
  test: {
    // Guards against a hang, and no measure of speed: the computer may be slow or busy.
    testTimeout: 180_000,
    hookTimeout: 180_000,
    expect: { poll: { timeout: 30_000 } },
    projects: [
      {
        extends: true,
        test: {
          name: 'regras',
          include: ['{compartilhado,main,renderer,testes,ferramentas}/**/*.test.{ts,tsx}'],
          exclude: [NA_JANELA, 'testes/instalador/**'],
          setupFiles: 'testes/apoio/pagina.ts',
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
          // Real windows with real time limits: after the others, and few at a time.
          sequence: { groupOrder: 1 },
          maxWorkers: 3,
        },
      },
    ],
  },
});
