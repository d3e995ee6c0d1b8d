import type { QuantidadeDevolvida } from '../../compartilhado/api';
import type { VendaFinalizada } from '../../main/servicos/venda';
import { type Familia, type Pedido, Recusa } from './servidor';

interface Devolucao {
  orcamentoId: string;
  vendaId?: string;
  itens: QuantidadeDevolvida[];
}

/** What customers brought back of sold quotes. */
export class Devolucoes implements Familia {
  /** As they travel: a test may put in what a terminal must not accept. */
  devolvidos: unknown[] = [];
  /** Made in the office on the money of a register's open shift. */
  doTurno: unknown[] = [];

  /** What the office makes of the next return, in reais. Null goes by the sale that the terminal sent up. */
  confirmada: Record<string, unknown> | null = null;
  vendas: () => VendaFinalizada[] = () => [];
  readonly pedidas: unknown[] = [];
  /** By quote and line, what came back so far. */
  private readonly voltaram = new Map<string, Map<number, number>>();

  readonly rotas = {
    'POST /api/pdv/pedidos/situacao#devolverVenda': ({ corpo }: Pedido) => {
      const confirmada = this.confirmada ?? this.receber(corpo.devolucao as Devolucao);
      this.pedidas.push(corpo.devolucao);
      return { devolucao: { numero: this.pedidas.length, ...confirmada } };
    },
    'POST /api/pdv/pedidos/situacao#devolvidosDaVenda': ({ corpo }: Pedido) => {
      const voltaram = this.voltaram.get((corpo.devolucao as Devolucao).orcamentoId) ?? [];
      const linhas = [...voltaram].map(([sequencia, quantidadeMilesimos]) => ({
        sequencia,
        quantidadeMilesimos,
      }));
      return { devolvidos: [...linhas, ...this.devolvidos] };
    },
    'POST /api/pdv/pedidos/situacao#devolucoesDoTurno': () => ({ devolucoes: this.doTurno }),
  };

  private receber({ orcamentoId, vendaId, itens }: Devolucao) {
    const venda = this.vendas().find(({ id }) => id === vendaId);
    if (!venda) throw new Recusa(409, 'A venda ainda não chegou à retaguarda.');
    const voltaram = this.voltaram.get(orcamentoId) ?? new Map<number, number>();
    this.voltaram.set(orcamentoId, voltaram);
    let valor = 0;
    for (const { sequencia, quantidadeMilesimos } of itens) {
      const vendido = venda.itens.find(item => item.sequencia === sequencia)!;
      valor += Math.round((vendido.totalCentavos * quantidadeMilesimos) / vendido.quantidadeMilesimos);
      voltaram.set(sequencia, (voltaram.get(sequencia) ?? 0) + quantidadeMilesimos);
    }
    // What was bought on credit is owed no longer, rather than paid back.
    const abatido = venda.pagamentos.some(({ tipo }) => tipo === 'PRAZO') ? valor : 0;
    const total = venda.itens.every(item => voltaram.get(item.sequencia) === item.quantidadeMilesimos);
    return { valor: valor / 100, abatido: abatido / 100, devolver: (valor - abatido) / 100, total };
  }
}
