/** Published state codes; they also head every access key. */
export const CODIGO_IBGE_UF: Readonly<Record<string, number>> = {
  AC: 12,
  AL: 27,
  AM: 13,
  AP: 16,
  BA: 29,
  CE: 23,
  DF: 53,
  ES: 32,
  GO: 52,
  MA: 21,
  MG: 31,
  MS: 50,
  MT: 51,
  PA: 15,
  PB: 25,
  PE: 26,
  PI: 22,
  PR: 41,
  RJ: 33,
  RN: 24,
  RO: 11,
  RR: 14,
  RS: 43,
  SC: 42,
  SE: 28,
  SP: 35,
  TO: 17,
};

/**
 * Case is ignored but blanks are not trimmed, so " SP" throws. The message quotes the argument,
 * not its upper-case form, so that the caller recognises the input.
 */
export function codigoIbgeDaUf(uf: string): number {
  const sigla = uf.toUpperCase();
  if (!Object.hasOwn(CODIGO_IBGE_UF, sigla)) throw new Error(`UF sem código IBGE: ${uf}`);
  return CODIGO_IBGE_UF[sigla]!;
}
