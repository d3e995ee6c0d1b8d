/*
 * Holds the delivery statuses with their labels and limits, and the rules for moving between them.
 * Input from the panel arrives untyped: the status is checked against the list first, and only
 * then are the free texts cleaned and cut. Refusals are returned as values with a message. The
 * functions keep no state, and the checks on marking and unmarking are separate from the
 * normalisation, so a caller must ask for them itself.
 */
import type { DadosEntrega, SituacaoEntrega, SituacaoOrcamento } from './api/pedidos';
import type { Resposta } from './api/resposta';

export type { DadosEntrega, SituacaoEntrega };

/**
 * Validation and the filter options both read this list, so a status left out of it would be
 * refused and could not be filtered.
 */
export const SITUACOES_ENTREGA: readonly SituacaoEntrega[] = [
  'SEM_ENTREGA',
  'PENDENTE',
  'EM_ROTA',
  'ENTREGUE',
  'NAO_ENTREGUE',
];

/**
 * The `Record` type makes a status without a label a compile error.
 */
export const ROTULO_SITUACAO_ENTREGA: Record<SituacaoEntrega, string> = {
  SEM_ENTREGA: 'Sem entrega',
  PENDENTE: 'Pendente',
  EM_ROTA: 'Em rota',
  ENTREGUE: 'Entregue',
  NAO_ENTREGUE: 'Não entregue',
};

export const LIMITE_ENTREGADOR = 80;
export const LIMITE_OBSERVACAO_ENTREGA = 300;
export const LIMITE_ENDERECO_ENTREGA = 300;

export const TIPO_EVENTO_ENTREGA_DEFINIDA = 'ENTREGA_DEFINIDA';
export const TIPO_EVENTO_ENTREGA_ALTERADA = 'ENTREGA_ALTERADA';

/**
 * `TODAS` exists only as a filter choice; `situacaoEntregaValida` rejects it as a status.
 */
export const OPCOES_FILTRO_ENTREGA: readonly { valor: 'TODAS' | SituacaoEntrega; rotulo: string }[] = [
  { valor: 'TODAS', rotulo: 'Todas as entregas' },
  ...SITUACOES_ENTREGA.map(valor => ({ valor, rotulo: ROTULO_SITUACAO_ENTREGA[valor] })),
];

export function entregaPadrao(): DadosEntrega {
  return { situacao: 'SEM_ENTREGA', entregador: null, observacao: null, endereco: null, alteradaEm: null };
}

export function situacaoEntregaValida(valor: unknown): valor is SituacaoEntrega {
  return SITUACOES_ENTREGA.some(situacao => situacao === valor);
}

/**
 * An unrecognised stored value, null included, reads as no delivery instead of failing.
 */
export function situacaoEntregaDoBanco(valor: unknown): SituacaoEntrega {
  return situacaoEntregaValida(valor) ? valor : 'SEM_ENTREGA';
}

function limpar(valor: unknown, limite: number): string | null {
  if (typeof valor !== 'string') return null;
  // Whitespace is collapsed before the cut, so that runs of blanks don't use up the limit. An
  // empty result becomes null, leaving a single form for "not filled in".
  return valor.replace(/\s+/g, ' ').trim().slice(0, limite) || null;
}

/** What the delivery panel sends, before anything in it is trusted. */
export type EntregaInformada = { [campo in 'situacao' | 'entregador' | 'observacao' | 'endereco']?: unknown };

export function normalizarEntrega(entrada: EntregaInformada): Resposta<Omit<DadosEntrega, 'alteradaEm'>> {
  const { situacao } = entrada;
  if (!situacaoEntregaValida(situacao)) return { ok: false, erro: 'Situação de entrega desconhecida.' };
  // Returning early discards whatever details came along, so an unmarked order keeps no courier or
  // address.
  if (situacao === 'SEM_ENTREGA') {
    return { ok: true, dados: { situacao, entregador: null, observacao: null, endereco: null } };
  }
  const entregador = limpar(entrada.entregador, LIMITE_ENTREGADOR);
  // Tests the cleaned name, so blanks alone don't satisfy it.
  if (situacao === 'EM_ROTA' && !entregador) {
    return { ok: false, erro: 'Informe o entregador para marcar "Em rota".' };
  }
  return {
    ok: true,
    dados: {
      situacao,
      entregador,
      observacao: limpar(entrada.observacao, LIMITE_OBSERVACAO_ENTREGA),
      endereco: limpar(entrada.endereco, LIMITE_ENDERECO_ENTREGA),
    },
  };
}

/** Delivery comes after the sale: a billed quote still takes a marking. */
export function podeMarcarEntrega(situacao: SituacaoOrcamento): boolean {
  return situacao !== 'CANCELADO';
}

/**
 * Once the goods are on the way or delivered, the mark can't be taken off; pending and not
 * delivered still allow it.
 */
export function podeDesmarcarEntrega(atual: SituacaoEntrega): boolean {
  return atual !== 'EM_ROTA' && atual !== 'ENTREGUE';
}

export function tipoEventoEntrega(anterior: SituacaoEntrega, nova: SituacaoEntrega) {
  // Only leaving `SEM_ENTREGA` counts as a new delivery. Removing the mark is reported as a
  // change, and so is an unchanged status.
  return anterior === 'SEM_ENTREGA' && nova !== 'SEM_ENTREGA'
    ? TIPO_EVENTO_ENTREGA_DEFINIDA
    : TIPO_EVENTO_ENTREGA_ALTERADA;
}
