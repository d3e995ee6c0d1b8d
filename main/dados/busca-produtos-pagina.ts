import { semAcento } from '../../compartilhado/texto';
import type { Banco } from './banco';
import { atualizarBuscaSemEsperar } from './busca-produtos';
import { totalDoCurto } from './busca-produtos-curtos';

const PENDENTES_POR_BUSCA = 200;
/** Up to here sorting what was found is quicker than walking the list until the page is full. */
const POUCOS = 3000;
/** Up to here counting among what was found is quicker than reading the whole list. */
const MUITOS = 15_000;

export interface Filtro {
  pedacos: string[];
  /** Whether NCM, CEST and price count too. */
  comExtra: boolean;
}

/** "%" separates words like a blank does, and brings in NCM, CEST and price. */
export function filtroDoTermo(termo: string): Filtro {
  const pedacos = semAcento(termo)
    .split(/[%\s]+/)
    .filter(pedaco => pedaco !== '');
  return { pedacos: [...new Set(pedacos)], comExtra: termo.includes('%') };
}

/** Ids of one page of the products that hold every piece, in list order, and how many there are in all. */
export function lerPaginaDaBusca(
  banco: Banco,
  filtro: Filtro,
  inicio: number,
  limite: number,
): { ids: string[]; total: number } {
  atualizarBuscaSemEsperar(banco, PENDENTES_POR_BUSCA);
  const busca = new Busca(banco, filtro);
  const ids = busca.pagina(inicio, limite);
  const terminou = ids.length < limite && (inicio === 0 || ids.length > 0);
  return { ids, total: terminou ? inicio + ids.length : busca.total() };
}

/**
 * The index of stretches finds long pieces, pairs beside another piece, and what few products hold, and knows
 * their number at once. What almost every product holds is compared row by row instead, which soon fills a page.
 */
class Busca {
  private readonly expressao: string;
  private readonly comuns: string[] = [];
  private readonly achados: number;

  constructor(
    private readonly banco: Banco,
    private readonly filtro: Filtro,
  ) {
    const partes: string[] = [];
    const sozinho = filtro.pedacos.length === 1;
    for (const pedaco of filtro.pedacos) {
      const raro = () => (totalDoCurto(banco, pedaco, filtro.comExtra) ?? POUCOS) < POUCOS;
      if ([...pedaco].length >= 3) partes.push(frase(pedaco));
      else if ((pedaco.length === 2 && !sozinho) || raro()) partes.push(this.trechosQueComecamCom(pedaco));
      else this.comuns.push(pedaco);
    }
    const juntas = partes.join(' AND ');
    this.expressao = filtro.comExtra ? juntas : `texto : (${juntas})`;
    this.achados =
      partes.length === 0
        ? Number.POSITIVE_INFINITY
        : this.numero('SELECT count(*) FROM produto_busca_trecho WHERE produto_busca_trecho MATCH ?', [
            this.expressao,
          ]);
  }

  pagina(inicio: number, limite: number): string[] {
    const { origem, parametros } = this.fonte();
    return this.banco
      .prepare(`SELECT b.produto_id FROM ${origem} ORDER BY b.ord, b.produto_id LIMIT ? OFFSET ?`)
      .pluck()
      .all(...parametros, limite, inicio) as string[];
  }

  total(): number {
    const { pedacos, comExtra } = this.filtro;
    if (this.comuns.length === 0 && pedacos.length > 0) return this.achados;
    const contado = pedacos.length < 2 ? totalDoCurto(this.banco, pedacos[0] ?? '', comExtra) : null;
    if (contado !== null) return contado;
    const { origem, parametros } = this.fonte(MUITOS);
    return this.numero(`SELECT count(*) FROM ${origem}`, parametros);
  }

  private fonte(poucos = POUCOS): { origem: string; parametros: string[] } {
    if (this.achados <= poucos) {
      return {
        origem: `produto_busca_trecho t CROSS JOIN produto_busca b ON b.numero = t.rowid
          WHERE t.produto_busca_trecho MATCH ?${this.condicoes(this.comuns)}`,
        parametros: [this.expressao, ...this.valores(this.comuns)],
      };
    }
    return {
      origem: `produto_busca b WHERE true${this.condicoes(this.filtro.pedacos)}`,
      parametros: this.valores(this.filtro.pedacos),
    };
  }

  /** Stretches have three characters: one or two are found through all that begin with them. */
  private trechosQueComecamCom(pedaco: string): string {
    const trechos = this.banco
      .prepare('SELECT term FROM produto_busca_vocabulario WHERE term >= ? AND term < ?')
      .pluck()
      .all(pedaco, `${pedaco}\u{10ffff}`) as string[];
    return trechos.length > 0 ? `(${trechos.map(frase).join(' OR ')})` : frase(pedaco);
  }

  private condicoes(pedacos: string[]): string {
    const condicao = this.filtro.comExtra
      ? ' AND (instr(b.texto, ?) OR instr(b.extra, ?))'
      : ' AND instr(b.texto, ?)';
    return condicao.repeat(pedacos.length);
  }

  private valores(pedacos: string[]): string[] {
    return this.filtro.comExtra ? pedacos.flatMap(pedaco => [pedaco, pedaco]) : pedacos;
  }

  private numero(sql: string, parametros: string[]): number {
    return this.banco
      .prepare(sql)
      .pluck()
      .get(...parametros) as number;
  }
}

function frase(texto: string): string {
  return `"${texto.replaceAll('"', '""')}"`;
}
