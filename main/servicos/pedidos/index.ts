export type { OpcoesGravacao, PedidoGravado } from './gravacao';
export type { DependenciasPedidos } from './nucleo';
export { ServicoPedidos } from './servico';
