// @vitest-environment jsdom
import { act, fireEvent, screen } from '@testing-library/react';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { FiltroOrcamentos, Orcamento } from '../../compartilhado/api';
import { abrirPagina, clicar, digitar, pararRelogio, passar, tecla } from '../../testes/apoio/pagina-aberta';
import { ITENS_DA_VENDA, vendaCom } from '../apoio/dados';
import { comOrcamentos, ORCAMENTOS, orcamento } from '../apoio/orcamentos';
import { criarPdvFalso, type Roteiro } from '../apoio/pdv-falso';
import { lugarDasSituacoes, resumoDasSituacoes } from './filtro-situacao';
import { topoDoMenu } from './menu-da-linha';
import { numeroSerieDaChave } from './textos';

/** What the grid shows of its rows; by default their end is far. */
let visto = { clientHeight: 400, scrollHeight: 2000 };
// jsdom does no layout and reports zero for both heights, so the getters are replaced. They read
// visto at each call: a test that changes visto before opening the page is measured with its own
// numbers.
beforeEach(() => {
  visto = { clientHeight: 400, scrollHeight: 2000 };
  vi.spyOn(Element.prototype, 'clientHeight', 'get').mockImplementation(() => visto.clientHeight);
  vi.spyOn(Element.prototype, 'scrollHeight', 'get').mockImplementation(() => visto.scrollHeight);
});
// The spies sit on Element.prototype, which the tests share, so the real getters have to come back
// after each one.
afterEach(() => {
  vi.restoreAllMocks();
});

/**
 * Sets the whole value in one change event. No key event is sent, so what depends on single keys
 * has to be tried with tecla or digitar.
 */
const escrever = (campo: HTMLElement, value: string) => fireEvent.change(campo, { target: { value } });

/**
 * The text of the first notice on the page, or undefined without one. textContent joins the parts
 * of the notice, which is why the expected texts start with words such as "Erro" or "Informação".
 */
const aviso = () => document.querySelector('.orcamentos-lista .faixa, .moldura-aviso')?.textContent;
/**
 * Reads only the first child of the number cell, so anything else drawn in that cell stays out.
 * The result is the padded number, such as "001287", or undefined when no row is chosen.
 */
const selecionado = () => document.querySelector('.escolhida .numero')?.firstChild?.textContent;

/**
 * Opens the page over a fake and returns feitas, which gives the argument lists of the calls made
 * under a name. The quotes are spread last, so a balcao inside outros would be replaced: handlers
 * for balcao belong in the second parameter.
 */
async function abrir(
  orcamentos: Orcamento[] = ORCAMENTOS,
  balcao: Roteiro['balcao'] = {},
  outros: Roteiro = {},
) {
  const falso = criarPdvFalso({ ...outros, ...comOrcamentos(orcamentos, balcao) });
  const { feitas } = await abrirPagina(falso);
  return feitas;
}

// The panel sits 4 below the button (156 + 4 = 160) and stays 8 away from the window's edges. At
// left 1100 it would overflow, so it moves to 1366 - 8 - 320 = 1038. With the button's bottom at
// 552 too little is left below, and it opens above: 500 - 4 - 450 = 46. The small window cuts both
// sizes: 300 - 16 = 284 wide and 400 - 160 - 8 = 232 high.
test('the situations open where there is room, inside the window', () => {
  const botao = { left: 984, top: 104, bottom: 156, width: 262 };
  const janela = { innerWidth: 1366, innerHeight: 768 };
  expect(lugarDasSituacoes(botao, janela)).toEqual({ width: 320, maxHeight: 450, top: 160, left: 984 });
  expect(lugarDasSituacoes({ ...botao, left: 1100 }, janela).left).toBe(1038);
  expect(lugarDasSituacoes({ ...botao, top: 500, bottom: 552 }, janela)).toMatchObject({
    maxHeight: 450,
    top: 46,
  });
  expect(lugarDasSituacoes(botao, { innerWidth: 300, innerHeight: 400 })).toEqual({
    width: 284,
    maxHeight: 232,
    top: 160,
    left: 8,
  });
});

// A gap of 2 separates menu and row. Under the first row it opens at 236 + 2 = 238. Under the
// second it would end at 588 + 150 = 738, past 620, so it goes above: 550 - 2 - 150 = 398.
test.each([
  [{ top: 200, bottom: 236 }, 238],
  [{ top: 550, bottom: 586 }, 398],
  // Neither under nor over the button: as low as the window lets it.
  [{ top: 100, bottom: 586 }, 588],
])('the menu of the row at %j opens at %i', (ancora, topo) => {
  expect(topoDoMenu({ ...ancora, direita: 0 }, 150, 620, 768)).toBe(topo);
});

// The names come in a fixed order, not in the order of choice, and from three on only their count
// is shown. In the 44-digit key the series is the three digits after the model (001) and the
// number the nine after those (000004518). A key that is one digit short gives an empty text.
test('names chosen situations and the note of a sale', () => {
  expect(resumoDasSituacoes(['NFCE', 'FATURADO'])).toBe('Faturados, NFC-e');
  expect(resumoDasSituacoes(['NFCE', 'FATURADO', 'PENDENTE'])).toBe('3 situações');
  expect(resumoDasSituacoes([])).toBe('Todas as situações');
  expect(numeroSerieDaChave('35260399999999000191650010000045181407182638')).toBe('Nº 4518, série 1');
  expect(numeroSerieDaChave('3526039999999900019165001000004518140718263')).toBe('');
});

describe('list', () => {
  // Takes the page size out of the first argument of each list request; growing the list shows as
  // a larger size, not as a second page.
  const pedidas = (chamadas: unknown[][]) =>
    chamadas.map(([filtro]) => (filtro as FiltroOrcamentos).porPagina);

  // Thirty of the 41 quotes are loaded at first. The last arrow ends on index 30, the first row
  // that was not among them, so the key must not be lost while the larger list is fetched.
  test('grows near its end, and the arrow key goes on to the first new row', async () => {
    const feitas = await abrir();
    expect(screen.getByText('Exibindo 30 de 41 registros')).toBeTruthy();
    for (const passo of ['PageDown', 'PageDown']) await tecla(passo);
    expect(pedidas(feitas('balcao.orcamentos'))).not.toContain(60);
    for (let i = 0; i < 10; i++) await tecla('ArrowDown');
    expect(pedidas(feitas('balcao.orcamentos')).at(-1)).toBe(60);
    expect(selecionado()).toBe(String(ORCAMENTOS[30]!.numero).padStart(6, '0'));
    expect(screen.queryByText('Role para ver mais')).toBeNull();
  });

  // With both heights at 400 there is nothing to scroll, so no scrolling could ever ask for more
  // rows. The list has to notice this without any input.
  test('fills a tall window by itself', async () => {
    visto.scrollHeight = 400;
    const feitas = await abrir();
    expect(pedidas(feitas('balcao.orcamentos')).at(-1)).toBe(60);
  });

  // Each request waits for its own entry in respostas, which lets the test answer them in any
  // order.
  test('shows only the answer to what was asked last', async () => {
    const respostas: (() => void)[] = [];
    // The ordinary handler is kept, so a held request still gets the answer that fits its own
    // filter once it is let go.
    const roteiro = comOrcamentos().balcao!.orcamentos!;
    await abrir(ORCAMENTOS, {
      orcamentos: async filtro => {
        await new Promise<void>(pronto => respostas.push(pronto));
        return roteiro(filtro);
      },
    });
    await tecla('F8');
    escrever(document.activeElement as HTMLElement, '1285');
    await tecla('Enter');
    // The newest request is answered first. The older ones follow below, and their full lists must
    // not replace the single row found; resolving the newest promise a second time does nothing.
    await act(async () => respostas.at(-1)!());
    await act(async () => {
      for (const responder of respostas) responder();
    });
    expect(screen.getByText('Exibindo 1 de 1 registro')).toBeTruthy();
  });

  // The first two strings only fill in the title; chega decides whether the held search succeeds
  // or throws.
  test.each([
    ['for the quote that was looked for', 'the list arrives', true],
    ['for none', 'it does not', false],
  ])('keeps the keys that follow a search %s when %s', async (_, __, chega) => {
    // Does nothing until a search is under way, when the handler puts the resolver of that search
    // here.
    let responder = () => {};
    const roteiro = comOrcamentos().balcao!.orcamentos!;
    const feitas = await abrir(ORCAMENTOS, {
      orcamentos: async filtro => {
        // Only requests with a search text are held, so the first list loads normally and has a
        // chosen row that F5 could wrongly take.
        if (filtro.busca) await new Promise<void>(pronto => (responder = pronto));
        if (filtro.busca && !chega) throw new Error('O banco está ocupado.');
        return roteiro(filtro);
      },
    });
    // Skips the first four rows, so the quote looked for is not the one already chosen, and takes
    // an open one for F5 to convert.
    const procurado = ORCAMENTOS.find(({ situacao }, i) => i > 3 && situacao === 'ABERTO')!;
    await tecla('F8');
    escrever(document.activeElement as HTMLElement, String(procurado.numero));
    await tecla('Enter');
    // F5 comes while the search is unanswered. It has to wait: converting now would charge the row
    // chosen before the search.
    await tecla('F5');
    expect(feitas('balcao.converter')).toEqual([]);
    await act(async () => responder());
    // The kept F5 runs some time after the list arrives, hence the polling. The return ends this
    // case here; the lines below are for the failed search.
    if (chega) return await expect.poll(() => feitas('balcao.converter')).toEqual([[procurado.id]]);
    // The list has its keys back, and no quote is taken for the one that was looked for.
    for (const key of ['ArrowDown', 'F6']) await tecla(key);
    // The dialog proves that F6 reached the list, and the last check proves that the earlier F5
    // was dropped rather than kept for later.
    expect(await screen.findByRole('dialog')).toBeTruthy();
    expect(feitas('balcao.converter')).toEqual([]);
  });

  // Types into the search field without Enter, so the cases below start with a text that has not
  // been confirmed.
  const procurar = async (texto: string) => {
    await tecla('F8');
    await digitar(texto);
  };
  const teclar = async (...teclas: string[]) => {
    for (const key of teclas) await tecla(key);
  };
  // Each row gives a way to search and the number of the quote that F5 may then charge. It is
  // undefined where the text leaves open which quote is meant: "123" occurs only inside documents,
  // and "a" fits several customers.
  test.each<[string, () => Promise<unknown>, string | undefined]>([
    ['a number in other customers’ documents', () => procurar('123'), undefined],
    ['a number with leading zeros', () => procurar('0000001285'), '1285'],
    ['a name', () => procurar('maria'), '1285'],
    ['a name of several customers, whom nobody has seen yet', () => procurar('a'), undefined],
    ['a whole document', () => procurar('12345678909'), '1285'],
    ['a search that was emptied', () => procurar('maria').then(() => procurar('')), undefined],
    ['a row chosen since', () => procurar('1285').then(() => teclar('ArrowDown')), '1287'],
    [
      'a row chosen after the search, confirmed again',
      () => procurar('123').then(() => teclar('Enter', 'ArrowDown', 'ArrowDown', 'Enter')),
      '1285',
    ],
    [
      'the same number typed again',
      () =>
        procurar('1285')
          .then(() => teclar('Enter'))
          .then(() => procurar('12'))
          .then(() => procurar('1285')),
      '1285',
    ],
  ])('F5 charges the quote that is meant by %s, or none', async (_, procurado, numero) => {
    // The conversion is refused, so both outcomes end in a notice on this page: one about no
    // selection, the other the refusal. Waiting for either shows that F5 has been dealt with
    // before the calls are compared.
    const feitas = await abrir(ORCAMENTOS, {
      converter: async () => ({ ok: false, erro: 'O caixa não respondeu.' }),
    });
    await procurado();
    await teclar('F5');
    await act(() => vi.waitFor(() => expect(aviso()).toMatch(/Nenhum orçamento|não respondeu/)));
    expect(feitas('balcao.converter')).toEqual(numero ? [[`orcamento-${numero}`]] : []);
  });

  test('chooses no other quote when the chosen one leaves the list', async () => {
    // A copy, because the test changes the array in place and ORCAMENTOS is shared with the other
    // tests.
    const orcamentos = [...ORCAMENTOS];
    await abrir(orcamentos);
    await tecla('ArrowDown');
    // The page reads its list again when the window gets the focus.
    const reler = () => act(async () => void window.dispatchEvent(new Event('focus')));
    // The new quote pushes 1286 from index 1 to index 2. The choice has to follow the quote and
    // not stay at its old position.
    orcamentos.unshift(orcamento({ id: 'novo', numero: 1288 }));
    await reler();
    expect(selecionado()).toBe('001286');
    // Index 2 now holds 1286, the chosen quote. Once it is gone no row is chosen, so a following
    // key cannot act on a neighbour by accident.
    orcamentos.splice(2, 1);
    await reler();
    expect(selecionado()).toBeUndefined();
  });

  // The search text is typed but not confirmed. Applying the situations sends both in one request,
  // and the focus returns to the button that opened the panel.
  test('applies typed text and dates together with the situations', async () => {
    const feitas = await abrir();
    await tecla('F8');
    escrever(document.activeElement as HTMLElement, 'palmeiras');
    const situacao = screen.getByRole('button', { name: /^Situação/ });
    situacao.focus();
    await tecla('ArrowDown');
    escrever(document.activeElement as HTMLElement, 'nfc');
    await tecla('Enter');
    await tecla('Enter');
    await tecla('ArrowUp');
    expect(document.activeElement).toBe(screen.getByRole('checkbox', { name: /NFC-e/, checked: true }));
    await clicar('Aplicar');
    expect(feitas('balcao.orcamentos').at(-1)).toEqual([
      expect.objectContaining({ busca: 'palmeiras', situacoes: ['NFCE'] }),
    ]);
    expect(document.activeElement).toBe(situacao);

    await tecla('ArrowDown');
    await clicar('Limpar');
    // The panel is opened again and a box is ticked, but a press outside closes it without
    // applying. The button therefore still names all situations.
    await tecla('ArrowDown');
    await act(async () => void fireEvent.click(screen.getByRole('checkbox', { name: /Cancelados/ })));
    await act(async () => void fireEvent.pointerDown(document.body));
    expect(screen.queryByRole('dialog')).toBeNull();
    expect(situacao.textContent).toBe('Todas as situações');
  });

  test('refuses a period that ends before it starts', async () => {
    const feitas = await abrir();
    // Counted after opening, so the later comparison shows only whether the refused period caused
    // a request.
    const antes = feitas('balcao.orcamentos').length;
    escrever(screen.getByLabelText('Data final'), '01/01/2020');
    await clicar('Filtrar');
    expect(aviso()).toBe('Erro A data inicial está depois da data final.');
    expect(feitas('balcao.orcamentos').length).toBe(antes);
  });

  // 31 February does not exist, so at Enter the field goes back to the value it had before the
  // typing.
  test('puts the day that counts back in place of one that does not exist', async () => {
    await abrir();
    const data = screen.getByLabelText<HTMLInputElement>('Data final');
    const hoje = data.value;
    data.focus();
    escrever(data, '31/02/2026');
    await tecla('Enter');
    expect(data.value).toBe(hoje);
  });

  // The movement keys must cope with an empty list, and F5 must end in a notice without calling
  // converter.
  test('asks for a selection where there is nothing to act on', async () => {
    const feitas = await abrir([]);
    for (const key of ['ArrowDown', 'PageUp', 'F5']) await tecla(key);
    expect(aviso()).toBe('Informação Nenhum orçamento selecionado. Use as setas ou clique na linha.');
    expect(feitas('balcao.converter')).toEqual([]);
  });

  test('turns a quote into one sale when the key is pressed twice; what follows is for the payment', async () => {
    // Read by estado at each call, so the page sees an empty sale before the conversion and the
    // converted one after it.
    let venda = vendaCom([]);
    const convertida = vendaCom(ITENS_DA_VENDA, {
      origemPedidoId: 'orcamento-1287',
      origemPedidoNumero: 1287,
    });
    const feitas = await abrir(
      ORCAMENTOS,
      {
        async converter() {
          venda = convertida;
          return { ok: true, dados: venda };
        },
        devolver: async () => ({ ok: true, dados: null }),
      },
      { venda: { estado: async () => venda } },
    );
    // The keys are sent inside one act without waiting between them. The second F5 and the digits
    // of the barcode thus arrive before the first F5 has finished, as with a fast hand or a
    // scanner.
    await act(async () => {
      for (const key of ['F5', 'F5', ...'7891000100103', 'Enter'])
        fireEvent.keyDown(document.activeElement!, { key });
    });
    // Leaving the payment gives the quote back: no product may wait for that.
    await act(() => vi.waitFor(() => expect(aviso()).toContain('F7 no orçamento inclui o produto')));
    await tecla('Escape');
    await act(() => vi.waitFor(() => expect(feitas('balcao.devolver')).toHaveLength(1)));
    expect(feitas('balcao.converter')).toEqual([['orcamento-1287']]);
  });

  // The presses fall at 0, 120 and 420 ms. The second, 120 ms after the first, counts as the same
  // request; the third, 300 ms after the second, prints again, so the counts are 1, 1 and 2.
  test('prints a quote once when the key is pressed twice, and again when it is asked later', async () => {
    const imprimir = async () => ({ ok: true, dados: { impressao: '' } }) as const;
    const feitas = await abrir(ORCAMENTOS, {}, { pedidos: { imprimir } });
    pararRelogio();
    const impressos = [];
    for (const ms of [0, 120, 300]) {
      await passar(ms);
      await tecla('F4');
      impressos.push(feitas('pedidos.imprimir').length);
    }
    expect(impressos).toEqual([1, 1, 2]);
  });

  test('logs out at Esc, but not at a second one for a panel that was still loading', async () => {
    // Never settles, which keeps the panel opened by F9 in its loading state.
    const saldoDinheiro = () => new Promise<never>(() => {});
    const feitas = await abrir(ORCAMENTOS, {}, { caixa: { saldoDinheiro } });
    // Waits 450 ms of real time. Esc straight after the panel must not log out, while the same key
    // after this pause does.
    const olhar = () => act(() => new Promise(pronto => setTimeout(pronto, 450)));
    await olhar();
    for (const key of ['F9', 'Escape', 'Escape']) await tecla(key);
    expect(feitas('sessao.encerrar')).toEqual([]);
    await olhar();
    await tecla('Escape');
    expect(feitas('sessao.encerrar')).toHaveLength(1);
  });

  // Taking a number and giving it back must come in pairs: leaving the empty quote calls
  // descartarEdicao once for the one iniciarDav. The list then stands on 1287 again.
  test('gives back the number of a new quote that is left empty', async () => {
    const feitas = await abrir(ORCAMENTOS, {
      vendedores: async () => [],
      iniciarDav: async () => ({ ok: true, dados: { numero: 1288, vendedor: null } }),
      descartarEdicao: async () => ({ ok: true, dados: null }),
    });
    for (const key of ['F2', 'Enter', 'Escape']) await tecla(key);
    expect([feitas('balcao.iniciarDav').length, feitas('balcao.descartarEdicao').length]).toEqual([1, 1]);
    expect(selecionado()).toBe('001287');
  });

  // The first row allows only the reprint, while the quote three rows down also offers a return
  // and an NF-e. The menu key and Shift+F10 have to open the same menu.
  test('offers in the menu of a row what its quote allows', async () => {
    await abrir();
    const entradas = () => screen.queryAllByRole('menuitem').map(({ textContent }) => textContent);
    await tecla('ContextMenu');
    expect(entradas()).toEqual(['Reimprimir DAV']);
    await tecla('Escape');
    for (let i = 0; i < 3; i++) await tecla('ArrowDown');
    await tecla('F10', { shiftKey: true });
    expect(entradas()).toEqual(['Reimprimir DAV', 'Devolução / Troca', 'Emitir NF-e']);
  });

  // The returned goods are worth 809,10 + 269,88 = 1.078,98, and 2.371,53 - 1.078,98 leaves
  // 1.292,55. The expected text has no spaces between the parts because textContent joins them
  // directly.
  test('shows what is left of a sale after returns', async () => {
    await abrir();
    for (let i = 0; i < 3; i++) await tecla('ArrowDown');
    // 9 of 10 packs at R$ 89,90 and 12 at R$ 22,49.
    expect(document.querySelector('.orcamentos-detalhe > footer')?.textContent).toBe(
      'TotalR$ 2.371,53Devolvido- R$ 1.078,98Líquido R$ 1.292,55',
    );
  });
});

describe('panels', () => {
  // Opens the delivery of the third row, quote 1285, by its button in the grid; the panel tests
  // rely on that number.
  const abrirEntrega = async (balcao: Roteiro['balcao'] = {}) => {
    const feitas = await abrir(ORCAMENTOS, balcao);
    await act(async () => void fireEvent.click(screen.getAllByRole('button', { name: /^Entrega:/ })[2]!));
    return feitas;
  };
  const marcarEmRota = () => act(async () => void fireEvent.click(screen.getByLabelText('Em rota')));

  // Without a person who delivers, "Em rota" is refused in the panel and nothing is sent. Once a
  // name is given, the accepted save closes the panel and reads the list exactly once more.
  test('mark a delivery at the address of the customer, once somebody takes it', async () => {
    const feitas = await abrirEntrega({ entrega: async () => ({ ok: true, dados: ORCAMENTOS[2]! }) });
    expect(screen.queryByText('Desmarcar entrega')).toBeNull();
    await marcarEmRota();
    await clicar('Marcar entrega');
    expect(screen.getByRole('alert').textContent).toBe('Informe o entregador para marcar "Em rota".');
    expect(feitas('balcao.entrega')).toEqual([]);
    escrever(screen.getByLabelText('Entregador'), 'Wilson');
    const listas = feitas('balcao.orcamentos').length;
    // Both clicks happen before the button can be drawn as disabled, so only the panel's own guard
    // keeps the second from saving again.
    await act(async () => {
      for (let i = 0; i < 2; i++) fireEvent.click(screen.getByRole('button', { name: 'Marcar entrega' }));
    });
    expect(feitas('balcao.entrega')).toEqual([
      [
        'orcamento-1285',
        {
          situacao: 'EM_ROTA',
          entregador: 'Wilson',
          observacao: '',
          endereco: 'Av. Presidente Kennedy, 2210, bloco C, portaria 2 - Jardim Paulistano',
        },
      ],
    ]);
    expect(feitas('balcao.orcamentos').length).toBe(listas + 1);
    expect(screen.queryByLabelText('Detalhes da entrega')).toBeNull();
  });

  test('silence the keys of the list, and stay open while saving', async () => {
    // Replaced when the save starts, so the test decides when the refusal arrives.
    let responder = () => {};
    const feitas = await abrirEntrega({
      entrega: () => new Promise(pronto => (responder = () => pronto({ ok: false, erro: 'Sem contato.' }))),
    });
    for (const key of ['F5', 'F6', 'ArrowDown']) await tecla(key);
    expect(feitas('balcao.converter')).toEqual([]);
    expect(selecionado()).toBe('001285');
    await clicar('Marcar entrega');
    // Pressed while the save is unanswered: the panel must stay, or the error that follows would
    // have no place to appear.
    await tecla('Escape');
    await act(async () => responder());
    expect(screen.getByRole('alert').textContent).toBe('Sem contato.');
    // The first Esc closes the panel and the second, right behind it, must not log out. The arrow
    // then moves from 1285 to 1284, which shows that the list has its keys back.
    await tecla('Escape');
    await tecla('Escape');
    expect(feitas('sessao.encerrar')).toEqual([]);
    await tecla('ArrowDown');
    expect(selecionado()).toBe('001284');
  });
});
