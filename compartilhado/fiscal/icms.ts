/*
 * Works out the ICMS that the store itself owes on an item, and the FCP on the same base. The tax
 * code decides first whether there is any; then the destination decides which rate applies, and
 * the base is reduced before either tax is taken. Each stage leaves a line in the item's
 * calculation log.
 */
import { aliquotaInterestadual, origemImportada } from './aliquotas-uf';
import { dinheiro, interna, percentual } from './arredondar';
import type { ContextoFiscal, ItemEmCalculo, ItemFiscal } from './calculo-fiscal';
import { temIcmsProprio } from './codigos-tributarios';

/** The store's own ICMS, and the FCP on the same reduced base. */
export function calcularIcms(
  { ufEmpresa, ufDestino }: ContextoFiscal,
  { regra }: ItemFiscal,
  { codigo, interestadual, baseCheia, memoria }: ItemEmCalculo,
) {
  if (!temIcmsProprio(codigo)) {
    memoria.push(`ICMS não destacado: código ${codigo} não tem ICMS próprio.`);
    return { baseIcms: 0, aliquotaIcms: 0, valorIcms: 0, baseFcp: 0, valorFcp: 0 };
  }
  const daCategoria = regra.aliquotaIcmsInterestadual;
  // The category's own rate wins even when it is 0, since only null or undefined falls through to
  // the table. An interstate item needs its destination state set by then.
  const aliquotaIcms = interestadual
    ? (daCategoria ?? aliquotaInterestadual(ufEmpresa, ufDestino!, regra.origemMercadoria))
    : regra.aliquotaIcms;
  // A base of 100 with a reduction of 10% becomes 90, and 18% of that is 16.20.
  const baseIcms = interna(baseCheia * (1 - regra.reducaoBaseIcms / 100));
  const valorIcms = percentual(baseIcms, aliquotaIcms);
  memoria.push(
    regra.reducaoBaseIcms > 0
      ? `Base ICMS: ${dinheiro(baseCheia)} menos redução de ${regra.reducaoBaseIcms}% = ${dinheiro(baseIcms)}`
      : `Base ICMS: ${dinheiro(baseIcms)}`,
  );
  if (interestadual) {
    let fonte = 'tabela do Senado';
    if (daCategoria != null) fonte = 'informada na categoria';
    else if (origemImportada(regra.origemMercadoria)) fonte = 'mercadoria importada, Resolução 13/2012';
    memoria.push(`Alíquota interestadual ${aliquotaIcms}% (${fonte}): ICMS ${dinheiro(valorIcms)}`);
  } else {
    memoria.push(`Alíquota interna ${aliquotaIcms}%: ICMS ${dinheiro(valorIcms)}`);
  }

  const baseFcp = regra.aliquotaFcp > 0 ? baseIcms : 0;
  const valorFcp = baseFcp > 0 ? percentual(baseFcp, regra.aliquotaFcp) : 0;
  if (valorFcp > 0) {
    memoria.push(`FCP ${regra.aliquotaFcp}% sobre ${dinheiro(baseFcp)} = ${dinheiro(valorFcp)}`);
  }
  return { baseIcms, aliquotaIcms, valorIcms, baseFcp, valorFcp };
}
