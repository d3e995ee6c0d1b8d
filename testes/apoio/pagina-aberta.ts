import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, vi } from 'vitest';
import { iniciarPrograma } from '../../renderer/aplicacao/iniciar';
import type { PdvFalso } from '../../renderer/apoio/pdv-falso';

let encerrar = () => {};

afterEach(async () => {
  // No key that still waits comes in the next test.
  await act(async () => {
    await (vi.isFakeTimers()
      ? vi.advanceTimersByTimeAsync(50)
      : new Promise(pronto => setTimeout(pronto, 10)));
  });
  // The last digit of one test begins no code in the next.
  act(() => void fireEvent.keyDown(document.body, { key: 'Tab' }));
  act(() => encerrar());
  encerrar = () => {};
  cleanup();
  vi.useRealTimers();
  document.body.replaceChildren();
});

/** The whole page over a scripted back end, and what it asked of it. */
export async function abrirPagina(falso: PdvFalso) {
  const raiz = document.body.appendChild(document.createElement('div'));
  await act(async () => {
    encerrar = iniciarPrograma(falso.pdv, raiz);
  });
  const feitas = (nome: string) =>
    falso.chamadas.filter(([feita]) => feita === nome).map(([, ...dados]) => dados);
  return { ...falso, feitas };
}

/** The date stands too: keys are told from a scanner's by the time between them. */
export const pararRelogio = () =>
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
export const passar = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

export const tecla = (key: string, resto = {}) =>
  act(async () => void fireEvent.keyDown(document.activeElement ?? document.body, { key, ...resto }));
/** Into the field that has the keyboard. */
export const digitar = (value: string) =>
  act(async () => void fireEvent.change(document.activeElement!, { target: { value } }));
export const clicar = (nome: string | RegExp) =>
  act(async () => void fireEvent.click(screen.getByRole('button', { name: nome })));
