interface PropsCopiaDocumento {
  titulo: string;
  conteudo: string;
  onFechar: () => void;
}

export function CopiaDocumento(_props: PropsCopiaDocumento) {
  return null;
}
