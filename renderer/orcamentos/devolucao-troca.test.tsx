// @vitest-environment jsdom
import { act, fireEvent, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import type { QuantidadeDevolvida, Resposta } from '../../compartilhado/api';
import { abrirPagina, clicar, pararRelogio, passar, tecla } from '../../testes/apoio/pagina-aberta';
import { comOrcamentos, ORCAMENTOS } from '../apoio/orcamentos';
import { criarPdvFalso, type Roteiro } from '../apoio/pdv-falso';

/**
 * Sets the whole value in one change event, without key presses, so what the field holds
 * afterwards shows whether the panel cut it.
 */
const escrever = (campo: HTMLElement, value: string) => fireEvent.change(campo, { target: { value } });

/**
 * Goes to the fourth quote and opens the return from its menu. `balcao` replaces single answers of
 * the fake, and the `feitas` handed back gives the arguments of the calls made under a name.
 */
const abrirDevolucao = async (balcao: Roteiro['balcao'] = {}) => {
  const { feitas } = await abrirPagina(criarPdvFalso(comOrcamentos(ORCAMENTOS, balcao)));
  for (let i = 0; i < 3; i++) await tecla('ArrowDown');
  for (const key of ['ContextMenu', 'ArrowDown', 'Enter']) await tecla(key);
  return feitas;
};
/**
 * Undefined while the panel shows no message.
 */
const recado = () => document.querySelector('.devolucao-acoes .faixa')?.textContent;

// The sample sale has 10 of this item, 9 of them already returned, so just 1 can still come back.
test('takes back no more than was sold, and register it once', async () => {
  const feitas = await abrirDevolucao({
    devolverVenda: async () => ({ ok: true, dados: { mensagem: 'Devolução registrada.' } }),
  });
  // The focus opens on the first quantity, and Enter takes it to the second, the paper.
  await tecla('Enter');
  expect(document.activeElement).toBe(screen.getByLabelText(/^Quantidade devolvida de Papel/));
  escrever(document.activeElement as HTMLElement, '5');
  expect(document.activeElement).toHaveProperty('value', '1');
  expect(recado()).toBe('Deste item só 1 ainda pode voltar (vendido 10, já devolvido 9).');
  const confirmar = screen.getByRole('button', { name: 'Confirmar devolução / troca' });
  // Both clicks come with no wait between them, so the second can arrive before the button is
  // drawn as disabled. The single call expected below shows that the panel refuses it by other
  // means.
  await act(async () => {
    fireEvent.click(confirmar);
    fireEvent.click(confirmar);
  });
  // One unit travels as 1000 thousandths, and items without a quantity are not sent.
  expect(feitas('balcao.devolverVenda')).toEqual([
    ['orcamento-1284', [{ sequencia: 2, quantidadeMilesimos: 1000 }], 'Devolução', 'dinheiro', {}],
  ]);
  expect(document.querySelector('.orcamentos-lista .faixa')?.textContent).toBe(
    'Pronto Devolução registrada.',
  );
});

// An answer marked `talvezFeito` and a rejected promise both leave open whether the return was
// registered, so the panel must treat them alike.
test.each([
  [
    'lost its answer',
    async () => ({ ok: false, erro: 'Pode ter sido registrada.', talvezFeito: true }) as const,
  ],
  ['broke off', () => Promise.reject(new Error('caiu'))],
])('sends no second return after one that %s, until it knows what came back', async (_, devolverVenda) => {
  const falha = { ok: false, erro: 'Sem conexão.' } as const;
  // Changed as the test goes on; the fake calls it through an arrow function, so it picks up the
  // current answer on each read.
  let devolvidos: () => Promise<Resposta<QuantidadeDevolvida[]>> = async () => ({ ok: true, dados: [] });
  const feitas = await abrirDevolucao({ devolvidos: () => devolvidos(), devolverVenda });
  const confirmar = () => clicar('Confirmar devolução / troca');
  const papel = () => screen.getByLabelText<HTMLInputElement>(/^Quantidade devolvida de Papel/);
  escrever(papel(), '2');
  // From here on the returned quantities can't be read, so after the failed sending the panel
  // stays without knowledge and empties the field.
  devolvidos = async () => falha;
  await confirmar();
  expect(papel().value).toBe('');
  expect(recado()).toMatch(/registrada.* "Já dev." não foi lido/);

  // This confirmation only tries the read again; it fails, and nothing is sent.
  escrever(papel(), '2');
  await confirmar();
  // The panel that is opened anew knows no more than this one.
  await tecla('Escape');
  for (const key of ['ContextMenu', 'ArrowDown', 'Enter']) await tecla(key);
  escrever(papel(), '2');
  await confirmar();
  // Now the read succeeds with 9 of 10 returned, so the typed 2 is cut to 1. This click still
  // sends nothing, which lets the operator see the new quantity first.
  devolvidos = async () => ({ ok: true, dados: [{ sequencia: 2, quantidadeMilesimos: 9000 }] });
  await confirmar();
  expect(papel().value).toBe('1');
  expect(feitas('balcao.devolverVenda')).toHaveLength(1);
  // Only this click, made with known quantities, sends the second return.
  await confirmar();
  expect(feitas('balcao.devolverVenda')).toHaveLength(2);
});

test('shows in the details below what came back with the second partial return', async () => {
  let quantidadeMilesimos = 8000;
  await abrirDevolucao({
    devolvidos: async () => ({ ok: true, dados: [{ sequencia: 2, quantidadeMilesimos }] }),
    devolverVenda: async () => {
      // The fake counts the new unit before it answers, so a read after the success finds 9.
      quantidadeMilesimos = 9000;
      return { ok: true, dados: { mensagem: 'Devolução registrada.' } };
    },
  });
  const devolvido = () => document.querySelector('.orcamentos-detalhe > footer')?.textContent;
  // 8 units at R$ 89,90 give R$ 719,20; after the ninth it is R$ 809,10, without the quote being
  // selected again.
  expect(devolvido()).toContain('Devolvido- R$ 719,20');
  await tecla('Enter');
  escrever(document.activeElement as HTMLElement, '1');
  await clicar('Confirmar devolução / troca');
  expect(devolvido()).toContain('Devolvido- R$ 809,10');
});

test('takes the quantity that is typed while it opens, after an Enter too many', async () => {
  pararRelogio();
  // Replaced by the promise's own resolver when the panel asks, so the test decides when the read
  // ends.
  let responder = (_: Resposta<QuantidadeDevolvida[]>) => {};
  await abrirDevolucao({ devolvidos: () => new Promise(pronto => (responder = pronto)) });
  // All three keys come while the fields are still disabled. The first Enter must have no effect,
  // while the 2 and the Enter after it must be kept.
  for (const key of ['Enter', '2', 'Enter']) await tecla(key);
  await act(async () => responder({ ok: true, dados: [] }));
  await passar(100);
  const quantidades = [...document.querySelectorAll<HTMLInputElement>('.devolucao-quantidade')];
  // The 2 ended up in the first quantity and the focus moved on to the second, at index 1.
  expect([quantidades[0]!.value, quantidades.indexOf(document.activeElement as never)]).toEqual(['2', 1]);
});

// The read never ends here: confirming stays disabled, but Escape must still close the panel, and
// nothing may be sent.
test('can be left while the back office is asked what already came back', async () => {
  const feitas = await abrirDevolucao({ devolvidos: () => new Promise(() => {}) });
  await tecla('Enter');
  expect(screen.getByRole('button', { name: /^Confirmar devolução/ })).toHaveProperty('disabled', true);
  await tecla('Escape');
  expect(screen.queryByRole('dialog')).toBeNull();
  expect(feitas('balcao.devolverVenda')).toEqual([]);
});
