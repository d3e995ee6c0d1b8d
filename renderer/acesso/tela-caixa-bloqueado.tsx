import type { EstadoIdentidade } from '../../compartilhado/api';

interface PropsTelaCaixaBloqueado {
  estado: EstadoIdentidade;
  onConferirDeNovo: () => Promise<void>;
  onNovoCodigo: () => void;
}

export function TelaCaixaBloqueado(_props: PropsTelaCaixaBloqueado) {
  return null;
}
