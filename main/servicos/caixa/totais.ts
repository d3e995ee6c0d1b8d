// What the session's records say: the value expected in each payment form, and the counts of the summaries.

import { preparar } from '../../dados/conexao';
import { listarFinalizadoras } from '../../dados/consultas';
import { devolvidoPorFinalizadora, idDinheiro } from './gaveta';
import type { NucleoCaixa } from './nucleo';

export interface Contagem {
  quantidade: number;
  total: number;
}

/** The system's side of the count: centavos by payment form. */
export function totaisDoSistema(
  nucleo: NucleoCaixa,
  sessaoId: string,
  valorAberturaCentavos: number,
): Map<string, number> {
  const totais = new Map(listarFinalizadoras(nucleo.banco).map(forma => [forma.id, 0]));
  const somar = (id: string, valor: number) => totais.set(id, (totais.get(id) ?? 0) + valor);

  const dinheiro = idDinheiro(nucleo);
  somar(dinheiro, valorAberturaCentavos);
  // The float comes from the session: its movement would count it twice.
  const linhas = preparar<{ forma: string | null; total: number }>(
    nucleo.banco,
    `SELECT finalizadora_id AS forma, sum(iif(direcao = 'ENTRADA', valor_centavos, -valor_centavos)) AS total
     FROM movimento_caixa WHERE sessao_id = ? AND NOT (finalizadora_id IS NULL AND tipo = 'ABERTURA')
     GROUP BY finalizadora_id`,
  ).all(sessaoId);
  for (const { forma, total } of linhas) somar(forma ?? dinheiro, total);

  // Credit sales never pass through the drawer, and neither do their returns.
  const aPrazo = formasAPrazo(nucleo);
  for (const [forma, devolvido] of devolvidoPorFinalizadora(nucleo, sessaoId)) {
    if (!aPrazo.has(forma)) somar(forma, -devolvido);
  }
  return totais;
}

function formasAPrazo({ banco }: NucleoCaixa): Set<string> {
  const formas = preparar<{ id: string }>(banco, `SELECT id FROM finalizadora WHERE tipo = 'PRAZO'`).all();
  return new Set(formas.map(forma => forma.id));
}

export function vendasDaSessao({ banco }: NucleoCaixa, sessaoId: string, status: string): Contagem {
  return preparar<Contagem>(
    banco,
    `SELECT count(*) AS quantidade, coalesce(sum(total_centavos), 0) AS total
     FROM venda WHERE sessao_id = ? AND status = ?`,
  ).get(sessaoId, status)!;
}

export function movimentosDaSessao({ banco }: NucleoCaixa, sessaoId: string, tipo: string): Contagem {
  return preparar<Contagem>(
    banco,
    `SELECT count(*) AS quantidade, coalesce(sum(valor_centavos), 0) AS total
     FROM movimento_caixa WHERE sessao_id = ? AND tipo = ?`,
  ).get(sessaoId, tipo)!;
}

export function devolucoesDaSessao({ banco }: NucleoCaixa, sessaoId: string): Contagem {
  return preparar<Contagem>(
    banco,
    `SELECT count(*) AS quantidade, coalesce(sum(valor_centavos), 0) AS total
     FROM devolucao_caixa WHERE sessao_id = ?`,
  ).get(sessaoId)!;
}
