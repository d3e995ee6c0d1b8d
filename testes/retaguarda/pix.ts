/*
 * Plays the bank for Pix: a terminal creates a charge under its own id, asks for it until it is
 * paid, or cancels it. Payment comes from the `pagar` command or from a test. The routes and
 * `pagar` change the same object in `cobrancas`, so the terminal's next question sees the new
 * status.
 */
import { montarBrCode } from '../../compartilhado/fiscal/pix';
import { type Familia, type Pedido, Recusa } from './servidor';

/**
 * Five minutes, only told to the terminal: nothing here changes the status of a charge when they
 * pass.
 */
const VALIDADE_MS = 300_000;

interface Cobranca {
  status: string;
  txid: string;
  brcode: string;
  expiraEm: string;
  pagaEm?: string;
  e2eId?: string;
  pagadorNome?: string;
}

/** The bank's charges. The one that a terminal asks for twice is the same one. */
export class CobrancasPix implements Familia {
  ligado = true;
  readonly cobrancas = new Map<string, Cobranca>();

  readonly rotas = {
    'GET /api/pdv/pix/cobrancas': () => ({ ligado: this.ligado }),
    'POST /api/pdv/pix/cobrancas': ({ corpo }: Pedido) => {
      const id = String(corpo.cobrancaLocalId);
      // A repeated id gets the charge that exists, with its first code and value, even if the body
      // now asks for another value.
      const cobranca = this.cobrancas.get(id) ?? emitir(id, Number(corpo.valor));
      this.cobrancas.set(id, cobranca);
      return { cobranca };
    },
    'GET /api/pdv/pix/cobrancas/:id': ({ parametros }: Pedido) => ({ cobranca: this.achar(parametros.id) }),
    'DELETE /api/pdv/pix/cobrancas/:id': ({ parametros }: Pedido) => {
      const cobranca = this.achar(parametros.id);
      // The bank takes money for a code that ran out, too, until it is cancelled.
      if (cobranca.status !== 'PAGA') cobranca.status = 'CANCELADA';
    },
  };

  readonly comandos = {
    pagar: (pagadorNome: string) => {
      // Newest first: of three charges whose last is already paid, the second gets the money.
      const id = [...this.cobrancas.keys()].reverse().find(i => this.achar(i).status === 'PENDENTE');
      if (!id) return 'Nenhum PIX espera pagamento.';
      // Without a name typed, undefined lets the default payer of `pagar` apply.
      this.pagar(id, pagadorNome || undefined);
      return 'PIX pago.';
    },
  };

  /**
   * Does not look at the status, so a test can also pay a charge that was cancelled. An unknown id
   * throws the 404 of `achar`.
   */
  pagar(id: string, pagadorNome = 'Maria da Silva'): void {
    const pagaEm = new Date().toISOString();
    Object.assign(this.achar(id), { status: 'PAGA', pagaEm, e2eId: `E${id}`, pagadorNome });
  }

  private achar(id = ''): Cobranca {
    const cobranca = this.cobrancas.get(id);
    if (!cobranca) throw new Recusa(404, 'Cobrança não encontrada.');
    return cobranca;
  }
}

function emitir(id: string, valor: number): Cobranca {
  // A UUID has 36 characters: without its 4 hyphens 32 remain, and the cut keeps the first 25, the
  // most that a Pix code takes as txid.
  const txid = id.replaceAll('-', '').slice(0, 25);
  const recebedor = {
    chave: 'loja@mercado.com.br',
    tipoChave: 'EMAIL',
    nome: 'MERCADO',
    cidade: 'SAO PAULO',
  };
  return {
    status: 'PENDENTE',
    txid,
    brcode: montarBrCode({ ...recebedor, valor, txid }),
    expiraEm: new Date(Date.now() + VALIDADE_MS).toISOString(),
  };
}
