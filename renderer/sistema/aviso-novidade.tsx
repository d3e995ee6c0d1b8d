import type { EstadoAtualizacao } from '../../compartilhado/api';

interface PropsAvisoNovidade {
  estado: EstadoAtualizacao;
  onDispensar: () => void;
}

export function AvisoNovidade(_props: PropsAvisoNovidade) {
  return null;
}
