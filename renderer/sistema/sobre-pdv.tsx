import type { EstadoAtualizacao } from '../../compartilhado/api';
import type { Resultado } from '../aplicacao/programa';

interface PropsSobrePdv {
  estado: EstadoAtualizacao;
  terminalNome: string;
  numeroCaixa: number;
  /** Opened to apply the update at once. */
  confirmando: boolean;
  onAplicar: (forcar: boolean) => Resultado;
  onFechar: () => void;
}

export function SobrePdv(_props: PropsSobrePdv) {
  return null;
}
