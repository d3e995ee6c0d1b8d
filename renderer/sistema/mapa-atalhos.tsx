import type { Finalizadora } from '../../compartilhado/api';
import type { Atalho } from '../../compartilhado/atalhos';

interface PropsMapaAtalhos {
  finalizadoras: Finalizadora[];
  /** The counter shows its own map. */
  balcao?: { titulo: string; atalhos: Atalho[] };
  onFechar: () => void;
}

export function MapaAtalhos(_props: PropsMapaAtalhos) {
  return null;
}
