/*
 * Exercises the product search of the counter against a small catalogue held in memory. The cases
 * follow a typed text: whether it is a code to enter directly, what Enter does with it, whether it
 * stops at the quantity field, and which product and total the preview shows. The last test
 * records the calls made when a product is entered at an authorised price.
 */
import { describe, expect, test } from 'vitest';
import type { DetalheProduto } from './api';
import {
  bipagemLancaDireto,
  buscarProdutoBalcao,
  enterDaBuscaBalcao,
  lancarPesquisaComPrecoBalcao,
  previaPesquisaBalcao,
  produtoParaQuantidadeNoBalcao,
} from './pesquisa-balcao';

/**
 * The barcode starts with 2, so the stub below also reports it as a scale label.
 */
const cafe = {
  id: 'cafe',
  codigo: 12,
  descricao: 'Café',
  codigosBarras: ['2000123012506'],
  pesavel: false,
  permiteFracao: false,
  precoVendaCentavos: 1599,
} as DetalheProduto;
const queijo = { ...cafe, id: 'queijo', codigo: 13, codigosBarras: [], pesavel: true };
/**
 * The cheese comes first, so a text search that returns both products yields the cheese.
 */
const produtos = [queijo, cafe];

const catalogo = {
  // Treats any code that starts with 2 as a scale label.
  etiquetaBalanca: async (codigo: string) => codigo.startsWith('2'),
  detalheProdutoPorCodigo: async (codigo: string) =>
    produtos.find(p => String(p.codigo) === codigo || p.codigosBarras.includes(codigo)) ?? null,
  buscarProdutos: async (termo: string) => (termo === 'nada' ? [] : produtos),
  detalheProduto: async (id: string) => produtos.find(p => p.id === id) ?? null,
};

// Twenty digits still pass and twenty-one do not. A quantity needs a digit before its comma and a
// code after the sign.
test('puts only codes straight into the DAV', () => {
  const diretos = ['3*7891000315507', ' 2,5 X 12 ', '123', '12345678901234567890'];
  const outros = ['', '123456789012345678901', 'café', '%café', '3*', '3*café moído', ',5*12'];
  expect([...diretos, ...outros].filter(bipagemLancaDireto)).toEqual(diretos);
});

// Each row changes one open search. Without an open quote nothing else matters, and a manual
// choice wins over a code in the text.
test.each([
  [{ orcamentoAberto: false }, 'orcamento'],
  [{}, 'direto'],
  [{ escolhaManual: true }, 'lancar-selecao'],
  [{ texto: 'café' }, 'lancar-selecao'],
  [{ texto: 'café', temSelecao: false }, 'abrir-lista'],
  [{ texto: '', listaAberta: false }, 'abrir-lista'],
])('answers Enter in the search with %o: %s', (mudanca, esperado) => {
  const aberta = {
    orcamentoAberto: true,
    texto: '7891000315507',
    escolhaManual: false,
    listaAberta: true,
    temSelecao: true,
  };
  expect(enterDaBuscaBalcao({ ...aberta, ...mudanca })).toBe(esperado);
});

// Only a bare code with a blank quantity stops here. The weighed cheese must be given a quantity,
// so its field starts empty, while the coffee starts at 1.
test.each([
  [' 12 ', ' ', { produto: cafe, exigeQuantidade: false, quantidadeInicial: '1' }],
  ['13', '', { produto: queijo, exigeQuantidade: true, quantidadeInicial: '' }],
  ['12', '2', null],
  ['2*12', '', null],
  ['2000123012506', '', null],
  ['99', '', null],
])('stops code "%s" with quantity "%s" at the Quantity field: %o', async (texto, qtd, esperado) => {
  expect(await produtoParaQuantidadeNoBalcao(catalogo, texto, qtd)).toEqual(esperado);
});

// A label that matches no product gives null instead of falling back to the text search, whereas
// the unknown code "999" does fall back.
test.each([
  ['2000123012506', cafe],
  ['2000042015999', null],
  ['2*12', null],
  ['2,5 x', null],
  [' ', null],
  ['nada', null],
  ['cremoso', queijo],
  ['999', queijo],
])('looks for the product meant by "%s"', async (texto, esperado) => {
  expect(await buscarProdutoBalcao(catalogo, texto)).toBe(esperado);
});

describe('preview line', () => {
  // Out of order on purpose: the next line is 5, one above the highest, not one above the count or
  // the last.
  const itens = [{ sequencia: 4 }, { sequencia: 2 }];

  // Quantities are in thousandths: "1,5" is 1500, and 1.5 * 1599 = 2398.5 rounds to 2399. An empty
  // quantity means one unit, except for a weighed product.
  test.each([
    [cafe, '', 1000, 1599],
    [cafe, '1,5', 1500, 2399],
    [cafe, '0', null, null],
    [cafe, 'x', null, null],
    [queijo, '', null, null],
  ])('shows quantity and total: %#', (produto, quantidade, quantidadeMilesimos, totalCentavos) => {
    expect(previaPesquisaBalcao(' a ', { termo: 'a', produto }, quantidade, itens)).toEqual({
      linha: { sequencia: 5, produto, quantidadeMilesimos, totalCentavos },
      valorUnitarioCentavos: 1599,
    });
  });

  test('ignores an answer for an older text', () => {
    const vazia = { linha: null, valorUnitarioCentavos: 0 };
    expect(previaPesquisaBalcao('ab', { termo: 'a', produto: cafe }, '', itens)).toEqual(vazia);
    // A blank search shows nothing, even though its trimmed text equals the answered term.
    expect(previaPesquisaBalcao(' ', { termo: '', produto: cafe }, '', itens)).toEqual(vazia);
  });

  test('takes a pending price only for its product and text', () => {
    // The pending price of 1000 gives 2000 for two units; with another text or product the
    // catalogue price of 1599 returns.
    const precoCom = (mudanca: object) =>
      previaPesquisaBalcao('a', { termo: 'a', produto: cafe }, '2', [], {
        produtoId: 'cafe',
        termo: 'a',
        valor: 1000,
        ...mudanca,
      });
    expect(precoCom({})).toMatchObject({
      linha: { sequencia: 1, produto: { precoVendaCentavos: 1000 }, totalCentavos: 2000 },
      valorUnitarioCentavos: 1000,
    });
    expect(precoCom({ termo: 'b' }).valorUnitarioCentavos).toBe(1599);
    expect(precoCom({ produtoId: 'queijo' }).valorUnitarioCentavos).toBe(1599);
  });
});

test.each([
  ['', ['limpar', 'produto cafe 1000 p1']],
  ['2,5', ['limpar', 'texto 2,5*12 p1']],
])('enters a product once at its authorised price (quantity "%s")', async (quantidade, esperado) => {
  // One shared log proves both the order, clearing before entering, and that just one of the two
  // entry calls is made.
  const feito: string[] = [];
  await lancarPesquisaComPrecoBalcao(cafe, quantidade, 'p1', {
    limparPesquisa: () => feito.push('limpar'),
    lancarProduto: async (...dados) => feito.push(['produto', ...dados].join(' ')),
    lancarTexto: async (...dados) => feito.push(['texto', ...dados].join(' ')),
  });
  expect(feito).toEqual(esperado);
});
