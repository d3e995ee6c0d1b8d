/*
 * Connects the page to the service of saved orders, using its store-aware variants to list,
 * recover and discard.
 */
import type { ServicoPedidos } from '../servicos/pedidos';
import type { Tratadores } from './contrato';

export function tratadoresDosPedidos(pedidos: ServicoPedidos): Tratadores<'pedidos'> {
  return {
    salvar: (_, apelido) => pedidos.salvar(apelido),
    listar: () => pedidos.listarComLoja(),
    recuperar: (_, pedidoId) => pedidos.recuperarComLoja(pedidoId),
    renovarReserva: () => pedidos.renovarReserva(),
    descartar: async (_, pedidoId) => {
      const resposta = await pedidos.descartarComLoja(pedidoId);
      // Not awaited, so the page gets its answer without waiting for the server to be told.
      void pedidos.avisarServidor();
      return resposta;
    },
    // Only a literal true switches an option on; without opcoes both are false.
    imprimir: (_, pedidoId, opcoes) =>
      pedidos.imprimir(pedidoId, {
        comoDav: opcoes?.comoDav === true,
        naTermica: opcoes?.naTermica === true,
      }),
  };
}
