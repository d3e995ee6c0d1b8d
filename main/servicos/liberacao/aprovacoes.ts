import { type Banco, preparar } from '../../dados/conexao';
import { type LinhaLiberacao, lerContexto } from './modelo';

/** What is about to be done, as far as the supervisor's approval speaks of it. */
export interface OperacaoLiberada {
  clienteId?: string | null;
  valorCentavos?: number;
  /** Hundredths of a percentage point. */
  descontoPctMil?: number;
  /** The new price of one unit. */
  precoCentavos?: number;
}

/** The newest unused approval that covers the operation. Those relayed for a counter count only there. */
export function acharAprovacao(
  banco: Banco,
  acao: string,
  alvoItemId: string | null,
  operacao: OperacaoLiberada,
  administrador: string | null,
): string | null {
  // An administrator's own approvals must not serve whoever logs in next.
  const linhas = preparar<LinhaLiberacao>(
    banco,
    `select * from liberacao_pedido
     where acao = ? and status = 'APROVADO' and consumido_em is null and origem_terminal_id is null
       and alvo_item_id is ? and (canal is not 'ADMINISTRADOR' or decidido_por = ?)
     order by julianday(decidido_em) desc, rowid desc`,
  ).all(acao, alvoItemId, administrador);
  return linhas.find(linha => cobre(linha, operacao))?.id ?? null;
}

/** False only when the record contradicts the operation; what it does not tell never disqualifies. */
function cobre(
  linha: LinhaLiberacao,
  { clienteId, valorCentavos, descontoPctMil, precoCentavos }: OperacaoLiberada,
): boolean {
  if (linha.canal === 'ADMINISTRADOR') return true;
  const cobreValor = !linha.valor_centavos || linha.valor_centavos >= (valorCentavos ?? 0);
  switch (linha.acao) {
    case 'LIMITE_CREDITO_EXCEDIDO':
      return cobreValor && (!linha.cliente_id || !clienteId || linha.cliente_id === clienteId);
    case 'SANGRIA_ACIMA_DO_TETO':
      return cobreValor;
    case 'DESCONTO_ACIMA_PERMITIDO': {
      const percentual = lerContexto(linha)?.descontoPedidoPct;
      return typeof percentual !== 'number' || Math.round(percentual * 100) >= (descontoPctMil ?? 0);
    }
    case 'ALTERAR_PRECO': {
      // Only the price that the supervisor saw.
      const preco = lerContexto(linha)?.precoPedido;
      return typeof preco === 'number' && Math.round(preco * 100) === precoCentavos;
    }
    default:
      return true;
  }
}
