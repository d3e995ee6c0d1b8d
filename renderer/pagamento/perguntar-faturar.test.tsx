// @vitest-environment jsdom
import { cleanup, fireEvent, render } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';
import { PerguntaFaturar } from './perguntar-faturar';

// Unmounts each dialog, so that none from an earlier test still hears the keys of the next one.
afterEach(cleanup);

// The dialog opens on yes. One arrow marks no, a second one in whatever direction marks yes again,
// and a letter answers regardless of the mark.
test.each([
  [['Enter'], true],
  [['ArrowDown', 'Enter'], false],
  [['ArrowDown', 'ArrowLeft', 'Enter'], true],
  [['n'], false],
  [['ArrowDown', 'S'], true],
])('takes %j for the answer %s', (teclas, resposta) => {
  const respostas: boolean[] = [];
  render(<PerguntaFaturar padraoSim onEscolher={sim => respostas.push(sim)} onFechar={() => {}} />);
  // The Enter that finished the payment may still be held down.
  fireEvent.keyDown(document.activeElement!, { key: 'Enter', repeat: true });
  for (const key of teclas) fireEvent.keyDown(document.activeElement!, { key });
  // Comparing the whole list also proves that the held Enter gave no answer of its own.
  expect(respostas).toEqual([resposta]);
});

test('keeps no cashier waiting who ends sale after sale with Enter', () => {
  const respostas: boolean[] = [];
  for (const padraoSim of [true, false]) {
    const { unmount } = render(
      <PerguntaFaturar padraoSim={padraoSim} onEscolher={sim => respostas.push(sim)} onFechar={() => {}} />,
    );
    // Pressed right after mounting, without any wait, it must already give the marked default.
    fireEvent.keyDown(document.activeElement!, { key: 'Enter' });
    unmount();
  }
  expect(respostas).toEqual([true, false]);
});
