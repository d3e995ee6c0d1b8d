export type OrigemPeso = 'MANUAL' | 'ETIQUETA' | 'BALANCA_CHECKOUT';

export interface ItemVenda {
  id: string;
  sequencia: number;
  produtoId: string;
  codigoProduto: number;
  codigoBarras: string | null;
  estoqueMilesimos: number | null;
  descricao: string;
  unidadeSigla: string;
  quantidadeMilesimos: number;
  precoUnitarioCentavos: number;
  descontoPctMil: number;
  descontoCentavos: number;
  totalCentavos: number;
  pesavel: boolean;
  origemPeso: OrigemPeso | null;
  precoTabelaCentavos: number | null;
  precoOriginalCentavos: number | null;
  precoAlteradoLiberacaoId: string | null;
}

export interface PagamentoVenda {
  id: string;
  finalizadoraId: string;
  finalizadoraNome: string;
  tipo: string;
  /** What counts towards the sale; the money handed over is `valorRecebidoCentavos`. */
  valorCentavos: number;
  valorRecebidoCentavos: number | null;
  trocoCentavos: number;
  parcelas: number;
  primeiroVencimento: string | null;
  intervaloDias: number | null;
  bandeira: string | null;
  nsu: string | null;
  autorizacao: string | null;
  cobrancaPixId: string | null;
}

export interface EntradaPagamento {
  finalizadoraId: string;
  valorCentavos: number;
  valorRecebidoCentavos?: number | null;
  parcelas?: number | null;
  primeiroVencimento?: string | null;
  bandeira?: string | null;
  nsu?: string | null;
  autorizacao?: string | null;
  cobrancaPixId?: string | null;
  liberacaoId?: string | null;
}

export interface LinhaFormaOrcamento {
  finalizadoraId: string;
  nome: string;
  tipo: string;
  valorCentavos: number;
  parcelas: number;
  primeiroVencimento?: string | null;
  primeiroVencimentoDias?: number | null;
  intervaloDias?: number | null;
}

/** The payment agreed in a counter quote: one form for the whole total, or a grid of lines. */
export interface FormaPagamentoOrcamento {
  finalizadoraId: string;
  nome: string;
  tipo: string;
  valorCentavos?: number;
  parcelas?: number;
  primeiroVencimento?: string | null;
  intervaloDias?: number | null;
  pagamentos?: LinhaFormaOrcamento[];
  limiteLiberadoPor?: string | null;
  limiteLiberadoClienteId?: string | null;
  limiteLiberadoCentavos?: number;
}

export interface EntradaFormaOrcamento {
  finalizadoraId: string;
  valorCentavos: number;
  parcelas?: number;
  primeiroVencimento?: string | null;
  primeiroVencimentoDias?: number;
  intervaloDias?: number;
}

export interface EstadoVenda {
  ativa: boolean;
  itens: ItemVenda[];
  pagamentos: PagamentoVenda[];
  clienteId: string | null;
  clienteNome: string | null;
  clienteLimiteDisponivelCentavos: number | null;
  cpfNaNota: string | null;
  descontoVendaPctMil: number;
  descontoVendaCentavos: number;
  subtotalCentavos: number;
  descontoTotalCentavos: number;
  totalCentavos: number;
  totalPagoCentavos: number;
  restanteCentavos: number;
  trocoCentavos: number;
  ultimoItemId: string | null;
  origemPedidoId: string | null;
  origemPedidoNumero: number | null;
  formaPagamento: FormaPagamentoOrcamento | null;
  avisoFormaPagamento: string | null;
  /** The customer pays otherwise than agreed: what was agreed is offered no more. */
  combinadoDesfeito: boolean;
}

export interface EntradaLancada {
  estado: EstadoVenda;
  itemId: string;
  descricao: string;
  aviso?: string | null;
}

export interface ResultadoEmissao {
  emitido: boolean;
  motivo: string | null;
  serie: number | null;
  numero: number | null;
}

export interface ResultadoFinalizacao {
  vendaId: string;
  numeroLocal: number;
  totalCentavos: number;
  trocoCentavos: number;
  fiscal: ResultadoEmissao;
  impressao: string;
}

export interface OpcoesFinalizacao {
  emitirFiscal?: boolean;
}

export interface CobrancaPix {
  id: string;
  status: string;
  valorCentavos: number;
  brcode: string | null;
  txid: string | null;
  segundosRestantes: number;
  pagoEm: string | null;
  pagadorNome: string | null;
  erro: string | null;
}

export interface EntradaCobrancaPix {
  valorCentavos: number;
  descricao?: string | null;
  vendaLocalId?: string | null;
}

export interface TituloCaderneta {
  id: string;
  numero: string;
  descricao: string;
  vencimento: string;
  saldoCentavos: number;
  encargosCentavos: number;
  diasAtraso: number;
}

export interface CadernetaCliente {
  clienteId: string;
  nome: string;
  documento: string | null;
  saldoDevedorCentavos: number;
  titulos: TituloCaderneta[];
}

export interface RecebimentoCaderneta {
  clienteId: string;
  clienteNome: string;
  /** The same key on every retry, so that one receipt is settled once. */
  chaveIdempotencia?: string;
  tituloIds: string[];
  valorRecebidoCentavos: number;
  descontoCentavos: number;
  pagamentos: { finalizadoraId: string; valorCentavos: number }[];
  observacao?: string;
  sessaoCaixaId: string | null;
}

export type ResultadoRecebimento =
  | { ok: true; baixaId?: string; trocoCentavos: number; aviso?: string }
  /** `talvezFeito`: nobody said whether it was settled. It is kept, and only the same one may be sent again. */
  | { ok: false; erro: string; talvezFeito?: true };

/** What became of a receipt whose first answer was lost. */
export interface AvisoDeRecebimento {
  /** Told again at the next start unless it is confirmed. Null while nobody has answered: it is asked again anyway. */
  chave: string | null;
  texto: string;
  /** Nothing is left to do about it. */
  resolvido: boolean;
}

export interface EntradaPrecadastro {
  codigoBalanca: number;
  descricao: string;
  precoVendaCentavos: number;
}
