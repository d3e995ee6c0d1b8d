import type { ServicoPedidos } from '../servicos/pedidos';
import type { Tratadores } from './contrato';

export function tratadoresDoBalcao(pedidos: ServicoPedidos): Partial<Tratadores<'balcao'>> {
  return {
    gravarDav: (_, apelido, observacao, entrega) =>
      pedidos.gravarDav({
        apelido,
        observacao: typeof observacao === 'string' ? observacao : '',
        entrega: typeof entrega === 'boolean' ? entrega : undefined,
      }),
    atualizarSituacoes: async () => {
      await pedidos.enviarPendentes();
      await pedidos.atualizarSituacoes().catch(() => {});
    },
    orcamentos: (_, filtro) => pedidos.listarOrcamentos(filtro),
    orcamento: (_, id) => pedidos.detalheOrcamento(id),
    proximoNumeroDav: () => pedidos.proximoNumeroDav(),
    iniciarDav: (_, vendedorId) =>
      pedidos.iniciarDav(typeof vendedorId === 'string' && vendedorId ? vendedorId : null),
    vendedores: () => pedidos.vendedores(),
    descartarEdicao: () => pedidos.descartarEdicao(),
    visualizar: (_, pedidoId) => pedidos.visualizar(pedidoId),
  };
}
