// @vitest-environment jsdom
import { act, fireEvent, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import type { Produto } from '../../compartilhado/api';
import { abrirPagina, digitar, tecla } from '../../testes/apoio/pagina-aberta';
import { ITENS_DA_VENDA, produto, vendaCom } from '../apoio/dados';
import { criarPdvFalso } from '../apoio/pdv-falso';

/**
 * The sale is fixed: accepted changes answer with it unaltered, so these tests judge the recorded
 * calls and the state of the dialog, not new figures.
 */
const VENDA = vendaCom(ITENS_DA_VENDA);
const aceita = async () => ({ ok: true, dados: VENDA }) as const;

// Each row gives the shortcut, the typed text, the call to watch and its expected arguments; null
// means the text is refused with the notice that follows. Amounts travel as integers: "2,5"
// becomes 2500, "7,5%" becomes 750 and "4,99" becomes 499. The trailing undefined for quantity and
// item discount is the release id, absent on a first attempt.
test.each<
  [abrir: [string, object?], texto: string, chamada: string, dados: unknown[] | null, aviso?: string]
>([
  [['F6'], '2,5', 'venda.alterarQuantidade', ['item-9', 2500, 'MANUAL', undefined]],
  [['F6'], '12345678', 'venda.alterarQuantidade', null, 'Quantidade inválida'],
  [['d', { ctrlKey: true }], '7,5%', 'venda.descontoItemPercentual', ['item-9', 750, undefined]],
  [
    ['D', { ctrlKey: true, shiftKey: true }],
    'x',
    'venda.descontoVendaPercentual',
    null,
    'Percentual inválido',
  ],
  [['p', { ctrlKey: true }], '4,99', 'venda.alterarPreco', ['item-9', 499, undefined]],
  [['p', { ctrlKey: true }], '-1', 'venda.alterarPreco', null, 'Preço inválido'],
])('handles %j with "%s"', async ([key, resto], texto, chamada, dados, aviso) => {
  const { feitas } = await abrirPagina(
    criarPdvFalso({
      venda: {
        estado: async () => VENDA,
        alterarQuantidade: aceita,
        alterarPreco: aceita,
        descontoItemPercentual: aceita,
      },
    }),
  );
  await tecla(key, resto);
  fireEvent.change(document.activeElement!, { target: { value: texto } });
  // A second Enter comes before the answer.
  const campo = document.activeElement!;
  // Both keys are fired inside one act, so the second arrives while the first request is still
  // pending.
  await act(async () => {
    fireEvent.keyDown(campo, { key: 'Enter' });
    fireEvent.keyDown(campo, { key: 'Enter' });
  });
  // Comparing the whole list checks the count too: a change sent twice would leave two entries
  // here.
  expect(feitas(chamada)).toEqual(dados ? [dados] : []);
  // The dialog has to be gone exactly when the value was accepted; a refused value keeps it open
  // to be corrected.
  expect(screen.queryByRole('dialog') === null).toBe(dados !== null);
  if (aviso) expect(screen.getAllByText(aviso)).toBeTruthy();
});

test.each([false, true])(
  'puts the weight of the scale on the product that asks for it, also when F8 came first: %s',
  async antes => {
    // The lookup swaps its own resolver in here, which lets the test decide whether the product
    // arrives before or after F8.
    let responder = (_: Produto) => {};
    const detalheProdutoPorCodigo = () => new Promise<never>(pronto => (responder = pronto as never));
    const { feitas } = await abrirPagina(
      criarPdvFalso({
        catalogo: { detalheProdutoPorCodigo },
        hardware: {
          lerPesoBalanca: async () => ({ ok: true, dados: { pesoMilesimos: 823, estavel: true } }),
        },
        venda: {
          estado: async () => VENDA,
          lancarProduto: async () => ({
            ok: true,
            dados: { estado: VENDA, itemId: 'item-9', descricao: '' },
          }),
        },
      }),
    );
    fireEvent.change(document.activeElement!, { target: { value: '15' } });
    await tecla('Enter');
    // Here the scale key comes while the product is still being looked up, so it has to count for
    // that product once it is known.
    if (antes) await tecla('F8');
    await act(async () => responder(produto({ pesavel: true, descricao: 'Contra Filé' })));
    if (!antes) await tecla('F8');
    // The launch follows several awaited answers, hence the polling. Both orders must end in the
    // same single launch, with the 823 of the scale passed on unchanged.
    await expect
      .poll(() => feitas('venda.lancarProduto'))
      .toEqual([['produto-6', 823, null, 'BALANCA_CHECKOUT']]);
    // The item before it keeps its own weight.
    expect(feitas('venda.alterarQuantidade')).toEqual([]);
    expect(screen.queryByRole('dialog')).toBeNull();
  },
);

test('tries no code typed while the scale weighs as the PIN that its product asks for', async () => {
  // Holding the reading back keeps the scale busy for as long as the test needs to type.
  let pesar = () => {};
  const leitura = { ok: true, dados: { pesoMilesimos: 823, estavel: true } } as const;
  const liberacao = {
    ...{ acao: 'ESTOQUE_INSUFICIENTE', titulo: 'Venda abaixo do estoque mínimo', alvoItemId: 'produto-6' },
    ...{ clienteId: null, valorCentavos: 4107, contexto: {} },
  };
  const { feitas } = await abrirPagina(
    criarPdvFalso({
      catalogo: { detalheProdutoPorCodigo: async () => produto({ pesavel: true }) as never },
      hardware: { lerPesoBalanca: () => new Promise(pronto => (pesar = () => pronto(leitura))) },
      venda: { lancarProduto: async () => ({ ok: false, erro: 'Estoque baixo.', liberacao }) },
    }),
  );
  await digitar('15');
  // The first Enter looks up product 15 and F8 starts the weighing. The keys 1, 6 and Enter then
  // fall into the wait, before the supervisor's prompt exists.
  for (const key of ['Enter', 'F8', '1', '6', 'Enter']) await tecla(key);
  await act(async () => pesar());
  // Real time passes here, so that keys held back during the weighing would have reached the
  // prompt by now if they were going to.
  await act(() => new Promise(passou => setTimeout(passou, 50)));
  expect(screen.getByLabelText('Senha do fiscal')).toHaveProperty('value', '');
  // An empty field alone would not rule out a text that was sent and then cleared, so the request
  // itself is checked as well.
  expect(feitas('liberacao.pedir')).toEqual([]);
});

test('turns the weight of a weighed product into quantity and code', async () => {
  const pesavel = produto({ pesavel: true, descricao: 'Contra Filé' }) as never;
  const { feitas } = await abrirPagina(
    criarPdvFalso({
      catalogo: { detalheProdutoPorCodigo: async () => pesavel },
      venda: {
        estado: async () => VENDA,
        lancarEntrada: async () => ({ ok: true, dados: { estado: VENDA, itemId: 'item-9', descricao: '' } }),
      },
    }),
  );
  fireEvent.change(document.activeElement!, { target: { value: '15' } });
  await tecla('Enter');
  const recusas: number[] = [];
  // Zero is refused for not being above zero and "1,2345" for its fourth decimal place; "1,5" is
  // the one that passes.
  for (const peso of ['0', '1,2345', '1,5']) {
    fireEvent.change(document.activeElement!, { target: { value: peso } });
    await tecla('Enter');
    recusas.push(screen.queryAllByText(/Peso inválido/).length);
  }
  // Only the accepted weight is launched, written as weight, asterisk and code, with the id of the
  // product already found as the last argument.
  expect(feitas('venda.lancarEntrada')).toEqual([['1,5*15', null, null, 'produto-6']]);
  // Beside the launched product the refusal would look like its own.
  expect(recusas).toEqual([2, 2, 0]);
});
