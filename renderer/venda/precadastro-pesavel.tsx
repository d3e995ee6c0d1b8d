import type { Resultado } from '../aplicacao/programa';

interface PropsOverlayPrecadastroPesavel {
  codigoBalanca: number;
  onConfirmar: (descricao: string, precoPorQuiloCentavos: number) => Resultado;
  onFechar: () => void;
}

export function OverlayPrecadastroPesavel(_props: PropsOverlayPrecadastroPesavel) {
  return null;
}
