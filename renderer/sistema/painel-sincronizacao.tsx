import type { StatusSincronizacao } from '../../compartilhado/api';

interface PropsPainelSincronizacao {
  status: StatusSincronizacao;
  sincronizando: boolean;
  onSincronizar: () => void;
  onFechar: () => void;
}

export function PainelSincronizacao(_props: PropsPainelSincronizacao) {
  return null;
}
