/*
 * Scenes of the quotes screens, each with a name and either a script for the fake program or an
 * element mounted alone. Their steps are keys and typed text, and each step starts from the focus
 * the one before it left. They therefore depend on the order of the sample quotes, of the menu
 * entries and of the fields. The constants hold shared stretches of keys, which the scenes join by
 * spreading.
 */
import type { DadosNfeReferenciada } from '../../compartilhado/api';
import type { Cena } from '../apoio/cena';
import { PRODUTOS } from '../apoio/dados';
import { comOrcamentos, detalheDe, ITENS_DO_ORCAMENTO, ORCAMENTOS } from '../apoio/orcamentos';
import type { Roteiro } from '../apoio/pdv-falso';
import { OverlayEntregaOrcamento } from './entrega-orcamento';
import { OrcamentoA4 } from './orcamento-a4';

/**
 * Gives a flat list to spread among other steps: `vezes('Tab', 2)` is `['Tab', 'Tab']`.
 */
const vezes = (tecla: string, quantas: number) => Array.from({ length: quantas }, () => tecla);

/**
 * Three steps from the first row reach the fourth, the `ORCAMENTOS[3]` that the receipt data below
 * is taken from. Moving the sample quotes breaks both.
 */
const DESCER_AO_FATURADO = vezes('ArrowDown', 3);
/** From the search field past dates, situations and "Filtrar". */
const ATE_A_ENTREGA = ['F8', ...vezes('Tab', 5)];
const ABRIR_A_DEVOLUCAO = [...DESCER_AO_FATURADO, 'ContextMenu', 'ArrowDown', 'Enter'];
/**
 * Enter moves to the next quantity. None follows the 6, so the scene stops in that field; scenes
 * that go on add their own Enters to reach the payment form.
 */
const QUANTIDADES = [{ digitar: '4' }, 'Enter', { digitar: '1' }, 'Enter', { digitar: '6' }];

const comTroca = {
  ...comOrcamentos(),
  catalogo: {
    // Codes arrive as typed text, so the number of the product is turned into text before
    // comparing. An unknown code gives null.
    detalheProdutoPorCodigo: async (codigo: string) => {
      const achado = PRODUTOS.find(produto => String(produto.codigo) === codigo);
      return achado
        ? { ...achado, grupoNome: null, depositoProduto: null, posicaoProduto: null, aplicacaoProduto: null }
        : null;
    },
  },
} satisfies Roteiro;

/**
 * Goes up in the menu where the return goes down, so a new entry at either end can shift what
 * Enter picks.
 */
const ABRIR_A_NFE = [...DESCER_AO_FATURADO, 'ContextMenu', 'ArrowUp', 'Enter'];

const DE_UM_FATURADO = detalheDe(ORCAMENTOS[3]!);
/**
 * The items are doubled for a longer sheet and numbered again, since both halves would otherwise
 * carry the same `sequencia`. The discount falls on the fifth line only. The items total is a
 * fixed number, so it must be changed along with the items.
 */
const COM_DESCONTOS = detalheDe(ORCAMENTOS[0]!, {
  itens: [...ITENS_DO_ORCAMENTO, ...ITENS_DO_ORCAMENTO].map((item, i) => ({
    ...item,
    sequencia: i + 1,
    descontoCentavos: i === 4 ? 3940 : 0,
  })),
  totalItensCentavos: 305_893,
  observacao: 'Entregar pela doca dos fundos, até as 17h.',
});

const CUPOM: DadosNfeReferenciada = {
  orcamentoId: DE_UM_FATURADO.id,
  orcamentoNumero: DE_UM_FATURADO.numero,
  chave: '35260399999999000191650010000045181407182638',
  nfceNumero: 4518,
  nfceSerie: 1,
  autorizadaEm: DE_UM_FATURADO.faturadoEm,
  cliente: { id: 'cliente-1', nome: DE_UM_FATURADO.clienteNome!, cpfCnpj: '11.222.333/0001-81' },
  cpfNaNota: null,
  itens: ITENS_DO_ORCAMENTO,
  totalCentavos: DE_UM_FATURADO.totalCentavos,
};

/**
 * The order counts: the scene without a document goes down the results with the arrows to reach
 * the entry whose document is null.
 */
const PALMEIRAS = [
  ['Condomínio Edifício Jardim das Palmeiras', '11.222.333/0001-81'],
  ['Condomínio Residencial Palmeiras Imperiais', '11.444.777/0001-61'],
  ['Padaria e Confeitaria Palmeiras', null],
  ['Rosângela Palmeira de Souza', '111.444.777-35'],
] as const;

const comNfe = (dados: DadosNfeReferenciada): Roteiro => ({
  ...comOrcamentos(ORCAMENTOS, { dadosNfeReferenciada: async () => ({ ok: true, dados }) }),
  catalogo: {
    // Does not filter: an empty term finds nobody, and any other term gives the whole list.
    buscarClientes: async termo =>
      termo === ''
        ? []
        : PALMEIRAS.map(([nome, cpfCnpj], i) => ({
            id: `cliente-${i}`,
            codigo: i,
            nome,
            apelido: null,
            cpfCnpj,
            enderecoTexto: null,
            limiteCreditoCentavos: 0,
            saldoDevedorCentavos: 0,
            crediarioBloqueado: false,
            limiteDisponivelCentavos: 0,
          })),
  },
});

/**
 * In the exchange scene Shift+Tab goes back from the payment form to the operation type, and
 * choosing the exchange there moves the focus to the product field, where the two codes are typed.
 * The 18 Backspaces of the receipt scene match the length of `11.222.333/0001-81`, the document it
 * starts with.
 */
export const cenas: Cena[] = [
  { nome: 'orcamentos', roteiro: comOrcamentos() },
  { nome: 'orcamentos-vazia', roteiro: comOrcamentos([]) },
  {
    nome: 'orcamentos-filtro',
    roteiro: comOrcamentos(),
    passos: ['F8', ...vezes('Tab', 3), ...vezes('ArrowDown', 3), ' ', ...vezes('ArrowDown', 3), ' '],
  },
  {
    nome: 'orcamentos-menu',
    roteiro: comOrcamentos(),
    passos: [...DESCER_AO_FATURADO, 'ContextMenu', 'ArrowDown'],
  },
  {
    nome: 'orcamentos-entrega',
    roteiro: comOrcamentos(),
    passos: [...DESCER_AO_FATURADO, ...ATE_A_ENTREGA, 'Enter', 'Tab', 'Tab'],
  },
  {
    nome: 'orcamentos-entrega-erro',
    roteiro: comOrcamentos(ORCAMENTOS.slice(0, 3)),
    passos: [...ATE_A_ENTREGA, 'Enter', 'Tab', 'ArrowDown', ...vezes('Tab', 4), 'ArrowRight', 'Tab', 'Enter'],
  },
  {
    nome: 'orcamentos-devolucao',
    roteiro: comOrcamentos(),
    passos: [...ABRIR_A_DEVOLUCAO, ...QUANTIDADES],
  },
  {
    nome: 'orcamentos-devolucao-sem-resposta',
    roteiro: comOrcamentos(ORCAMENTOS, {
      // `talvezFeito` marks a failure whose outcome is unknown, unlike a plain refusal, so the
      // panel must learn what came back before it sends again.
      devolverVenda: async () => ({
        ok: false,
        erro: 'A retaguarda não respondeu a tempo. A devolução pode ter sido registrada: confira "Já dev." antes de confirmar de novo. Os produtos novos da troca ainda precisam ser vendidos.',
        talvezFeito: true,
      }),
    }),
    passos: [...ABRIR_A_DEVOLUCAO, ...QUANTIDADES, ...vezes('Enter', 2), ...vezes('Tab', 2), 'Enter'],
  },
  {
    nome: 'orcamentos-troca',
    roteiro: comTroca,
    passos: [
      ...ABRIR_A_DEVOLUCAO,
      ...QUANTIDADES,
      ...vezes('Enter', 2),
      'Shift+Tab',
      'ArrowDown',
      { digitar: '214' },
      'Enter',
      { digitar: '231' },
      'Enter',
      ...vezes('Tab', 5),
      { digitar: '5' },
      ...vezes('Tab', 6),
      { digitar: '60' },
    ],
  },
  {
    nome: 'orcamentos-a4',
    // Mounted alone with handlers that do nothing, so it needs neither script nor steps.
    elemento: () => <OrcamentoA4 orcamento={COM_DESCONTOS} onFechar={() => {}} onImprimir={() => {}} />,
  },
  {
    nome: 'orcamentos-nfe',
    roteiro: comNfe({ ...CUPOM, cliente: null, cpfNaNota: '11.222.333/0001-81' }),
    passos: [...ABRIR_A_NFE, ...vezes('Backspace', 18), { digitar: 'palmeira' }],
  },
  { nome: 'orcamentos-nfe-pronta', roteiro: comNfe(CUPOM), passos: ABRIR_A_NFE },
  {
    nome: 'orcamentos-nfe-sem-documento',
    roteiro: comNfe({ ...CUPOM, cliente: null, cpfNaNota: null }),
    passos: [...ABRIR_A_NFE, { digitar: 'palmeira' }, ...vezes('ArrowDown', 2), 'Enter'],
  },
  {
    nome: 'orcamentos-entrega-janela',
    // Opened directly and not through the list, so the arrows act on the window from the first
    // step.
    elemento: () => (
      <OverlayEntregaOrcamento orcamento={ORCAMENTOS[3]!} onFechar={() => {}} onSalvar={async () => null} />
    ),
    roteiro: comOrcamentos(),
    passos: ['ArrowUp', 'ArrowUp'],
  },
];
