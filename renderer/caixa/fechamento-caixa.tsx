import type { PreparoFechamento, ValorContado } from '../../compartilhado/api';
import type { Resultado } from '../aplicacao/programa';

interface PropsOverlayFechamentoCaixa {
  resumo: PreparoFechamento;
  onConfirmar: (contados: ValorContado[], justificativa: string) => Resultado;
  onFechar: () => void;
}

export function OverlayFechamentoCaixa(_props: PropsOverlayFechamentoCaixa) {
  return null;
}
