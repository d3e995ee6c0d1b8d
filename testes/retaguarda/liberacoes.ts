/*
 * Keeps the requests that terminals make for a supervisor's approval and lets somebody at the
 * keyboard, or a test, decide them. A terminal posts a request and then asks for the list until
 * the status changes; it can also cancel, or report a decision made locally with a password. All
 * decisions go through `decidir`, and expiry is worked out when `todas` reads the queue.
 */
import type { Familia, Pedido } from './servidor';

/**
 * A request waits two minutes for its decision.
 */
const VALIDADE_MS = 120_000;

interface Liberacao {
  /**
   * Whose request it is: the list shows a terminal only those with its own token, and leaves the
   * token out.
   */
  token: string;
  pedidoLocalId: string;
  status: string;
  expiraEm: string;
  decididoEm: string | null;
  decididoPorNome: string | null;
  justificativa: string | null;
  canal: string | null;
  /** What the supervisor reads. */
  pedido: Record<string, unknown>;
}

/** The supervisors' queue. */
export class Liberacoes implements Familia {
  /**
   * A Map keeps the order of arrival, which `decidirProxima` relies on to take the oldest first.
   */
  private readonly fila = new Map<string, Liberacao>();

  readonly rotas = {
    'POST /api/pdv/liberacoes': ({ token, corpo }: Pedido) => {
      const id = String(corpo.pedidoLocalId);
      // A request sent again finds the first one, with its status and its original deadline; the
      // two minutes do not start over.
      const { status, expiraEm } = this.fila.get(id) ?? this.receber(id, token, corpo);
      return { pedido: { status, expiraEm } };
    },
    'GET /api/pdv/liberacoes': ({ token }: Pedido) => ({
      pedidos: this.todas()
        .filter(liberacao => liberacao.token === token)
        .map(({ token: _, pedido: __, ...visivel }) => visivel),
    }),
    'POST /api/pdv/liberacoes/cancelar': ({ corpo }: Pedido) => {
      this.decidir('CANCELADO', String(corpo.pedidoLocalId));
    },
    'POST /api/pdv/liberacoes/senha-local': ({ corpo }: Pedido) => {
      // `decididoEm` comes from the terminal and replaces the time that `decidir` would put there.
      this.decidir('APROVADO', String(corpo.pedidoLocalId), {
        canal: 'SENHA_LOCAL',
        decididoEm: String(corpo.decididoEmLocal),
        decididoPorNome: String(corpo.fiscalId),
      });
    },
  };

  readonly comandos = {
    aprovar: (justificativa: string) => this.decidirProxima('APROVADO', justificativa),
    negar: (justificativa: string) => this.decidirProxima('NEGADO', justificativa),
  };

  /**
   * No timer expires requests. Whoever reads the queue through here first turns the late ones to
   * EXPIRADO.
   */
  todas(): Liberacao[] {
    const agora = new Date().toISOString();
    for (const liberacao of this.fila.values()) {
      // Both are ISO texts in UTC with the same width, so comparing them as text compares the
      // times.
      if (liberacao.status === 'PENDENTE' && liberacao.expiraEm < agora) liberacao.status = 'EXPIRADO';
    }
    return [...this.fila.values()];
  }

  /**
   * Ignores an unknown id, and replaces whatever status was there, decided or not.
   */
  decidir(status: string, id: string, detalhes: Partial<Liberacao> = {}): void {
    const liberacao = this.fila.get(id);
    if (!liberacao) return;
    Object.assign(liberacao, { status, decididoEm: new Date().toISOString(), ...detalhes });
  }

  private receber(id: string, token: string, pedido: Record<string, unknown>): Liberacao {
    const liberacao: Liberacao = {
      token,
      pedidoLocalId: id,
      status: 'PENDENTE',
      expiraEm: new Date(Date.now() + VALIDADE_MS).toISOString(),
      decididoEm: null,
      decididoPorNome: null,
      justificativa: null,
      canal: null,
      pedido,
    };
    this.fila.set(id, liberacao);
    return liberacao;
  }

  private decidirProxima(status: string, justificativa: string): string {
    // Going through `todas` keeps a request whose time ran out from being approved.
    const proxima = this.todas().find(liberacao => liberacao.status === 'PENDENTE');
    if (!proxima) return 'Nenhum pedido espera decisão.';
    this.decidir(status, proxima.pedidoLocalId, {
      decididoPorNome: 'Fiscal da retaguarda',
      canal: 'RETAGUARDA',
      justificativa: justificativa || null,
    });
    return `${status}: ${proxima.pedido.acaoCodigo} (${proxima.pedido.motivo})`;
  }
}
