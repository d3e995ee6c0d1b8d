/*
 * Checks the rules of returns and exchanges without any screen: reading and proposing quantities,
 * choosing the payment form, and building what is sent. `montarDevolucao` gives either a text that
 * says what is missing or the list of arguments for the call. The `devolucao` helper makes a
 * complete return, and the tests change just the part they are about.
 */
import { expect, test } from 'vitest';
import { FINALIZADORAS, PRODUTOS } from '../apoio/dados';
import { detalheDe, ITENS_DO_ORCAMENTO, orcamento } from '../apoio/orcamentos';
import {
  comProduto,
  type Devolucao,
  FORMA_ESTORNO_CREDIARIO,
  formaDevolucaoPadrao,
  formasDaDevolucao,
  type LinhaDeTroca,
  lerQuantidade,
  linhaDevolvida,
  montarDevolucao,
  quantidadeProposta,
  totaisDaDevolucao,
} from './devolucao';

// Results are in thousandths: `1,25` becomes 1250. Negative numbers, words and an empty field read
// as 0 and not as an error, so they count as nothing returned.
test.each([
  ['1.5', 15_000],
  ['1,25', 1_250],
  ['1.250,5', 1_250_500],
  ['-2', 0],
  ['dois', 0],
  ['', 0],
])('reads the quantity %j as %i', (texto, milesimos) => {
  expect(lerQuantidade(texto)).toBe(milesimos);
});

// Of 3 units with 1 already back, 2 are left and 1 is proposed; of 1,250 kg of meat the whole rest
// is proposed, written with a comma.
test('proposes one unit, or all that is left of what is weighed', () => {
  const [agua, , , , carne] = ITENS_DO_ORCAMENTO;
  expect(quantidadeProposta(linhaDevolvida({ ...agua!, quantidadeMilesimos: 3000 }, 1000, ''))).toBe('1');
  expect(quantidadeProposta(linhaDevolvida({ ...carne!, quantidadeMilesimos: 1250 }, 0, ''))).toBe('1,25');
});

test('pays back with the form of the sale, else with money, never with a term', () => {
  const noBanco = { ...FINALIZADORAS[3]!, id: 'pix-no-banco', pixDinamico: true };
  // `aPagar` tells that the customer owes the difference, which narrows the forms on offer before
  // the default is chosen.
  const padrao = (sugerida: string, aPagar = false) =>
    formaDevolucaoPadrao(formasDaDevolucao([...FINALIZADORAS, noBanco], aPagar), sugerida);
  expect([padrao('debito'), padrao('prazo')]).toEqual(['debito', 'dinheiro']);
  // The bank's charge can take money back, but nobody would be charged here.
  expect([padrao('pix-no-banco'), padrao('pix-no-banco', true)]).toEqual(['pix-no-banco', 'dinheiro']);
  // Without any form the result is an empty text, which `montarDevolucao` refuses further down.
  expect(formaDevolucaoPadrao([], 'debito')).toBe('');
});

const LEITE: LinhaDeTroca = { produto: PRODUTOS[0]!, texto: '2' };

/**
 * Only the first item gets a quantity. The exchange product is there even for a plain return, to
 * show that it is ignored then. `parte` is spread last, and replacing `orcamento` doesn't rebuild
 * the lines.
 */
function devolucao(parte: Partial<Devolucao> = {}, voltaram = '4'): Devolucao {
  const venda = detalheDe(orcamento({ clienteNome: 'Ana' }));
  return {
    orcamento: venda,
    operacao: 'Devolução',
    linhas: venda.itens.map(item => linhaDevolvida(item, 0, item.sequencia === 1 ? voltaram : '')),
    trocas: [LEITE],
    forma: 'dinheiro',
    observacao: '',
    ...parte,
  };
}

/**
 * 200 units at R$ 5,59 make R$ 1.118,00, far above the R$ 51,60 returned, so the customer has to
 * pay.
 */
const CARO: LinhaDeTroca = { produto: PRODUTOS[0]!, texto: '200' };

test.each<[string, Devolucao]>([
  ['Informe a quantidade que voltou em pelo menos um item.', devolucao({}, '0')],
  [
    'Estorno no crediário exige cliente na venda.',
    devolucao({ forma: FORMA_ESTORNO_CREDIARIO, orcamento: detalheDe(orcamento()) }),
  ],
  [
    'Estorno no crediário não paga a diferença. Escolha Dinheiro, PIX ou cartão.',
    devolucao({ forma: FORMA_ESTORNO_CREDIARIO, operacao: 'Troca', trocas: [CARO] }),
  ],
  ['Escolha a forma de pagamento da diferença.', devolucao({ forma: '' })],
  [
    'Troca: busque o produto novo que o cliente vai levar, ou escolha Devolução.',
    devolucao({ operacao: 'Troca', trocas: [{ ...LEITE, texto: '0' }] }),
  ],
])('asks first: %s', (recusa, incompleta) => {
  expect(montarDevolucao(incompleta)).toBe(recusa);
});

// The note is trimmed and put after the operation type. With store credit the form is sent empty
// and a flag takes its place.
test('sends what came back, and new products only for an exchange', () => {
  const itens = [{ sequencia: 1, quantidadeMilesimos: 4000 }];
  expect(
    montarDevolucao(devolucao({ observacao: ' Tampa vazando ', forma: FORMA_ESTORNO_CREDIARIO })),
  ).toEqual(['orcamento-1287', itens, 'Devolução. Tampa vazando', '', { estornarNoCrediario: true }]);
  // Adding a product that is already there raises its quantity from 2 to 3 and makes no second
  // line: 3 × 559 = 1677 cents, less 5160 returned, leaves -3483.
  const troca = devolucao({ operacao: 'Troca', trocas: comProduto([LEITE], LEITE.produto) });
  expect(totaisDaDevolucao(troca)).toMatchObject({ devolvido: 5160, troca: 1677, diferenca: -3483 });
  expect(montarDevolucao(troca)).toEqual([
    'orcamento-1287',
    itens,
    'Troca',
    'dinheiro',
    { troca: [{ produtoId: 'produto-6', quantidadeMilesimos: 3000 }] },
  ]);
});
