import type { Banco } from '../../dados/conexao';

/** A quote or order as the back office sends it back. */
export interface OrcamentoRestaurado {
  id: string;
  numero: number;
  terminalOrigemId: string;
  terminalOrigemNome?: string | null;
  apelido?: string | null;
  operadorId: string;
  operadorNome?: string | null;
  clienteId?: string | null;
  clienteNome?: string | null;
  clienteDocumento?: string | null;
  /** A list of items, or a whole stored content with its list `itens`. */
  itensJson: unknown;
  totalCentavos: number;
  status?: string;
  criadoEm: string;
  encerradoEm?: string | null;
  origem?: string;
  observacao?: string | null;
  entregaSituacao?: string;
  entregador?: string | null;
  entregaObservacao?: string | null;
  entregaEndereco?: string | null;
  /** Name of a payment form. */
  formaPagamento?: string | null;
  notaFiscal?: { situacao: string } | null;
}

/** Stores, in one transaction, the quotes that are not here yet; answers how many were new. */
export function aplicarOrcamentosRestaurados(_banco: Banco, lista: OrcamentoRestaurado[]): number {
  if (lista.length === 0) return 0;
  throw new Error('Esta versão do caixa ainda não traz orçamentos de volta.');
}
