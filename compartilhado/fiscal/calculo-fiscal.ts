import type {
  AliquotasIbpt,
  CampoExtraFiscal,
  CampoExtraRecebido,
  RegraFiscal,
  StRetidoUnitario,
} from './regra-fiscal';

// What the tax engine takes and answers. Money is in reais, quantities in the unit of sale.

/** One per document. */
export interface ContextoFiscal {
  /** Any text but "SAIDA" is an incoming operation. */
  direcao: string;
  ufEmpresa: string;
  ufDestino: string | null;
  consumidorFinal: boolean;
  /** 9 is a recipient that pays no ICMS. */
  indicadorIeDestinatario?: number | null;
  /** Any text but "SIMPLES" is the normal regime. */
  regimeEmpresa: string;
  /** Rates that the store edited; they win over the tables. */
  aliquotaInternaDestino?: number | null;
  aliquotaFcpDestino?: number | null;
}

export interface ItemFiscal {
  referencia: string;
  quantidade: number;
  valorUnitario: number;
  frete?: number;
  seguro?: number;
  despesas?: number;
  desconto?: number;
  cfop: string;
  regra: RegraFiscal;
  ncm?: string | null;
  ibpt?: AliquotasIbpt | null;
  camposExtras?: (CampoExtraRecebido | null)[] | null;
  stRetidoUnitario?: StRetidoUnitario | null;
}

export interface ItemCalculado {
  referencia: string;
  cfop: string;
  /** The CST or CSOSN that was used. */
  cst: string;
  interestadual: boolean;
  valorProdutos: number;
  frete: number;
  seguro: number;
  despesas: number;
  desconto: number;
  baseIcms: number;
  aliquotaIcms: number;
  valorIcms: number;
  baseFcp: number;
  valorFcp: number;
  baseSt: number;
  mvaAplicada: number;
  aliquotaSt: number;
  valorSt: number;
  valorFcpSt: number;
  basePis: number;
  valorPis: number;
  baseCofins: number;
  valorCofins: number;
  baseIpi: number;
  valorIpi: number;
  valorTotalTributos: number;
  valorAproximadoTributos: number;
  valorAproximadoTributosFederal: number;
  valorAproximadoTributosEstadual: number;
  valorAproximadoTributosMunicipal: number;
  camposExtras: CampoExtraFiscal[];
  tributosExtras: TributoExtraCalculado[];
  valorTributosExtras: number;
  stRetido: StRetidoItem | null;
  difal: DifalCalculado | null;
  /** How each value came about, step by step. */
  memoria: string[];
  avisos: string[];
}

/** ST withheld earlier in the chain, for the quantity sold. */
export interface StRetidoItem {
  base: number;
  valor: number;
  aliquota: number;
  substituto: number;
}

export interface DifalCalculado {
  baseUfDestino: number;
  baseFcpUfDestino: number;
  aliquotaFcpUfDestino: number;
  aliquotaInternaUfDestino: number;
  aliquotaInterestadual: number;
  percentualPartilha: 100;
  valorFcpUfDestino: number;
  valorIcmsUfDestino: number;
  valorIcmsUfRemetente: 0;
}

export interface TributoExtraCalculado {
  slug: string;
  rotulo: string;
  calculo: string;
  /** The item's value, or its quantity for an amount per unit. */
  base: number;
  aliquota: number;
  valor: number;
}

export interface TotaisCalculo {
  valorProdutos: number;
  desconto: number;
  baseIcms: number;
  valorIcms: number;
  valorFcp: number;
  baseSt: number;
  valorSt: number;
  valorFcpSt: number;
  valorPis: number;
  valorCofins: number;
  valorIpi: number;
  valorTotalTributos: number;
  valorAproximadoTributos: number;
  valorAproximadoTributosFederal: number;
  valorAproximadoTributosEstadual: number;
  valorAproximadoTributosMunicipal: number;
  valorFcpUfDestino: number;
  valorIcmsUfDestino: number;
  valorIcmsUfRemetente: number;
  valorTributosExtras: number;
  valorTotal: number;
}

export interface CalculoFiscal {
  itens: ItemCalculado[];
  totais: TotaisCalculo;
}

/** An item on its way through the engine: what later steps build on, and what they tell. */
export interface ItemEmCalculo {
  /** CST or CSOSN. */
  codigo: string;
  interestadual: boolean;
  /** Products with their accessories, less the discount. */
  baseCheia: number;
  memoria: string[];
  avisos: string[];
}
