import type { MovimentoAposFechamento } from '../../compartilhado/movimentos-apos-fechamento';
import type { Familia, Pedido } from './servidor';

/** The money accounts of the company, and what was posted to a register's cash after its closing. */
export class Tesouraria implements Familia {
  contas = ['Cofre da loja', 'Banco'];
  /** As they travel: a test may put in what a terminal must not accept. */
  movimentos: unknown[] = [];

  readonly rotas = {
    'POST /api/pdv/pedidos/situacao#contasTesouraria': () => ({ contas: this.contas }),
    'POST /api/pdv/pedidos/situacao#movimentosAposFechamento': ({ corpo }: Pedido) => {
      this.ultimaSessao = String(corpo.sessaoCaixaId);
      return { movimentos: this.movimentos };
    },
  };

  readonly comandos = {
    /** To the session that was asked for last, which is the one at hand. */
    lancar: (descricao: string) => {
      if (!this.ultimaSessao) return 'Nenhum caixa pediu os seus movimentos ainda.';
      this.movimentos.push(movimentoPosterior(this.ultimaSessao, descricao ? { descricao } : {}));
      return 'Sai na próxima impressão do fechamento.';
    },
  };

  private ultimaSessao = '';
}

export function movimentoPosterior(
  sessaoCaixaId: string,
  campos: Partial<MovimentoAposFechamento> = {},
): MovimentoAposFechamento {
  return {
    id: `movimento-${Date.now()}`,
    sessaoCaixaId,
    dataHora: new Date().toISOString(),
    descricao: 'Recolhimento ao cofre',
    contaOrigem: 'Caixa',
    contaDestino: 'Cofre da loja',
    valorCentavos: 10_000,
    sentido: 'SAIDA',
    situacao: 'CONFIRMADA',
    ...campos,
  };
}
