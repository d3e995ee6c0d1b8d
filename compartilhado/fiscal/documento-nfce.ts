/*
 * The consumer note as plain data. Amounts are reais already rounded to cents, rates and reductions
 * percentages (18 is 18 %), quantities decimal numbers in the unit of sale.
 * An optional text that is empty writes no element; a default stands in only for an absent value.
 */

export type AmbienteFiscal = 'PRODUCAO' | 'HOMOLOGACAO';

type Opcional<T> = T | null | undefined;

export interface EmitenteNfce {
  uf: string;
  cnpj: string;
  razaoSocial: string;
  nomeFantasia?: Opcional<string>;
  logradouro: string;
  numero?: Opcional<string>;
  complemento?: Opcional<string>;
  bairro: string;
  /** IBGE code, 7 digits. */
  codigoMunicipio: number | string;
  municipio: string;
  cep: string;
  telefone?: Opcional<string>;
  inscricaoEstadual: string;
  /** CRT: 3 is the regime normal, other values are of the Simples Nacional. */
  codigoRegime: number;
}

export interface ConsumidorNfce {
  /** CPF or CNPJ; any other count of digits leaves the consumer out of the note. */
  documento: string;
  nome?: Opcional<string>;
  email?: Opcional<string>;
}

/** Bases and values come from the tax engine, rates and reductions from the item's tax rule. */
export interface TributosItemNfce {
  origem: number;
  /** Regime normal; absent whenever `csosn` is present. */
  cst?: Opcional<string>;
  csosn?: Opcional<string>;
  modalidadeBc?: Opcional<number>;
  baseIcms: number;
  reducaoBaseIcms?: Opcional<number>;
  aliquotaIcms: number;
  valorIcms: number;
  baseFcp?: Opcional<number>;
  aliquotaFcp?: Opcional<number>;
  valorFcp: number;
  modalidadeBcSt?: Opcional<number>;
  mva?: Opcional<number>;
  reducaoBaseSt?: Opcional<number>;
  baseSt: number;
  aliquotaSt: number;
  valorSt: number;
  baseFcpSt?: Opcional<number>;
  aliquotaFcpSt?: Opcional<number>;
  valorFcpSt: number;
  /** The four below: ICMS-ST withheld earlier by the supplier. */
  baseStRetida: number;
  aliquotaStRetida: number;
  valorIcmsSubstituto: number;
  valorStRetido: number;
  aliquotaCreditoSn?: Opcional<number>;
  valorCreditoSn?: Opcional<number>;
  cstPis: string;
  basePis: number;
  aliquotaPis: number;
  valorPis: number;
  cstCofins: string;
  baseCofins: number;
  aliquotaCofins: number;
  valorCofins: number;
  cstIbsCbs?: Opcional<string>;
  cClassTrib?: Opcional<string>;
  valorAproximadoTributos: number;
}

export interface ItemNfce {
  /** 1 for the first of the list, and so on. */
  numero: number;
  codigo: string;
  /** Only a real GTIN, never the code of a scale label. */
  gtin?: Opcional<string>;
  descricao: string;
  ncm: string;
  cest?: Opcional<string>;
  cfop: string;
  unidade: string;
  quantidade: number;
  valorUnitario: number;
  valorTotal: number;
  /** Its own discount and its share of the sale's. */
  desconto: number;
  informacoesAdicionais?: Opcional<string>;
  tributos: TributosItemNfce;
}

export interface TotaisNfce {
  baseIcms: number;
  valorIcms: number;
  valorFcp: number;
  baseSt: number;
  valorSt: number;
  valorFcpSt: number;
  valorProdutos: number;
  valorFrete: number;
  valorSeguro: number;
  valorDesconto: number;
  valorOutros: number;
  valorIpi: number;
  valorPis: number;
  valorCofins: number;
  valorTotal: number;
  valorAproximadoTributos: number;
  valorAproximadoTributosFederal: number;
  valorAproximadoTributosEstadual: number;
  valorAproximadoTributosMunicipal: number;
}

export interface PagamentoNfce {
  /** The layout's tPag code. */
  meio: string;
  /** What a payment of the code 99 is; the note must say it. */
  descricao?: Opcional<string>;
  valor: number;
  /** 0 paid at once, 1 deferred. */
  indicadorPagamento?: Opcional<number>;
  /** The layout's tBand code. */
  bandeira?: Opcional<string>;
  autorizacao?: Opcional<string>;
  credenciadoraCnpj?: Opcional<string>;
}

export interface ResponsavelTecnicoNfce {
  cnpj: string;
  contato: string;
  email: string;
  telefone: string;
}

export interface DocumentoNfce {
  ambiente: AmbienteFiscal;
  serie: number;
  numero: number;
  /** 1 normal, 9 offline contingency. */
  tipoEmissao: number;
  emitidaEm: Date;
  minutosDeFuso?: Opcional<number>;
  entrouEmContingenciaEm?: Opcional<Date>;
  justificativaContingencia?: Opcional<string>;
  /** Given back when a stored note is rebuilt, so that the same key comes out. */
  codigoNumerico?: Opcional<number>;
  emitente: EmitenteNfce;
  consumidor?: Opcional<ConsumidorNfce>;
  itens: ItemNfce[];
  pagamentos: PagamentoNfce[];
  troco: number;
  totais: TotaisNfce;
  informacoesComplementares?: Opcional<string>;
  responsavelTecnico: ResponsavelTecnicoNfce;
  versaoAplicativo: string;
}
