import type { EstadoAtualizacao } from '../../compartilhado/api';

interface PropsFaixaAtualizacao {
  estado: EstadoAtualizacao | null;
}

export function FaixaAtualizacao(_props: PropsFaixaAtualizacao) {
  return null;
}
