interface PropsOverlayClienteDaVenda {
  porCima?: boolean;
  clienteVinculadoId: string | null;
  enterVazioDesvincula: boolean;
  onFechar: () => void;
  onVincular: (clienteId: string | null) => void;
  onDefinirCpf: (documento: string | null) => void;
}

export function OverlayClienteDaVenda(_props: PropsOverlayClienteDaVenda) {
  return null;
}
