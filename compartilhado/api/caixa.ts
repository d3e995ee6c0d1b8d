/*
 * Gives the shapes of the data about operators and the till that ApiPdv passes between the window
 * and the back end. A login yields a SessaoOperador and opening the till a SessaoCaixa; movements,
 * the preparation of a closing, its result and the search for past closings have shapes of their
 * own. There is no logic here, so a changed field has to be changed on both sides of the calls.
 */
import type { MovimentoAposFechamento } from '../movimentos-apos-fechamento';

export type { MovimentoAposFechamento };

export interface OperadorLogado {
  id: string;
  nome: string;
  /**
   * A number here, while login and OperadorQueConfirma take the code as text: convert before
   * comparing the two.
   */
  codigoOperador: number;
  limiteDescontoPctMil: number;
  podeCancelarItem: boolean;
  podeCancelarNfce: boolean;
  podeReimprimirNfce: boolean;
  podePesoManual: boolean;
  podeAbrirGaveta: boolean;
  podePrecadastrarPesavel: boolean;
  podeAlterarPreco: boolean;
  administrador: boolean;
}

/** Answers for one change without logging in. */
export interface OperadorQueConfirma {
  codigo: string;
  /**
   * Text, because a number would lose leading zeros: '0123' would become 123.
   */
  pin: string;
}

/** Outlives the window, which may be closed and opened again within one session. */
export interface Inatividade {
  /** Milliseconds since the epoch. */
  ultimoUso: number;
  /** The screen is covered until the operator's PIN. */
  bloqueada: boolean;
}

/**
 * The answer to sessao.login; sessao.atual can also give null in its place.
 */
export interface SessaoOperador {
  operador: OperadorLogado;
  iniciadaEm: string;
  permissoes: string[];
}

export interface SessaoCaixa {
  id: string;
  terminalId: string;
  operadorAberturaId: string;
  operadorAberturaNome: string;
  abertoEm: string;
  valorAberturaCentavos: number;
  status: string;
}

/**
 * The two kinds that have their own lists of reasons, read and set through motivosMovimento and
 * definirMotivosMovimento.
 */
export type TipoMovimentoManual = 'SANGRIA' | 'SUPRIMENTO';

export interface LancamentoCaixa {
  id: string;
  /**
   * Any string, wider than TipoMovimentoManual, so the compiler won't catch a misspelt kind in a
   * comparison.
   */
  tipo: string;
  direcao: 'ENTRADA' | 'SAIDA';
  valorCentavos: number;
  motivo: string | null;
  /**
   * May be missing as well as null; a test for null alone with === lets undefined through.
   */
  observacao?: string | null;
  criadoEm: string;
  operadorNome?: string | null;
  numeroDocumento: number | null;
  contaDestino: string | null;
}

export interface PreparoFechamento {
  sessaoId: string;
  abertoEm: string;
  valorAberturaCentavos: number;
  /**
   * The expected amount can be absent, which is not the same as zero: a reader that falls back to
   * 0 would show a difference that nobody calculated.
   */
  finalizadoras: { finalizadoraId: string; finalizadoraNome: string; esperadoCentavos?: number }[];
  quantidadeVendas: number;
  asCegas: boolean;
  toleranciaCentavos?: number;
}

export interface FormaNoResumo {
  finalizadoraId: string;
  nome: string;
  quantidade: number;
  valorCentavos: number;
  percentual: number;
}

export interface ResumoDeCaixa {
  terminalNome: string;
  operadorNome: string;
  operadorAberturaNome: string;
  fechamentoEm: string;
  abertoEm: string;
  quantidadeVendas: number;
  totalVendasCentavos: number;
  quantidadeDevolucoes: number;
  totalDevolucoesCentavos: number;
  totalRecebidoCentavos: number;
  crediarioCentavos: number;
  quantidadeSangrias: number;
  totalSangriasCentavos: number;
  quantidadeSuprimentos: number;
  totalSuprimentosCentavos: number;
  saldoEmCaixaCentavos: number;
  porForma: FormaNoResumo[];
}

/**
 * What resumoFechamento answers; code that needs just the totals can accept the base type and take
 * either.
 */
export interface ResumoComMovimentos extends ResumoDeCaixa {
  movimentosAposFechamento: MovimentoAposFechamento[];
}

export interface TotaisDoDia {
  abertoEm: string;
  valorAberturaCentavos: number;
  quantidadeVendas: number;
  totalVendasCentavos: number;
  quantidadeCanceladas: number;
  totalCanceladasCentavos: number;
  porFinalizadora: { nome: string; totalCentavos: number }[];
  quantidadeSangrias: number;
  totalSangriasCentavos: number;
  quantidadeSuprimentos: number;
  totalSuprimentosCentavos: number;
  dinheiroEmCaixaCentavos: number;
}

export interface LinhaConferencia {
  finalizadoraId: string;
  finalizadoraNome: string;
  contadoCentavos: number;
  sistemaCentavos: number;
  diferencaCentavos: number;
}

export interface ValorContado {
  finalizadoraId: string;
  valorCentavos: number;
}

export interface ResultadoFechamento {
  /**
   * Without the id, a line can be told apart by its name or its position alone.
   */
  linhas: Omit<LinhaConferencia, 'finalizadoraId'>[];
  quebraTotalCentavos: number;
  impressao: string;
}

export interface CaixaDiaAnterior {
  sessaoId: string;
  abertoEm: string;
  dataAbertura: string;
  mensagem: string;
}

export interface FiltroFechamentos {
  dataDe: string;
  dataAte: string;
  /**
   * Missing and null are both accepted here, and an id is expected, not a name.
   */
  operadorId?: string | null;
}

export interface FechamentoListado {
  id: string;
  abertoEm: string;
  fechadoEm: string;
  operadorNome: string;
  totalVendasCentavos: number;
}

export interface ConsultaFechamentos {
  fechamentos: FechamentoListado[];
  /**
   * Pairs names with the ids that FiltroFechamentos takes, since a listed closing carries just the
   * operator's name.
   */
  operadores: { id: string; nome: string }[];
}
