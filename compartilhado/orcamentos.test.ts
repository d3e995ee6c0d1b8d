/*
 * Runs the quote rules against one small fixed list. A builder makes a plain open quote, the list
 * overrides a few fields per entry, and the filter and paging results are compared by quote
 * number. The remaining tests feed plain values to the page-number, status and action rules.
 */
import { describe, expect, test } from 'vitest';
import type { FiltroOrcamentos, Orcamento } from './api';
import { entregaPadrao } from './entrega';
import {
  acoesDoOrcamento,
  combinarSituacoes,
  filtrarOrcamentos,
  paginarOrcamentos,
  paginasVisiveis,
  situacaoDoOrcamento,
} from './orcamentos';

/**
 * Months count from 0, so 2 is March. The hour is local: 23:00 may already be the next day in the
 * ISO text.
 */
const noDia = (dia: number, hora = 12) => new Date(2026, 2, dia, hora).toISOString();

/**
 * The overrides are spread last, so they win over the defaults.
 */
function orcamento(numero: number, dados: Partial<Orcamento> = {}): Orcamento {
  return {
    id: `o${numero}`,
    numero,
    criadoEm: noDia(1),
    vendedorNome: 'Ana',
    balcaoNome: null,
    clienteNome: null,
    clienteDocumento: null,
    apelido: null,
    quantidadeItens: 1,
    totalCentavos: 1000,
    situacao: 'ABERTO',
    devolucao: null,
    faturadoEm: null,
    vencido: false,
    pendenteEnvio: false,
    nfeEmitida: false,
    entrega: entregaPadrao(),
    cupomChave: null,
    vendaLocal: false,
    ...dados,
  };
}

const entrega = (situacao: 'PENDENTE' | 'EM_ROTA') => ({ ...entregaPadrao(), situacao });
/**
 * Billed a day after the default creation day, so that a period test shows which of the two dates
 * was used.
 */
const vendido = { situacao: 'FATURADO', faturadoEm: noDia(2), vendaLocal: true } as const;

/**
 * Filtering keeps this order, so the expected numbers follow it. Quote 22 is billed without a
 * billing instant, and quote 30 is created late on 2 March.
 */
const LISTA = [
  orcamento(12, { clienteNome: 'JOÃO Sá', clienteDocumento: '123.456.789-09' }),
  orcamento(123, { apelido: 'João da feira', entrega: entrega('PENDENTE') }),
  orcamento(20, { ...vendido, cupomChave: '3526', entrega: entrega('PENDENTE') }),
  orcamento(21, { ...vendido }),
  orcamento(22, { ...vendido, vendaLocal: false, faturadoEm: null, nfeEmitida: true }),
  orcamento(30, { situacao: 'CANCELADO', criadoEm: noDia(2, 23) }),
  orcamento(40, { situacao: 'NO_CAIXA', entrega: entrega('EM_ROTA') }),
];

const numeros = (filtro: Partial<FiltroOrcamentos>) =>
  filtrarOrcamentos(LISTA, { busca: '', situacao: 'TODAS', ...filtro }).map(o => o.numero);

describe('list of quotes', () => {
  // "123" finds quote 123 by number and quote 12 by its document, while "12" is too short to
  // search documents. The dot in "12.3" limits the search to documents.
  test.each([
    ['12', [12]],
    ['0012', [12]],
    ['123', [12, 123]],
    ['12.3', [12]],
    ['456.789', [12]],
    ['.-/', []],
    [' joao ', [12, 123]],
    ['maria', []],
  ])('searches for "%s"', (busca, esperados) => {
    expect(numeros({ busca })).toEqual(esperados);
  });

  // Choices of one group add up and different groups narrow each other: FATURADO with PENDENTE
  // leaves only quote 20. Quote 22 falls on 1 March because it has only its creation day to go by.
  test.each<[Partial<FiltroOrcamentos>, number[]]>([
    [{ situacoes: ['FATURADO', 'PENDENTE'] }, [20]],
    [{ situacoes: ['FATURADO', 'CANCELADO'] }, [20, 21, 22, 30]],
    [{ situacoes: ['NFCE', 'NFE'] }, [20, 22]],
    [{ situacao: 'NO_CAIXA' }, [40]],
    [{ entrega: 'EM_ROTA' }, [40]],
    [{ nota: 'COM' }, [20]],
    [{ nota: 'SEM' }, [21]],
    // By the billing day, except when open or cancelled quotes are asked for as well.
    [{ situacoes: ['FATURADO'], dataInicial: '2026-03-02' }, [20, 21]],
    [{ situacao: 'FATURADO', dataFinal: '2026-03-01' }, [22]],
    [{ situacoes: ['FATURADO', 'CANCELADO'], dataInicial: '2026-03-02', dataFinal: '2026-03-02' }, [30]],
    [{ situacoes: ['FATURADO', 'CANCELADO'], dataFinal: '2026-03-01' }, [20, 21, 22]],
  ])('filters by %o', (filtro, esperados) => {
    expect(numeros(filtro)).toEqual(esperados);
  });

  // By creation, 30 leads and the rest tie, so the higher number goes first: 30, 123, 40, then 22,
  // 21, 20.
  test('shows the newest first, and counts the whole list on every page', () => {
    const criacao = paginarOrcamentos(LISTA, 2, 3);
    expect(criacao).toMatchObject({ total: 7, pagina: 2, paginas: 3, porPagina: 3 });
    expect(criacao.itens.map(o => o.numero)).toEqual([22, 21, 20]);
    expect(criacao.contagens).toEqual({
      ABERTO: 2,
      FATURADO: 3,
      CANCELADO: 1,
      PENDENTE: 2,
      EM_ROTA: 1,
      ENTREGUE: 0,
      NFCE: 1,
      NFE: 1,
    });
    // By billing, quotes 21 and 20 move up to 2 March at noon, behind 30, which was created that
    // night.
    expect(paginarOrcamentos(LISTA, 1, 3, true).itens.map(o => o.numero)).toEqual([30, 21, 20]);
  });

  // A page size of 0, 2.5 or undefined falls back to 12, so 25 quotes make three pages with one
  // quote on the last.
  test.each([
    [25, 9, 0, 3, 3, 1],
    [25, Number.NaN, 2.5, 1, 3, 12],
    [25, -2, undefined, 1, 3, 12],
    [0, 5, 10, 1, 1, 0],
  ])(
    'pages %i quotes: page %d at %d per page gives page %d',
    (total, pedida, porPagina, pagina, paginas, itens) => {
      const lista = Array.from({ length: total }, (_, i) => orcamento(i + 1));
      const resposta = paginarOrcamentos(lista, pedida, porPagina);
      expect([resposta.pagina, resposta.paginas, resposta.itens.length]).toEqual([pagina, paginas, itens]);
    },
  );

  // On page 5 the gap hides page 2 alone; on page 4, page 2 is near enough to be shown.
  test.each([
    [5, 10, [1, null, 3, 4, 5, 6, 7, null, 10]],
    [4, 10, [1, 2, 3, 4, 5, 6, null, 10]],
    [10, 10, [1, null, 8, 9, 10]],
    [1, 1, [1]],
  ])('offers on page %i of %i the pages %j', (atual, paginas, visiveis) => {
    expect(paginasVisiveis(atual, paginas)).toEqual(visiveis);
  });
});

describe('status of a quote', () => {
  test.each([
    ['EM_USO', null, 'ABERTO'],
    ['SALVO', 'EM_USO', 'NO_CAIXA'],
    ['DESCARTADO', 'FINALIZADO', 'FATURADO'],
    ['SALVO', 'DESCARTADO', 'CANCELADO'],
  ] as const)('combines %s here and %s elsewhere into %s', (local, remoto, situacao) => {
    expect(situacaoDoOrcamento(local, remoto)).toBe(situacao);
  });

  // The order of the arguments does not matter, and unknown texts count as no answer.
  test('keeps the most final answer', () => {
    expect([
      combinarSituacoes('EM_USO', 'DESCARTADO'),
      combinarSituacoes('SALVO', 'FINALIZADO'),
      combinarSituacoes('', undefined, 'OUTRA'),
    ]).toEqual(['DESCARTADO', 'FINALIZADO', null]);
  });

  test('lets an expired quote only be cancelled', () => {
    expect(acoesDoOrcamento({ situacao: 'ABERTO', vencido: true })).toEqual({
      editar: false,
      cancelar: true,
      enviarAoCaixa: false,
    });
  });
});
