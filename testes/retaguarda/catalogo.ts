import { abrirBanco, type Banco } from '../../main/dados/conexao';
import { aplicarSeed, pinsDaDemonstracao } from '../../main/dados/seed';
import { OPERADORES } from '../../main/dados/seed-linhas';
import { gerarHashPin } from '../../main/util/senha';

type Item = { id: string } & Record<string, unknown>;

/** In the order in which a terminal applies them. */
const TABELAS = {
  produto: 'produto',
  codigoBarras: 'codigo_barras_produto',
  cliente: 'cliente',
  finalizadora: 'finalizadora',
  fiscal: 'fiscal_liberador',
  mascaraBalanca: 'mascara_balanca',
  operador: 'usuario_operador',
};
export type Entidade = keyof typeof TABELAS;

const LIMITE_LOTE = 500;

/**
 * A company's catalogue, as it travels. It begins as the demo store: who pairs a terminal logs in with the same
 * operators. A cursor is the number of the last change that was sent.
 */
export class Catalogo {
  private readonly mudancas = new Map<string, { numero: number; entidade: Entidade; item: Item }>();
  private ultima = 0;

  constructor(private readonly organizacaoId: string) {
    const banco = abrirBanco(':memory:');
    aplicarSeed(banco);
    this.copiar(banco);
    banco.close();
    // Only a back office names supervisors: of the demo operators this one releases what the others may not do.
    const nome = 'Fiscal de Caixa';
    const fiscal = OPERADORES.findIndex(operador => operador.nome === nome);
    this.mudar('fiscal', {
      id: `${organizacaoId}:fiscal`,
      nome,
      codigoOperador: fiscal + 1,
      pinHash: gerarHashPin(pinsDaDemonstracao()[fiscal]!),
    });
    // Its charges are those of this back office's bank.
    const pix = this.itens('finalizadora').find(({ tipo }) => tipo === 'PIX')!;
    this.mudar('finalizadora', { ...pix, pixDinamico: true });
  }

  /** All that a terminal's database holds of a catalogue. */
  copiar(banco: Banco): void {
    const { organizacaoId } = this;
    for (const entidade of Object.keys(TABELAS) as Entidade[]) {
      for (const linha of banco.prepare<[], object>(`SELECT * FROM ${TABELAS[entidade]}`).iterate()) {
        const item = Object.fromEntries(Object.entries(linha).map(([coluna, v]) => [camelo(coluna), v]));
        if ('organizacaoId' in item) item.organizacaoId = organizacaoId;
        for (const campo of ['id', 'produtoId'])
          if (campo in item) item[campo] = `${organizacaoId}:${item[campo]}`;
        this.mudar(entidade, item as Item);
      }
    }
  }

  /** Goes down with the next sync. With `removido` true in it, the terminals give the item up. */
  mudar(entidade: Entidade, item: Item): void {
    this.mudancas.delete(`${entidade} ${item.id}`);
    this.mudancas.set(`${entidade} ${item.id}`, { numero: ++this.ultima, entidade, item });
  }

  /** As of a company that has registered nothing yet. */
  esvaziar(): void {
    this.mudancas.clear();
  }

  itens(entidade: Entidade): Item[] {
    return [...this.mudancas.values()]
      .filter(mudanca => mudanca.entidade === entidade)
      .map(({ item }) => item);
  }

  descer(cursores: Record<string, string>) {
    const lotes: Record<string, Item[]> = {};
    const novos: Record<string, string> = { ...cursores };
    for (const { numero, entidade, item } of this.mudancas.values()) {
      if (numero <= Number(cursores[entidade] ?? 0)) continue;
      lotes[entidade] ??= [];
      if (lotes[entidade].length === LIMITE_LOTE) continue;
      lotes[entidade].push(item);
      novos[entidade] = String(numero);
    }
    return { lotes, cursores: novos, limiteLote: LIMITE_LOTE };
  }
}

const camelo = (coluna: string) => coluna.replace(/_(.)/g, (_, letra: string) => letra.toUpperCase());
