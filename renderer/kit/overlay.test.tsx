// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { afterEach, describe, expect, test } from 'vitest';
import { Campo, Overlay, OverlayValor, useTeclas } from '.';

afterEach(cleanup);

/**
 * Pressed on whatever has the focus at that moment, so each use also depends on where the step
 * before left it.
 */
const apertarEscape = () => fireEvent.keyDown(document.activeElement!, { key: 'Escape' });

/** A search over a form over a screen, each opened by its button. */
function Camadas() {
  // 0 is the screen alone, 1 adds the form, 2 the search over it. The form listens for Escape only
  // at 1, so one press can't close both.
  const [abertos, setAbertos] = useState(0);
  const fechar = () => setAbertos(n => n - 1);
  return (
    <>
      <button type="button" onClick={() => setAbertos(1)}>
        abrir
      </button>
      {abertos > 0 && (
        <Overlay titulo="Forma" aoFechar={fechar} escFecha={abertos === 1}>
          <Campo rotulo="Valor" valor="" onKeyDown={e => e.key === 'F8' && setAbertos(2)} />
        </Overlay>
      )}
      {abertos > 1 && (
        <Overlay titulo="Cliente" aoFechar={fechar} classeFundo="por-cima">
          <Campo rotulo="Outro" valor="" />
          <Campo rotulo="Nome" valor="" autoFocus />
        </Overlay>
      )}
    </>
  );
}

describe('stacked panels', () => {
  test('closes only the top panel at Escape, and puts the focus back where it was', async () => {
    render(<Camadas />);
    const botao = screen.getByText('abrir');
    botao.focus();
    fireEvent.click(botao);
    const valor = screen.getByLabelText('Valor');
    expect(document.activeElement).toBe(valor);
    fireEvent.keyDown(valor, { key: 'F8' });
    // "Nome" is the second field: its `autoFocus` came first, and the frame leaves a focus that is
    // already inside it. Otherwise "Outro" would have it.
    expect(document.activeElement).toBe(screen.getByLabelText('Nome'));

    apertarEscape();
    // The frame gives the focus back in a microtask after it is gone; this lets it run before the
    // checks.
    await Promise.resolve();
    expect(screen.queryByRole('dialog', { name: 'Cliente' })).toBeNull();
    expect(document.activeElement).toBe(valor);

    apertarEscape();
    await Promise.resolve();
    expect(screen.queryByRole('dialog')).toBeNull();
    expect(document.activeElement).toBe(botao);
  });
});

function Tela({ teclas }: { teclas: string[] }) {
  // Notes each key that gets past the panel, and claims none of them.
  useTeclas(({ key }) => {
    teclas.push(key);
    return false;
  });
  return <Campo rotulo="Entrada" valor="" />;
}

// Uncovered, Tab on "Fim", the last element, goes round to "Valor", F9 stops at the panel and
// Escape closes it, so the screen gets nothing. Inside an inert part the panel answers false to
// all three: the screen gets them in order, and the focus stays on "Fim".
test.each([
  { inerte: false, teclas: ['fechou'], foco: 'Valor' },
  { inerte: true, teclas: ['Tab', 'F9', 'Escape'], foco: 'Fim' },
])('leaves the keys to the panel, unless something covers it: %j', ({ inerte, teclas, foco }) => {
  const recebidas: string[] = [];
  // A panel may open while the inactivity lock is up: that part of the page is inert.
  render(
    <div inert={inerte}>
      <Tela teclas={recebidas} />
      <Overlay titulo="Peso" aoFechar={() => recebidas.push('fechou')}>
        <Campo rotulo="Valor" valor="" />
        <button type="button">Fim</button>
      </Overlay>
    </div>,
  );
  const fim = screen.getByText('Fim');
  fim.focus();
  for (const key of ['Tab', 'F9', 'Escape']) fireEvent.keyDown(fim, { key });
  expect(recebidas).toEqual(teclas);
  expect(document.activeElement).toBe(foco === 'Fim' ? fim : screen.getByLabelText(foco));
});

test('confirms the value as it was typed, once per key press, and lets the next one replace it', () => {
  const confirmados: string[] = [];
  render(
    <OverlayValor
      titulo="Peso"
      rotulo="Quantidade"
      valorInicial="1"
      onConfirmar={texto => confirmados.push(texto)}
      onFechar={() => {}}
    />,
  );
  const campo = screen.getByLabelText<HTMLInputElement>('Quantidade');
  fireEvent.change(campo, { target: { value: ' 2 ' } });
  fireEvent.keyDown(campo, { key: 'Enter' });
  // A held Enter is stopped in the field before it reaches `aoEnter`, so the list still has one
  // entry.
  fireEvent.keyDown(campo, { key: 'Enter', repeat: true });
  expect(confirmados).toEqual([' 2 ']);
  // The text is three characters with its spaces, and 0 to 3 selects them all: the next key typed
  // replaces them.
  expect([campo.selectionStart, campo.selectionEnd]).toEqual([0, 3]);
});

test('goes on with what was being typed after another window came to the front and went', () => {
  render(<Campo rotulo="Contado" valor="100,00" substituir autoFocus />);
  const campo = screen.getByLabelText<HTMLInputElement>('Contado');
  const selecao = () => [campo.selectionStart, campo.selectionEnd];
  expect(selecao()).toEqual([0, 6]);
  // The caret after the first digit stands for a number half typed.
  campo.setSelectionRange(1, 1);
  // The window loses the keyboard, but the field stays the active one.
  fireEvent.blur(campo);
  // At the blur the field was still the active element, so this focus counts as the window coming
  // back and selects nothing.
  fireEvent.focus(campo);
  expect(selecao()).toEqual([1, 1]);
  // Here the focus really leaves the field, so the next one selects all six characters again.
  campo.blur();
  campo.focus();
  expect(selecao()).toEqual([0, 6]);
});
