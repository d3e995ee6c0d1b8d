import type { Produto } from '../../compartilhado/api';

interface PropsConsultaProdutos {
  termoInicial: string;
  balcao: boolean;
  onFechar: () => void;
  onSelecionar: (produto: Produto, quantidade: string) => void;
}

export function ConsultaProdutos(_props: PropsConsultaProdutos) {
  return null;
}
