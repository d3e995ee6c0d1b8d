/*
 * Lists the scenes of the fiscal notes screen, each a name, a scripted fake backend and the keys
 * that lead to the state to be shown. One helper builds the backend from a common fiscal state,
 * and each scene overrides only what it is about. The key paths depend on the order of the sample
 * notes and of the focusable controls, so a change in either moves where they end.
 */
import type { EstadoFiscal } from '../../compartilhado/api';
import type { Cena } from '../apoio/cena';
import { CLIENTE_NA_VENDA, ITENS_DA_VENDA, vendaCom } from '../apoio/dados';
import { FOTO_DO_LEITE } from '../apoio/foto';
import { comNotas, NOTAS } from '../apoio/notas';
import type { Roteiro } from '../apoio/pdv-falso';

/**
 * Takes fractions: 0.1 is six minutes ago and 21.5 is 21 hours and 30 minutes ago. It is worked
 * out when the scenes are loaded, so the ages stay relative to that moment.
 */
const haHoras = (horas: number) => new Date(Date.now() - horas * 3_600_000).toISOString();

/**
 * The overrides are spread last and win over the defaults. Passing an empty array gives a list
 * without notes, while leaving it out gives the sample ones.
 */
function comEstado(parte: Partial<EstadoFiscal> = {}, notas = NOTAS): Roteiro {
  const estado: EstadoFiscal = {
    configurado: true,
    ambiente: 'PRODUCAO',
    serie: 1,
    emContingencia: true,
    pendentes: 3,
    // One more than before would be told over the title.
    rejeitadas: 0,
    emitidasHoje: 38,
    contingenciaMaisAntiga: haHoras(0.1),
    certificadoDiasParaVencer: 210,
    numerosDisponiveis: 500,
    motivoIndisponivel: null,
    ...parte,
  };
  return {
    venda: { estado: async () => vendaCom(ITENS_DA_VENDA, CLIENTE_NA_VENDA) },
    produtos: { foto: async () => FOTO_DO_LEITE },
    fiscal: { ...comNotas(notas), estado: async () => estado },
  };
}

/**
 * The space comes after the first arrow and two more arrows follow, so the ticked note and the
 * chosen one are different rows.
 */
const NA_REJEITADA = ['Ctrl+N', 'ArrowDown', ' ', 'ArrowDown', 'ArrowDown'];
/**
 * The number of Tab presses from the list to the wanted button: 4 gives four "Tab" steps.
 */
const ateOBotao = (passos: number) => Array.from({ length: passos }, () => 'Tab');

export const cenas: Cena[] = [
  { nome: 'notas', roteiro: comEstado(), passos: NA_REJEITADA },
  {
    nome: 'notas-avisos',
    roteiro: comEstado({
      motivoIndisponivel: 'O certificado da loja venceu em 20/12/2026. Peça à retaguarda um novo.',
      contingenciaMaisAntiga: haHoras(21.5),
      numerosDisponiveis: 12,
    }),
    passos: ['Ctrl+N', 'ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowDown'],
  },
  { nome: 'notas-nenhuma', roteiro: comEstado({ emContingencia: false }, []), passos: ['Ctrl+N'] },
  {
    nome: 'notas-detalhe',
    roteiro: comEstado(),
    passos: [...NA_REJEITADA, ...ateOBotao(4), 'Enter'],
  },
  {
    nome: 'notas-cancelar',
    roteiro: comEstado(),
    passos: [
      ...NA_REJEITADA,
      'ArrowDown',
      ...ateOBotao(4),
      'Enter',
      { digitar: 'Cliente desistiu da compra no caixa, antes de levar a mercadoria' },
    ],
  },
  { nome: 'notas-transmitir', roteiro: comEstado(), passos: [...NA_REJEITADA, 'Tab', 'Enter'] },
  {
    nome: 'venda-notas-no-prazo',
    roteiro: comEstado({ contingenciaMaisAntiga: haHoras(21.5) }),
  },
];
