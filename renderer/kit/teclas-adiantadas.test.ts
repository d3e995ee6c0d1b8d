// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { guardarTecla, segurarTeclas } from './teclas-adiantadas';

test('gives the keyboard back when a second wait drops the keys that the first one is handing out', async () => {
  const soltar = segurarTeclas();
  expect(guardarTecla(new KeyboardEvent('keydown', { key: 'F5' }))).toBe(true);
  soltar();
  segurarTeclas()(() => []);
  // The next key is handed out after the screen was drawn.
  await new Promise(pronto => setTimeout(pronto));
  expect(guardarTecla(new KeyboardEvent('keydown', { key: '7' }))).toBe(false);
});
