import { randomUUID } from 'node:crypto';
import { type Familia, Recusa } from './servidor';

export const CODIGO_DE_PAREAMENTO = 'LOJA-1234';

/** The registers that this back office knows, by their device token. */
export class Terminais implements Familia {
  /** One register is paired from the start, so that a test need not pair. */
  readonly token = 'token-do-caixa-1';
  revogado = false;
  private readonly tokens = new Set([this.token]);

  readonly abertas = ['POST /api/pdv/parear'];

  readonly rotas = {
    'POST /api/pdv/parear': ({ corpo }: { corpo: Record<string, unknown> }) => {
      if (corpo.codigo !== CODIGO_DE_PAREAMENTO) {
        throw new Recusa(404, 'Código de pareamento não encontrado ou já usado.');
      }
      const token = randomUUID();
      this.tokens.add(token);
      return { ...this.cadastro(), terminalId: 'terminal-1', dispositivoId: randomUUID(), token };
    },
    'GET /api/pdv/terminal': () => this.cadastro(),
  };

  readonly comandos = {
    revogar: () => {
      this.revogado = !this.revogado;
      return this.revogado ? 'Caixa revogado.' : 'Caixa liberado de novo.';
    },
  };

  conferir(token: string): void {
    if (!this.tokens.has(token)) throw new Recusa(401, 'Terminal não reconhecido.');
    if (this.revogado) throw new Recusa(403, 'Este caixa foi revogado na retaguarda.', { revogado: true });
  }

  private cadastro() {
    return {
      numeroCaixa: 1,
      nomeTerminal: 'CAIXA 01',
      serieNfce: 1,
      lojaId: 'loja-1',
      nomeLoja: 'Mercado de teste',
      organizacaoId: 'org-1',
      nomeOrganizacao: 'Mercado de teste Ltda.',
      cnpjOrganizacao: '11.222.333/0001-81',
      tetoSangriaCentavos: 50_000,
    };
  }
}
