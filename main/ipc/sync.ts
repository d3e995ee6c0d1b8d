/*
 * Answers the page's questions about synchronisation. A terminal without a counter catalogue uses
 * the sync service; a linked counter sends its waiting orders, refreshes its catalogue from the
 * store server, and has the resulting state turned into the same kind of answer.
 */
import type { EstadoBalcaoLoja, Resposta, ResultadoSincronizacao } from '../../compartilhado/api';
import type { ServicoSincronizacao } from '../servicos/retaguarda/sincronizacao';
import type { Tratadores } from './contrato';

export interface ContextoDoSync {
  sync: Pick<ServicoSincronizacao, 'status' | 'sincronizarAgora'>;
  /** Only on a linked counter, whose catalogue comes from the store server. */
  catalogoBalcao: { sincronizar(): Promise<EstadoBalcaoLoja> } | null;
  pedidos: { enviarPendentes(): Promise<unknown> };
}

export function tratadoresDoSync(ctx: ContextoDoSync): Tratadores<'sync'> {
  const { sync, catalogoBalcao, pedidos } = ctx;
  return {
    status: () => sync.status(),
    sincronizarAgora: async () => {
      if (!catalogoBalcao) return sync.sincronizarAgora();
      // Orders that can't be sent now must not keep the catalogue from being refreshed.
      await pedidos.enviarPendentes().catch(() => {});
      return resultadoDoBalcao(await catalogoBalcao.sincronizar());
    },
  };
}

function resultadoDoBalcao({
  conectado,
  erro,
  servidor,
}: EstadoBalcaoLoja): Resposta<ResultadoSincronizacao> {
  // An empty error text also falls back to the fixed one.
  if (!conectado) return { ok: false, erro: erro || 'Caixa do balcão sem resposta' };
  const mensagem = `Catálogo em dia com o ${servidor || 'caixa do balcão'}.`;
  // The counts are fixed at 0 on a counter, even if orders were just sent; the message carries the
  // result.
  return { ok: true, dados: { enviados: 0, recebidos: 0, mensagem } };
}
