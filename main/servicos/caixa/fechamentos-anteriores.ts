/*
 * Finds closed sessions of this terminal again, to list them by period or to reprint the summary
 * of one. The listing turns two calendar days into a range of instants, reads the sessions closed
 * within it and works out the net sales of each. The reprint prefers the text already stored for
 * the session and rebuilds it from the stored count when there is none, then adds the movements
 * and the reprint mark before printing. Both paths go through the same session table and accept
 * only rows with the status FECHADA.
 */
import type {
  ConsultaFechamentos,
  FechamentoListado,
  FiltroFechamentos,
  LinhaConferencia,
  Resposta,
} from '../../../compartilhado/api';
import { preparar } from '../../dados/conexao';
import { lerConfiguracao } from '../../dados/configuracao';
import { nomeOperador } from '../../dados/consultas';
import { imprimirPorDestino } from './impressao';
import type { NucleoCaixa } from './nucleo';
import { type LinhaSessao, montar } from './sessao';
import { chaveDoTexto, comMovimentos, textoFechamento } from './texto-fechamento';
import { devolucoesDaSessao, vendasDaSessao } from './totais';

/**
 * The query sorts newest first, so a period with more closings than this loses its oldest ones.
 */
const MAXIMO_LISTADO = 200;

/** Local midnight of a day written YYYY-MM-DD; null for a day that doesn't exist. */
function meiaNoite(texto: unknown): Date | null {
  const partes = typeof texto === 'string' && /^(\d{4})-(\d{2})-(\d{2})$/.exec(texto);
  if (!partes) return null;
  const [ano, mes, dia] = partes.slice(1).map(Number) as [number, number, number];
  // The year is set apart from the constructor, which would read the years 0 to 99 as 1900 to
  // 1999.
  const data = new Date(2000, 0, 1);
  data.setFullYear(ano, mes - 1, dia);
  // setFullYear rolls a day that doesn't exist into the next month: 2026-02-30 becomes 2 March,
  // the month no longer matches and the answer is null.
  return data.getMonth() === mes - 1 && data.getDate() === dia ? data : null;
}

export function consultarFechamentos(
  nucleo: NucleoCaixa,
  filtro: FiltroFechamentos,
): Resposta<ConsultaFechamentos> {
  // A missing filter ends in the same refusal as a malformed day. Two equal days are valid and
  // cover that whole day, because the end moves to the next midnight below and is left out of the
  // range.
  const de = meiaNoite(filtro?.dataDe);
  const ate = meiaNoite(filtro?.dataAte);
  if (!de || !ate || de > ate) {
    return { ok: false, erro: 'Informe um período válido para consultar os caixas.' };
  }
  // Not a day added: a change of the clock at midnight makes that day start or end at another hour.
  ate.setHours(24, 0, 0, 0);
  // The filter goes by who opened the session, as does the name shown in the list.
  const operadorId = typeof filtro.operadorId === 'string' ? filtro.operadorId : '';
  // Compared as instants: those brought back from the back office may be written in another form.
  const linhas = preparar<LinhaSessao & { fechado_em: string }>(
    nucleo.banco,
    `SELECT * FROM sessao_caixa
     WHERE terminal_id = @terminalId AND status = 'FECHADA'
       AND julianday(fechado_em) >= julianday(@de) AND julianday(fechado_em) < julianday(@ate)
       AND @operadorId IN ('', operador_abertura_id)
     ORDER BY julianday(fechado_em) DESC, id DESC LIMIT ${MAXIMO_LISTADO}`,
  ).all({ terminalId: nucleo.terminalId, de: de.toISOString(), ate: ate.toISOString(), operadorId });
  // Sales of 50000 centavos with returns of 8000 are listed as 42000.
  const fechamentos = linhas.map((linha): FechamentoListado => {
    const { id, abertoEm, operadorAberturaNome } = montar(nucleo, linha);
    return {
      id,
      abertoEm,
      fechadoEm: linha.fechado_em,
      operadorNome: operadorAberturaNome,
      totalVendasCentavos:
        vendasDaSessao(nucleo, id, 'FINALIZADA').total - devolucoesDaSessao(nucleo, id).total,
    };
  });
  // The operators to choose from don't depend on the period or on the chosen operator, so
  // narrowing the list doesn't shrink the choice.
  return { ok: true, dados: { fechamentos, operadores: quemAbriu(nucleo) } };
}

/**
 * One entry for each operator, even when their sessions carry different names: max picks one and
 * skips nulls. The name is looked up by id only when no session has one. Sorting happens here
 * because localeCompare puts accented letters beside their plain ones.
 */
function quemAbriu({ banco, terminalId }: NucleoCaixa): { id: string; nome: string }[] {
  return preparar<{ id: string; nome: string | null }>(
    banco,
    `SELECT operador_abertura_id AS id, max(operador_nome) AS nome FROM sessao_caixa
     WHERE terminal_id = ? AND status = 'FECHADA' GROUP BY operador_abertura_id`,
  )
    .all(terminalId)
    .map(({ id, nome }) => ({ id, nome: nome ?? nomeOperador(banco, id) }))
    .sort((a, b) => a.nome.localeCompare(b.nome, 'pt-BR'));
}

/** Without an id, the last closing of this terminal. */
export async function reimprimirFechamento(nucleo: NucleoCaixa, sessaoId = ''): Promise<Resposta<string>> {
  const { banco } = nucleo;
  // An id from another terminal, or of a session not closed yet, finds no row and is refused
  // below.
  const linha = preparar<LinhaSessao>(
    banco,
    `SELECT * FROM sessao_caixa WHERE terminal_id = ? AND status = 'FECHADA' AND ? IN ('', id)
     ORDER BY julianday(fechado_em) DESC LIMIT 1`,
  ).get(nucleo.terminalId, sessaoId);
  if (!linha?.fechado_em) return { ok: false, erro: 'Nenhum fechamento para reimprimir neste caixa' };
  const guardado =
    lerConfiguracao(banco, chaveDoTexto(linha.id), '') || refazerTexto(nucleo, linha, linha.fechado_em);
  if (!guardado) return { ok: false, erro: 'Conferência do fechamento não encontrada' };
  const texto = `${await comMovimentos(nucleo, linha.id, guardado)}\n*** REIMPRESSÃO ***`;
  const titulo = 'Resumo do fechamento de caixa (reimpressão)';
  // A printer that fails is only logged in there, so the caller still gets the text.
  await imprimirPorDestino(nucleo, 'RESUMO_FECHAMENTO', titulo, () => texto);
  return { ok: true, dados: texto };
}

/** From the stored count, for a closing whose text was never kept here; null when it was closed without one. */
function refazerTexto(nucleo: NucleoCaixa, linha: LinhaSessao, fechadoEm: string): string | null {
  const conferencia = preparar<{ id: string; quebra: number; justificativa: string | null }>(
    nucleo.banco,
    `SELECT id, quebra_total_centavos AS quebra, justificativa FROM conferencia_caixa WHERE sessao_id = ?`,
  ).get(linha.id);
  // Without a count there are no figures to rebuild from, and the caller refuses the reprint.
  if (!conferencia) return null;
  // The name stored with the count wins, then that of the active form, then the bare id. The left
  // join keeps lines whose form is gone or inactive, and rowid keeps the order in which they were
  // written.
  const linhas = preparar<Omit<LinhaConferencia, 'finalizadoraId'>>(
    nucleo.banco,
    `SELECT coalesce(i.finalizadora_nome, f.nome, i.finalizadora_id) AS finalizadoraNome,
       i.valor_contado_centavos AS contadoCentavos, i.valor_sistema_centavos AS sistemaCentavos,
       i.diferenca_centavos AS diferencaCentavos
     FROM conferencia_item i LEFT JOIN finalizadora f ON f.id = i.finalizadora_id AND f.ativa = 1
     WHERE i.conferencia_id = ? ORDER BY i.rowid`,
  ).all(conferencia.id);
  const sessao = montar(nucleo, linha);
  return textoFechamento(nucleo, {
    sessao,
    operadorNome: sessao.operadorAberturaNome,
    linhas,
    quebraTotalCentavos: conferencia.quebra,
    justificativa: conferencia.justificativa ?? '',
    fechadoEm,
  });
}
