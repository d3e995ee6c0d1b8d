/*
 * Keeps the fiscal settings, number ranges, contingency state and credentials of the terminal in
 * its local database. Settings, contingency state and credentials each live in a single row with
 * id 1, while ranges have a row each. Downloads go in through the `gravar` methods, and the
 * emission reads them back with a fresh query at each call. Numbers leave through
 * `consumirNumero`, which moves a stored counter, so a restart goes on where the last sale
 * stopped.
 */
import type { SnapshotFiscal } from '../../../compartilhado/fiscal/regra-fiscal';
import { type Banco, emTransacao, preparar } from '../../dados/conexao';
import { CifraLocal } from '../../util/cofre';
import type { AmbienteFiscal, CredenciaisFiscais, CredenciaisRecebidas, PacoteFiscal } from './pacote';

export interface EstadoContingencia {
  emContingencia: boolean;
  falhasConsecutivas: number;
  desde: string | null;
  motivo: string | null;
  ultimaVerificacao: string | null;
}

/**
 * Both ends belong to the range.
 */
interface Faixa {
  ambiente: AmbienteFiscal;
  serie: number;
  numeroInicial: number;
  numeroFinal: number;
}

/** What the terminal needs to issue notes while the back office is out of reach. Nothing is cached. */
export class RepositorioFiscal {
  private readonly cifra: CifraLocal;

  constructor(
    private readonly banco: Banco,
    caminhoBanco: string,
    dispositivoId: string,
    private readonly agora = () => new Date(),
  ) {
    this.cifra = new CifraLocal(caminhoBanco, dispositivoId);
  }

  gravarPacote(pacote: PacoteFiscal): void {
    const agora = this.agora();
    // Positive when this computer is ahead: 10:00:30 here against 10:00:00 at the server is stored
    // as 30. A server time that can't be parsed gives NaN and is stored as 0.
    const desvioMs = agora.getTime() - Date.parse(pacote.horaDoServidor);
    preparar(
      this.banco,
      `INSERT OR REPLACE INTO pacote_fiscal (id, ambiente, conteudo_json, desvio_relogio_seg, baixado_em)
       VALUES (1, ?, ?, ?, ?)`,
    ).run(
      pacote.ambiente,
      JSON.stringify(pacote),
      Number.isFinite(desvioMs) ? Math.round(desvioMs / 1000) : 0,
      agora.toISOString(),
    );
    // Deleting and filling in one transaction keeps the old list if an insert fails. Ranges of the
    // other environment stay.
    emTransacao(this.banco, () => {
      preparar(this.banco, 'DELETE FROM faixa_inutilizada WHERE ambiente = ?').run(pacote.ambiente);
      const inserir = preparar(
        this.banco,
        `INSERT OR REPLACE INTO faixa_inutilizada (ambiente, serie, numero_inicial, numero_final)
         VALUES (?, ?, ?, ?)`,
      );
      for (const { serie, numeroInicial, numeroFinal } of pacote.faixasInutilizadas)
        inserir.run(pacote.ambiente, serie, numeroInicial, numeroFinal);
    });
  }

  pacote(): PacoteFiscal | null {
    const linha = preparar<{ conteudo: string }>(
      this.banco,
      'SELECT conteudo_json AS conteudo FROM pacote_fiscal WHERE id = 1',
    ).get();
    if (!linha) return null;
    try {
      return JSON.parse(linha.conteudo) as PacoteFiscal;
    } catch {
      // A text that can't be parsed counts as no settings, the same answer as before the first
      // download.
      return null;
    }
  }

  baixadoEm(): string | null {
    return this.cabecalho()?.baixadoEm ?? null;
  }

  /** Positive ahead. A clock from before the download was set back since, as by an empty battery. */
  desvioDeRelogioSeg(): number {
    const { baixadoEm, desvio } = this.cabecalho() ?? { baixadoEm: '', desvio: 0 };
    // Only a clock set back can be noticed, since one set forward looks like time passing. With a
    // stored drift of 30, a download at 10:10 and a clock now at 10:00, the result is 30 - 600 =
    // -570.
    const atrasadoMs = Date.parse(baixadoEm) - this.agora().getTime();
    return atrasadoMs > 0 ? desvio - Math.round(atrasadoMs / 1000) : desvio;
  }

  /**
   * Spares the callers that need only the time and the drift from parsing the whole JSON.
   */
  private cabecalho() {
    return preparar<{ baixadoEm: string; desvio: number }>(
      this.banco,
      'SELECT baixado_em AS baixadoEm, desvio_relogio_seg AS desvio FROM pacote_fiscal WHERE id = 1',
    ).get();
  }

  snapshotPesavelPadrao(): SnapshotFiscal | null {
    return this.pacote()?.snapshotPesavelPadrao ?? null;
  }

  faixasInutilizadas(ambiente: AmbienteFiscal, serie: number) {
    return preparar<{ numero_inicial: number; numero_final: number }>(
      this.banco,
      'SELECT numero_inicial, numero_final FROM faixa_inutilizada WHERE ambiente = ? AND serie = ?',
    ).all(ambiente, serie);
  }

  /** A range that comes a second time goes on where it was. */
  gravarFaixa({ ambiente, serie, numeroInicial, numeroFinal }: Faixa): void {
    // The counter starts at the first number. A repeat is recognised by environment, series and
    // first number alone, so a different end is ignored as well: 1 to 100 with 41 next stays
    // exactly so.
    preparar(
      this.banco,
      `INSERT INTO faixa_numeracao (ambiente, serie, numero_inicial, numero_final, proximo_numero, recebida_em)
       VALUES (?, ?, ?, ?, ?, ?) ON CONFLICT (ambiente, serie, numero_inicial) DO NOTHING`,
    ).run(ambiente, serie, numeroInicial, numeroFinal, numeroInicial, this.agora().toISOString());
  }

  /**
   * A range from 101 to 200 with 151 next counts 50. A used-up range has its counter one past its
   * end and is left out, and without any range the sum is 0. Voided numbers still ahead are
   * counted too.
   */
  numerosDisponiveis(ambiente: AmbienteFiscal, serie: number): number {
    return preparar<{ total: number }>(
      this.banco,
      `SELECT coalesce(sum(numero_final - proximo_numero + 1), 0) AS total FROM faixa_numeracao
       WHERE ambiente = ? AND serie = ? AND proximo_numero <= numero_final`,
    ).get(ambiente, serie)!.total;
  }

  /** The lowest number that cannot have been used here, also when the office has not heard of the last ones. */
  pisoDaNumeracao(ambiente: AmbienteFiscal, serie: number): number {
    // Unused numbers of a known range count as used: with notes up to 140 and a range up to 200
    // the answer is 201. With neither it is 1.
    return preparar<{ piso: number }>(
      this.banco,
      `SELECT 1 + max(
         coalesce((SELECT max(numero) FROM nota_fiscal_consumidor
                   WHERE ambiente = @ambiente AND serie = @serie AND numero IS NOT NULL), 0),
         coalesce((SELECT max(numero_final) FROM faixa_numeracao
                   WHERE ambiente = @ambiente AND serie = @serie), 0)) AS piso`,
    ).get({ ambiente, serie })!.piso;
  }

  /**
   * Takes from the range that starts lowest until it is used up, then from the next, and gives
   * null when none has numbers left. The number is gone once this returns, whether or not a note
   * takes it; `reservarNumero` relies on that to pass over voided ones.
   */
  consumirNumero(ambiente: AmbienteFiscal, serie: number): number | null {
    return emTransacao(this.banco, () => {
      const faixa = preparar<{ id: number; proximo: number }>(
        this.banco,
        `SELECT id, proximo_numero AS proximo FROM faixa_numeracao
         WHERE ambiente = ? AND serie = ? AND proximo_numero <= numero_final ORDER BY numero_inicial LIMIT 1`,
      ).get(ambiente, serie);
      if (!faixa) return null;
      preparar(this.banco, 'UPDATE faixa_numeracao SET proximo_numero = proximo_numero + 1 WHERE id = ?').run(
        faixa.id,
      );
      // Read before the update, so this is the number just taken: at 200 of 101 to 200 it returns
      // 200 and leaves 201, which closes the range.
      return faixa.proximo;
    });
  }

  /**
   * Without a row the terminal counts as in normal operation. The three methods that change the
   * state update row 1 and never insert it, so the row has to exist for them to have an effect.
   */
  estadoContingencia(): EstadoContingencia {
    const linha = preparar<Omit<EstadoContingencia, 'emContingencia'> & { emContingencia: number }>(
      this.banco,
      `SELECT em_contingencia AS emContingencia, falhas_consecutivas AS falhasConsecutivas, desde, motivo,
         ultima_verificacao AS ultimaVerificacao FROM estado_contingencia WHERE id = 1`,
    ).get();
    if (!linha)
      return {
        emContingencia: false,
        falhasConsecutivas: 0,
        desde: null,
        motivo: null,
        ultimaVerificacao: null,
      };
    return { ...linha, emContingencia: linha.emContingencia === 1 };
  }

  /**
   * The count is stored and runs on from one note to the next. If an earlier note left it at 1,
   * the next failure returns 2 and `transmitir` stops repeating. Entering contingency is left to
   * the caller.
   */
  registrarFalhaDeComunicacao(): number {
    preparar(
      this.banco,
      `UPDATE estado_contingencia SET falhas_consecutivas = falhas_consecutivas + 1, ultima_verificacao = ?
       WHERE id = 1`,
    ).run(this.agora().toISOString());
    return this.estadoContingencia().falhasConsecutivas;
  }

  /**
   * Entering again keeps the first `desde` but takes the new reason and time of checking.
   */
  entrarEmContingencia(motivo: string): void {
    const agora = this.agora().toISOString();
    preparar(
      this.banco,
      `UPDATE estado_contingencia SET em_contingencia = 1, desde = coalesce(desde, ?), motivo = ?,
         ultima_verificacao = ? WHERE id = 1`,
    ).run(agora, motivo, agora);
  }

  /**
   * Also called in normal operation, at each answer to a transmission, because it sets the count
   * of failures back to 0.
   */
  sairDaContingencia(): void {
    preparar(
      this.banco,
      `UPDATE estado_contingencia SET em_contingencia = 0, falhas_consecutivas = 0, desde = NULL, motivo = NULL,
         ultima_verificacao = ? WHERE id = 1`,
    ).run(this.agora().toISOString());
  }

  /**
   * The new row replaces the old one whatever its environment. Certificate, password and CSC token
   * are enciphered; the environment stays readable because `descartarCredenciaisDeOutro` compares
   * it in SQL.
   */
  gravarCredenciais(recebidas: CredenciaisRecebidas): void {
    preparar(
      this.banco,
      `INSERT OR REPLACE INTO credencial_fiscal (id, ambiente, pfx_cifrado, senha_cifrada, id_csc, csc_cifrado,
         valido_ate, baixada_em) VALUES (1, ?, ?, ?, ?, ?, ?, ?)`,
    ).run(
      recebidas.ambiente,
      this.cifra.cifrar(Buffer.from(recebidas.pfxBase64, 'base64')),
      this.cifra.cifrarTexto(recebidas.senha),
      recebidas.idCsc,
      this.cifra.cifrarTexto(recebidas.tokenCsc),
      recebidas.validoAte,
      this.agora().toISOString(),
    );
  }

  descartarCredenciaisDeOutro(ambiente: AmbienteFiscal): void {
    preparar(this.banco, 'DELETE FROM credencial_fiscal WHERE ambiente <> ?').run(ambiente);
  }

  /** Null also when they were enciphered elsewhere: they are fetched again rather than used in doubt. */
  credenciais(): CredenciaisFiscais | null {
    const linha = preparar<Record<'ambiente' | 'pfx' | 'senha' | 'idCsc' | 'csc' | 'validoAte', string>>(
      this.banco,
      `SELECT ambiente, pfx_cifrado AS pfx, senha_cifrada AS senha, id_csc AS idCsc, csc_cifrado AS csc,
         valido_ate AS validoAte FROM credencial_fiscal WHERE id = 1`,
    ).get();
    if (!linha) return null;
    try {
      // One value that fails to decipher discards the whole set. Any environment other than
      // `PRODUCAO` reads as `HOMOLOGACAO`, so an unknown value can't select production.
      return {
        ambiente: linha.ambiente === 'PRODUCAO' ? 'PRODUCAO' : 'HOMOLOGACAO',
        pfx: this.cifra.decifrar(linha.pfx),
        senha: this.cifra.decifrarTexto(linha.senha),
        idCsc: linha.idCsc,
        tokenCsc: this.cifra.decifrarTexto(linha.csc),
        validoAte: linha.validoAte,
      };
    } catch {
      return null;
    }
  }

  /**
   * Looks only for the row and deciphers nothing, so it can be true while `credenciais` returns
   * null.
   */
  temCredenciais(): boolean {
    return preparar(this.banco, 'SELECT 1 FROM credencial_fiscal WHERE id = 1').get() !== undefined;
  }
}
