import type { Finalizadora } from '../../compartilhado/api';

interface PropsReceberCrediario {
  clienteId: string;
  clienteNome: string;
  finalizadoras: Finalizadora[];
  sessaoCaixaId: string | null;
  onRecebido: (texto: string) => void;
  onFechar: () => void;
}

export function ReceberCrediario(_props: PropsReceberCrediario) {
  return null;
}
