import type { TipoMovimentoManual } from '../../compartilhado/api';
import type { Resultado } from '../aplicacao/programa';

interface PropsOverlayMovimentoCaixa {
  tipo: TipoMovimentoManual;
  saldoDinheiroCentavos: number;
  onConfirmar: (
    tipo: TipoMovimentoManual,
    valorCentavos: number,
    motivo: string,
    observacao: string,
    imprimir: boolean,
    funcionarioId: string | null,
    contaDestino: string | null,
  ) => Resultado;
  onFechar: () => void;
}

export function OverlayMovimentoCaixa(_props: PropsOverlayMovimentoCaixa) {
  return null;
}
