/** The usual internal ICMS rate of each state, without FCP. */
export const ALIQUOTA_INTERNA_UF: Readonly<Record<string, number>> = {
  AC: 19,
  AL: 19,
  AM: 20,
  AP: 18,
  BA: 20.5,
  CE: 20,
  DF: 20,
  ES: 17,
  GO: 19,
  MA: 23,
  MG: 18,
  MS: 17,
  MT: 17,
  PA: 19,
  PB: 20,
  PE: 20.5,
  PI: 22.5,
  PR: 19.5,
  RJ: 20,
  RN: 20,
  RO: 19.5,
  RR: 20,
  RS: 17,
  SC: 17,
  SE: 20,
  SP: 18,
  TO: 20,
};

/** Elsewhere the FCP depends on the product. */
export const FCP_UF_DESTINO: Readonly<Record<string, number>> = { RJ: 2 };

const ORIGENS_IMPORTADAS = [1, 2, 3, 6, 8];
const UFS_ORIGEM_12 = ['SP', 'RJ', 'MG', 'PR', 'SC', 'RS'];
// North, Northeast, Centre-West and Espírito Santo.
const UFS_DESTINO_7 = Object.keys(ALIQUOTA_INTERNA_UF).filter(uf => !UFS_ORIGEM_12.includes(uf));

export function origemImportada(origemMercadoria: number): boolean {
  return ORIGENS_IMPORTADAS.includes(origemMercadoria);
}

/** The Senate's resolutions 22/1989 and 13/2012. */
export function aliquotaInterestadual(ufOrigem: string, ufDestino: string, origemMercadoria: number): number {
  if (origemImportada(origemMercadoria)) return 4;
  const paraMenosRico =
    UFS_ORIGEM_12.includes(ufOrigem.toUpperCase()) && UFS_DESTINO_7.includes(ufDestino.toUpperCase());
  return paraMenosRico ? 7 : 12;
}
