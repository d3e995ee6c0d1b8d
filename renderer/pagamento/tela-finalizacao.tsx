import type { EntradaPagamento, EstadoVenda, Finalizadora } from '../../compartilhado/api';
import type { Resultado } from '../aplicacao/programa';

interface PropsTelaFinalizacao {
  estado: EstadoVenda;
  finalizadoras: Finalizadora[];
  formaSugeridaId: string | null;
  parcelasSugeridas: number | null;
  intervaloDiasSugerido: number | null;
  onAdicionar: (entrada: EntradaPagamento) => Resultado;
  onRemover: (pagamentoId: string) => Promise<void>;
  onFinalizar: () => Promise<void>;
  onVoltar: () => void;
  onPedirCliente: () => void;
  /** An overlay is open over the screen. */
  pausada: boolean;
  /** The sale is being stored: no key acts, and the screen says "Finalizando...". */
  finalizando: boolean;
  prazoPrimeiroVencimentoDias: number;
  prazoIntervaloDias: number;
}

export function TelaFinalizacao(_props: PropsTelaFinalizacao) {
  return null;
}
