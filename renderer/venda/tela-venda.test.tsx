// @vitest-environment jsdom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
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

it('Enter em branco leva à quantidade, e o foco volta sozinho 8 s depois da última tecla', async () => {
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

it('quem clica na quantidade tem o tempo que quiser até a primeira tecla', async () => {
  await abrirVenda();
  await tecla('Enter');
  for (const campo of ['Entrada de produto', 'Quantidade']) act(() => screen.getByLabelText(campo).focus());
  await passar(60_000);
  expect(foco()).toBe('quantidade-venda');
});

it('um código lido no campo da quantidade chega à entrada inteiro', async () => {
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

it('a quantidade digitada vale para o código bipado logo depois dela, sem Enter', async () => {
  const lancados = await abrirVenda();
  await tecla('Enter');
  await digitar('12');
  await bipar('7891000100103');
  expect(lancados()).toEqual(['12*7891000100103']);
});

it.each(['F6', 'F9', 'F1'])(
  'um produto bipado com a janela de %s aberta não a responde, e entra',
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

it('a quantidade vale para o produto achado na pesquisa, e não para o seguinte', async () => {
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

it('um código que começa fora do campo chega inteiro à entrada', async () => {
  const lancados = await abrirVenda();
  (document.activeElement as HTMLElement).blur();
  await bipar('7891000100103');
  expect(lancados()).toEqual(['7891000100103']);
});

it('com uma janela aberta, a volta da quantidade não rouba o foco', async () => {
  await abrirVenda();
  await tecla('Enter');
  const deFora = document.body.appendChild(document.createElement('input'));
  await tecla('F7');
  deFora.focus();
  await passar(10_000);
  expect(document.activeElement).toBe(deFora);
  deFora.remove();
});
