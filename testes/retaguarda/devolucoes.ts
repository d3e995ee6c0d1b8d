import type { Familia, Pedido } from './servidor';

/** What customers brought back of sold quotes. */
export class Devolucoes implements Familia {
  /** As they travel: a test may put in what a terminal must not accept. */
  devolvidos: unknown[] = [];
  /** Made in the office on the money of a register's open shift. */
  doTurno: unknown[] = [];

  /** What the office makes of the next return, in reais. */
  confirmada: Record<string, unknown> = {};
  readonly pedidas: unknown[] = [];

  readonly rotas = {
    'POST /api/pdv/pedidos/situacao#devolverVenda': ({ corpo }: Pedido) => {
      this.pedidas.push(corpo.devolucao);
      return { devolucao: { numero: this.pedidas.length, ...this.confirmada } };
    },
    'POST /api/pdv/pedidos/situacao#devolvidosDaVenda': () => ({ devolvidos: this.devolvidos }),
    'POST /api/pdv/pedidos/situacao#devolucoesDoTurno': () => ({ devolucoes: this.doTurno }),
  };
}
