/*
 * Keeps the log of sync runs in the database and turns the current state of the sync into one
 * snapshot for the window. avisar asks status for that snapshot and hands it to the aoMudar
 * callback; status takes most values from the nucleo it is given, but counts the queue and reads
 * the log at each call. Sync steps such as the upload write their outcome with registrarLog, which
 * also trims the table. Nothing here changes the nucleo.
 */
import type { LinhaLogSincronizacao, StatusSincronizacao } from '../../../../compartilhado/api';
import { preparar } from '../../../dados/conexao';
import { agoraIso, uuidV7 } from '../../../util/identificadores';
import type { NucleoSincronizacao } from './nucleo';

/**
 * Both the number of rows kept and the number shown. As an OFFSET it points at the 51st newest
 * row, and that one and older ones go; with 50 rows or fewer the subquery finds nothing and the
 * DELETE removes nothing.
 */
const LINHAS_DO_LOG = 50;

export function registrarLog(
  { banco, encerrando }: NucleoSincronizacao,
  direcao: 'SUBIDA' | 'DESCIDA' | 'AGENDAMENTO',
  entidade: string,
  quantidade: number,
  sucesso: boolean,
  detalheErro: string | null = null,
): void {
  // During shutdown the entry is dropped without a word, so callers needn't check the connection
  // first.
  if (encerrando || !banco.open) return;
  try {
    preparar(
      banco,
      `INSERT INTO log_sincronizacao
         (id, direcao, entidade, quantidade, sucesso, detalhe_erro, executada_em)
       VALUES (?, ?, ?, ?, ?, ?, ?)`,
    ).run(uuidV7(), direcao, entidade, quantidade, sucesso ? 1 : 0, detalheErro, agoraIso());
    // By age of the row and not of its time: a clock that was set back would hide everything new.
    preparar(
      banco,
      `DELETE FROM log_sincronizacao
       WHERE rowid <= (SELECT rowid FROM log_sincronizacao ORDER BY rowid DESC LIMIT 1 OFFSET ?)`,
    ).run(LINHAS_DO_LOG);
  } catch (erro) {
    // A full disk must not turn what was sent into a failure.
    console.error('O log da sincronização não foi gravado:', erro);
  }
}

function lerLog({ banco }: NucleoSincronizacao): LinhaLogSincronizacao[] {
  return preparar<Omit<LinhaLogSincronizacao, 'sucesso'> & { sucesso: number }>(
    banco,
    `SELECT direcao, entidade, quantidade, sucesso, detalhe_erro AS detalheErro, executada_em AS executadaEm
     FROM log_sincronizacao ORDER BY rowid DESC LIMIT ?`,
  )
    .all(LINHAS_DO_LOG)
    .map(linha => ({ ...linha, sucesso: linha.sucesso === 1 }));
}

export function status(nucleo: NucleoSincronizacao): StatusSincronizacao {
  const pendentes = nucleo.fila.pendentesPorTipo();
  const totalPendentes = pendentes.reduce((soma, { quantidade }) => soma + quantidade, 0);
  // The delay warning needs something pending, so a terminal with an empty queue doesn't raise it
  // however old its last success is. avisosEtapas is copied, which keeps the receiver off the live
  // list.
  return {
    online: nucleo.online,
    urlRetaguarda: nucleo.identidade.urlRetaguarda(),
    pendentes,
    totalPendentes,
    ultimaSubidaEm: nucleo.ultimaSubidaEm,
    ultimaDescidaEm: nucleo.ultimaDescidaEm,
    ultimoErro: nucleo.ultimoErro,
    situacaoIdentidade: nucleo.situacaoIdentidade,
    avisoIdentidade: nucleo.avisoIdentidade,
    automatica: nucleo.ligado,
    emAndamento: nucleo.emAndamento,
    ultimoSucessoEm: nucleo.ultimoSucessoEm,
    falhasSeguidas: nucleo.falhasSeguidas,
    intervaloAtualMs: nucleo.intervaloAtualMs,
    proximaTentativaEm: nucleo.proximaTentativaEm,
    catalogoAdiado: nucleo.catalogoAdiado,
    atrasoPreocupante: totalPendentes > 0 && semSucessoHaMuito(nucleo),
    desvioRelogioMs: nucleo.desvioRelogioMs,
    avisoRelogio: avisoDoRelogio(nucleo),
    avisosEtapas: [...nucleo.avisosEtapas],
    log: lerLog(nucleo),
  };
}

/** The office has been without this terminal's sales for too long. Nothing is blocked because of it. */
function semSucessoHaMuito({ ultimoSucessoEm, nasceuEm, opcoes }: NucleoSincronizacao): boolean {
  // Before the first success the wait counts from nasceuEm.
  const desde = ultimoSucessoEm ? Date.parse(ultimoSucessoEm) : nasceuEm;
  return Date.now() - desde >= opcoes.semSucessoPreocupanteMs;
}

function avisoDoRelogio({ desvioRelogioMs }: NucleoSincronizacao): string | null {
  if (desvioRelogioMs === 0) return null;
  // The sign goes into the wording and not into the number: -180000 ms reads "3 min atrasado".
  const minutos = Math.round(Math.abs(desvioRelogioMs) / 60_000);
  const lado = desvioRelogioMs > 0 ? 'adiantado' : 'atrasado';
  return `O relógio deste computador está ${minutos} min ${lado} em relação ao servidor. Acerte a hora do Windows: com a hora errada a SEFAZ recusa a NFC-e.`;
}

export function descreverIntervalo(ms: number): string {
  // Never says zero: 400 ms gives 1 segundo(s). From a minute on it rounds to whole minutes, so
  // 90000 ms gives 2 minutos.
  if (ms < 60_000) return `${Math.max(1, Math.round(ms / 1000))} segundo(s)`;
  const minutos = Math.round(ms / 60_000);
  return `${minutos} ${minutos === 1 ? 'minuto' : 'minutos'}`;
}

/** Tells the window. Nothing of the sync depends on whether that works. */
export function avisar(nucleo: NucleoSincronizacao): void {
  try {
    // With no listener the optional call skips its argument too, and neither queue nor log is
    // read.
    nucleo.aoMudar?.(status(nucleo));
  } catch {
    // The window is closing, or the database has closed.
  }
}
