interface PropsJanelaTroco {
  devidoCentavos: number;
  descontoCentavos: number;
  pagoInicialCentavos: number;
  onFinalizar: (pagoCentavos: number) => Promise<void>;
  onVoltar: () => void;
}

export function JanelaTroco(_props: PropsJanelaTroco) {
  return null;
}
