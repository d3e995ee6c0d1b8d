import type {
  EstadoAtualizacao,
  EstadoVenda,
  PedidoListado,
  StatusSincronizacao,
} from '../../compartilhado/api';
import type { AcaoAtalho } from '../../compartilhado/atalhos';
import type { AvisoNaTela } from '../kit';

interface PropsTelaVenda {
  estado: EstadoVenda;
  entrada: string;
  onEntrada: (texto: string) => void;
  onConfirmarEntrada: () => void;
  quantidade: string;
  onQuantidade: (texto: string) => void;
  /** An overlay is open: the focus stays there. */
  entradaBloqueada: boolean;
  itemSelecionadoId: string | null;
  onSelecionarItem: (itemId: string) => void;
  onSincronizar: () => void;
  onAcao: (acao: AcaoAtalho) => void;
  davs: PedidoListado[];
  onPuxarDav: (pedidoId: string) => void;
  fotoUltimoItem: string | null;
  aviso: AvisoNaTela | null;
  sync: StatusSincronizacao | null;
  atualizacao: EstadoAtualizacao | null;
  /** Only on the store's counter cash register. */
  onVoltarOrcamentos?: () => void;
}

export function TelaVenda(_props: PropsTelaVenda) {
  return null;
}
