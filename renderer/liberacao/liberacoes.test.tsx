// @vitest-environment jsdom
import { act, fireEvent, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import type { PedidoLiberacao, Recusa, StatusLiberacao } from '../../compartilhado/api';
import { abrirPagina, tecla } from '../../testes/apoio/pagina-aberta';
import { ITENS_DA_VENDA, vendaCom } from '../apoio/dados';
import { criarPdvFalso, type Roteiro } from '../apoio/pdv-falso';

/**
 * One object for each reading and for the accepted cancellation: the sale itself does not change,
 * so the tests go by the calls made and by what is on the screen.
 */
const VENDA = vendaCom(ITENS_DA_VENDA);

/**
 * The test's script is laid down after the basic sale and before the page opens, so the first
 * readings of the page already get it.
 */
async function abrir(roteiro: Roteiro) {
  const falso = criarPdvFalso({ venda: { estado: async () => VENDA } });
  falso.roteirizar(roteiro);
  return abrirPagina(falso);
}

/**
 * Sets the whole value in one change event, without key presses and without moving the focus. The
 * field is returned so that a test can see what was kept of the text.
 */
const digitar = (rotulo: string, value: string) => {
  const campo = screen.getByLabelText<HTMLInputElement>(rotulo);
  fireEvent.change(campo, { target: { value } });
  return campo;
};

/**
 * The context has a text, an amount, a percentage and a date, one for each way of formatting that
 * the first test checks.
 */
const recusa: Recusa = {
  ok: false,
  erro: 'Precisa do fiscal.',
  liberacao: {
    acao: 'CANCELAR_ITEM',
    titulo: 'Cancelar item',
    alvoItemId: 'item-9',
    clienteId: null,
    valorCentavos: 3354,
    contexto: {
      itemDescricao: 'Leite',
      dinheiroEmCaixa: 33.54,
      descontoPedidoPct: 12.5,
      autorizadaEm: '2026-12-24T07:48:06',
    },
  },
};

/** The back end of requests: each one that is asked is kept, and the test decides them. */
function fiscalDeTeste(): Roteiro & { decidir: (id: string, status: StatusLiberacao) => void } {
  const pedidos: PedidoLiberacao[] = [];
  // A copy of the list, and `decidir` replaces an entry instead of changing it: what was read
  // earlier stays as it was, and a decision shows only at the next reading.
  const estado = async () => ({ pedidos: [...pedidos], bloqueioPinAte: null, temFiscalComPin: true });
  const decidir = (id: string, status: StatusLiberacao) => {
    const i = pedidos.findIndex(pedido => pedido.id === id);
    pedidos[i] = { ...pedidos[i]!, status };
  };
  return {
    decidir,
    venda: {
      estado: async () => VENDA,
      cancelarItem: async (_, id) => {
        // A repeated operation uses up its request. The first attempt comes without an id, finds
        // nothing and is refused; one with a known id removes that request and goes through,
        // whatever its status.
        const usado = pedidos.findIndex(pedido => pedido.id === id);
        if (usado < 0) return recusa;
        pedidos.splice(usado, 1);
        return { ok: true, dados: VENDA };
      },
    },
    liberacao: {
      estado,
      atualizar: estado,
      // Leaves the list alone; the tests look at the recorded calls instead.
      cancelar: async () => ({ ok: true, dados: null }),
      pedir: async ({ acao, motivo }) => {
        // The number comes from the length of the list: the first is `pedido-1`, and `pedido-2`
        // follows while the first is still there. Only some of the fields are filled in, hence the
        // casts below.
        const dados = {
          id: `pedido-${pedidos.length + 1}`,
          acao,
          motivo,
          status: 'PENDENTE',
          enviado: true,
        };
        pedidos.unshift(dados as PedidoLiberacao);
        return { ok: true, dados: dados as PedidoLiberacao };
      },
      porPin: async (id, _, pin) => {
        // A wrong PIN leaves the request pending, so a second attempt can use the same one.
        if (pin !== '4321') return { ok: false, erro: 'Usuário ou senha do fiscal não conferem.' };
        decidir(id, 'APROVADO');
        return { ok: true, dados: pedidos.find(pedido => pedido.id === id)! };
      },
    },
  };
}

test('makes no second request after a wrong PIN, and repeats the operation after the right one', async () => {
  const { feitas } = await abrir(fiscalDeTeste());
  await tecla('F3');
  // Label and value of a row are joined without a space, which is why "Item" and "Leite" are
  // expected as one word.
  const contexto = [...document.querySelectorAll('dl > div')].map(linha => linha.textContent);
  expect(contexto).toEqual([
    ...['ItemLeite', 'Dinheiro em caixaR$ 33,54', 'Desconto pedido12,5%', 'Autorizada em24/12/2026 07:48'],
  ]);
  // The letters are dropped, so "a11b11" leaves "1111". As `digitar` moves no focus, the check
  // also proves that the question opened with the focus on this field.
  const senha = digitar('Senha do fiscal', 'a11b11');
  expect([senha.value, document.activeElement]).toEqual(['1111', senha]);
  await tecla('Enter');
  expect(screen.getByText('Usuário ou senha do fiscal não conferem.')).toBeTruthy();
  digitar('Senha do fiscal', '4321');
  await tecla('Enter');
  // The first Enter raised the request and tied it to the operation; the second finds it pending
  // and only sends the PIN again.
  expect(feitas('liberacao.pedir')).toHaveLength(1);
  expect(feitas('venda.cancelarItem')).toEqual([
    ['item-9', undefined],
    ['item-9', 'pedido-1'],
  ]);
  expect(screen.queryByRole('dialog')).toBeNull();
  // What was used up leaves no badge.
  expect(screen.queryByText(/^Liberado por/)).toBeNull();
});

test('goes by the decision on the new request when the supervisor is asked after a wrong PIN', async () => {
  const roteiro = fiscalDeTeste();
  const { feitas } = await abrir(roteiro);
  await tecla('F3');
  digitar('Senha do fiscal', '1111');
  await tecla('Enter');
  await tecla('F10');
  expect(screen.getByRole('dialog', { name: 'Venda travada: aguardando o fiscal' })).toBeTruthy();
  roteiro.decidir('pedido-2', 'APROVADO');
  // Any later reading of the requests brings the decision.
  digitar('Senha do fiscal', '1111');
  // The PIN is wrong again, but the state is read after a refusal too, and this reading holds the
  // approval of `pedido-2`.
  await tecla('Enter');
  expect(feitas('venda.cancelarItem').at(-1)).toEqual(['item-9', 'pedido-2']);
  // The supervisor sees one question.
  expect(feitas('liberacao.cancelar')).toEqual([['pedido-1']]);
});

test('keeps the next question open when the answer to a PIN comes late', async () => {
  vi.useFakeTimers();
  const roteiro = fiscalDeTeste();
  const liberacao = { ...recusa.liberacao!, titulo: 'Reabrir a venda' };
  // Without an id the first question comes up; the repeated operation, which has one, is refused
  // again with another title. One approval thus leads straight to a second question.
  roteiro.venda!.cancelarItem = async (_, id) => (id ? { ...recusa, liberacao } : recusa);
  const decidir = roteiro.liberacao!.porPin!;
  let responder = () => {};
  // The approval takes effect in the list at once, while the answer to the PIN is held back until
  // the test calls `responder`.
  roteiro.liberacao!.porPin = async (...dados) => {
    const resposta = await decidir(...dados);
    await new Promise<void>(pronto => {
      responder = pronto;
    });
    return resposta;
  };
  await abrir(roteiro);
  await tecla('F3');
  await tecla('F10');
  digitar('Senha do fiscal', '4321');
  await tecla('Enter');
  // The approval comes with the regular question before the answer does.
  await act(() => vi.advanceTimersByTimeAsync(3000));
  expect(screen.getByText('Reabrir a venda')).toBeTruthy();
  // The overlay now open has the same type as the first, so only the id of the pending request
  // tells that the late answer must not close it.
  await act(async () => responder());
  expect(screen.getByText('Reabrir a venda')).toBeTruthy();
});

test('selects the only supervisor, even one who arrives after the question', async () => {
  const roteiro = fiscalDeTeste();
  roteiro.liberacao!.fiscais = async () => [];
  const { feitas, roteirizar } = await abrir(roteiro);
  const rita = { id: 'fiscal-2', nome: 'Rita', codigoOperador: 9, alcadaCentavos: null };
  // Scripted once the page is open with an empty list, so Rita can only come from a later reading.
  // The test never picks her, yet her name must go out with the PIN.
  roteirizar({ liberacao: { fiscais: async () => [rita] } });
  await tecla('F3');
  digitar('Senha do fiscal', '4321');
  await tecla('Enter');
  expect(feitas('liberacao.porPin')).toEqual([['pedido-1', 'Rita', '4321']]);
});

test('moves on to the PIN at Enter once a supervisor is picked from the list', async () => {
  const roteiro = fiscalDeTeste();
  // With two supervisors the focus starts on the list, not on the PIN.
  roteiro.liberacao!.fiscais = async () =>
    ['Ana', 'Rita'].map(nome => ({ id: nome, nome, codigoOperador: 1, alcadaCentavos: null }));
  const { feitas } = await abrir(roteiro);
  // Puts a request into the back end without the screen, so that there is one for Ctrl+F8 to open.
  await act(async () => void (await roteiro.liberacao!.pedir!({ motivo: 'Cancelar item' } as never)));
  await tecla('F3');
  await tecla('Escape');
  await tecla('F8', { ctrlKey: true });
  fireEvent.change(document.activeElement!, { target: { value: 'Rita' } });
  await tecla('Enter');
  // Enter has moved the focus, so this is the PIN field and no longer the list.
  fireEvent.change(document.activeElement!, { target: { value: '4321' } });
  await tecla('Enter');
  expect(feitas('liberacao.porPin')).toEqual([['pedido-1', 'Rita', '4321']]);
});

test('opens no drawer in the next session for a request of the operator who left', async () => {
  vi.useFakeTimers();
  const roteiro = fiscalDeTeste();
  const { feitas } = await abrir({
    ...roteiro,
    venda: { estado: async () => vendaCom([]) },
    hardware: { abrirGaveta: async () => recusa },
  });
  await tecla('F11');
  await tecla('F10');
  // A little over five minutes, after which the button to change the operator is there to be
  // clicked.
  await act(() => vi.advanceTimersByTimeAsync(306_000));
  await act(async () => fireEvent.click(screen.getByText('Trocar de operador')));
  roteiro.decidir('pedido-1', 'APROVADO');
  await act(() => vi.advanceTimersByTimeAsync(3000));
  // Only the refused first call: a repetition after the approval would add one with `pedido-1`.
  expect(feitas('hardware.abrirGaveta')).toEqual([['manual', undefined]]);
});

test('takes the PIN next when the supervisor was asked by a press on the button', async () => {
  await abrir(fiscalDeTeste());
  await tecla('F3');
  const pedir = screen.getByRole('button', { name: /Pedir ao fiscal/ });
  // `fireEvent.click` moves no focus, unlike a real press, so the button gets it by hand; the
  // screen must then take it to the PIN.
  pedir.focus();
  await act(async () => fireEvent.click(pedir));
  expect(document.activeElement).toBe(screen.getByLabelText('Senha do fiscal'));
});

test('gives up the waiting request at Esc', async () => {
  const { feitas } = await abrir(fiscalDeTeste());
  await tecla('F3');
  // Only F10 alone sends the request, with Ctrl it must do nothing.
  await tecla('F10', { ctrlKey: true });
  expect(feitas('liberacao.pedir')).toEqual([]);
  await tecla('F10');
  await tecla('Escape');
  expect(feitas('liberacao.cancelar')).toEqual([['pedido-1']]);
  expect(screen.getByText('Pedido ao fiscal cancelado. A venda segue sem a liberação.')).toBeTruthy();
});
