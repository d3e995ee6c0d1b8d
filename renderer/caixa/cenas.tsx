/*
 * Sets up the demonstration scenes for the cash screens: each has a name, a script of canned
 * replies and, in most cases, the keys to press. The replies share one invented day, whose amounts
 * are in centavos and agree between the summary, the closing count, the day's totals and the
 * movements. The scenes take their replies from caixa or semResumo, except one that brings its
 * own. Changing an amount here means checking the others, since several are written out again by
 * hand.
 */
import type {
  Cliente,
  LancamentoCaixa,
  PreparoFechamento,
  ResumoComMovimentos,
  TotaisDoDia,
} from '../../compartilhado/api';
import { MOTIVO_VALE } from '../../compartilhado/movimento-caixa';
import type { Cena } from '../apoio/cena';
import { FINALIZADORAS } from '../apoio/dados';
import type { Roteiro } from '../apoio/pdv-falso';

/**
 * Matched by position with QUANTIDADES and FINALIZADORAS, so the three must keep the same order
 * and each form needs an entry here. The eight values add up to 444_335.
 */
const VALORES = [128_450, 93_210, 114_735, 61_840, 8_790, 22_310, 0, 15_000];
const QUANTIDADES = [64, 31, 22, 27, 4, 3, 0, 1];

/** A summary whose figures add up, over the first forms of the shop. */
function resumo(quantasFormas: number, devolvidoCentavos: number): ResumoComMovimentos {
  const valores = VALORES.slice(0, quantasFormas);
  // The sum starts at minus the returned amount: resumo(4, 4_990) gives 398_235 - 4_990 = 393_245.
  const total = valores.reduce((soma, valor) => soma + valor, -devolvidoCentavos);
  // The sixth value is the store credit, which is taken off the received total. With fewer than
  // six forms it is missing and counts as 0.
  const crediarioCentavos = valores[5] ?? 0;
  // The percentage keeps one decimal: 128_450 of 444_335 is 289.08 per thousand, rounded to 289
  // and shown as 28.9. Forms with no sales are dropped last, after the positions have been used to
  // pair names with values. The cash balance agrees with the other figures: opening 20_000 + first
  // form 128_450 + supply 10_000 - withdrawals 65_000 = 93_450.
  return {
    terminalNome: 'Caixa 01',
    operadorNome: 'Joana Ribeiro',
    operadorAberturaNome: 'Joana Ribeiro',
    abertoEm: '2026-03-02T08:05:00',
    fechamentoEm: '2026-03-02T14:32:07',
    quantidadeVendas: 143,
    totalVendasCentavos: total,
    quantidadeDevolucoes: devolvidoCentavos ? 1 : 0,
    totalDevolucoesCentavos: devolvidoCentavos,
    totalRecebidoCentavos: total - crediarioCentavos,
    crediarioCentavos,
    quantidadeSangrias: 2,
    totalSangriasCentavos: 65_000,
    quantidadeSuprimentos: 1,
    totalSuprimentosCentavos: 10_000,
    saldoEmCaixaCentavos: 93_450,
    porForma: FINALIZADORAS.slice(0, quantasFormas)
      .map(({ id, nome }, i) => ({
        finalizadoraId: id,
        nome,
        quantidade: QUANTIDADES[i]!,
        valorCentavos: valores[i]!,
        percentual: Math.round((valores[i]! / total) * 1000) / 10,
      }))
      .filter(forma => forma.quantidade > 0),
    movimentosAposFechamento: [],
  };
}

/**
 * Must stay above TOTAIS, which reads it while the module loads.
 */
const RESUMO = resumo(8, 0);

/**
 * The overrides follow the spread, or the summary's own operator and times would win. The transfer
 * is dated after the closing and moves the whole 93_450 balance.
 */
const ANTERIOR: ResumoComMovimentos = {
  ...resumo(4, 4_990),
  operadorNome: 'Carlos Menezes',
  abertoEm: '2026-02-28T13:58:00',
  fechamentoEm: '2026-02-28T22:11:00',
  movimentosAposFechamento: [
    {
      id: 'm1',
      sessaoCaixaId: 's1',
      dataHora: '2026-03-01T09:20:00',
      descricao: 'Transferência',
      contaOrigem: 'Caixa 01',
      contaDestino: 'Cofre',
      valorCentavos: 93_450,
      sentido: 'SAIDA',
      situacao: 'CONFIRMADA',
    },
  ],
};

/**
 * A blind count leaves out the expected values and the tolerance as keys, not as zeros, because
 * spreading false adds nothing.
 */
const preparo = (asCegas: boolean): PreparoFechamento => ({
  sessaoId: 'caixa-1',
  abertoEm: RESUMO.abertoEm,
  valorAberturaCentavos: 20_000,
  quantidadeVendas: 143,
  asCegas,
  finalizadoras: FINALIZADORAS.map(({ id, nome }, i) => ({
    finalizadoraId: id,
    finalizadoraNome: nome,
    ...(!asCegas && { esperadoCentavos: VALORES[i]! }),
  })),
  ...(!asCegas && { toleranciaCentavos: 500 }),
});

/**
 * The id must be numeric text, since it also becomes the document number: '214' gives 214. The
 * partial comes last so that it can replace any default.
 */
const lancamento = (
  id: string,
  hora: string,
  tipo: string,
  valorCentavos: number,
  parte: Partial<LancamentoCaixa>,
): LancamentoCaixa => ({
  id,
  tipo,
  direcao: tipo === 'SANGRIA' ? 'SAIDA' : 'ENTRADA',
  valorCentavos,
  motivo: null,
  observacao: null,
  criadoEm: `2026-03-02T${hora}`,
  operadorNome: 'Joana Ribeiro',
  numeroDocumento: Number(id),
  contaDestino: 'Cofre',
  ...parte,
});

/**
 * Newest first. The withdrawals of 50_000 and 15_000 and the supply of 10_000 make up the totals
 * given in the summary.
 */
const MOVIMENTOS = [
  lancamento('214', '13:40:22', 'SANGRIA', 50_000, { motivo: 'Depósito no cofre' }),
  lancamento('213', '11:15:09', 'SANGRIA', 15_000, {
    motivo: MOTIVO_VALE,
    observacao: 'Funcionário: Rogério Antunes. Desconta em março',
    contaDestino: 'Funcionário',
  }),
  lancamento('212', '08:31:50', 'SUPRIMENTO', 10_000, {
    motivo: 'Fundo de troco',
    contaDestino: 'Caixa administrativo',
  }),
];

const cliente = (codigo: number, nome: string, cpfCnpj: string | null): Cliente => ({
  id: `cliente-${codigo}`,
  codigo,
  nome,
  apelido: null,
  cpfCnpj,
  enderecoTexto: null,
  limiteCreditoCentavos: 0,
  saldoDevedorCentavos: 0,
  crediarioBloqueado: false,
  limiteDisponivelCentavos: 0,
});

const FUNCIONARIOS = [
  cliente(412, 'Rogério Antunes', '318.402.775-08'),
  cliente(88, 'Rosana Queiroz de Almeida', '204.118.336-77'),
  cliente(1290, 'Roberta Nascimento', null),
];

/**
 * The forms come from the summary, so those without sales are already gone and the totals of both
 * screens agree.
 */
const TOTAIS: TotaisDoDia & { fiscalNome: string } = {
  abertoEm: RESUMO.abertoEm,
  valorAberturaCentavos: 20_000,
  quantidadeVendas: 143,
  totalVendasCentavos: RESUMO.totalVendasCentavos,
  quantidadeCanceladas: 2,
  totalCanceladasCentavos: 8_718,
  porFinalizadora: RESUMO.porForma.map(({ nome, valorCentavos }) => ({ nome, totalCentavos: valorCentavos })),
  quantidadeSangrias: 2,
  totalSangriasCentavos: 65_000,
  quantidadeSuprimentos: 1,
  totalSuprimentosCentavos: 10_000,
  dinheiroEmCaixaCentavos: 93_450,
  fiscalNome: 'Marcos Vieira',
};

/**
 * The figures are those of the scene fechamento-aberto-acima: 1272,10 typed against 1284,50
 * expected is -12,40.
 */
const SEM_JUSTIFICATIVA =
  'Diferença de R$ -12,40 acima da tolerância de R$ 5,00. Informe a justificativa e confirme de novo.';

/**
 * Replies for a working cash register, blind unless told otherwise. Closing is refused whatever
 * was counted, so the refusal scene doesn't depend on its amounts.
 */
const caixa = (asCegas = true): Roteiro => ({
  caixa: {
    prepararFechamento: async () => ({ ok: true, dados: preparo(asCegas) }),
    // Without an id it answers with the current summary; with any id it gives the earlier one.
    resumoFechamento: async (id?: string) => ({ ok: true, dados: id ? ANTERIOR : RESUMO }),
    fechar: async () => ({ ok: false, erro: SEM_JUSTIFICATIVA }),
    imprimirResumoFechamento: async () => ({ ok: true, dados: '' }),
    // Ignores the filter. Rows go two to a day, the later shift first: 0 and 1 fall on 28
    // February, and 10 on the 23rd with 444_335 - 317_170 = 127_165.
    consultarFechamentos: async () => ({
      ok: true,
      dados: {
        operadores: [
          { id: 'o3', nome: 'Carlos Menezes' },
          { id: 'o2', nome: 'Joana Ribeiro' },
        ],
        fechamentos: Array.from({ length: 11 }, (_, i) => ({
          id: `s${i}`,
          abertoEm: `2026-02-${28 - Math.floor(i / 2)}T${i % 2 ? '08:04' : '13:58'}:00`,
          fechadoEm: `2026-02-${28 - Math.floor(i / 2)}T${i % 2 ? '13:51' : '22:11'}:00`,
          operadorNome: i % 2 ? 'Joana Ribeiro' : 'Carlos Menezes',
          totalVendasCentavos: 444_335 - i * 31_717,
        })),
      },
    }),
    resumoDoDia: async (_fiscal, senha) =>
      senha === '1234' ? { ok: true, dados: TOTAIS } : { ok: false, erro: 'Senha do fiscal incorreta.' },
    saldoDinheiro: async () => 93_450,
    movimentos: async () => MOVIMENTOS,
    motivosMovimento: async tipo =>
      tipo === 'SANGRIA'
        ? [MOTIVO_VALE, 'Depósito no cofre', 'Pagamento de entrega']
        : ['Fundo de troco', 'Reforço do cofre'],
    contasDestino: async () => ({ contas: ['Cofre', 'Caixa administrativo'], daTesouraria: false }),
  },
  catalogo: {
    buscarClientes: async () => FUNCIONARIOS,
    listarClientes: async () => ({ clientes: FUNCIONARIOS, total: 3 }),
  },
});

/**
 * The closing and summary scenes both start with Ctrl+F10, and this refusal is what sets them
 * apart. The inner spread keeps the other cash replies, which a plain replacement would drop.
 */
const semResumo = (asCegas: boolean): Roteiro => {
  const roteiro = caixa(asCegas);
  return {
    ...roteiro,
    caixa: { ...roteiro.caixa, resumoFechamento: async () => ({ ok: false, erro: 'Sem resumo.' }) },
  };
};

/**
 * contar('618', '') becomes four steps: type 618, Enter, type nothing, Enter.
 */
const contar = (...valores: string[]) => valores.flatMap(valor => [{ digitar: valor }, 'Enter']);
/**
 * In resumo-caixa-anterior it comes before the last Enter, which the list would ignore while its
 * search is still running.
 */
const PAUSA = { esperarMs: 350 };

/**
 * The two open-count scenes sit on either side of the 500 tolerance: 1280,50 is 400 short of the
 * expected 1284,50, while 1272,10 is 1_240 short.
 */
export const cenas: Cena[] = [
  {
    nome: 'fechamento',
    roteiro: semResumo(true),
    passos: ['Ctrl+F10', ...contar('1284,50', '932,10', '1147,35'), { digitar: '618' }],
  },
  {
    nome: 'fechamento-recusado',
    roteiro: semResumo(true),
    passos: ['Ctrl+F10', ...contar('1284,50', '932,10', '1147,35', '618', '', '', '', '', ''), 'Enter'],
  },
  { nome: 'fechamento-aberto', roteiro: semResumo(false), passos: ['Ctrl+F10', { digitar: '1280,50' }] },
  {
    nome: 'fechamento-aberto-acima',
    roteiro: semResumo(false),
    passos: ['Ctrl+F10', { digitar: '1272,10' }],
  },
  { nome: 'resumo-caixa', roteiro: caixa(), passos: ['Ctrl+F10'] },
  {
    nome: 'resumo-caixa-impresso',
    roteiro: caixa(),
    passos: ['Ctrl+F10', 'Tab', 'Tab', 'Enter'],
  },
  { nome: 'resumo-caixa-busca', roteiro: caixa(), passos: ['Ctrl+F10', 'Enter', PAUSA] },
  {
    nome: 'resumo-caixa-anterior',
    roteiro: caixa(),
    passos: ['Ctrl+F10', 'Enter', 'Enter', PAUSA, 'Enter'],
  },
  {
    nome: 'caixa-dia-anterior',
    roteiro: {
      caixa: {
        // This scene presses no keys, so its reply is all it adds.
        diaAnterior: async () => ({
          sessaoId: 'caixa-1',
          abertoEm: '2026-03-01T13:58:00',
          dataAbertura: '01/03/2026',
          mensagem: 'Caixa aberto em 01/03/2026 ainda não foi fechado. Feche-o para começar o dia.',
        }),
      },
    },
  },
  { nome: 'resumo-dia', roteiro: caixa(), passos: ['Ctrl+F5'] },
  {
    nome: 'resumo-dia-recusado',
    roteiro: caixa(),
    passos: ['Ctrl+F5', 'Enter', { digitar: '9999' }, 'Enter'],
  },
  {
    nome: 'resumo-dia-aberto',
    roteiro: caixa(),
    passos: ['Ctrl+F5', 'Enter', { digitar: '1234' }, 'Enter'],
  },
  { nome: 'movimento', roteiro: caixa(), passos: ['Ctrl+F3', 'Enter', 'Enter', 'Enter', { digitar: '150' }] },
  { nome: 'movimento-recusado', roteiro: caixa(), passos: ['Ctrl+F3', { digitar: '150' }, 'F5'] },
  {
    nome: 'movimento-motivo-novo',
    roteiro: caixa(),
    passos: ['Ctrl+F4', 'Enter', 'Tab', 'Enter', { digitar: 'Troco do banco' }],
  },
  {
    nome: 'movimento-observacao',
    roteiro: caixa(),
    passos: [
      'Ctrl+F4',
      ...['Enter', 'Enter', 'Enter', 'Tab', 'Tab', 'Tab', 'Tab', 'Enter'],
      { digitar: 'Trocado na agência' },
    ],
  },
  {
    nome: 'movimento-funcionario',
    roteiro: caixa(),
    passos: ['Ctrl+F3', 'Enter', 'Enter', 'Enter', 'Tab', { digitar: 'ro' }, 'Enter', PAUSA],
  },
];
