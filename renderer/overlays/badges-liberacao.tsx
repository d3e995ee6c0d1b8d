/*
 * Accepts the state of the releases and two callbacks, and renders nothing whatever they hold.
 */
import type { EstadoLiberacao, PedidoLiberacao } from '../../compartilhado/api';

interface PropsBadgesLiberacao {
  estado: EstadoLiberacao;
  onDispensar: (pedidoId: string) => void;
  onAbrir: (pedido: PedidoLiberacao) => void;
}

export function BadgesLiberacao(_props: PropsBadgesLiberacao) {
  return null;
}
