// The money that went into and out of a session's drawer.

import { preparar } from '../../dados/conexao';
import { finalizadoraPorId } from '../../dados/consultas';
import { agoraIso, uuidV7 } from '../../util/identificadores';
import type { NucleoCaixa } from './nucleo';
import { sessaoAberta } from './sessao';

/** Cash payment form of the demo catalogue. It counts as cash even after real forms have replaced it. */
const ID_DINHEIRO_DEMONSTRACAO = 'finalizadora-dinheiro';

export type TipoMovimento = 'ABERTURA' | 'VENDA' | 'TROCO' | 'SANGRIA' | 'SUPRIMENTO' | 'RECEBIMENTO_TITULO';

export interface NovoMovimento {
  sessaoId: string;
  tipo: TipoMovimento;
  direcao: 'ENTRADA' | 'SAIDA';
  /** Always positive: the direction tells the sign. */
  valorCentavos: number;
  motivo: string;
  vendaId?: string | null;
  finalizadoraId?: string | null;
  observacao?: string | null;
  numeroDocumento?: number;
  contaDestino?: string | null;
  /** When nobody is logged in. */
  operadorId?: string;
}

/** Call it inside the transaction of the fact that moves the money. */
export function gravarMovimento(
  { banco, sessao }: NucleoCaixa,
  movimento: NovoMovimento,
): { id: string; criadoEm: string } {
  const gravado = { id: uuidV7(), criadoEm: agoraIso() };
  preparar(
    banco,
    `INSERT INTO movimento_caixa
       (id, sessao_id, tipo, direcao, valor_centavos, motivo, observacao, operador_id, venda_id, finalizadora_id,
        criado_em, numero_documento, conta_destino)
     VALUES (@id, @sessaoId, @tipo, @direcao, @valorCentavos, @motivo, @observacao, @operadorId, @vendaId,
        @finalizadoraId, @criadoEm, @numeroDocumento, @contaDestino)`,
  ).run({
    ...gravado,
    ...movimento,
    vendaId: movimento.vendaId ?? null,
    finalizadoraId: movimento.finalizadoraId ?? null,
    observacao: movimento.observacao || null,
    numeroDocumento: movimento.numeroDocumento ?? null,
    contaDestino: movimento.contaDestino || null,
    operadorId: sessao.atual()?.operador.id ?? movimento.operadorId ?? 'desconhecido',
  });
  return gravado;
}

/** For money that goes in or out: cash, or a payment form that is kept there too. Never fails. */
export async function abrirGaveta(
  { banco, gaveta, sessao }: NucleoCaixa,
  motivo: string,
  finalizadoraIds?: readonly string[],
): Promise<void> {
  try {
    if (finalizadoraIds?.every(id => !finalizadoraPorId(banco, id)?.abreGaveta)) return;
    await gaveta?.abrirGaveta(motivo, sessao.atual()?.operador.id ?? null);
  } catch {
    // The money has moved, and the key opens the drawer as well.
  }
}

/** Cash is a kind of payment form, not one form: the back office may send several. */
export function idsDeDinheiro({ banco }: NucleoCaixa): Set<string> {
  const formas = preparar<{ id: string }>(banco, `SELECT id FROM finalizadora WHERE tipo = 'DINHEIRO'`).all();
  return new Set([...formas.map(forma => forma.id), ID_DINHEIRO_DEMONSTRACAO]);
}

/** The one cash form that carries the float, the withdrawals and the supplies in the count. */
export function idDinheiro({ banco }: NucleoCaixa): string {
  const forma = preparar<{ id: string }>(
    banco,
    `SELECT id FROM finalizadora WHERE tipo = 'DINHEIRO' ORDER BY ativa DESC, ordem LIMIT 1`,
  ).get();
  return forma?.id ?? ID_DINHEIRO_DEMONSTRACAO;
}

export function devolvidoPorFinalizadora({ banco }: NucleoCaixa, sessaoId: string): Map<string, number> {
  const linhas = preparar<{ id: string; total: number }>(
    banco,
    `SELECT f.finalizadora_id AS id, sum(f.valor_centavos) AS total
     FROM devolucao_caixa d JOIN devolucao_caixa_forma f ON f.devolucao_id = d.id
     WHERE d.sessao_id = ? GROUP BY f.finalizadora_id`,
  ).all(sessaoId);
  return new Map(linhas.map(({ id, total }) => [id, total]));
}

export function devolvidoEmDinheiro(nucleo: NucleoCaixa, sessaoId: string): number {
  const devolvido = devolvidoPorFinalizadora(nucleo, sessaoId);
  return [...idsDeDinheiro(nucleo)].reduce((soma, id) => soma + (devolvido.get(id) ?? 0), 0);
}

export function saldoDinheiroDaSessao(nucleo: NucleoCaixa, sessaoId: string): number {
  const { saldo } = preparar<{ saldo: number }>(
    nucleo.banco,
    `SELECT coalesce(sum(iif(direcao = 'ENTRADA', valor_centavos, -valor_centavos)), 0) AS saldo
     FROM movimento_caixa
     WHERE sessao_id = ? AND (finalizadora_id IS NULL OR finalizadora_id IN (SELECT value FROM json_each(?)))`,
  ).get(sessaoId, JSON.stringify([...idsDeDinheiro(nucleo)]))!;
  return saldo - devolvidoEmDinheiro(nucleo, sessaoId);
}

export function saldoDinheiro(nucleo: NucleoCaixa): number {
  const sessao = sessaoAberta(nucleo);
  return sessao ? saldoDinheiroDaSessao(nucleo, sessao.id) : 0;
}
