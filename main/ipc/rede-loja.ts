/*
 * Reads, changes and tries out the store-network settings of this terminal. A change passes its
 * checks before anything is written; then the local server, the callback from start-up and the
 * orders follow the new settings in turn. Reading adds the number of pending orders, and a save
 * answers with that same reading.
 */
import type { ConfigRedeComPendencias } from '../../compartilhado/api';
import type { Banco } from '../dados/conexao';
import { type ClienteLoja, conferirConfigRede, gravarConfigRede, lerConfigRede } from '../servicos/loja-rede';
import type { ServicoSessao } from '../servicos/operadores/sessao';
import type { ServicoPedidos } from '../servicos/pedidos';
import type { ServicoVenda } from '../servicos/venda';
import type { Tratadores } from './contrato';

export interface ContextoDaRedeLoja {
  banco: Banco;
  venda: ServicoVenda;
  sessao: Pick<ServicoSessao, 'recusarSemOperador'>;
  pedidos: ServicoPedidos;
  clienteLoja: ClienteLoja;
  /** Starts, stops or moves to another port, as the settings now say. */
  servidorLoja: { aplicar(): unknown };
}

export function tratadoresDaRedeLoja(
  { banco, venda, sessao, pedidos, clienteLoja, servidorLoja }: ContextoDaRedeLoja,
  aoAlterarRede: () => unknown,
): Tratadores<'redeLoja'> {
  const ler = (): ConfigRedeComPendencias => ({
    ...lerConfigRede(banco),
    davsPendentes: pedidos.davsPendentes(),
  });
  return {
    ler,
    gravar: async (_, entrada, operador) => {
      // Checked first, so nothing is saved or restarted under an open sale.
      if (venda.estado().itens.length > 0) {
        return { ok: false, erro: 'Termine ou salve a venda aberta antes de mudar a configuração da loja' };
      }
      const conferida = conferirConfigRede(banco, entrada);
      if ('recusa' in conferida) return { ok: false, erro: conferida.recusa };
      // An operator is needed only when the entry really changes something; otherwise the check is
      // skipped and semOperador is false.
      const semOperador = conferida.muda && sessao.recusarSemOperador(operador);
      if (semOperador) return semOperador;
      // Must come before aplicar, which goes by the saved settings.
      gravarConfigRede(banco, entrada);
      servidorLoja.aplicar();
      await aoAlterarRede();
      // Not awaited: the answer does not depend on the store server, and its pending count may
      // still include orders about to be sent.
      void pedidos.sincronizarLoja();
      return { ok: true, dados: ler() };
    },
    testar: async () => {
      if (!clienteLoja.configurado()) {
        return { ok: false, erro: 'Informe o endereço e a chave do servidor da loja' };
      }
      try {
        const { servidor } = await clienteLoja.saude();
        return { ok: true, dados: { mensagem: `Conectado ao servidor da loja (${servidor}).` } };
      } catch (erro) {
        // An error with an empty message would leave the operator without a reason, hence the
        // fixed text.
        return { ok: false, erro: (erro as Error).message || 'Servidor da loja não respondeu' };
      }
    },
  };
}
