import type { Cena } from '../apoio/cena';
import { comOrcamentos } from '../apoio/orcamentos';

const DESCER_AO_FATURADO = ['ArrowDown', 'ArrowDown', 'ArrowDown'];
/** From the search field past dates, situations and "Filtrar". */
const ATE_A_ENTREGA = ['F8', 'Tab', 'Tab', 'Tab', 'Tab', 'Tab'];

export const cenas: Cena[] = [
  { nome: 'orcamentos', roteiro: comOrcamentos() },
  { nome: 'orcamentos-vazia', roteiro: comOrcamentos([]) },
  {
    nome: 'orcamentos-filtro',
    roteiro: comOrcamentos(),
    passos: [
      'F8',
      'Tab',
      'Tab',
      'Tab',
      'ArrowDown',
      'ArrowDown',
      'ArrowDown',
      ' ',
      'ArrowDown',
      'ArrowDown',
      'ArrowDown',
      ' ',
    ],
  },
  {
    nome: 'orcamentos-menu',
    roteiro: comOrcamentos(),
    passos: [...DESCER_AO_FATURADO, 'ContextMenu', 'ArrowDown'],
  },
];
export { ATE_A_ENTREGA };
