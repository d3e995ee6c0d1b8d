import type { Banco } from './banco';

const ASCII = 128;
const CODIGOS = ASCII + ASCII * ASCII;

/**
 * Counts how many products hold each character and each pair of characters. Almost every product holds
 * an "a": counting them anew on the first keys of a search would read the whole index.
 */
export class ContagemDeCurtos {
  private readonly noTexto = new Int32Array(CODIGOS);
  private readonly emTudo = new Int32Array(CODIGOS);
  private readonly visto = new Int32Array(CODIGOS);
  private linha = 0;

  /** `sinal` is 1 for a row that enters the index and -1 for one that leaves it. */
  somar(texto: string, extra: string, sinal: 1 | -1): void {
    this.linha++;
    // Code 0 stands for the empty text, which every row holds.
    this.noTexto[0]! += sinal;
    this.emTudo[0]! += sinal;
    this.percorrer(texto, sinal, true);
    this.percorrer(extra, sinal, false);
  }

  gravar(banco: Banco): void {
    const gravar = banco.prepare(
      `INSERT INTO produto_busca_curto (trecho, no_texto, em_tudo) VALUES (?, ?, ?)
       ON CONFLICT (trecho) DO UPDATE SET
         no_texto = no_texto + excluded.no_texto, em_tudo = em_tudo + excluded.em_tudo`,
    );
    for (let codigo = 0; codigo < CODIGOS; codigo++) {
      if (this.noTexto[codigo] || this.emTudo[codigo])
        gravar.run(trechoDoCodigo(codigo), this.noTexto[codigo], this.emTudo[codigo]);
    }
  }

  private percorrer(texto: string, sinal: number, pesquisavel: boolean): void {
    let anterior = 0;
    for (let i = 0; i < texto.length; i++) {
      const letra = texto.charCodeAt(i);
      if (letra <= 32 || letra >= ASCII) {
        anterior = 0;
        continue;
      }
      this.contar(letra, sinal, pesquisavel);
      if (anterior) this.contar(ASCII + anterior * ASCII + letra, sinal, pesquisavel);
      anterior = letra;
    }
  }

  private contar(codigo: number, sinal: number, pesquisavel: boolean): void {
    if (this.visto[codigo] === this.linha) return;
    this.visto[codigo] = this.linha;
    this.emTudo[codigo]! += sinal;
    if (pesquisavel) this.noTexto[codigo]! += sinal;
  }
}

/** How many products hold the piece, or null when it is not one of those counted beforehand. */
export function totalDoCurto(banco: Banco, trecho: string, comExtra: boolean): number | null {
  if (!/^[!-~]{0,2}$/.test(trecho)) return null;
  const linha = banco
    .prepare('SELECT no_texto, em_tudo FROM produto_busca_curto WHERE trecho = ?')
    .get(trecho) as { no_texto: number; em_tudo: number } | undefined;
  if (!linha) return 0;
  return comExtra ? linha.em_tudo : linha.no_texto;
}

function trechoDoCodigo(codigo: number): string {
  if (codigo === 0) return '';
  if (codigo < ASCII) return String.fromCharCode(codigo);
  const par = codigo - ASCII;
  return String.fromCharCode(Math.floor(par / ASCII), par % ASCII);
}
