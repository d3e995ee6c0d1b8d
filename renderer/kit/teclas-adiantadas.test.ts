// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { guardarTecla, segurarTeclas } from './teclas-adiantadas';

test('does with a key that waited what the browser would have done', async () => {
  document.body.innerHTML = `<input id="nome">
    <input type="radio" name="s" value="a" checked><input type="radio" name="s" value="b">
    <select><option>x</option><option>y</option></select><button>Salvar</button>`;
  const [nome, lista, botao] = ['#nome', 'select', 'button'].map(
    s => document.querySelector<HTMLElement>(s)!,
  );
  let salvo = '';
  botao!.onclick = () => {
    const { value } = document.querySelector<HTMLInputElement>(':checked')!;
    salvo = `${value} ${(lista as HTMLSelectElement).value}`;
  };
  nome!.focus();
  const soltar = segurarTeclas();
  // From the name to the radio "a", on to "b", to the list, down to "y", to the button, and Enter
  // presses it: hence "b y".
  for (const key of ['Tab', 'ArrowRight', 'Tab', 'ArrowDown', 'Tab', 'Enter'])
    guardarTecla(new KeyboardEvent('keydown', { key }));
  soltar();
  // The keys are handed out one at a time with a timer between them, so the result comes well
  // after `soltar` returns.
  await expect.poll(() => salvo).toBe('b y');
});

test('gives the keyboard back when a second wait drops the keys that the first one is handing out', async () => {
  const soltar = segurarTeclas();
  expect(guardarTecla(new KeyboardEvent('keydown', { key: 'F5' }))).toBe(true);
  soltar();
  // F5 is still queued here, as the first delivery waits for a redraw; this choice empties the
  // queue under it.
  segurarTeclas()(() => []);
  // The next key is handed out after the screen was drawn.
  await new Promise(pronto => setTimeout(pronto));
  // False means that the key goes straight to the screen: the delivery has ended although its key
  // was gone.
  expect(guardarTecla(new KeyboardEvent('keydown', { key: '7' }))).toBe(false);
});
