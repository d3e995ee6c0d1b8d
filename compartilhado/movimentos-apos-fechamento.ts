/** A treasury movement that the back office posted to a cash session after its closing. */
export interface MovimentoAposFechamento {
  id: string;
  sessaoCaixaId: string;
  dataHora: string;
  descricao: string;
  contaOrigem: string;
  contaDestino: string;
  valorCentavos: number;
  sentido: 'ENTRADA' | 'SAIDA';
  situacao: 'PENDENTE' | 'CONFIRMADA';
}

/** First line of the annex to a closing print; a reprint finds the old annex in the stored text by it. */
export const TITULO_MOVIMENTOS_APOS_FECHAMENTO = 'Movimentos depois do fechamento';
