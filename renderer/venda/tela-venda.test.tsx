// @vitest-environment jsdom
import { act, fireEvent, screen } from '@testing-library/react';
import { beforeEach, describe, expect, test } from 'vitest';
import type { Cliente, PedidoListado } from '../../compartilhado/api';
import { abrirPagina, digitar, pararRelogio, passar, tecla } from '../../testes/apoio/pagina-aberta';
import { ITENS_DA_VENDA, pagamento, vendaCom } from '../apoio/dados';
import { criarPdvFalso, type Roteiro } from '../apoio/pdv-falso';

// Vitest runs a function returned by beforeEach as a cleanup, so void drops whatever pararRelogio
// gives back.
beforeEach(() => void pararRelogio());

/**
 * Gives undefined when nothing has the focus and an empty string for an element without an id.
 */
const foco = () => document.activeElement?.id;

const LANCADO = {
  ok: true,
  dados: { estado: vendaCom(ITENS_DA_VENDA), itemId: 'item-1', descricao: '' },
} as const;

/**
 * Opens the page on a sale with items whose entries are accepted at once. What a test passes in
 * venda is spread last and wins over these defaults, while a venda inside outros is replaced.
 */
async function abrirVenda(venda: Roteiro['venda'] = {}, outros: Roteiro = {}) {
  const falso = criarPdvFalso({
    ...outros,
    venda: { estado: async () => vendaCom(ITENS_DA_VENDA), lancarEntrada: async () => LANCADO, ...venda },
  });
  const { feitas } = await abrirPagina(falso);
  // Until then an Enter still belongs to the screen before.
  await passar(500);
  // A function and not a list, because each test reads the texts sent so far at several moments.
  return () => feitas('venda.lancarEntrada').map(([texto]) => texto);
}

/** An answer that comes when the test wants it. */
function espera() {
  // The Promise constructor runs its callback at once, so the real resolver has replaced this
  // empty function before espera returns.
  let responder = () => {};
  const resposta = new Promise<void>(pronto => {
    responder = pronto;
  });
  // Wrapped in act, so that React handles what follows from the answer before the test goes on.
  return { resposta, responder: () => act(async () => responder()) };
}

test('moves to the quantity at an empty Enter, and back by itself 8 s after the last key', async () => {
  const lancados = await abrirVenda();
  // Spaces alone must count as an empty entry.
  await digitar('  ');
  await tecla('Enter');
  expect(foco()).toBe('quantidade-venda');
  await passar(7000);
  await digitar('3');
  // 14 s have passed since the Enter but only 7 s since the 3, so the focus must still be here.
  // One more second completes the 8.
  await passar(7000);
  expect(foco()).toBe('quantidade-venda');
  await passar(1000);
  expect(foco()).toBe('entrada-venda');
  await digitar('7891000100103');
  await tecla('Enter');
  // Leaving by itself keeps the quantity: the 3 goes before the next code.
  expect(lancados()).toEqual(['3*7891000100103']);
});

test('leaves whoever clicks on the quantity all the time until the first key', async () => {
  await abrirVenda();
  await tecla('Enter');
  // The focus goes to the entry and comes back without an Enter, which is how this stay differs
  // from the one of 8 s in the test before.
  for (const campo of ['Entrada de produto', 'Quantidade']) act(() => screen.getByLabelText(campo).focus());
  await passar(60_000);
  expect(foco()).toBe('quantidade-venda');
});

test('moves a code scanned into the quantity field whole to the entry', async () => {
  const lancados = await abrirVenda();
  await tecla('Enter');
  for (const digito of '7891000100103') {
    // The focused field is looked up anew for each digit, because the code moves from one field to
    // the other midway.
    await digitar((document.activeElement as HTMLInputElement).value + digito);
  }
  await tecla('Enter');
  expect(lancados()).toEqual(['7891000100103']);
  // No leading digits of the code may stay behind as a quantity.
  expect(screen.getByLabelText('Quantidade')).toHaveProperty('value', '');
});

/**
 * Plays a scanner: each character as a key and then an Enter, with no time passing in between.
 * noMeio runs once in the middle of the code, if it has more than six characters.
 */
async function bipar(codigo: string, noMeio = async () => {}) {
  for (const [i, key] of [...codigo].entries()) {
    // For 7891000100103 this is after 789100 and before the second group of digits.
    if (i === 6) await noMeio();
    // A key that waits is typed later.
    let livre = false;
    await act(async () => {
      // fireEvent gives false when a handler prevented the key. Such a character must not be typed
      // here as well, or it would arrive twice.
      livre = fireEvent.keyDown(document.activeElement ?? document.body, { key });
    });
    // Read after the key, whose handler may have moved the focus to another field.
    const campo = document.activeElement;
    if (livre && campo instanceof HTMLInputElement) await digitar(campo.value + key);
  }
  await tecla('Enter');
}

// The sign after the number is optional and both signs mean the same: all three texts end as 12*.
test.each(['12', '12*', '12x'])(
  'applies "%s" to the code scanned right after it, without Enter',
  async texto => {
    const lancados = await abrirVenda();
    await tecla('Enter');
    await digitar(texto);
    await bipar('7891000100103');
    expect(lancados()).toEqual(['12*7891000100103']);
  },
);

// The second value is the label of a field to focus first, for a panel with more than one place
// where digits could land.
test.each<[janela: string, noCampo?: string]>([
  ['F6'],
  ['F9'],
  ['F1'],
  ['F2'],
  ['F2', 'CPF ou CNPJ na nota (sem cadastro)'],
])(
  'enters a product scanned while the panel of %s is open, and takes it for no answer',
  async (janela, noCampo) => {
    // The search finds a customer by any part of the document.
    const deNinguem = { id: 'outro', codigo: 7, nome: 'Outro', cpfCnpj: '78910017334' } as Cliente;
    // The document of this customer contains the scanned 78910017, so digits that leaked into the
    // search would find him.
    const lancados = await abrirVenda({}, { catalogo: { buscarClientes: async () => [deNinguem] } });
    await tecla(janela);
    if (noCampo) act(() => screen.getByLabelText(noCampo).focus());
    await bipar('78910017');
    // So short a code may go on.
    await passar(100);
    // What the panel asked is still unanswered; one that asks nothing is gone.
    const campo = document.activeElement as HTMLInputElement;
    // The F6 panel must still show the 6 it opened with and the other cases an empty field: no
    // scanned digit stayed in any of them.
    expect(campo.value).toBe(janela === 'F6' ? '6' : '');
    // Closes a panel that is still open, so that the check below holds for all cases alike.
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
  // The search opened from the entry starts with the 3 typed on the sale.
  expect(document.activeElement).toHaveProperty('value', '3');
  await tecla('Enter');
  await digitar('7891000100103');
  await tecla('Enter');
  // The first entry carries the quantity and the second goes without one, so the 3 was used up.
  expect(lancados()).toEqual(['3*6', '7891000100103']);
});

test('asks again for a quantity that was refused, and sells what is scanned in its place', async () => {
  const lancados = await abrirVenda();
  await tecla('Enter');
  // Letters are no quantity, and the Enter after them must not lead on to the entry.
  await digitar('arroz');
  await passar(200);
  await tecla('Enter');
  await passar(200);
  await bipar('7891000100103');
  // The first scan lands on the refused text and sells nothing.
  expect([foco(), lancados()]).toEqual(['quantidade-venda', []]);
  // Once the field is emptied, the next code scanned there is taken as a product without a
  // quantity.
  await digitar('');
  await bipar('7891000200104');
  expect(lancados()).toEqual(['7891000200104']);
});

test('keeps the quantity typed in the search apart from the code scanned right after it', async () => {
  await abrirVenda();
  await tecla('F7');
  await digitar('leite');
  await tecla('Enter');
  await digitar('2');
  await bipar('7891000200104');
  // The sale behind the search has a field called Quantidade too, so the last match is taken.
  const campo = (rotulo: string) => screen.getAllByLabelText<HTMLInputElement>(rotulo).at(-1)!.value;
  expect([campo('Código de barras, código ou descrição'), campo('Quantidade')]).toEqual([
    '7891000200104',
    '2',
  ]);
});

test('opens the search only when the letter under an accent is there', async () => {
  await abrirVenda();
  // Kept in a variable because the focus leaves this field when the search opens, and the
  // composition has to end on the same element.
  const entrada = document.activeElement!;
  await digitar('p');
  fireEvent.compositionStart(entrada);
  // A composition is under way, as with a dead key: the text is p~ and the letter is not there
  // yet. The search must wait for the end, or it would open with the loose accent.
  await digitar('p~');
  expect(screen.queryByRole('dialog')).toBeNull();
  await digitar('pã');
  await act(async () => void fireEvent.compositionEnd(entrada));
  expect(document.activeElement).toHaveProperty('value', 'pã');
  expect(screen.getByRole('dialog', { name: 'Consulta de produtos' })).toBeTruthy();
});

// Tried twice, after confirming a panel and after entering a product. No time passes between the
// two Enters, and each time the second finds the entry empty, where it would otherwise move on to
// the quantity.
test('takes the second Enter of a double press for no step to the quantity', async () => {
  const alterarQuantidade = async () => ({ ok: true, dados: vendaCom(ITENS_DA_VENDA) }) as const;
  const lancados = await abrirVenda({ alterarQuantidade });
  await tecla('F6');
  await tecla('Enter');
  await tecla('Enter');
  expect(foco()).toBe('entrada-venda');
  await digitar('15');
  await tecla('Enter');
  await tecla('Enter');
  expect(foco()).toBe('entrada-venda');
  expect(lancados()).toEqual(['15']);
});

describe('with a back end slower than the hands', () => {
  test('keeps the keys after F5 for the payment, and those after a confirmed panel for the sale', async () => {
    // Two separate answers, so that the test holds back the entry first and the change of quantity
    // later.
    const { resposta, responder } = espera();
    const mudada = espera();
    const lancados = await abrirVenda({
      lancarEntrada: () => resposta.then(() => LANCADO),
      alterarQuantidade: () => mudada.resposta.then(() => ({ ok: true, dados: vendaCom(ITENS_DA_VENDA) })),
    });
    await bipar('7891000100103');
    // The entry is still unanswered, so these keys have to wait. After the answer they must do
    // what they would have done at once: open the payment, put 2 in its number field and move to
    // the value.
    for (const key of ['F5', '2', 'Enter']) await tecla(key);
    await responder();
    await passar(100);
    expect(screen.getByLabelText('Valor')).toBe(document.activeElement);
    expect(screen.getByLabelText('Nº')).toHaveProperty('value', '2');

    await tecla('Escape');
    await tecla('Escape');
    await tecla('F6');
    // The first Enter confirms the panel, whose change is now held back. The 15 and its Enter
    // belong to the sale and must become an entry of their own.
    for (const key of ['Enter', '1', '5', 'Enter']) await tecla(key);
    await mudada.responder();
    await passar(100);
    expect(lancados()).toEqual(['7891000100103', '15']);
  });

  test('answers no question with keys meant for the payment, but keeps what was scanned among them', async () => {
    const { resposta, responder } = espera();
    // An answer with produtoRepetido makes the page ask whether to add or to open another line.
    const repetido = { ok: false, erro: 'Repetido', produtoRepetido: { descricao: 'Leite' } } as const;
    const lancados = await abrirVenda({
      lancarEntrada: texto => resposta.then(() => (texto === '7891000600108' ? repetido : LANCADO)),
    });
    await bipar('7891000600108');
    // If these keys reached the question, the 2 with its Enter would choose another line.
    for (const key of ['F5', '2', 'Enter']) await tecla(key);
    // Sets the typed keys apart in time from the scan that follows.
    await passar(100);
    await bipar('7891000100103');
    await responder();
    await passar(100);
    expect(screen.getByRole('dialog', { name: 'Produto já está na grade' })).toBeTruthy();
    // The code scanned meanwhile is entered only after the question is closed.
    await tecla('Escape');
    expect(lancados()).toEqual(['7891000600108', '7891000100103']);
  });

  test('enters what is scanned while a sale finishes into the next one, in order', async () => {
    const { resposta, responder } = espera();
    // Nothing is left to pay, so F10 can finish the sale. The variable is replaced once finalizar
    // is answered, and estado then gives the empty sale.
    let venda = vendaCom(ITENS_DA_VENDA, { restanteCentavos: 0 });
    const lancados = await abrirVenda({
      estado: async () => venda,
      finalizar: async () => {
        await resposta;
        venda = vendaCom([]);
        const dados = { numeroLocal: 12, trocoCentavos: 0, impressao: '', fiscal: {} };
        return { ok: true, dados } as never;
      },
    });
    await tecla('F5');
    await tecla('F10');
    await bipar('7891000100103');
    await bipar('7891000200104');
    // Both codes wait: sent now, they would go into the sale that is being finished.
    expect(lancados()).toEqual([]);
    await responder();
    await passar(200);
    expect(lancados()).toEqual(['7891000100103', '7891000200104']);
  });

  test('enters what is scanned in a payment once the sale is without payments again', async () => {
    // Starts with a payment already made. Removing it is what lets products in again.
    let venda = vendaCom(ITENS_DA_VENDA, { pagamentos: [pagamento()] });
    const removerPagamento = async () => {
      venda = vendaCom(ITENS_DA_VENDA);
      return { ok: true, dados: venda } as const;
    };
    const lancados = await abrirVenda({ estado: async () => venda, removerPagamento });
    await tecla('F5');
    await bipar('7891000100103');
    await tecla('Escape');
    // Closing the payment is not enough, since the sale still has its payment and the code goes on
    // waiting.
    expect(lancados()).toEqual([]);
    // F6 is pressed inside the payment, where it removes the payment made. The Escape then returns
    // to a sale that takes products.
    for (const key of ['F5', 'F6', 'Escape']) await tecla(key);
    expect(lancados()).toEqual(['7891000100103']);
  });

  test('leaves no half of a code behind when a panel opens in the middle of it', async () => {
    const { resposta, responder } = espera();
    const lancados = await abrirVenda({}, { pedidos: { listar: () => resposta.then(() => []) } });
    await tecla('F10');
    // The list of orders is answered after six digits, so the panel opens between two keys of one
    // code.
    await bipar('7891000100103', responder);
    await bipar('7891000200104');
    await passar(200);
    // Both codes arrive whole: the second would show any digits left over from the first.
    expect(lancados()).toEqual(['7891000100103', '7891000200104']);
  });

  test('empties the sale of an order that is discarded, and sells what is scanned meanwhile in the next one', async () => {
    const { resposta, responder } = espera();
    const pix = pagamento({ cobrancaPixId: 'cobranca-1', valorCentavos: 18743 });
    // The sale on the screen comes from the order that is discarded below, and a PIX is already
    // paid on it.
    let venda = vendaCom(ITENS_DA_VENDA, { origemPedidoId: 'pedido-7', pagamentos: [pix] });
    const descartar = async () => {
      await resposta;
      venda = vendaCom([]);
      return { ok: true, dados: null } as const;
    };
    const listar = async () => [{ id: 'pedido-7', numero: 7, totalCentavos: 18743 } as PedidoListado];
    const lancados = await abrirVenda({ estado: async () => venda }, { pedidos: { listar, descartar } });
    await tecla('F10');
    await tecla('Delete');
    await bipar('7891000100103');
    // While the discard is unanswered the old sale is still there, so the code waits.
    expect(lancados()).toEqual([]);
    await responder();
    // 18743 cents are shown as 187,43. The \s also matches a no-break space after the currency
    // sign.
    expect(screen.getAllByText(/^PIX pago que ficou sem venda: R\$\s187,43/)).toBeTruthy();
    expect(screen.queryByText('Leite Integral Caixa 1L')).toBeNull();
    await passar(100);
    expect(lancados()).toEqual(['7891000100103']);
  });

  test('empties the sale of an order that came to the screen while it was being discarded', async () => {
    // Recovering and discarding are answered separately, which fixes the order in which they end.
    const [recuperado, descartado] = [espera(), espera()];
    let venda = vendaCom([]);
    await abrirVenda(
      { estado: async () => venda },
      {
        pedidos: {
          listar: async () => [{ id: 'dav-7', numero: 7, totalCentavos: 0 } as PedidoListado],
          recuperar: async () => {
            await recuperado.resposta;
            venda = vendaCom(ITENS_DA_VENDA, { origemPedidoId: 'dav-7' });
            return { ok: true, dados: venda };
          },
          descartar: async () => {
            await descartado.resposta;
            venda = vendaCom([]);
            return { ok: true, dados: null };
          },
        },
      },
    );
    // Enter starts to recover the order, Escape leaves the panel, and the second F10 with Delete
    // discards the same order while both answers are pending.
    for (const key of ['F10', 'Enter', 'Escape', 'F10', 'Delete']) await tecla(key);
    const itens = () => screen.queryAllByText('Leite Integral Caixa 1L').length > 0;
    await recuperado.responder();
    // The recovered items show up first, so the discard that ends later has something to empty.
    expect(itens()).toBe(true);
    await descartado.responder();
    expect(itens()).toBe(false);
  });

  test('saves an order with what is scanned before the Enter, and without what comes after it', async () => {
    const { resposta, responder } = espera();
    const { resposta: salvo, responder: salvar } = espera();
    // Entries and the save write into one list, because their order is what is tested.
    const passos: unknown[] = [];
    const lancarEntrada: NonNullable<Roteiro['venda']>['lancarEntrada'] = async texto => {
      // Noted before the wait, so the list shows when a call began and not when it was answered.
      passos.push(texto);
      await resposta;
      return LANCADO;
    };
    const pedido = { ok: true, dados: { numero: 7 } } as never;
    await abrirVenda(
      { lancarEntrada },
      {
        pedidos: {
          salvar: async () => {
            passos.push('salvar');
            await salvo;
            return pedido;
          },
        },
      },
    );
    await tecla('F9');
    await bipar('7891000100103');
    await tecla('Enter');
    // The save has not begun: it waits for the entry scanned before its Enter.
    expect(passos).toEqual(['7891000100103']);
    await responder();
    await bipar('7891000200104');
    await salvar();
    await passar(500);
    // The second code was scanned during the save and is sent after it, so it stays out of the
    // order.
    expect(passos).toEqual(['7891000100103', 'salvar', '7891000200104']);
  });
});

test('discards one order only when Del is pressed twice', async () => {
  // Replaced by descartar, so each new call to listar gives what is left.
  let lista = [7, 8, 9].map(numero => ({ id: `${numero}`, numero, totalCentavos: 0 }) as PedidoListado);
  const descartar = async (pedidoId: string) => {
    lista = lista.filter(({ id }) => id !== pedidoId);
    return { ok: true, dados: null } as const;
  };
  await abrirVenda({}, { pedidos: { listar: async () => lista, descartar } });
  await tecla('F10');
  await tecla('Delete');
  await passar(120);
  await tecla('Delete');
  // The second press came 120 ms after the first and counts as part of it: only 7 is gone, not 8
  // as well.
  expect(lista.map(({ numero }) => numero)).toEqual([8, 9]);
  await passar(200);
  // After 200 ms more, one press is a decision of its own and discards 8.
  await tecla('Delete');
  expect(lista.map(({ numero }) => numero)).toEqual([9]);
});

test('brings a code that begins outside the field whole to the entry', async () => {
  const lancados = await abrirVenda();
  // With no field focused, the first key goes to the body and has to bring the focus to the entry
  // without being lost.
  (document.activeElement as HTMLElement).blur();
  await bipar('7891000100103');
  expect(lancados()).toEqual(['7891000100103']);
});

test('steals no focus from an open panel when it leaves the quantity', async () => {
  await abrirVenda();
  await tecla('Enter');
  // Stands outside the page, so only the test itself can give it the focus.
  const deFora = document.body.appendChild(document.createElement('input'));
  await tecla('F7');
  deFora.focus();
  // Longer than the 8 s after which the quantity gives the focus back.
  await passar(10_000);
  expect(document.activeElement).toBe(deFora);
  // Added to the body by hand, so it is also removed by hand before another test.
  deFora.remove();
});
