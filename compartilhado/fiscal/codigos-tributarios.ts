import type { RegraFiscal } from './regra-fiscal';

const CST_SEM_ICMS_PROPRIO = ['40', '41', '50', '51', '60'];
const CSOSN_SEM_ICMS_PROPRIO = ['102', '103', '300', '400', '500'];
const CST_ST_RETIDA = ['60', '500'];

/**
 * A rule that lacks the code of the company's regime lends the other regime's, unchanged; the engine
 * warns of it.
 */
export function codigoDoIcms(regra: RegraFiscal, regime: string): string {
  return regime === 'SIMPLES'
    ? (regra.csosn ?? regra.cstIcms ?? '102')
    : (regra.cstIcms ?? regra.csosn ?? '00');
}

export function regraIncompativelComRegime(regra: RegraFiscal, regime: string): boolean {
  return !(regime === 'SIMPLES' ? regra.csosn : regra.cstIcms);
}

export function temIcmsProprio(codigo: string): boolean {
  return !CST_SEM_ICMS_PROPRIO.includes(codigo) && !CSOSN_SEM_ICMS_PROPRIO.includes(codigo);
}

/** The supplier has already withheld the ST of this item. */
export function stJaRetida(codigo: string): boolean {
  return CST_ST_RETIDA.includes(codigo);
}

export function cstIpiNaoTributado(cst: string | null | undefined): boolean {
  return /^[05][1-5]$/.test((cst ?? '').trim());
}
