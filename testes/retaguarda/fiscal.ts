import type { Familia, Pedido } from './servidor';

const NUMEROS_POR_FAIXA = 100;

/** What a company needs to issue notes, and the notes that its terminals issued. */
export class Fiscal implements Familia {
  /**
   * As it travels. Empty until somebody fills it in: with one, a terminal that somebody tries out would call the
   * real tax authority.
   */
  pacote: object = {};
  credenciais: object = {};
  readonly notas: Record<string, unknown>[] = [];
  private proximoNumero = 1;

  readonly rotas = {
    'GET /api/pdv/fiscal': () => this.pacote,
    'GET /api/pdv/fiscal/credenciais': () => this.credenciais,
    'POST /api/pdv/fiscal/numeracao': ({ corpo }: Pedido) => {
      const numeroInicial = Math.max(this.proximoNumero, Number(corpo.numeroMinimo) || 1);
      this.proximoNumero = numeroInicial + NUMEROS_POR_FAIXA;
      return { numeroInicial, numeroFinal: this.proximoNumero - 1 };
    },
    'POST /api/pdv/fiscal': ({ corpo }: Pedido) => {
      this.notas.push(corpo);
    },
  };
}
