import type { Familia } from './servidor';

/** What customers brought back of sold quotes. */
export class Devolucoes implements Familia {
  /** As they travel: a test may put in what a terminal must not accept. */
  devolvidos: unknown[] = [];
  /** Made in the office on the money of a register's open shift. */
  doTurno: unknown[] = [];

  readonly rotas = {
    'POST /api/pdv/pedidos/situacao#devolvidosDaVenda': () => ({ devolvidos: this.devolvidos }),
    'POST /api/pdv/pedidos/situacao#devolucoesDoTurno': () => ({ devolucoes: this.doTurno }),
  };
}
