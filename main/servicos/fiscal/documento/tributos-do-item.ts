/*
 * Fills in the tax fields of one item from its rule and from what the engine computed. The code
 * that the engine settled on, not the one in the rule, decides which ICMS and ST amounts survive;
 * PIS and COFINS depend on their own codes in the rule. Amounts that a code has no room for become
 * zero instead of being left out, so the result has the same fields for every item.
 */
import type { ItemCalculado } from '../../../../compartilhado/fiscal/calculo-fiscal';
import type { TributosItemNfce } from '../../../../compartilhado/fiscal/documento-nfce';
import type { RegraFiscal } from '../../../../compartilhado/fiscal/regra-fiscal';

// The engine computes more than the note's layout has room for under some codes. The tax authority adds
// up what it reads, so the note holds, and totals, no value that its item doesn't show.
const COM_ICMS_PROPRIO = ['00', '10', '20', '51', '70', '90', '900'];
const COM_ST = ['10', '30', '70', '201', '202', '203', '900'];
/**
 * Matches 3 to 9 with or without a leading zero: "4" and "06" carry no contribution, "01", "49"
 * and "99" do.
 */
const SEM_CONTRIBUICAO = /^0?[3-9]$/;

const VALOR_DA_OPERACAO = 3;
const MARGEM_DE_VALOR_AGREGADO = 4;

export function tributosDoItem(regra: RegraFiscal, calculado: ItemCalculado): TributosItemNfce {
  const codigo = calculado.cst;
  // Simples codes have three digits and the others two: "102" goes to csosn, "00" to cst, and the
  // other field is null.
  const simples = codigo.length === 3;
  return {
    origem: regra.origemMercadoria,
    cst: simples ? null : codigo,
    csosn: simples ? codigo : null,
    modalidadeBc: VALOR_DA_OPERACAO,
    reducaoBaseIcms: regra.reducaoBaseIcms,
    aliquotaFcp: regra.aliquotaFcp,
    modalidadeBcSt: MARGEM_DE_VALOR_AGREGADO,
    reducaoBaseSt: regra.reducaoBaseSt,
    aliquotaFcpSt: regra.aliquotaFcpSt,
    ...icmsProprio(codigo, calculado),
    ...icmsSt(codigo, calculado),
    baseStRetida: calculado.stRetido?.base ?? 0,
    aliquotaStRetida: calculado.stRetido?.aliquota ?? 0,
    valorIcmsSubstituto: calculado.stRetido?.substituto ?? 0,
    valorStRetido: calculado.stRetido?.valor ?? 0,
    cstPis: regra.cstPis,
    ...(SEM_CONTRIBUICAO.test(regra.cstPis)
      ? { basePis: 0, aliquotaPis: 0, valorPis: 0 }
      : { basePis: calculado.basePis, aliquotaPis: regra.aliquotaPis, valorPis: calculado.valorPis }),
    cstCofins: regra.cstCofins,
    ...(SEM_CONTRIBUICAO.test(regra.cstCofins)
      ? { baseCofins: 0, aliquotaCofins: 0, valorCofins: 0 }
      : {
          baseCofins: calculado.baseCofins,
          aliquotaCofins: regra.aliquotaCofins,
          valorCofins: calculado.valorCofins,
        }),
    cstIbsCbs: regra.cstIbsCbs ?? null,
    cClassTrib: regra.cClassTrib ?? null,
    valorAproximadoTributos: calculado.valorAproximadoTributos,
  };
}

function icmsProprio(codigo: string, calculado: ItemCalculado) {
  // Code 101, for instance, gets zeros here even if the engine computed 18 of ICMS.
  if (!COM_ICMS_PROPRIO.includes(codigo)) {
    return { baseIcms: 0, aliquotaIcms: 0, valorIcms: 0, baseFcp: 0, valorFcp: 0 };
  }
  const { baseIcms, aliquotaIcms, valorIcms, baseFcp, valorFcp } = calculado;
  // Among the codes that get this far only 900 has three digits; it keeps its ICMS but shows no
  // FCP.
  const fcp = codigo.length === 3 ? { baseFcp: 0, valorFcp: 0 } : { baseFcp, valorFcp };
  return { baseIcms, aliquotaIcms, valorIcms, ...fcp };
}

function icmsSt(codigo: string, calculado: ItemCalculado) {
  if (!COM_ST.includes(codigo)) {
    return { mva: 0, baseSt: 0, aliquotaSt: 0, valorSt: 0, baseFcpSt: 0, valorFcpSt: 0 };
  }
  // The FCP of ST is levied on the ST base, so that base serves twice: 154 at 2% gives 3.08.
  const { mvaAplicada: mva, baseSt, aliquotaSt, valorSt, valorFcpSt } = calculado;
  return { mva, baseSt, aliquotaSt, valorSt, baseFcpSt: baseSt, valorFcpSt };
}
