// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import type { ReactNode } from 'react';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { Cliente, PaginaProdutos } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import { criarPrograma } from '../aplicacao/criar-programa';
import { PRODUTOS, produto } from '../apoio/dados';
import { criarPdvFalso, type Roteiro } from '../apoio/pdv-falso';
import { ContextoPrograma } from '../programa/programa';
import { OverlayClienteDaVenda } from './cliente-da-venda';
import { ConsultaProdutos } from './consulta-produtos';

// Only these two timers are faked, so the pause after typing passes when a test calls passar,
// while promises settle as usual. The storage is emptied because the page size is read from it.
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  localStorage.clear();
});
afterEach(async () => {
  // No key that still waits comes in the next test.
  await passar(50);
  // Comes after the waiting keys have run and before the real timers return, since passar needs
  // the fake ones.
  cleanup();
  vi.useRealTimers();
});

/**
 * The async act lets answers that are ready at once be drawn before the test goes on. The array
 * returned keeps growing with later calls, so a test can compare it at its end.
 */
async function abrir(elemento: ReactNode, roteiro: Roteiro = {}) {
  const falso = criarPdvFalso(roteiro);
  await act(async () => {
    render(<ContextoPrograma value={criarPrograma(falso.pdv)}>{elemento}</ContextoPrograma>);
  });
  return falso.chamadas;
}

/**
 * Keys go to whatever has the focus, so a test that types after an Enter also proves that the
 * focus moved.
 */
const tecla = (key: string, resto = {}) =>
  act(async () => void fireEvent.keyDown(document.activeElement!, { key, ...resto }));
/**
 * Sets the whole value in one change, replacing what stood there, and sends no key events.
 */
const digitar = (value: string) =>
  act(async () => void fireEvent.change(document.activeElement!, { target: { value } }));
const passar = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
/**
 * Reads the second cell of each row, heading included: "Descrição" comes first, and a length of 3
 * means two products.
 */
const nomes = () =>
  screen.queryAllByRole<HTMLTableRowElement>('row').flatMap(linha => linha.cells[1]?.textContent ?? []);

/** Answers that come when the test says so. */
function respostas<T>() {
  // Kept in the order of the requests, so a position names a request and a test can answer them
  // out of order.
  const pendentes: ((valor: T) => void)[] = [];
  return {
    pedir: () => new Promise<T>(responder => pendentes.push(responder)),
    responder: (posicao: number, valor: T) => act(async () => pendentes[posicao]!(valor)),
  };
}

describe('product search', () => {
  const daConsulta = (parte: { termo?: string; balcao?: boolean } = {}) => {
    const onSelecionar = vi.fn();
    const elemento = (
      <ConsultaProdutos
        termoInicial={parte.termo ?? ''}
        balcao={parte.balcao ?? false}
        onFechar={() => {}}
        onSelecionar={onSelecionar}
      />
    );
    return { elemento, onSelecionar };
  };

  test('searches at once at an Enter after typing, and applies it to the new answer', async () => {
    const { elemento, onSelecionar } = daConsulta({ termo: 'leite' });
    const cafe = produto({ id: 'cafe', descricao: 'Café' });
    const chamadas = await abrir(elemento, {
      catalogo: {
        pesquisarProdutos: async termo =>
          termo === 'leite' ? { produtos: PRODUTOS, total: PRODUTOS.length } : { produtos: [cafe], total: 1 },
      },
    });
    // The pause after typing is 250 ms, so this sends the first search.
    await passar(250);
    await digitar('7891000400106');
    // No time has passed since typing: Enter itself sends the search and waits for its answer
    // before moving on to the quantity.
    await tecla('Enter');
    expect(document.activeElement).toBe(screen.getByLabelText('Quantidade'));
    // A blank quantity means one unit, so the total equals the unit price.
    await digitar(' ');
    expect(screen.getByText('Total').textContent).toBe(`Total${formatarReais(cafe.precoVendaCentavos)}`);
    await digitar('1,5');
    await tecla('Enter');
    expect(onSelecionar.mock.calls).toEqual([[cafe, '1,5']]);
    // Long enough for a pending pause to end. The search sent by Enter must not be sent a second
    // time by the timer.
    await passar(1000);
    expect(chamadas).toEqual([
      ['catalogo.pesquisarProdutos', 'leite', 0, 30],
      ['catalogo.pesquisarProdutos', '7891000400106', 0, 30],
    ]);
  });

  // Requests are numbered from 0 in the order sent: "le" is 0, "leite" is 1, its further rows are
  // 2, "leite c" is 3 and its further rows are 4.
  test('lets no late answer replace a newer one, nor one with more lines', async () => {
    const { pedir, responder } = respostas<PaginaProdutos>();
    await abrir(daConsulta({ termo: 'le' }).elemento, { catalogo: { pesquisarProdutos: pedir } });
    await passar(250);
    await digitar('leite');
    await passar(250);
    await responder(1, { produtos: PRODUTOS.slice(0, 2), total: 3 });
    // Comes after the answer to "leite" and must be dropped, though it was asked for first.
    await responder(0, { produtos: PRODUTOS.slice(5), total: 5 });
    expect(nomes()).toEqual(['Descrição', 'Leite Integral Caixa 1L', 'Leite Desnatado Caixa 1L']);

    // With 2 of 3 rows listed, the highlight is near the end, so this key asks for more rows. That
    // request is still open when the text changes.
    await tecla('ArrowDown');
    await digitar('leite c');
    await passar(250);
    await responder(3, { produtos: [PRODUTOS[6]!], total: 2 });
    // More rows for the old text must not be added below the row that answers the new one.
    await responder(2, { produtos: [PRODUTOS[2]!], total: 3 });
    expect(nomes()).toEqual(['Descrição', 'Leite Condensado Caixa 395g']);
    await tecla('ArrowDown');
    await responder(4, { produtos: [PRODUTOS[7]!], total: 2 });
    // The heading, the first row and the one just added.
    expect(nomes()).toHaveLength(3);
  });

  test('adds no line twice when a key comes between an answer and its drawing', async () => {
    const { pedir, responder } = respostas<PaginaProdutos>();
    const chamadas = await abrir(daConsulta({ termo: 'leite' }).elemento, {
      catalogo: { pesquisarProdutos: pedir },
    });
    await passar(250);
    await responder(0, { produtos: PRODUTOS.slice(0, 2), total: 4 });
    const resto = { produtos: PRODUTOS.slice(2, 4), total: 4 };
    await tecla('ArrowDown');
    // The outer act holds back the drawing, so the second ArrowDown still sees two rows and can
    // ask again for the two that have already come.
    await act(async () => {
      await responder(1, resto);
      await tecla('ArrowDown');
    });
    // The repeated request is allowed but not required. If it was sent, its answer must be ignored
    // because the list has already grown from 2 to 4 rows.
    if (chamadas.length > 2) await responder(2, resto);
    expect(nomes()).toHaveLength(1 + 4);
  });

  test('lists everything at an empty Enter, and turns the pages within what there is', async () => {
    // The calls below ask for 20 rows a page in spite of this stored value.
    localStorage.setItem('consulta-por-pagina', '50');
    const chamadas = await abrir(daConsulta({ termo: ' % ' }).elemento, {
      catalogo: { listarProdutos: async () => ({ produtos: PRODUTOS, total: 45 }) },
    });
    // Pressed before the 250 ms are over, so the pending search for " % " is cancelled and only
    // list calls are recorded.
    await tecla('Enter');
    // With 45 products at 20 a page there are 3 pages. PageUp stays on 1, two PageDown reach 3 and
    // the last one stays there, so four keys add only two requests to the first.
    for (const key of ['PageUp', 'PageDown', 'PageDown', 'PageDown']) await tecla(key);
    expect(screen.getByText('Página 3 de 3 (45 produtos)')).toBeTruthy();
    expect(chamadas).toEqual([1, 2, 3].map(pagina => ['catalogo.listarProdutos', pagina, 20]));
  });

  test('refuses a wrong quantity, and moves a code scanned into its field to the search', async () => {
    const { elemento, onSelecionar } = daConsulta({ termo: 'leite' });
    await abrir(elemento);
    await tecla('Enter');
    // The day's summary, which has no place here.
    await tecla('F5', { ctrlKey: true });
    // Each of these reads as 0 and is refused. The focus returns to the quantity field each time,
    // which is where the next value has to land.
    for (const errada of ['1,2345', '0', 'x']) {
      await digitar(errada);
      await tecla('F5');
      expect(screen.getByRole('alert').textContent).toContain('Quantidade inválida.');
    }
    // Eight digits in the quantity field are taken for a code: the text moves to the search
    // together with the focus, and nothing is selected.
    await digitar('78910004');
    expect(document.activeElement).toHaveProperty('value', '78910004');
    expect(document.activeElement).toBe(screen.getByLabelText('Código de barras, código ou descrição'));
    expect(onSelecionar).not.toHaveBeenCalled();
  });

  test('lengthens the list downwards at the counter, and selects at the first Enter', async () => {
    const cem = Array.from({ length: 100 }, (_, i) => produto({ id: `p${i}`, descricao: `Produto ${i}` }));
    const { elemento, onSelecionar } = daConsulta({ balcao: true });
    const chamadas = await abrir(elemento, {
      catalogo: {
        listarProdutos: async pagina => ({
          produtos: pagina === 1 ? cem : [produto({ id: 'último' })],
          total: 101,
        }),
      },
    });
    // Each PageDown goes 12 rows down. The eighth reaches row 96, within 5 of the last one (99),
    // which brings page 2; the ninth would reach 108 and stops at 100, the only row of that page.
    for (let i = 0; i < 9; i++) await tecla('PageDown');
    await tecla('Enter');
    expect(onSelecionar.mock.calls[0]![0].id).toBe('último');
    // Two calls only: with all 101 rows listed, reaching the end asks for nothing more.
    expect(chamadas).toEqual([1, 2].map(pagina => ['catalogo.listarProdutos', pagina, 100]));
  });
});

describe('customer of the sale', () => {
  const cliente = (id: string): Cliente => ({
    id,
    codigo: 1,
    nome: id,
    apelido: null,
    cpfCnpj: null,
    enderecoTexto: null,
    limiteCreditoCentavos: 0,
    saldoDevedorCentavos: 0,
    crediarioBloqueado: false,
    limiteDisponivelCentavos: 0,
  });
  // By default an empty Enter doesn't unlink the customer; the last test turns that on.
  const doCliente = (vinculado: string | null, enterVazioDesvincula = false) => {
    const onVincular = vi.fn();
    const onDefinirCpf = vi.fn();
    const elemento = (
      <OverlayClienteDaVenda
        clienteVinculadoId={vinculado}
        enterVazioDesvincula={enterVazioDesvincula}
        onFechar={() => {}}
        onVincular={onVincular}
        onDefinirCpf={onDefinirCpf}
      />
    );
    return { elemento, onVincular, onDefinirCpf };
  };

  test('waits at Enter for the answer to the typed name instead of taking the customer before it', async () => {
    const { pedir, responder } = respostas<Cliente[]>();
    const { elemento, onVincular } = doCliente(null);
    await abrir(elemento, { catalogo: { buscarClientes: pedir } });
    // Answers the request made on opening, so a customer is already listed when the name is typed.
    await responder(0, [cliente('outro')]);
    await digitar('helena');
    await tecla('Enter');
    // The second Enter comes while the first still waits. Together they must link the customer
    // once, and only after the answer.
    await tecla('Enter');
    expect(onVincular).not.toHaveBeenCalled();
    await responder(1, [cliente('helena')]);
    expect(onVincular.mock.calls).toEqual([['helena']]);
  });

  // The same number is typed while the search finds nobody, never answers, or finds a customer. In
  // each case the note's field must already hold it, whatever the search says.
  test.each([
    ['unknown', async () => [], 'Nenhum cliente para "52998224725". Tab: CPF só na nota.'],
    ['still looked for', () => new Promise<Cliente[]>(() => {}), 'Procurando...'],
    ['registered', async () => [cliente('helena')], 'helena'],
  ])(
    'takes the CPF of somebody %s to the note, without typing it again',
    async (_, buscarClientes, texto) => {
      const { elemento, onDefinirCpf } = doCliente(null);
      await abrir(elemento, { catalogo: { buscarClientes } });
      await digitar('52998224725');
      expect(screen.getByText(texto)).toBeTruthy();
      const campo = screen.getByLabelText<HTMLInputElement>('CPF ou CNPJ na nota (sem cadastro)');
      await act(async () => campo.focus());
      // Typed again, it replaces this one.
      expect([campo.selectionStart, campo.selectionEnd]).toEqual([0, 11]);
      await tecla('Enter');
      expect(onDefinirCpf.mock.calls).toEqual([['52998224725']]);
    },
  );

  test('removes the customer at Delete or, at the counter, an empty Enter, and the CPF when it is empty', async () => {
    const { elemento, onVincular, onDefinirCpf } = doCliente('helena', true);
    await abrir(elemento);
    // The field is still empty, so this Enter gives the first null; Delete gives the second, even
    // with "jo" typed.
    await tecla('Enter');
    await digitar('jo');
    await tecla('Delete');
    expect(onVincular.mock.calls).toEqual([[null], [null]]);
    screen.getByLabelText('CPF ou CNPJ na nota (sem cadastro)').focus();
    // "jo" was not carried over to this field, so Enter finds it empty and removes the CPF.
    await tecla('Enter');
    await digitar('529.982.247-25');
    await tecla('Enter');
    // The number is handed on as typed, with its dots and dash.
    expect(onDefinirCpf.mock.calls).toEqual([[null], ['529.982.247-25']]);
  });
});
