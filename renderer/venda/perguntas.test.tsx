// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import type { ReactNode } from 'react';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { PedidoListado } from '../../compartilhado/api';
import { criarPrograma } from '../aplicacao/criar-programa';
import { criarPdvFalso } from '../apoio/pdv-falso';
import { ContextoPrograma } from '../programa/programa';
import { PedidosSalvos } from './pedidos-salvos';
import { OverlayPrecadastroPesavel } from './precadastro-pesavel';
import { OverlayProdutoRepetido } from './produto-repetido';

// Keys are told from a scanner's by the time between them.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] }));
// The components are unmounted while the fake clock still runs, so timers they clear belong to the
// clock that started them.
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

/**
 * The views reach the program through the context, so they are drawn under a real one built on a
 * fake backend.
 */
function abrir(elemento: ReactNode) {
  const programa = criarPrograma(criarPdvFalso().pdv);
  render(<ContextoPrograma value={programa}>{elemento}</ContextoPrograma>);
  return programa;
}
/**
 * The asynchronous act lets promises started by the key settle before the test goes on.
 */
const tecla = (key: string) => act(async () => void fireEvent.keyDown(document.activeElement!, { key }));
const digitar = (rotulo: string, value: string) =>
  fireEvent.change(screen.getByLabelText(rotulo), { target: { value } });
/**
 * The faked clock stands still between these keys, which makes them look like a scanner's; the
 * closing Enter belongs to the code.
 */
async function ler(codigo: string) {
  for (const digito of codigo) fireEvent.keyDown(document.activeElement!, { key: digito });
  await tecla('Enter');
}

describe('repeated product', () => {
  test('adds up at 1, opens another line at 2, and adds up at Enter wherever the focus is', async () => {
    const onEscolher = vi.fn();
    abrir(<OverlayProdutoRepetido descricao="Leite" onEscolher={onEscolher} onFechar={() => {}} />);
    // The focus is put on the button for the other line on purpose: Enter must still answer SOMAR
    // and not press that button.
    screen.getByText('2 - Lançar em outra linha').focus();
    await tecla('Enter');
    await tecla('2');
    await vi.waitFor(() => expect(onEscolher.mock.calls).toEqual([['SOMAR'], ['NOVA']]));
  });

  test('does not take the first digit of the next product for an answer', async () => {
    const onEscolher = vi.fn();
    abrir(<OverlayProdutoRepetido descricao="Leite" onEscolher={onEscolher} onFechar={() => {}} />);
    // The code begins with 2, which is also the key for another line, and its digits follow
    // without any time between them.
    for (const key of '2000312012345') fireEvent.keyDown(document.activeElement!, { key });
    // Moving the clock on would bring out an answer that was merely delayed.
    vi.advanceTimersByTime(1000);
    expect(onEscolher).not.toHaveBeenCalled();
  });
});

test('refuses an incomplete new product, and sends a complete one only once', async () => {
  let responder = (_: string | null) => {};
  const onConfirmar = vi.fn(
    () =>
      new Promise<string | null>(pronto => {
        // Keeps the request open until the test answers it, so that the second Enter below falls
        // into the wait.
        responder = pronto;
      }),
  );
  abrir(<OverlayPrecadastroPesavel codigoBalanca={312} onConfirmar={onConfirmar} onFechar={() => {}} />);
  // Three characters, but only two remain once the blank is trimmed.
  digitar('Descrição', 'ab ');
  await tecla('Enter');
  expect(screen.getByRole('alert').textContent).toBe('Descreva o produto com pelo menos 3 letras');
  digitar('Descrição', ' Queijo coalho ');
  // "0,00" can be read but is not above zero, while "caro" is no number at all. Both are four
  // characters long, hence the selection end of 4.
  for (const preco of ['0,00', 'caro']) {
    digitar('Preço por quilo (R$)', preco);
    await tecla('Enter');
    expect(screen.getByRole('alert').textContent).toBe('Informe o preço por quilo');
    // The next key replaces what was refused.
    expect(document.activeElement).toMatchObject({ value: preco, selectionStart: 0, selectionEnd: 4 });
  }
  // One decimal place is enough: "12,9" has to arrive as 1290 cents.
  digitar('Preço por quilo (R$)', '12,9');
  await tecla('Enter');
  await tecla('Enter');
  // The description arrives without its outer blanks, and the second Enter has added no call.
  expect(onConfirmar.mock.calls).toEqual([['Queijo coalho', 1290]]);
  // A refusal by the caller has to show its text and free the button for another try.
  await act(async () => responder('Código já cadastrado'));
  expect(screen.getByRole('alert').textContent).toBe('Código já cadastrado');
  expect(screen.getByRole('button', { name: /^Cadastrar/ })).toHaveProperty('disabled', false);
});

test('takes up the marked order at Enter, or the one of a scanned receipt', async () => {
  const pedido = (id: string, numero: number, idadeMinutos: number, origem = 'CAIXA') =>
    ({ id, numero, origem, idadeMinutos, totalCentavos: 0 }) as PedidoListado;
  // The index serves as the number too, so pedido-70 is number 70. The order added next repeats
  // number 50, which makes that number ambiguous.
  const pedidos = Array.from({ length: 200 }, (_, i) => pedido(`pedido-${i}`, i, 900 - i));
  pedidos.push(pedido('dav-50', 50, 5, 'BALCAO'));
  const onRecuperar = vi.fn();
  abrir(
    <PedidosSalvos
      pedidos={pedidos}
      onRecuperar={onRecuperar}
      onImprimir={() => {}}
      onDescartar={() => {}}
      onFechar={() => {}}
    />,
  );
  // Seventy steps take the mark far down the list, where its row must have been drawn for the
  // check below to find it.
  for (let i = 0; i < 70; i++) await tecla('ArrowDown');
  expect(screen.getByRole('row', { selected: true }).textContent).toMatch(/^70/);
  await tecla('Enter');
  await ler('9900000000199');
  // This code fits no order, and its Enter must not fall back on the marked row 70; so only two
  // calls are expected.
  await ler('7891000100103');
  expect(onRecuperar.mock.calls).toEqual([['pedido-70'], ['pedido-199']]);

  // Number 50 belongs to two orders, so the scan recalls neither and leaves just these two rows
  // below the heading.
  await ler('9900000000050');
  const numeros = screen.getAllByRole('row').map(linha => linha.firstChild!.textContent);
  expect(numeros).toEqual(['Número', 'DAV 50', '50']);
  // After a second without keys, the next Enter counts as a plain one and takes the marked first
  // row.
  vi.advanceTimersByTime(1000);
  await tecla('Enter');
  expect(onRecuperar).toHaveBeenLastCalledWith('dav-50');
});
