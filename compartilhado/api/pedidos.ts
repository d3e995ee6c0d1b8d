/**
 * Declares the data shapes for counter quotes, saved orders, deliveries and returns. A filter goes
 * in and a page comes back with its rows and its counts; a detail then widens one row with its
 * item lines. Nothing here runs, so the rules are those the compiler can check. Money is counted
 * in cents and quantities in thousandths.
 */
export type SituacaoOrcamento = 'ABERTO' | 'NO_CAIXA' | 'FATURADO' | 'CANCELADO';
export type SituacaoEntrega = 'SEM_ENTREGA' | 'PENDENTE' | 'EM_ROTA' | 'ENTREGUE' | 'NAO_ENTREGUE';

export interface DadosEntrega {
  situacao: SituacaoEntrega;
  entregador: string | null;
  observacao: string | null;
  endereco: string | null;
  alteradaEm: string | null;
}

export interface PedidoListado {
  id: string;
  numero: number;
  apelido: string | null;
  operadorNome: string;
  terminalOrigemNome: string | null;
  quantidadeItens: number;
  totalCentavos: number;
  criadoEm: string;
  status: 'SALVO' | 'EM_USO';
  emUsoPorTerminalId: string | null;
  idadeMinutos: number;
  origem: 'BALCAO' | 'CAIXA';
  remoto: boolean;
  vencido: boolean;
}

export interface Orcamento {
  id: string;
  numero: number;
  criadoEm: string;
  vendedorNome: string;
  balcaoNome: string | null;
  clienteNome: string | null;
  clienteDocumento: string | null;
  apelido: string | null;
  quantidadeItens: number;
  totalCentavos: number;
  situacao: SituacaoOrcamento;
  devolucao: 'TOTAL' | 'PARCIAL' | null;
  faturadoEm: string | null;
  vencido: boolean;
  pendenteEnvio: boolean;
  nfeEmitida: boolean;
  entrega: DadosEntrega;
  cupomChave?: string | null;
  vendaLocal?: boolean;
}

export interface ItemOrcamento {
  sequencia: number;
  codigo: number | null;
  descricao: string;
  unidade: string;
  /**
   * In thousandths of `unidade`: 1500 stands for 1.5 and a single piece is 1000.
   */
  quantidadeMilesimos: number;
  precoUnitarioCentavos: number;
  descontoCentavos: number;
  totalCentavos: number;
}

/**
 * The two omitted fields are optional in a listed row; leaving them out makes reading them from a
 * detail a compile error instead of a silent undefined. Any other field added to `Orcamento`
 * appears here too.
 */
export interface DetalheOrcamento extends Omit<Orcamento, 'cupomChave' | 'vendaLocal'> {
  itens: ItemOrcamento[];
  totalItensCentavos: number;
  observacao: string | null;
  clienteEndereco: string | null;
  formaPagamento: { nome: string; limiteLiberadoPor: string | null } | null;
  formaDevolucaoId: string | null;
  clienteId: string | null;
}

export interface FiltroOrcamentos {
  busca: string;
  situacao: 'TODAS' | SituacaoOrcamento;
  /**
   * Plain strings, so the compiler does not catch a misspelt status here as it does in `situacao`.
   */
  situacoes?: string[];
  entrega?: 'TODAS' | SituacaoEntrega;
  nota?: 'TODAS' | 'COM' | 'SEM';
  dataInicial?: string | null;
  dataFinal?: string | null;
  pagina: number;
  porPagina?: number;
}

/**
 * The keys mix quote states, delivery states and two kinds of document. NO_CAIXA, SEM_ENTREGA and
 * NAO_ENTREGUE have no counter, so indexing this with a whole status union does not compile.
 */
export interface ContagensOrcamentos {
  ABERTO: number;
  FATURADO: number;
  CANCELADO: number;
  PENDENTE: number;
  EM_ROTA: number;
  ENTREGUE: number;
  NFCE: number;
  NFE: number;
}

export interface PaginaOrcamentos {
  contagens: ContagensOrcamentos;
  itens: Orcamento[];
  total: number;
  pagina: number;
  paginas: number;
  porPagina: number;
}

export interface Vendedor {
  id: string;
  codigo: number;
  nome: string;
}

/** A new quote that is being written: the number held for it, and who sells it. */
export interface DavIniciado {
  numero: number;
  vendedor: Vendedor | null;
}

/**
 * Names the line by `sequencia` and not by product, so two lines of the same product stay
 * distinct.
 */
export interface QuantidadeDevolvida {
  sequencia: number;
  quantidadeMilesimos: number;
}

export interface OpcoesDevolucao {
  estornarNoCrediario?: boolean;
  troca?: { produtoId: string; quantidadeMilesimos: number }[];
}

export interface DadosNfeReferenciada {
  orcamentoId: string;
  orcamentoNumero: number;
  chave: string;
  nfceNumero: number | null;
  nfceSerie: number | null;
  autorizadaEm: string | null;
  cliente: { id: string; nome: string; cpfCnpj: string | null } | null;
  cpfNaNota: string | null;
  itens: ItemOrcamento[];
  totalCentavos: number;
}
