/** A product's tax data as the back office sends them; a sold item keeps the copy of its moment. */
export interface SnapshotFiscal {
  regra: RegraFiscal;
  cfop: string;
  ncm?: string | null;
  cest?: string | null;
  /** Only a real GTIN, never the code of a scale label. */
  gtin?: string | null;
  ibpt?: AliquotasIbpt | null;
  camposExtras?: (CampoExtraRecebido | null)[] | null;
  stRetido?: StRetidoUnitario | null;
  /** What the registration lacks, in Portuguese; such an item is not calculated. */
  erro?: string | null;
}

/** The tax rule of one item, already resolved. Rates, reductions and MVA are percentages: 18 is 18%. */
export interface RegraFiscal {
  origemMercadoria: number;
  /** Two digits, of the normal regime. */
  cstIcms: string | null;
  /** Three digits, of the Simples Nacional. */
  csosn: string | null;
  aliquotaIcms: number;
  /** Null follows the Senate's table. */
  aliquotaIcmsInterestadual: number | null;
  reducaoBaseIcms: number;
  aliquotaFcp: number;
  temSt: boolean;
  mvaOriginal: number;
  mvaPorUf?: Record<string, number>;
  /** 0 means that none was given. */
  aliquotaSt: number;
  reducaoBaseSt: number;
  aliquotaFcpSt: number;
  /** The state's reference price per unit, in reais. */
  pautaFiscal: number | null;
  cstPis: string;
  aliquotaPis: number;
  cstCofins: string;
  aliquotaCofins: number;
  /** PIS and COFINS were paid once, by the manufacturer. */
  monofasico: boolean;
  temIpi: boolean;
  cstIpiSaida: string | null;
  cstIpiEntrada: string | null;
  aliquotaIpi: number;
  enquadramentoIpi?: string;
  cstIbsCbs?: string | null;
  cClassTrib?: string | null;
}

/** Approximate tax burden of an NCM, in percent. */
export interface AliquotasIbpt {
  nacionalFederal: number;
  importadosFederal: number;
  estadual: number;
  municipal: number;
}

/** ST that the supplier withheld, in reais per unit of the last purchase. */
export interface StRetidoUnitario {
  base: number;
  valor: number;
  substituto: number;
  aliquota: number;
}

/** What the store left empty comes as null, or not at all. */
export interface CampoExtraRecebido {
  slug: string;
  rotulo?: string | null;
  /** As the store typed it: "1,65", "2%". */
  valor?: string | null;
  /** "NENHUM" or absent is only kept; any text but the two known ones is an amount per unit. */
  calculo?: 'NENHUM' | 'PERCENTUAL_SOBRE_ITEM' | (string & {});
}

export interface CampoExtraFiscal extends CampoExtraRecebido {
  rotulo: string;
  valor: string;
}
