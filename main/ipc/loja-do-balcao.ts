/*
 * Gives the page the state of the link between counter and store, and a synchronisation on demand
 * that sends waiting orders before it refreshes the catalogue.
 */
import type { ServicoCatalogoBalcao } from '../servicos/loja-rede/balcao';
import type { ServicoPedidos } from '../servicos/pedidos';
import type { ServicoVenda } from '../servicos/venda';
import type { Tratadores } from './contrato';

export interface ContextoDaLojaDoBalcao {
  /** Only on a linked counter. */
  catalogoBalcao: ServicoCatalogoBalcao | null;
  pedidos: Pick<ServicoPedidos, 'enviarPendentes' | 'davsPendentes'>;
  venda: Pick<ServicoVenda, 'estado'>;
}

export function tratadoresDaLojaDoBalcao({
  catalogoBalcao,
  pedidos,
  venda,
}: ContextoDaLojaDoBalcao): Pick<Tratadores<'balcao'>, 'sincronizar' | 'estadoLoja'> {
  return {
    estadoLoja: () => catalogoBalcao?.estado() ?? null,
    sincronizar: async () => {
      if (!catalogoBalcao) return { ok: false, erro: 'Este computador não é um balcão da loja.' };
      // A failed sending is swallowed so that the catalogue is still refreshed.
      await pedidos.enviarPendentes().catch(() => {});
      const { estado, retaguarda } = await catalogoBalcao.sincronizarComRetaguarda();
      // Counted after the attempt to send, so it reflects what that attempt left behind.
      const davsPendentes = pedidos.davsPendentes();
      // One item in the open sale is enough to make this true.
      const catalogoEsperando = venda.estado().itens.length > 0;
      return { ok: true, dados: { estado, retaguarda, davsPendentes, catalogoEsperando } };
    },
  };
}
