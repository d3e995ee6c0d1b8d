import type { Pedido } from './servidor';

/** What became of the stores' quotes, as the whole chain knows it. */
export class Orcamentos {
  readonly situacoes = new Map<string, string>();

  readonly rotas = {
    'POST /api/pdv/pedidos/situacao': ({ corpo }: Pedido) => ({
      situacoes: (corpo.ids as string[]).flatMap(id => {
        const status = this.situacoes.get(id);
        return status ? { id, status } : [];
      }),
    }),
  };
}
