import { defineConfig } from 'vitest/config';

/** Apart from the other tests: it takes wine, and minutes. */
export default defineConfig({
  test: {
    include: ['testes/instalador/*.test.ts'],
    globalSetup: 'testes/apoio/tela.ts',
    testTimeout: 600_000,
    hookTimeout: 600_000,
  },
});
