import type { PedidoListado } from '../../compartilhado/api';

interface PropsPedidosSalvos {
  pedidos: PedidoListado[];
  onRecuperar: (pedidoId: string) => void;
  onImprimir: (pedidoId: string) => void;
  onDescartar: (pedidoId: string) => void;
  onFechar: () => void;
}

export function PedidosSalvos(_props: PropsPedidosSalvos) {
  return null;
}
