interface PropsOverlayProdutoRepetido {
  descricao: string;
  onEscolher: (decisao: 'SOMAR' | 'NOVA') => void;
  onFechar: () => void;
}

export function OverlayProdutoRepetido(_props: PropsOverlayProdutoRepetido) {
  return null;
}
