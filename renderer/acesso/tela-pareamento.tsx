import type { EstadoIdentidade, IdentidadeUi } from '../../compartilhado/api';

interface PropsTelaPareamento {
  estado: EstadoIdentidade;
  /** The pairing result, or the refusal's text. */
  onParear: (endereco: string, codigo: string) => Promise<IdentidadeUi | string>;
}

export function TelaPareamento(_props: PropsTelaPareamento) {
  return null;
}
