/*
 * Accepts one request, the fiscais, a blocking time and the callbacks to confirm or close, and
 * renders nothing whatever they hold.
 */
import type { FiscalLiberacao, PedidoLiberacao } from '../../compartilhado/api';
import type { Resultado } from '../aplicacao/programa';

interface PropsOverlayLiberarComPin {
  pedido: PedidoLiberacao;
  fiscais: FiscalLiberacao[];
  bloqueadoAte: string | null;
  onConfirmar: (fiscal: string, pin: string) => Resultado;
  onFechar: () => void;
}

export function OverlayLiberarComPin(_props: PropsOverlayLiberarComPin) {
  return null;
}
