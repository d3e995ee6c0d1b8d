// What became of every sending of a note. While one may have reached SEFAZ without an answer, the note keeps its
// key: under another it could be authorised a second time.

import { type Banco, preparar } from '../../dados/conexao';
import type { RepositorioNotas } from './repositorio-notas';
import type { FalhaSefaz, RespostaAutorizacao } from './sefaz';

export const AUTORIZADAS: ReadonlySet<number> = new Set([100, 120, 150]);
/** SEFAZ holds this very key, whatever its query says. */
export const JA_EXISTE: ReadonlySet<number> = new Set([204, 218]);
/** Kept in place of an answer's code: the XML never left whole. */
export const NAO_SAIU = 0;
export const INEXISTENTE = 217;
/** The batch was taken in or is being worked on: nothing is said about the note. */
const LOTE_SEM_RESPOSTA: ReadonlySet<number> = new Set([103, 104, 105]);
/** SEFAZ's own failure: it may have kept the note all the same. */
const ERRO_DA_SEFAZ = 999;

const DA_NOTA = `nota_id = ? AND tipo = 'TENTATIVA_ENVIO'`;
const SEM_RESPOSTA = `(codigo_sefaz IS NULL OR codigo_sefaz IN (${[...LOTE_SEM_RESPOSTA]}))`;
/** With the authorisation's own codes: the power may go between the answer and the note's new state. */
const EXISTENTE = `codigo_sefaz IN (${[...JA_EXISTE, ...AUTORIZADAS]})`;

export class EnviosDasNotas {
  /** When each note was last left without an answer. What went out before this start counts from then on. */
  private readonly semResposta = new Map<string, number>();
  private readonly inicio: number;

  /** `cronometro` in ms: the computer's time of day may be set while a note is on its way. */
  constructor(
    private readonly banco: Banco,
    private readonly notas: RepositorioNotas,
    readonly cronometro: () => number,
  ) {
    this.inicio = cronometro();
  }

  /** The event is stored before the XML leaves, and gets the answer's code: a power cut in between shows. */
  async enviar(
    notaId: string,
    mensagemSefaz: string,
    transmitir: () => Promise<RespostaAutorizacao | FalhaSefaz>,
  ): Promise<RespostaAutorizacao | FalhaSefaz> {
    const eventoId = this.notas.registrarEvento(notaId, 'TENTATIVA_ENVIO', { mensagemSefaz });
    let codigo: number | null = null;
    try {
      const resposta = await transmitir();
      if (resposta.ok) codigo = resposta.codigo;
      else if (resposta.fase === 'CONEXAO') codigo = NAO_SAIU;
      return resposta;
    } finally {
      if (codigo === null || LOTE_SEM_RESPOSTA.has(codigo)) this.ficouSemResposta(notaId);
      preparar(this.banco, 'UPDATE evento_nfce SET codigo_sefaz = ? WHERE id = ?').run(codigo, eventoId);
    }
  }

  /** Nothing of the note can be at SEFAZ. */
  podeTrocarChave(notaId: string): boolean {
    const aberto = preparar(
      this.banco,
      `SELECT 1 FROM evento_nfce WHERE ${DA_NOTA} AND (${SEM_RESPOSTA} OR ${EXISTENTE}) LIMIT 1`,
    ).get(notaId);
    return aberto === undefined;
  }

  /** SEFAZ said so: sent again, it would only be refused. */
  naSefaz(notaId: string): boolean {
    const aceito = preparar(
      this.banco,
      `SELECT 1 FROM evento_nfce WHERE ${DA_NOTA} AND ${EXISTENTE} LIMIT 1`,
    ).get(notaId);
    return aceito !== undefined;
  }

  /** None was even struck off on the word of a query: what SEFAZ has under the number is another sale's. */
  todosRecusados(notaId: string): boolean {
    const duvidoso = preparar(
      this.banco,
      `SELECT 1 FROM evento_nfce WHERE ${DA_NOTA} AND codigo_sefaz IN (${INEXISTENTE}, ${ERRO_DA_SEFAZ}) LIMIT 1`,
    ).get(notaId);
    return duvidoso === undefined && this.podeTrocarChave(notaId);
  }

  ficouSemResposta(notaId: string): void {
    this.semResposta.set(notaId, this.cronometro());
  }

  /** By the moment of a question, and not of its answer: the computer may have slept in between. */
  semRespostaHa(notaId: string, momento: number): number {
    return momento - (this.semResposta.get(notaId) ?? this.inicio);
  }

  /** SEFAZ never got what it left unanswered. */
  darPorPerdidos(notaId: string): void {
    this.semResposta.delete(notaId);
    preparar(
      this.banco,
      `UPDATE evento_nfce SET codigo_sefaz = ${INEXISTENTE} WHERE ${DA_NOTA} AND ${SEM_RESPOSTA}`,
    ).run(notaId);
  }
}
