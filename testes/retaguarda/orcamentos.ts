import type { Pedido } from './servidor';

/** What became of the stores' quotes, as the whole chain knows it, and the notes issued for them. */
export class Orcamentos {
  readonly situacoes = new Map<string, string>();
  /** How the next notes come out. */
  nfe: { situacao?: string; mensagem?: string } = { situacao: 'AUTORIZADA' };
  readonly nfePedidas: unknown[] = [];

  private readonly emitir = ({ corpo }: Pedido) => {
    this.nfePedidas.push(corpo.orcamento);
    return this.nfe;
  };

  readonly rotas = {
    'POST /api/pdv/pedidos/situacao#emitirNfe': this.emitir,
    'POST /api/pdv/pedidos/situacao#emitirNfeReferenciada': this.emitir,
    'POST /api/pdv/pedidos/situacao': ({ corpo }: Pedido) => ({
      situacoes: (corpo.ids as string[]).flatMap(id => {
        const status = this.situacoes.get(id);
        return status ? { id, status } : [];
      }),
    }),
  };
}
