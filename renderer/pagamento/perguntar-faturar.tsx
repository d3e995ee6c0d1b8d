interface PropsPerguntaFaturar {
  padraoSim: boolean;
  onEscolher: (emitirFiscal: boolean) => void;
  onFechar: () => void;
}

export function PerguntaFaturar(_props: PropsPerguntaFaturar) {
  return null;
}
