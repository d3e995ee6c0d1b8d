/*
 * Estimates how much tax an item's price carries, using the IBPT rates that come with the item,
 * split into federal, state and municipal parts. It reads the full base from the running
 * calculation of the item, adds to that calculation's log and warnings as it goes, and returns the
 * amounts. An item without rates still gets a result, made of zeros.
 */
import { origemImportada } from './aliquotas-uf';
import { arredondar, dinheiro, percentual } from './arredondar';
import type { ItemEmCalculo, ItemFiscal } from './calculo-fiscal';

/** The tax burden that the law has the consumer see (12.741/2012). */
export function aproximarTributos(
  { ibpt, ncm, regra }: ItemFiscal,
  { baseCheia, memoria, avisos }: ItemEmCalculo,
) {
  if (!ibpt && ncm) {
    avisos.push(
      `NCM ${ncm} não está na tabela IBPT vigente: o valor aproximado dos tributos sai zerado no cupom.`,
    );
  }
  const importada = origemImportada(regra.origemMercadoria);
  const aliquotaFederal = (importada ? ibpt?.importadosFederal : ibpt?.nacionalFederal) ?? 0;
  const aliquotaEstadual = ibpt?.estadual ?? 0;
  const aliquotaMunicipal = ibpt?.municipal ?? 0;
  const federal = arredondar(percentual(baseCheia, aliquotaFederal));
  const estadual = arredondar(percentual(baseCheia, aliquotaEstadual));
  const municipal = arredondar(percentual(baseCheia, aliquotaMunicipal));
  // Adds the parts already rounded, so that the total agrees with the three amounts returned
  // beside it.
  const total = arredondar(federal + estadual + municipal);
  if (ibpt) {
    const aliquota = (aliquotaFederal + aliquotaEstadual + aliquotaMunicipal).toFixed(2);
    memoria.push(`Valor aproximado dos tributos (IBPT ${aliquota}%): ${dinheiro(total)}`);
  }
  return {
    valorAproximadoTributos: total,
    valorAproximadoTributosFederal: federal,
    valorAproximadoTributosEstadual: estadual,
    valorAproximadoTributosMunicipal: municipal,
  };
}
