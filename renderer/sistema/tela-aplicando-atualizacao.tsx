import type { EstadoAtualizacao } from '../../compartilhado/api';

interface PropsTelaAplicandoAtualizacao {
  estado: EstadoAtualizacao;
}

export function TelaAplicandoAtualizacao(_props: PropsTelaAplicandoAtualizacao) {
  return null;
}
