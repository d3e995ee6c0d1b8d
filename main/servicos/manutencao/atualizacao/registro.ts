/*
 * Keeps the history of the update steps in one table, which serves both the screen and a decision.
 * Writing adds a row and trims the old ones; `jaTentou` reads the same rows to tell whether a
 * release was already tried. Database errors end here: a failed write goes to the console, a
 * failed read gives an empty answer.
 */
import type { LogAtualizacao } from '../../../../compartilhado/api';
import { type Banco, preparar } from '../../../dados/conexao';
import { agoraIso, uuidV7 } from '../../../util/identificadores';

const LIMITE_LOG = 100;
const LINHAS_NA_TELA = 20;

export type ResultadoLogAtualizacao =
  | 'CANAL'
  | 'ERRO_CONFIGURACAO'
  | 'DESLIGADA'
  | 'DISPONIVEL'
  | 'EM_DIA'
  | 'BAIXADA'
  | 'FEED_INACESSIVEL'
  | 'VERIFICACAO'
  | 'VERIFICACAO_MANUAL'
  | 'ADIADA'
  | 'APLICANDO'
  | 'PREPARO_DA_SAIDA'
  | 'FALHA_AO_APLICAR';

/** Tells months later why a terminal stayed behind. What can't be written or read changes nothing else. */
export class RegistroAtualizacao {
  constructor(
    private readonly banco: Banco,
    private readonly versaoInstalada: string,
  ) {}

  gravar(resultado: ResultadoLogAtualizacao, versaoEncontrada: string | null, detalhe: string | null): void {
    try {
      preparar(
        this.banco,
        `INSERT INTO log_atualizacao (id, versao_instalada, versao_encontrada, resultado, detalhe, registrado_em)
         VALUES (?, ?, ?, ?, ?, ?)`,
      ).run(uuidV7(), this.versaoInstalada, versaoEncontrada, resultado, detalhe, agoraIso());
      // Trimmed at each write, so the 101st row pushes out the oldest. `rowid` settles the order
      // of rows with the same time.
      preparar(
        this.banco,
        `DELETE FROM log_atualizacao WHERE id NOT IN
           (SELECT id FROM log_atualizacao ORDER BY registrado_em DESC, rowid DESC LIMIT ${LIMITE_LOG})`,
      ).run();
    } catch (erro) {
      console.error(`O passo ${resultado} da atualização não foi registrado:`, erro);
    }
  }

  ultimas(): LogAtualizacao[] {
    try {
      return preparar<LogAtualizacao>(
        this.banco,
        `SELECT versao_instalada AS versaoInstalada, versao_encontrada AS versaoEncontrada, resultado, detalhe,
           registrado_em AS registradoEm
         FROM log_atualizacao ORDER BY registrado_em DESC, rowid DESC LIMIT ${LINHAS_NA_TELA}`,
      ).all();
    } catch {
      return [];
    }
  }

  /** The running version began to install this one before, was not kept from it, and still runs. */
  jaTentou(versao: string): boolean {
    try {
      // Only these two steps count. APLICANDO then ADIADA gives false; APLICANDO then
      // FALHA_AO_APLICAR gives true, as the failure is not among them.
      const sql = `SELECT resultado FROM log_atualizacao
        WHERE resultado IN ('APLICANDO', 'ADIADA') AND versao_encontrada = ? AND versao_instalada = ?
        ORDER BY rowid DESC LIMIT 1`;
      const ultimo = preparar<{ resultado: string }>(this.banco, sql).get(versao, this.versaoInstalada);
      return ultimo?.resultado === 'APLICANDO';
    } catch {
      // An unreadable log doesn't hold the release back.
      return false;
    }
  }
}
