import { semAcento } from '../../compartilhado/texto';
import { atualizarBuscaSemEsperar } from './busca-produtos';
import { totalDoCurto } from './busca-produtos-curtos';
import type { Banco } from './conexao';

const PENDENTES_POR_BUSCA = 200;
/** Up to here sorting what was found is quicker than walking the list until the page is full. */
const POUCOS = 3000;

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
 * Pieces of three or more characters are found through the index of stretches, which also knows their
 * number at once; shorter ones are compared row by row, which stops early because they are so common.
 */
class Busca {
  private readonly longos: string[];
  private readonly curtos: string[];
  private readonly achadosPelosLongos: number;

  constructor(
    private readonly banco: Banco,
    private readonly filtro: Filtro,
  ) {
    this.longos = filtro.pedacos.filter(pedaco => [...pedaco].length >= 3);
    this.curtos = filtro.pedacos.filter(pedaco => !this.longos.includes(pedaco));
    this.achadosPelosLongos =
      this.longos.length === 0
        ? Number.POSITIVE_INFINITY
        : this.numero('SELECT count(*) FROM produto_busca_trecho WHERE produto_busca_trecho match ?', [
            this.expressao(),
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
    if (this.curtos.length === 0 && this.longos.length > 0) return this.achadosPelosLongos;
    if (this.longos.length === 0 && this.curtos.length < 2) {
      const contado = totalDoCurto(this.banco, this.curtos[0] ?? '', this.filtro.comExtra);
      if (contado !== null) return contado;
    }
    const { origem, parametros } = this.fonte();
    return this.numero(`SELECT count(*) FROM ${origem}`, parametros);
  }

  private fonte(): { origem: string; parametros: string[] } {
    if (this.achadosPelosLongos <= POUCOS) {
      return {
        origem: `produto_busca_trecho t CROSS JOIN produto_busca b ON b.numero = t.rowid
          WHERE t.produto_busca_trecho match ?${this.condicoes(this.curtos)}`,
        parametros: [this.expressao(), ...this.valores(this.curtos)],
      };
    }
    return {
      origem: `produto_busca b WHERE TRUE${this.condicoes(this.filtro.pedacos)}`,
      parametros: this.valores(this.filtro.pedacos),
    };
  }

  private expressao(): string {
    const frases = this.longos.map(pedaco => `"${pedaco.replaceAll('"', '""')}"`).join(' AND ');
    return this.filtro.comExtra ? frases : `texto : (${frases})`;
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
