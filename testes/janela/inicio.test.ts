/*
 * Drives the login with the keyboard alone and reads the result from the program's own session, so
 * the page's handling of keys and the login behind it are checked together.
 */
import { afterEach, expect, test } from 'vitest';
import { abrirPrograma, type ProgramaAberto } from '../apoio/programa';

let programa: ProgramaAberto;
afterEach(() => programa.fechar());

test('logs the operator in with code and PIN, whatever browser keys are pressed', async () => {
  programa = await abrirPrograma();
  const { pagina, ctx } = programa;
  await pagina.waitForSelector('input');
  for (const tecla of ['F5', 'F11', 'F12', 'F3'] as const) await pagina.keyboard.press(tecla);
  await pagina.keyboard.type('1');
  await pagina.keyboard.press('Enter');
  await pagina.keyboard.type('7351');
  await pagina.keyboard.press('Enter');
  await expect.poll(() => ctx.sessao.atual()?.operador.nome).toBe('Dono da Loja');
});
