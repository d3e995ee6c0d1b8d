import type { ResultadoEmissao } from '../../../compartilhado/api';

export interface DadosEmissao {
  vendaId: string;
  totalCentavos: number;
  operadorId: string | null;
  itens: { descricao: string; quantidadeMilesimos: number; precoUnitarioCentavos: number }[];
  cpfNaNota: string | null;
}

/** What the sale asks of whoever issues its consumer note. */
export interface EmissorNfce {
  /** Runs inside the sale's transaction: the sale and its note exist together or not at all. */
  registrarNaFila(dados: DadosEmissao): string | null;
  /** Runs after the commit, waits a few seconds at most and never throws. */
  emitir(dados: DadosEmissao): Promise<ResultadoEmissao>;
}

export class EmissorNfceNaoConfigurado implements EmissorNfce {
  registrarNaFila(): null {
    return null;
  }

  async emitir(): Promise<ResultadoEmissao> {
    return {
      emitido: false,
      motivo:
        'Este caixa ainda não tem certificado e CSC configurados. A venda foi gravada e vai sincronizar.',
      serie: null,
      numero: null,
    };
  }
}
