// How a product's own tax fields and its category become one rule. The back office decides it: a register gets each
// product's rule whole and never calls this.

import { ALIQUOTA_INTERNA_UF, FCP_UF_DESTINO } from './aliquotas-uf';
import type { RegraFiscal } from './regra-fiscal';

/** Tax fields that a product sets for itself; null or absent follows its tax category. */
export interface SobrescritaProduto {
  origemMercadoria?: number | null;
  /** A CST, a CSOSN, or a CST with the digit of the origin in front. */
  cstIcms?: string | null;
  aliquotaIcms?: number | null;
  aliquotaIcmsInterestadual?: number | null;
  reducaoBaseIcms?: number | null;
  mvaOriginal?: number | null;
  cstPis?: string | null;
  aliquotaPis?: number | null;
  cstCofins?: string | null;
  aliquotaCofins?: number | null;
  cstIpi?: string | null;
  enquadramentoIpi?: string | null;
  aliquotaIpi?: number | null;
  cstIbsCbs?: string | null;
  cClassTrib?: string | null;
}

/** What the product screen marks as the product's own, in the order of the screen. */
export const CAMPOS_SOBRESCRITOS = [
  'origemMercadoria',
  'cstIcms',
  'aliquotaIcms',
  'aliquotaIcmsInterestadual',
  'reducaoBaseIcms',
  'mvaOriginal',
  'cstPis',
  'aliquotaPis',
  'cstCofins',
  'aliquotaCofins',
  'cstIpi',
  'aliquotaIpi',
] as const satisfies (keyof SobrescritaProduto)[];

export type CampoSobrescrito = (typeof CAMPOS_SOBRESCRITOS)[number];

/** 0 is a value, an empty text is none. */
function informado<T>(valor: T | null | undefined): valor is T {
  return valor != null && valor !== '';
}

export function camposSobrescritos(produto: SobrescritaProduto | null): Set<CampoSobrescrito> {
  return new Set(CAMPOS_SOBRESCRITOS.filter(campo => informado(produto?.[campo])));
}

/** The one place where a product's own tax fields meet the rule of its category. */
export function comSobrescritaDoProduto(regra: RegraFiscal, produto: SobrescritaProduto | null): RegraFiscal {
  if (!produto) return regra;
  const { cstIcms, mvaOriginal, cstIpi, aliquotaIpi } = produto;
  const resolvida: RegraFiscal = { ...regra, ...codigosIbsCbs(regra, produto) };
  const copiar = <C extends keyof RegraFiscal & keyof SobrescritaProduto>(...campos: C[]) => {
    for (const campo of campos) {
      if (informado(produto[campo])) resolvida[campo] = produto[campo] as RegraFiscal[C];
    }
  };

  copiar('origemMercadoria', 'aliquotaIcms', 'aliquotaIcmsInterestadual', 'reducaoBaseIcms');
  copiar('mvaOriginal', 'cstPis', 'aliquotaPis', 'cstCofins', 'aliquotaCofins');
  copiar('enquadramentoIpi', 'aliquotaIpi');
  if (informado(cstIcms)) {
    Object.assign(resolvida, codigoDoProduto(cstIcms));
    // Such an item is sold as one under ST.
    if (resolvida.cstIcms === '60' || resolvida.csosn === '500') resolvida.temSt = true;
  }
  if (informado(mvaOriginal)) {
    resolvida.mvaPorUf = undefined;
    if (mvaOriginal > 0) resolvida.temSt = true;
  }
  if (informado(cstIpi)) resolvida.cstIpiSaida = cstIpi;
  if (informado(cstIpi) || (aliquotaIpi ?? 0) > 0) resolvida.temIpi = true;
  return resolvida;
}

/** The code tells the regime, so the other regime's never stays behind. No CSOSN begins with 0. */
function codigoDoProduto(codigo: string): Pick<RegraFiscal, 'cstIcms' | 'csosn'> {
  if (codigo.length !== 3) return { cstIcms: codigo, csosn: null };
  return codigo.startsWith('0')
    ? { cstIcms: codigo.slice(1), csosn: null }
    : { cstIcms: null, csosn: codigo };
}

interface ParIbsCbs {
  cstIbsCbs: string;
  cClassTrib: string;
}

export function parIbsCbsCompleto(
  cst: string | null | undefined,
  cClassTrib: string | null | undefined,
): ParIbsCbs | null {
  const par = { cstIbsCbs: cst?.trim() ?? '', cClassTrib: cClassTrib?.trim() ?? '' };
  return par.cstIbsCbs && par.cClassTrib ? par : null;
}

/** The pair travels whole: a code of one level never meets a classification of the other. */
function codigosIbsCbs(regra: RegraFiscal, produto: SobrescritaProduto): Partial<RegraFiscal> {
  const par =
    parIbsCbsCompleto(produto.cstIbsCbs, produto.cClassTrib) ??
    parIbsCbsCompleto(regra.cstIbsCbs, regra.cClassTrib);
  if (par) return par;
  return regra.cstIbsCbs == null && regra.cClassTrib == null ? {} : { cstIbsCbs: null, cClassTrib: null };
}

/** A product without a category stands on its own ICMS, PIS and COFINS codes; null without one of them. */
export function regraSoDoProduto(produto: SobrescritaProduto): RegraFiscal | null {
  const { cstIcms, cstPis, cstCofins } = produto;
  if (!informado(cstIcms) || !informado(cstPis) || !informado(cstCofins)) return null;
  const neutra: RegraFiscal = {
    origemMercadoria: 0,
    cstIcms: null,
    csosn: null,
    aliquotaIcms: 0,
    aliquotaIcmsInterestadual: null,
    reducaoBaseIcms: 0,
    aliquotaFcp: 0,
    temSt: false,
    mvaOriginal: 0,
    aliquotaSt: 0,
    reducaoBaseSt: 0,
    aliquotaFcpSt: 0,
    pautaFiscal: null,
    cstPis,
    aliquotaPis: 0,
    cstCofins,
    aliquotaCofins: 0,
    monofasico: false,
    temIpi: false,
    cstIpiSaida: null,
    cstIpiEntrada: null,
    aliquotaIpi: 0,
  };
  return comSobrescritaDoProduto(neutra, produto);
}

/** A state's rates for DIFAL: the store's edits, else the tables. */
export function aliquotasDaUfDestino(uf: string, editadas: unknown): { interna?: number; fcp: number } {
  const sigla = uf.toUpperCase();
  const daUf = campoDe(editadas, sigla);
  return {
    interna: numeroEditado(campoDe(daUf, 'interna')) ?? ALIQUOTA_INTERNA_UF[sigla],
    fcp: numeroEditado(campoDe(daUf, 'fcp')) ?? FCP_UF_DESTINO[sigla] ?? 0,
  };
}

function campoDe(valor: unknown, campo: string): unknown {
  return typeof valor === 'object' && valor !== null ? (valor as Record<string, unknown>)[campo] : undefined;
}

function numeroEditado(valor: unknown): number | undefined {
  if (typeof valor !== 'number' && (typeof valor !== 'string' || !valor.trim())) return undefined;
  const numero = Number(valor);
  return Number.isFinite(numero) ? numero : undefined;
}
