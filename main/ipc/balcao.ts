import type { ServicoPedidos } from '../servicos/pedidos';
import type { Tratadores } from './contrato';

export function tratadoresDoBalcao(pedidos: ServicoPedidos): Partial<Tratadores<'balcao'>> {
  return {
    proximoNumeroDav: () => pedidos.proximoNumeroDav(),
    iniciarDav: (_, vendedorId) =>
      pedidos.iniciarDav(typeof vendedorId === 'string' && vendedorId ? vendedorId : null),
    vendedores: () => pedidos.vendedores(),
    descartarEdicao: () => pedidos.descartarEdicao(),
    visualizar: (_, pedidoId) => pedidos.visualizar(pedidoId),
  };
}
