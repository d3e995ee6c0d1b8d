interface PropsPesquisaCaixasAnteriores {
  carregandoResumo: boolean;
  onEscolher: (sessaoId: string) => void;
  onFechar: () => void;
}

export function PesquisaCaixasAnteriores(_props: PropsPesquisaCaixasAnteriores) {
  return null;
}
