import type { Cena } from '../apoio/cena';
import { PRODUTOS } from '../apoio/dados';
import { comOrcamentos, ORCAMENTOS } from '../apoio/orcamentos';
import type { Roteiro } from '../apoio/pdv-falso';

const vezes = (tecla: string, quantas: number) => Array.from({ length: quantas }, () => tecla);

const DESCER_AO_FATURADO = vezes('ArrowDown', 3);
/** From the search field past dates, situations and "Filtrar". */
const ATE_A_ENTREGA = ['F8', ...vezes('Tab', 5)];
const ABRIR_A_DEVOLUCAO = [...DESCER_AO_FATURADO, 'ContextMenu', 'ArrowDown', 'Enter'];
const QUANTIDADES = [{ digitar: '4' }, 'Enter', { digitar: '1' }, 'Enter', { digitar: '6' }];

const comTroca = {
  ...comOrcamentos(),
  catalogo: {
    detalheProdutoPorCodigo: async (codigo: string) => {
      const achado = PRODUTOS.find(produto => String(produto.codigo) === codigo);
      return achado
        ? { ...achado, grupoNome: null, depositoProduto: null, posicaoProduto: null, aplicacaoProduto: null }
        : null;
    },
  },
} satisfies Roteiro;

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
];
