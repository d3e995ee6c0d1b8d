/*
 * Supplies invented quotes, their items and the cash register's answers about them. ORCAMENTOS
 * lays the hand-written CASOS over the defaults of orcamento and fills up with computed rows, and
 * detalheDe widens one row to the full quote. comOrcamentos keeps a list and serves it as a
 * Roteiro, running the program's shared filter and paging functions on it instead of copying their
 * rules.
 */
import type {
  DetalheOrcamento,
  FiltroOrcamentos,
  ItemOrcamento,
  Orcamento,
  SituacaoEntrega,
} from '../../compartilhado/api';
import { multiplicarEDividir } from '../../compartilhado/dinheiro';
import { entregaPadrao } from '../../compartilhado/entrega';
import { filtrarOrcamentos, paginarOrcamentos } from '../../compartilhado/orcamentos';
import type { Roteiro } from './pdv-falso';

export function orcamento(parte: Partial<Orcamento> = {}): Orcamento {
  return {
    id: 'orcamento-1287',
    numero: 1287,
    criadoEm: '2026-03-02T14:47:00',
    vendedorNome: 'Tatiane Moura',
    balcaoNome: 'Balcão Atacado',
    clienteNome: null,
    clienteDocumento: null,
    apelido: null,
    quantidadeItens: 5,
    totalCentavos: 300_000,
    situacao: 'ABERTO',
    devolucao: null,
    faturadoEm: null,
    vencido: false,
    pendenteEnvio: false,
    nfeEmitida: false,
    entrega: entregaPadrao(),
    cupomChave: null,
    vendaLocal: false,
    ...parte,
  };
}

/**
 * A delivery in the given state: the standard one with a fixed change time, and parte over both
 * for details such as the courier.
 */
const entrega = (situacao: SituacaoEntrega, parte = {}) => ({
  ...entregaPadrao(),
  situacao,
  alteradaEm: '2026-03-02T15:00:00Z',
  ...parte,
});

/**
 * Sets together the fields that mark a billed quote. parte comes last, so a case can add its
 * customer or delivery, or replace one of these four.
 */
const faturado = (dia: string, parte: Partial<Orcamento> = {}): Partial<Orcamento> => ({
  situacao: 'FATURADO',
  faturadoEm: dia,
  cupomChave: '35260399999999000191650010000045181407182638',
  vendaLocal: true,
  ...parte,
});

/**
 * Rows run from newest to oldest, and resto holds whatever differs from the defaults of orcamento.
 * The computed rows that follow are older and have lower numbers, so a case added at the end must
 * stay above them in both.
 */
const CASOS: [numero: number, criadoEm: string, cliente: string | null, total: number, resto: object][] = [
  [
    1287,
    '2026-03-02T14:47:00',
    'Restaurante e Churrascaria Sabor do Cerrado Ltda',
    300_000,
    { clienteDocumento: '12.345.678/0001-95', entrega: entrega('PENDENTE') },
  ],
  [1286, '2026-03-02T14:31:00', null, 8_640, { situacao: 'NO_CAIXA', balcaoNome: 'Balcão Padaria' }],
  [
    1285,
    '2026-03-02T13:58:00',
    'Maria Aparecida dos Santos Oliveira',
    64_275,
    { clienteDocumento: '123.456.789-09' },
  ],
  [
    1284,
    '2026-03-02T11:20:00',
    'Condomínio Edifício Jardim das Palmeiras',
    237_153,
    faturado('2026-03-02T11:34:00', {
      clienteDocumento: '11.222.333/0001-81',
      devolucao: 'PARCIAL',
      entrega: entrega('EM_ROTA', { entregador: 'Wilson Barreto', observacao: 'Falar com Nivaldo' }),
    }),
  ],
  [
    1283,
    '2026-03-02T10:42:00',
    'Seu Antônio da Banca',
    5_790,
    { situacao: 'CANCELADO', balcaoNome: 'Balcão Padaria' },
  ],
  [
    1279,
    '2026-02-28T17:05:00',
    'Associação Comercial e Industrial do Vale',
    1_290_560,
    faturado('2026-03-02T08:16:00', { clienteDocumento: '11.444.777/0001-61', entrega: entrega('ENTREGUE') }),
  ],
  [
    1262,
    '2026-02-26T09:12:00',
    'Cláudia Regina Bittencourt',
    31_890,
    { clienteDocumento: '987.654.321-00', balcaoNome: 'Balcão Padaria', vencido: true },
  ],
  [
    1258,
    '2026-02-25T16:40:00',
    'Escola Municipal Professora Anita Garibaldi',
    418_230,
    faturado('2026-02-25T16:52:00', {
      clienteDocumento: '11.222.333/0002-62',
      entrega: entrega('NAO_ENTREGUE'),
    }),
  ],
];

/** A week with a quote in each state, then plain ones. */
export const ORCAMENTOS: Orcamento[] = Array.from({ length: 41 }, (_, i) => {
  // Past the eight cases the row is computed: i = 8 gives quote 1250 at 17:40 with 10_694
  // centavos, and i = 40 gives quote 1218 at 12:22. Counting down from 1258, the lowest number
  // among the cases, keeps the numbers unique.
  const [numero, criadoEm, clienteNome, totalCentavos, resto] = CASOS[i] ?? [
    1258 - i,
    `2026-02-24T${18 - Math.floor(i / 6)}:${58 - (i % 6) * 9}:00`,
    null,
    4_990 + i * 713,
    {},
  ];
  // resto goes last to win over the defaults; the cast is needed because CASOS types it as a plain
  // object.
  return orcamento({
    id: `orcamento-${numero}`,
    numero,
    criadoEm,
    clienteNome,
    totalCentavos,
    ...(resto as Partial<Orcamento>),
  });
});

/**
 * Quantities are in thousandths and prices in centavos: 24_000 is 24 units, and 6_480 is 6.48 kg.
 */
const PRODUTOS: [codigo: number, nome: string, un: string, quantidade: number, preco: number][] = [
  [87, 'Água Sanitária Galão 5L', 'UN', 24_000, 1290],
  [215, 'Papel Higiênico Folha Dupla Fardo 64 rolos', 'FD', 10_000, 8990],
  [4, 'Café Torrado e Moído 500g', 'UN', 30_000, 1899],
  [38, 'Açúcar Refinado Pacote 5kg', 'UN', 12_000, 2249],
  [15, 'Contra Filé Bovino Resfriado', 'KG', 6_480, 4990],
];

/**
 * Thousandths times centavos must be divided by 1000 to give centavos: 24_000 × 1290 / 1000 =
 * 30_960. With the meat's 32_335.2 taken as 32_335, the five lines add up to 237_153, the total of
 * quote 1284.
 */
export const ITENS_DO_ORCAMENTO: ItemOrcamento[] = PRODUTOS.map(
  ([codigo, descricao, unidade, quantidadeMilesimos, precoUnitarioCentavos], i) => ({
    sequencia: i + 1,
    codigo,
    descricao,
    unidade,
    quantidadeMilesimos,
    precoUnitarioCentavos,
    descontoCentavos: 0,
    totalCentavos: multiplicarEDividir(quantidadeMilesimos, precoUnitarioCentavos, 1000),
  }),
);

/**
 * The items are the same five for each quote, while totalItensCentavos is copied from the row. A
 * test that needs items matching another total passes its own itens in parte. A quote without a
 * customer name also gets a null clienteId.
 */
export function detalheDe(linha: Orcamento, parte: Partial<DetalheOrcamento> = {}): DetalheOrcamento {
  // These two belong to the list row and are taken out, so that the rest can be spread into the
  // detail.
  const { cupomChave: _, vendaLocal: __, ...orcamentoLido } = linha;
  return {
    ...orcamentoLido,
    itens: ITENS_DO_ORCAMENTO,
    totalItensCentavos: linha.totalCentavos,
    observacao: null,
    clienteEndereco: 'Av. Presidente Kennedy, 2210, bloco C, portaria 2 - Jardim Paulistano',
    formaPagamento: { nome: 'Boleto', limiteLiberadoPor: null },
    formaDevolucaoId: null,
    clienteId: linha.clienteNome && 'cliente-1',
    ...parte,
  };
}

/** The store's counter cash register, with these quotes whatever their day. */
export function comOrcamentos(orcamentos: Orcamento[] = ORCAMENTOS, balcao: Roteiro['balcao'] = {}): Roteiro {
  // A fake PDV merges scripts member by member, so this replaces redeLoja.ler and the members of
  // balcao named here, and leaves the other usual answers in place. The balcao argument is spread
  // last and wins over the answers written here.
  return {
    redeLoja: {
      ler: async () => ({
        modo: 'CAIXA',
        servidorAtivo: true,
        porta: 7410,
        chave: '',
        enderecosLocais: [],
        enderecoServidor: '',
        chaveServidor: '',
        servidorFixo: true,
        balcaoFixo: false,
        nomeBalcao: '',
        davsPendentes: 0,
      }),
    },
    balcao: {
      // The dates are taken out of the filter, so quotes with fixed dates show whatever period the
      // page asks for. contagens comes from a second pass over the unfiltered list, so the counts
      // stay put when a filter narrows the page.
      orcamentos: async ({ dataInicial: _, dataFinal: __, ...filtro }: FiltroOrcamentos) => ({
        ...paginarOrcamentos(filtrarOrcamentos(orcamentos, filtro), filtro.pagina, filtro.porPagina),
        contagens: paginarOrcamentos(orcamentos, 1, 1).contagens,
      }),
      orcamento: async id => {
        const linha = orcamentos.find(candidato => candidato.id === id);
        return linha ? detalheDe(linha) : null;
      },
      atualizarSituacoes: async () => {},
      devolvidos: async () => ({
        ok: true,
        dados: [
          { sequencia: 2, quantidadeMilesimos: 9_000 },
          { sequencia: 4, quantidadeMilesimos: 12_000 },
        ],
      }),
      entregadores: async () => ['Wilson Barreto', 'Nivaldo Reis'],
      ...balcao,
    },
  };
}
