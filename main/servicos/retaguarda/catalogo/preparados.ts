import type { Statement } from 'better-sqlite3';
import type { Banco } from '../../../dados/conexao';

/** The statements of one pass: its batches repeat a few shapes hundreds of times. */
export class Preparados {
  private readonly porTexto = new Map<string, Statement>();

  constructor(
    private readonly banco: Banco,
    /** Called before each item of a pass; it may throw to have the pass undone. */
    readonly ceder = () => {},
  ) {}

  obter(sql: string, texto = () => sql): Statement {
    let comando = this.porTexto.get(sql);
    if (!comando) {
      comando = this.banco.prepare(texto());
      this.porTexto.set(sql, comando);
    }
    return comando;
  }
}
