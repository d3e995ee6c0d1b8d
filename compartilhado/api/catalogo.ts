/**
 * Gives the shapes of products, customers, payment forms and sale parameters that the catalogue
 * and parameter calls of ApiPdv answer with. Searches and pages carry the plain product, while the
 * two detail calls answer with the extended one or null. Money is in whole centavos and stock in
 * thousandths, so 1500 stands for 1.5 units.
 */
export interface Produto {
  id: string;
  codigo: number;
  descricao: string;
  descricaoReduzida: string;
  unidadeSigla: string;
  permiteFracao: boolean;
  permiteFracaoProduto: boolean;
  precoVendaCentavos: number;
  pesavel: boolean;
  codigoBalanca: number | null;
  situacao: string;
  estoqueMilesimos: number;
  estoqueMinimoMilesimos: number;
  codigosBarras: string[];
  enderecoProduto: string | null;
  marca: string | null;
}

export interface DetalheProduto extends Produto {
  grupoNome: string | null;
  depositoProduto: string | null;
  posicaoProduto: string | null;
  aplicacaoProduto: string | null;
}

export interface Cliente {
  id: string;
  codigo: number;
  nome: string;
  apelido: string | null;
  cpfCnpj: string | null;
  enderecoTexto: string | null;
  limiteCreditoCentavos: number;
  saldoDevedorCentavos: number;
  crediarioBloqueado: boolean;
  limiteDisponivelCentavos: number;
}

export interface Finalizadora {
  id: string;
  nome: string;
  tipo: string;
  teclaAtalho: string | null;
  permiteTroco: boolean;
  exigeCliente: boolean;
  ordem: number;
  exigeNsu: boolean;
  exigeAutorizacao: boolean;
  /**
   * Check for null before comparing: JavaScript treats null as 0 there, so 2 > null is true and
   * would read as over the limit.
   */
  maximoParcelas: number | null;
  prazoDias: number | null;
  parcelas: number | null;
  intervaloDias: number | null;
  abreGaveta: boolean;
  pixDinamico: boolean;
  /** Null when the form has no complete PIX key: no QR code can be drawn then. */
  pix: { chave: string; tipoChave: string; recebedor: string; cidade: string } | null;
}

export interface PaginaProdutos {
  produtos: Produto[];
  total: number;
}

export interface PaginaClientes {
  clientes: Cliente[];
  total: number;
}

export interface ParametrosVenda {
  prazoPrimeiroVencimentoDias: number;
  prazoIntervaloDias: number;
  bloqueioInatividadeMinutos: number;
}
