// @vitest-environment jsdom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { iniciarPrograma } from '../aplicacao/iniciar';
import { ITENS_DA_VENDA, vendaCom } from '../apoio/dados';
import { criarPdvFalso } from '../apoio/pdv-falso';

let encerrar = () => {};

beforeEach(() => {
  // The date too: keys are told from a scanner's by the time between them.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
});
afterEach(() => {
  act(() => encerrar());
  cleanup();
  vi.useRealTimers();
  document.body.replaceChildren();
});

const tecla = (key: string) => act(async () => void fireEvent.keyDown(document.activeElement!, { key }));
const digitar = (value: string) =>
  act(async () => void fireEvent.change(document.activeElement!, { target: { value } }));
const passar = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
const foco = () => document.activeElement?.id;

async function abrirVenda() {
  const falso = criarPdvFalso({
    venda: {
      estado: async () => vendaCom(ITENS_DA_VENDA),
      lancarEntrada: async () => ({
        ok: true,
        dados: { estado: vendaCom(ITENS_DA_VENDA), itemId: 'item-1', descricao: '' },
      }),
    },
  });
  await act(async () => {
    encerrar = iniciarPrograma(falso.pdv, document.body.appendChild(document.createElement('div')));
  });
  return () => falso.chamadas.filter(([nome]) => nome === 'venda.lancarEntrada').map(([, texto]) => texto);
}

test('moves to the quantity at an empty Enter, and back by itself 8 s after the last key', async () => {
  const lancados = await abrirVenda();
  await digitar('  ');
  await tecla('Enter');
  expect(foco()).toBe('quantidade-venda');
  await passar(7000);
  await digitar('3');
  await passar(7000);
  expect(foco()).toBe('quantidade-venda');
  await passar(1000);
  expect(foco()).toBe('entrada-venda');
  await digitar('7891000100103');
  await tecla('Enter');
  expect(lancados()).toEqual(['3*7891000100103']);
});

test('leaves whoever clicks on the quantity all the time until the first key', async () => {
  await abrirVenda();
  await tecla('Enter');
  for (const campo of ['Entrada de produto', 'Quantidade']) act(() => screen.getByLabelText(campo).focus());
  await passar(60_000);
  expect(foco()).toBe('quantidade-venda');
});

test('moves a code scanned into the quantity field whole to the entry', async () => {
  const lancados = await abrirVenda();
  await tecla('Enter');
  for (const digito of '7891000100103') {
    await digitar((document.activeElement as HTMLInputElement).value + digito);
  }
  await tecla('Enter');
  expect(lancados()).toEqual(['7891000100103']);
  expect(screen.getByLabelText('Quantidade')).toHaveProperty('value', '');
});

async function bipar(codigo: string) {
  for (const key of codigo) {
    await tecla(key);
    const campo = document.activeElement;
    if (campo instanceof HTMLInputElement) await digitar(campo.value + key);
  }
  await tecla('Enter');
}

test('applies a typed quantity to the code scanned right after it, without Enter', async () => {
  const lancados = await abrirVenda();
  await tecla('Enter');
  await digitar('12');
  await bipar('7891000100103');
  expect(lancados()).toEqual(['12*7891000100103']);
});

test.each(['F6', 'F9', 'F1'])(
  'enters a product scanned while the panel of %s is open, and takes it for no answer',
  async janela => {
    const lancados = await abrirVenda();
    await tecla(janela);
    await bipar('78910017');
    // What the panel asked is still unanswered; one that asks nothing is gone.
    const campo = document.activeElement as HTMLInputElement;
    expect(campo.value).toBe(janela === 'F6' ? '6' : '');
    await tecla('Escape');
    expect(lancados()).toEqual(['78910017']);
  },
);

test('applies the quantity to the product found in the search, and not to the next one', async () => {
  const lancados = await abrirVenda();
  await tecla('Enter');
  await digitar('3');
  await tecla('Enter');
  await digitar('leite');
  await tecla('Enter');
  expect(document.activeElement).toHaveProperty('value', '3');
  await tecla('Enter');
  await digitar('7891000100103');
  await tecla('Enter');
  expect(lancados()).toEqual(['3*6', '7891000100103']);
});

test('brings a code that begins outside the field whole to the entry', async () => {
  const lancados = await abrirVenda();
  (document.activeElement as HTMLElement).blur();
  await bipar('7891000100103');
  expect(lancados()).toEqual(['7891000100103']);
});

test('steals no focus from an open panel when it leaves the quantity', async () => {
  await abrirVenda();
  await tecla('Enter');
  const deFora = document.body.appendChild(document.createElement('input'));
  await tecla('F7');
  deFora.focus();
  await passar(10_000);
  expect(document.activeElement).toBe(deFora);
  deFora.remove();
});
