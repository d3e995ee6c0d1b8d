/*
 * Receives the events that terminals send up and serves what goes down to them: catalogue changes,
 * quotes and a terminal's own past. Accepted events stay in one Map, and the lists of sales and
 * orders are read from it each time, with no copy to keep in step. Tests steer the answers by
 * replacing the function fields or filling `vendasPerdidas` and `orcamentos`. Catalogues are kept
 * apart by company.
 */
import type { EventoFila, TipoEventoFila } from '../../main/servicos/ligacao-retaguarda/fila-envio';
import type { VendaFinalizada } from '../../main/servicos/venda';
import { Catalogo } from './catalogo';
import type { Familia, Pedido } from './servidor';

/**
 * How many sales one answer of `historico` carries.
 */
const VENDAS_POR_PAGINA = 500;

/** What the terminals of each company sent up, and the catalogue that goes down to them. */
export class Sincronizacao implements Familia {
  /** By id, so that one that comes again changes nothing. */
  readonly eventos = new Map<string, EventoFila>();
  /** Why an event is not accepted; null or nothing accepts it. */
  recusar: (evento: EventoFila) => string | null = () => null;
  /** Events of which the answer says nothing. */
  calar: (evento: EventoFila) => boolean = () => false;
  /** Sales that this back office lost, or never got. */
  readonly vendasPerdidas = new Set<string>();
  /** The note that a terminal sent up for a sale. */
  notaDe: (vendaId: string) => object | undefined = () => undefined;
  /** What the next question for a terminal's quotes answers, as it travels. */
  orcamentos: unknown[] = [];
  /** And the next one for its past: what it sold. */
  historico: (corpo: Record<string, unknown>, terminalId: string) => object = ({ cursor }, terminalId) => {
    const vendas = this.vendas().filter(venda => venda.terminalId === terminalId);
    // The cursor is a position in this terminal's list of sales, sent as text; without one, the
    // list starts at 0.
    const inicio = Number((cursor as { vendas: string } | undefined)?.vendas ?? 0);
    // With 1200 sales the pages start at 0, 500 and 1000. The last has `fim` 1500, beyond the
    // list: `slice` stops at 1200 and `temMais` turns false.
    const fim = inicio + VENDAS_POR_PAGINA;
    return {
      versao: 1,
      terminalId,
      vendas: vendas.slice(inicio, fim).map(venda => comoLinhas(venda, this.notaDe(venda.id))),
      pedidos: [],
      sessoes: [],
      temMais: fim < vendas.length,
      cursor: { vendas: String(fim), pedidos: '', sessoes: '', ate: '' },
      maiorNumeroVenda: 0,
    };
  };
  private readonly catalogos = new Map<string, Catalogo>();

  readonly rotas = {
    'POST /api/pdv/sync/subida': ({ corpo, terminal }: Pedido) => ({
      resultados: (corpo.eventos as EventoFila[]).flatMap(evento => {
        const { idEvento, organizacaoId } = evento;
        // An event kept silent is not stored either, so it counts as new when it comes again.
        if (this.calar(evento)) return [];
        // Comes before the reasons to refuse: an event once accepted answers DUPLICADO even if
        // `recusar` would now turn it down.
        if (this.eventos.has(idEvento)) return { idEvento, situacao: 'DUPLICADO' };
        // False when the company is the terminal's own, and then `recusar` has its say.
        const outraEmpresa = organizacaoId !== terminal!.organizacaoId && 'Este evento é de outra empresa.';
        const motivo = outraEmpresa || this.recusar(evento);
        // A refused event is not stored, so sending it again can still succeed.
        if (motivo) return { idEvento, situacao: 'REJEITADO', motivo };
        this.eventos.set(idEvento, evento);
        return { idEvento, situacao: 'ACEITO' };
      }),
    }),
    'POST /api/pdv/sync/descida': ({ corpo, terminal }: Pedido) =>
      this.catalogo(terminal!.organizacaoId).descer(corpo.cursores as Record<string, string>),
    'POST /api/pdv/sync/conferir-vendas': ({ corpo }: Pedido) => {
      // These are the ids of the sales inside the events, not those of the events.
      const recebidas = new Set(this.vendas().map(({ id }) => id));
      // A sale in `vendasPerdidas` counts as missing even though its event is here, which lets a
      // test play a loss without touching `eventos`.
      const ausente = ({ id }: { id: string }) => this.vendasPerdidas.has(id) || !recebidas.has(id);
      return { ausentes: (corpo.vendas as { id: string }[]).filter(ausente) };
    },
    'POST /api/pdv/pedidos/situacao#orcamentosParaRestaurar': () => ({ orcamentos: this.orcamentos }),
    'POST /api/pdv/pedidos/situacao#historicoDoTerminal': ({ corpo, terminal }: Pedido) =>
      this.historico(corpo, terminal!.terminalId),
  };

  readonly comandos = {
    preco: (texto: string) => {
      // "7 1990" gives code 7 and 1990 cents. Text that is no number becomes NaN, finds no product
      // or counts as no price, and gets the usage line; so does a price of 0.
      const [codigo, centavos] = texto.split(' ').map(Number);
      const produto = this.catalogo('org-1')
        .itens('produto')
        .find(item => item.codigo === codigo);
      if (!produto || !centavos) return 'Use: preco CODIGO CENTAVOS';
      this.catalogo('org-1').mudar('produto', { ...produto, precoVendaCentavos: centavos });
      return `${produto.descricao} desce com o preço novo na próxima sincronização.`;
    },
  };

  /**
   * Creates a company's catalogue at its first use and returns that same one ever after, so a
   * change made by a command or a test is there when a terminal next asks.
   */
  catalogo(organizacaoId: string): Catalogo {
    const catalogo = this.catalogos.get(organizacaoId) ?? new Catalogo(organizacaoId);
    this.catalogos.set(organizacaoId, catalogo);
    return catalogo;
  }

  /**
   * Without `de`, the sales of all companies, in the order in which they were accepted.
   */
  vendas(de?: string) {
    return this.enviados<VendaFinalizada>('VENDA_FINALIZADA', de);
  }

  pedidos(de?: string) {
    return this.enviados<{ id: string; numero: number }>('PEDIDO_SALVO', de);
  }

  private enviados<T>(esperado: TipoEventoFila, de?: string): T[] {
    // When `de` is absent, each event's company is compared with itself, which lets every one
    // through.
    return [...this.eventos.values()]
      .filter(({ tipo, organizacaoId }) => tipo === esperado && organizacaoId === (de ?? organizacaoId))
      .map(({ payload }) => payload as T);
  }
}

/** A sale as a terminal's tables hold it. */
function comoLinhas({ itens, pagamentos, ...venda }: VendaFinalizada, nota?: object) {
  // The note's row takes these from the sale, over whatever the note itself says: its id becomes
  // the sale's, and both of its times the sale's creation.
  const { id, criadaEm, totalCentavos } = venda;
  return {
    registro: { ...linha(venda), status: 'FINALIZADA' },
    itens: itens.map(item => ({ ...linha(item), descricao_snapshot: item.descricao })),
    pagamentos: pagamentos.map(linha),
    nota: nota && linha({ ...nota, id, valorTotalCentavos: totalCentavos, criadaEm, atualizadaEm: criadaEm }),
  };
}

/**
 * Turns field names into column names, `totalCentavos` into `total_centavos`, and booleans into 0
 * or 1, since SQLite has no boolean type. Only the outer level changes: an object inside a field
 * keeps its names.
 */
const linha = (objeto: object) =>
  Object.fromEntries(
    Object.entries(objeto).map(([campo, valor]) => [
      campo.replace(/[A-Z]/g, letra => `_${letra.toLowerCase()}`),
      typeof valor === 'boolean' ? Number(valor) : valor,
    ]),
  );
