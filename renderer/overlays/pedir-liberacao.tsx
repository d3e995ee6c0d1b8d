/*
 * Accepts a suggested release, the fiscais, a request that may be waiting and the callbacks for
 * each way out, and renders nothing whatever they hold.
 */
import type { FiscalLiberacao, PedidoLiberacao, SugestaoLiberacao } from '../../compartilhado/api';
import type { Resultado } from '../aplicacao/programa';

interface PropsPedirLiberacao {
  sugestao: SugestaoLiberacao;
  fiscais: FiscalLiberacao[];
  balcao: boolean;
  bloqueadoAte: string | null;
  aguardando: PedidoLiberacao | null;
  onLiberarAqui: (motivo: string, fiscal: string, pin: string) => Resultado;
  onEnviar: (motivo: string) => Resultado;
  onDesistir: () => void;
  onFechar: () => void;
}

export function PedirLiberacao(_props: PropsPedirLiberacao) {
  return null;
}
