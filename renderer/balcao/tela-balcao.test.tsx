// @vitest-environment jsdom
import { act, fireEvent, screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import type { PaginaProdutos, PedidoLiberacao, SugestaoLiberacao } from '../../compartilhado/api';
import { abrirPagina, digitar, pararRelogio, passar } from '../../testes/apoio/pagina-aberta';
import { ACUCAR, balcao, ITENS_DO_DAV } from '../apoio/balcao';
import { produto, vendaCom } from '../apoio/dados';
import { criarPdvFalso, type Roteiro } from '../apoio/pdv-falso';

// The void matters: Vitest runs a function returned from beforeEach as a teardown.
beforeEach(() => void pararRelogio());

/**
 * Looks up the focused element again for each key, so one call can walk through several fields. A
 * bare keydown neither changes an input's value nor clicks a button in jsdom, which is why the
 * tests type and click separately.
 */
const tecla = async (...teclas: string[]) => {
  for (const key of teclas) {
    await act(async () => void fireEvent.keyDown(document.activeElement!, { key }));
    // As long as a hand needs between two keys.
    await passar(20);
  }
};
const foco = () => document.activeElement?.id;

const CODIGO = ACUCAR.codigosBarras[0]!;
/**
 * 45 products fill one page of 30 and leave 15 for a second. The row at index i has the code 500 +
 * i, so a code found in a field tells which row was taken.
 */
const LEITES = Array.from({ length: 45 }, (_, i) =>
  produto({ id: `leite-${i}`, codigo: 500 + i, descricao: `Leite ${i}` }),
);
const paginaDeLeite = (posicao: number): PaginaProdutos => ({
  produtos: LEITES.slice(posicao, posicao + 30),
  total: LEITES.length,
});

/** A counter with a quote just opened, its seller chosen. */
async function abrirDav(catalogo: Roteiro['catalogo'] = {}, vendedor = '7', outros: Roteiro = {}) {
  // The overrides for the counter are merged into the base answers, so a test names just the calls
  // it changes. Those for the catalogue must come through the first parameter: its spread stands
  // last and replaces even the paged search.
  const roteiro = balcao(ITENS_DO_DAV);
  const falso = criarPdvFalso({
    ...roteiro,
    ...outros,
    balcao: { ...roteiro.balcao, ...outros.balcao },
    catalogo: { ...roteiro.catalogo, pesquisarProdutos: async (_, de = 0) => paginaDeLeite(de), ...catalogo },
  });
  const { feitas } = await abrirPagina(falso);
  await passar(500);
  await tecla('Enter');
  await passar(400);
  // An empty seller stops here, with the quote begun and the seller's field still waiting.
  if (vendedor) {
    await digitar(vendedor);
    await tecla('Enter');
    await passar(400);
  }
  return feitas;
}

test('drops the seller step with the quote that has nothing yet', async () => {
  const feitas = await abrirDav({}, '');
  expect(foco()).toBe('vendedor-balcao');
  await tecla('Escape');
  // The recorded calls are lists of arguments, so [[]] means one call without any.
  expect([foco(), feitas('balcao.descartarEdicao')]).toEqual(['numero-balcao', [[]]]);
});

test('finds the seller by name when the code is left empty', async () => {
  const feitas = await abrirDav({}, '');
  await tecla('Enter');
  await digitar('sonia');
  await tecla('Enter');
  // The quote is begun twice: first without a seller, then with the id of the one found by name.
  expect([foco(), feitas('balcao.iniciarDav')]).toEqual(['entrada-venda', [[undefined], ['vendedor-31']]]);
});

test('enters a product scanned in the list of sellers once one is chosen, and refuses a second one at once', async () => {
  await abrirDav({}, '');
  await tecla('Enter');
  // The first code is held until there is a seller. The second finds that place taken and is
  // refused with a message of its own.
  for (const [codigo, resposta] of [
    [CODIGO, `Código ${CODIGO} lido. Ele entra depois do vendedor.`],
    ['78910017', 'O código 78910017 não entrou: escolha antes o vendedor.'],
  ] as const) {
    // Imitates a scanner on a controlled field: the keydown lets the handlers see the digit, then
    // the value grows by it.
    for (const digito of codigo) {
      await tecla(digito);
      await digitar((document.activeElement as HTMLInputElement).value + digito);
    }
    await tecla('Enter');
    await passar(100);
    // The digits must not stay behind as a search for a seller's name, in either case.
    expect(document.activeElement).toHaveProperty('value', '');
    expect(screen.getAllByText(resposta)).not.toEqual([]);
  }
  await digitar('sonia');
  await tecla('Enter');
  await passar(400);
  // Choosing the seller lets the held code into the search line, and the refused one leaves no
  // trace there.
  expect([foco(), document.querySelector<HTMLInputElement>('#entrada-venda')!.value]).toEqual([
    'quantidade-balcao',
    CODIGO,
  ]);
});

test('enters a product scanned while the seller just chosen still has the focus', async () => {
  await abrirDav();
  // Puts the focus back by hand, as if the redraw after the choice had not moved it yet.
  await act(async () => document.getElementById('vendedor-balcao')!.focus());
  // Spreading the string sends one key per character, without ever changing the field's value.
  await tecla(...CODIGO, 'Enter');
  await passar(400);
  expect(foco()).toBe('quantidade-balcao');
});

test('launches the product that waits for its quantity before one scanned while the seller is changed', async () => {
  const feitas = await abrirDav();
  await digitar(CODIGO);
  await tecla('Enter');
  // Ctrl+B goes back to the seller while the first product still waits for its quantity.
  await act(async () => void fireEvent.keyDown(document.activeElement!, { key: 'b', ctrlKey: true }));
  await passar(400);
  expect(foco()).toBe('vendedor-balcao');
  await tecla(...CODIGO, 'Enter');
  await digitar('7');
  await tecla('Enter');
  await passar(400);
  // One launch, that of the first product; the scanned one has now taken its place at the
  // quantity.
  expect(feitas('venda.lancarEntrada')).toHaveLength(1);
  expect(foco()).toBe('quantidade-balcao');
});

test('takes a short code for a product also where the number or the seller of a quote is typed', async () => {
  const feitas = await abrirDav({}, '');
  await tecla('Escape');
  // The same scan runs in both fields: the first round starts at the number and must end at the
  // seller, where the second round begins.
  for (const campo of ['numero-balcao', 'vendedor-balcao']) {
    expect(foco()).toBe(campo);
    for (const digito of '78910017') {
      await tecla(digito);
      await digitar((document.activeElement as HTMLInputElement).value + digito);
    }
    await tecla('Enter');
    await passar(400);
  }
  // No quote was looked up by number, so the eight digits typed there were not read as one.
  expect([foco(), feitas('balcao.recuperarNumero')]).toEqual(['vendedor-balcao', []]);
  expect(screen.getByText(/escolha antes o vendedor/)).toBeTruthy();
});

test('shows the next operator neither the number nor the seller of a quote that was left', async () => {
  await abrirDav();
  await act(async () => screen.getByText('Sair').click());
  await digitar('1');
  await tecla('Enter', 'Enter');
  await passar(400);
  const campos = ['numero-balcao', 'vendedor-balcao'].map(
    id => document.querySelector<HTMLInputElement>(`#${id}`)!.value,
  );
  // Both fields must be empty, not just hidden, since the next operator starts on the same screen.
  expect([foco(), ...campos]).toEqual(['numero-balcao', '', '']);
});

test('a scan overtakes the search, whose late page shows nowhere', async () => {
  // Keeps the resolver of the pending search, so that the test decides when the page arrives.
  let responder = (_: PaginaProdutos) => {};
  const pesquisarProdutos = () =>
    new Promise<PaginaProdutos>(pronto => {
      responder = pronto;
    });
  const feitas = await abrirDav({ pesquisarProdutos });
  await digitar('lei');
  // The search waits for 150 ms without typing: at 149 nothing was asked, and one more sends the
  // request.
  await passar(149);
  expect(feitas('catalogo.pesquisarProdutos')).toEqual([]);
  await passar(1);
  expect(feitas('catalogo.pesquisarProdutos')).toEqual([['lei', 0, 30]]);
  await digitar(CODIGO);
  await tecla('Enter');
  // The page arrives after the scan was confirmed, so it must neither open the list nor take the
  // focus.
  await act(async () => responder(paginaDeLeite(0)));
  await passar(400);
  expect([foco(), screen.queryByText('Leite 0')]).toEqual(['quantidade-balcao', null]);
  await tecla('Enter');
  // With the product itself: its code may be another one's barcode.
  expect(feitas('venda.lancarEntrada')).toEqual([[`1*${CODIGO}`, null, null, ACUCAR.id]]);
});

test('lists everything at an empty Enter, 30 at a time, and takes the row that the arrows chose', async () => {
  const feitas = await abrirDav();
  await tecla('Enter', 'PageDown', 'PageDown', 'ArrowDown');
  // The arguments are the text, the offset and the page size. The second page is asked for before
  // the choice passes the 30 rows already there.
  expect(feitas('catalogo.pesquisarProdutos')).toEqual([
    ['', 0, 30],
    ['', 30, 30],
  ]);
  await tecla('Enter');
  await passar(400);
  const campos = ['entrada-venda', 'quantidade-balcao'].map(
    id => document.querySelector<HTMLInputElement>(`#${id}`)!.value,
  );
  // Code 525 is the row at index 25, where both PageDowns and the arrow led; the quantity starts
  // at 1.
  expect([foco(), ...campos]).toEqual(['quantidade-balcao', '525', '1']);
  expect(screen.queryByText('Leite 0')).toBeNull();
});

test('goes by the code although its list is open, unless the arrows chose a row', async () => {
  const feitas = await abrirDav();
  await digitar('3');
  await passar(200);
  expect(screen.getAllByText('Leite 0')).toHaveLength(2);
  await tecla('Enter');
  // The list is open with a row of its own, yet Enter looks up the typed 3.
  expect(feitas('catalogo.detalheProdutoPorCodigo').at(-1)).toEqual(['3']);
  await digitar('31');
  await passar(200);
  await tecla('ArrowDown', 'Enter');
  // One arrow moves the choice from the first row to index 1, hence 501 and not the typed 31.
  expect(document.querySelector<HTMLInputElement>('#entrada-venda')!.value).toBe('501');
  // The choice was for that one time.
  await tecla('Enter');
  await passar(400);
  // Counts the lookups so far, so that the last check sees just those made by the second 31.
  const antes = feitas('catalogo.detalheProdutoPorCodigo').length;
  await digitar('31');
  await tecla('Enter');
  expect(feitas('catalogo.detalheProdutoPorCodigo').slice(antes)).toEqual([['31']]);
});

test('saves no quote without the product that still waits for its quantity', async () => {
  const feitas = await abrirDav();
  await digitar(CODIGO);
  await tecla('Enter', 'Enter');
  await digitar(CODIGO);
  await tecla('Enter');
  // Four decimals are refused: the focus stays at the quantity and the count of launches remains
  // at the first product's.
  await digitar('1,2345');
  await tecla('Enter');
  expect([foco(), feitas('venda.lancarEntrada').length]).toEqual(['quantidade-balcao', 1]);
  await tecla('F2');
  expect(screen.getByText(/Falta lançar o produto pendente/)).toBeTruthy();
  // Escape gives up the pending product, and the same F2 then opens the payment form.
  await tecla('Escape', 'F2');
  expect(screen.getByRole('dialog').getAttribute('aria-label')).toBe('Forma de pagamento do orçamento');
});

test.each(['Observações (saem no papel do DAV)', 'Entrega'])(
  'neither saves a quote by a product scanned at "%s", nor loses the product',
  async campo => {
    const formaPagamento = async () => ({ ok: true, dados: vendaCom(ITENS_DO_DAV) }) as const;
    const feitas = await abrirDav({}, '7', { balcao: { formaPagamento } });
    await digitar(CODIGO);
    // The first two Enters launch the product, F2 opens the payment form, and the last two choose
    // a form and accept its value.
    await tecla('Enter', 'Enter', 'F2', 'Enter', 'Enter');
    await act(async () => (document.activeElement as HTMLElement).click());
    act(() => screen.getByLabelText(campo).focus());
    await tecla(...CODIGO, 'Enter');
    expect(screen.getByRole('dialog').getAttribute('aria-label')).toBe('Gravar DAV');
    // Waits until an Enter no longer counts as the second half of a double press, so that the
    // refusal below is due to the waiting product alone.
    await passar(300);
    // Saved now, the quote would leave it to the next customer's.
    await tecla('Enter');
    expect(screen.getAllByText(/Esc volta ao orçamento e ele entra/)).not.toEqual([]);
    expect(feitas('balcao.gravarDav')).toEqual([]);
    await tecla('Escape');
    await passar(400);
    // Back in the quote, the held code is looked up and stops at its quantity like any other scan.
    expect([foco(), feitas('catalogo.detalheProdutoPorCodigo').at(-1)]).toEqual([
      'quantidade-balcao',
      [CODIGO],
    ]);
  },
);

test('saves no quote by the Enter that accepted its payment form, pressed twice', async () => {
  // With a customer already on the sale, the saving has nothing left to ask for, so a stray Enter
  // would be enough to save.
  const comCliente = vendaCom(ITENS_DO_DAV, { clienteId: 'cliente-1', clienteNome: 'Helena Prado' });
  const feitas = await abrirDav({}, '7', {
    balcao: {
      formaPagamento: async () => ({ ok: true, dados: comCliente }),
      gravarDav: async () => ({ ok: false, erro: 'Sem resposta do caixa do balcão.' }),
    },
  });
  await digitar(CODIGO);
  // One Enter more than the payment form needs, followed by the click on what has the focus.
  await tecla('Enter', 'Enter', 'F2', 'Enter', 'Enter', 'Enter');
  await act(async () => (document.activeElement as HTMLElement).click());
  expect(screen.getByRole('dialog').getAttribute('aria-label')).toBe('Gravar DAV');
  // Comes right after the dialog opened and must be ignored; the same key 300 ms later saves
  // exactly once.
  await tecla('Enter');
  expect(feitas('balcao.gravarDav')).toEqual([]);
  await passar(300);
  await tecla('Enter');
  expect(feitas('balcao.gravarDav')).toHaveLength(1);
});

test('asks the supervisor for a debt above the limit, and goes on to the saving once it is released', async () => {
  const liberacao = { acao: 'VENDA_PRAZO', titulo: 'Acima do limite', contexto: {} } as SugestaoLiberacao;
  const pedido = { id: 'pedido-1', status: 'PENDENTE' } as PedidoLiberacao;
  const feitas = await abrirDav({}, '7', {
    balcao: {
      // Refuses while no release id comes with the call and accepts as soon as there is one, so
      // the second attempt proves that the id was passed on.
      formaPagamento: async (_, liberacaoId) =>
        liberacaoId
          ? { ok: true, dados: vendaCom(ITENS_DO_DAV) }
          : { ok: false, erro: 'Limite disponível insuficiente.', liberacao },
      gravarDav: async () => ({ ok: false, erro: 'Sem resposta do caixa do balcão.' }),
    },
    liberacao: {
      pedir: async () => ({ ok: true, dados: pedido }),
      porPin: async () => ({ ok: true, dados: { ...pedido, status: 'APROVADO' } }),
      estado: async () => ({
        pedidos: [{ ...pedido, status: 'APROVADO' }],
        bloqueioPinAte: null,
        temFiscalComPin: true,
      }),
    },
  });
  await digitar(CODIGO);
  await tecla('Enter', 'Enter', 'F2', 'Enter', 'Enter');
  await act(async () => (document.activeElement as HTMLElement).click());
  fireEvent.change(screen.getByLabelText('Senha do fiscal'), { target: { value: '4321' } });
  await tecla('Enter');
  // The first attempt carries no release; the second is made without another confirmation and
  // carries the id of the approved request.
  expect(feitas('balcao.formaPagamento').map(([, id]) => id)).toEqual([undefined, 'pedido-1']);

  // Refused, nothing typed is lost, and the next Enter tries again.
  await digitar('Lourdes');
  await tecla('Enter', 'Enter');
  await tecla('Enter');
  const nome = screen.getByLabelText<HTMLInputElement>(/Nome do cliente/);
  // Two attempts to save were made and both failed, yet the typed name is still in its field.
  expect([nome.value, feitas('balcao.gravarDav').length]).toEqual(['Lourdes', 2]);
});
