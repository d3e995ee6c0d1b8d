interface PropsPainelPixDinamico {
  valorCentavos: number;
  vendaLocalId: string | null;
  descricao: string;
  aoPagar: (cobrancaId: string) => void;
  aoDesistir: () => void;
}

export function PainelPixDinamico(_props: PropsPainelPixDinamico) {
  return null;
}
