import type { ResumoComMovimentos } from '../../compartilhado/api';
import type { Resultado } from '../aplicacao/programa';

interface PropsOverlayResumoFechamento {
  resumo: ResumoComMovimentos;
  onImprimir: () => Resultado;
  onReimprimirFechamento: (sessaoId: string) => Resultado;
  onFecharCaixa: () => void;
  onCancelar: () => void;
}

export function OverlayResumoFechamento(_props: PropsOverlayResumoFechamento) {
  return null;
}
