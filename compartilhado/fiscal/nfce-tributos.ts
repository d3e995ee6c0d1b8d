/*
 * Writes the ICMS, PIS and COFINS groups of an item from taxes that are already calculated;
 * nothing is computed here. The item's code picks an entry in a table, which gives the name of the
 * group and the function that fills it. Those functions are put together from shared pieces,
 * because the groups repeat the same runs of elements in the order that the layout fixes.
 */
import type { TributosItemNfce } from './documento-nfce';
import { bloco, decimal, tag } from './xml';

type Tributos = TributosItemNfce;

const valor = (nome: string, reais: number | null | undefined) => tag(nome, decimal(reais));
const aliquota = (nome: string, percentual: number | null | undefined) => tag(nome, decimal(percentual, 4));
/**
 * Leaves the element out for zero as well as for null and undefined.
 */
const seNaoZero = (nome: string, percentual: number | null | undefined) =>
  percentual ? aliquota(nome, percentual) : '';

/** The layout takes the reduction of the base in some groups only, and there at its own place. */
type Reducao = 'NUNCA' | 'SEMPRE' | 'ANTES_DA_BASE' | 'DEPOIS_DA_BASE';

/**
 * Writes the store's own ICMS. With SEMPRE the reduction appears even as 0.0000; at the other two
 * places it appears only when it isn't zero, and with NUNCA a reduction in the data is ignored.
 */
function icmsProprio(t: Tributos, reducao: Reducao): string {
  const antes =
    reducao === 'SEMPRE'
      ? aliquota('pRedBC', t.reducaoBaseIcms)
      : reducao === 'ANTES_DA_BASE'
        ? seNaoZero('pRedBC', t.reducaoBaseIcms)
        : '';
  const depois = reducao === 'DEPOIS_DA_BASE' ? seNaoZero('pRedBC', t.reducaoBaseIcms) : '';
  return (
    tag('modBC', t.modalidadeBc ?? 3) +
    antes +
    valor('vBC', t.baseIcms) +
    depois +
    aliquota('pICMS', t.aliquotaIcms) +
    valor('vICMS', t.valorIcms)
  );
}

/**
 * For the group of CST 00, which takes the rate and the amount of the FCP without its base.
 */
function fcpSemBase(t: Tributos): string {
  return t.valorFcp > 0 ? aliquota('pFCP', t.aliquotaFcp) + valor('vFCP', t.valorFcp) : '';
}

/**
 * Falls back to the ICMS base only when the FCP base is absent; a base of 0 is written as it is.
 */
function fcp(t: Tributos): string {
  return t.valorFcp > 0 ? valor('vBCFCP', t.baseFcp ?? t.baseIcms) + fcpSemBase(t) : '';
}

/**
 * The margin and the reduction are left out when zero, but base, rate and amount are written even
 * then, and the FCP part depends on its amount.
 */
function icmsSt(t: Tributos): string {
  const fcpSt =
    t.valorFcpSt > 0
      ? valor('vBCFCPST', t.baseFcpSt ?? t.baseSt) +
        aliquota('pFCPST', t.aliquotaFcpSt) +
        valor('vFCPST', t.valorFcpSt)
      : '';
  return (
    tag('modBCST', t.modalidadeBcSt ?? 4) +
    seNaoZero('pMVAST', t.mva) +
    seNaoZero('pRedBCST', t.reducaoBaseSt) +
    valor('vBCST', t.baseSt) +
    aliquota('pICMSST', t.aliquotaSt) +
    valor('vICMSST', t.valorSt) +
    fcpSt
  );
}

function stRetido(t: Tributos): string {
  return (
    valor('vBCSTRet', t.baseStRetida) +
    aliquota('pST', t.aliquotaStRetida) +
    valor('vICMSSubstituto', t.valorIcmsSubstituto) +
    valor('vICMSSTRet', t.valorStRetido)
  );
}

function creditoSimples(t: Tributos): string {
  return aliquota('pCredSN', t.aliquotaCreditoSn) + valor('vCredICMSSN', t.valorCreditoSn);
}

type Grupo = [nome: string, conteudo: (t: Tributos) => string];

const nadaMais = () => '';
/**
 * Several codes share this group, and each still writes its own number in the CST element.
 */
const ICMS40: Grupo = ['ICMS40', nadaMais];
/**
 * Also the group for codes that the table doesn't know.
 */
const ICMS90: Grupo = ['ICMS90', t => icmsProprio(t, 'DEPOIS_DA_BASE') + fcp(t)];
const GRUPOS_CST: Record<string, Grupo> = {
  '00': ['ICMS00', t => icmsProprio(t, 'NUNCA') + fcpSemBase(t)],
  '10': ['ICMS10', t => icmsProprio(t, 'NUNCA') + fcp(t) + icmsSt(t)],
  '20': ['ICMS20', t => icmsProprio(t, 'SEMPRE') + fcp(t)],
  '30': ['ICMS30', icmsSt],
  '40': ICMS40,
  '41': ICMS40,
  '50': ICMS40,
  '51': ['ICMS51', t => icmsProprio(t, 'ANTES_DA_BASE')],
  '60': ['ICMS60', stRetido],
  '70': ['ICMS70', t => icmsProprio(t, 'SEMPRE') + fcp(t) + icmsSt(t)],
  '90': ICMS90,
};

const ICMSSN102: Grupo = ['ICMSSN102', nadaMais];
const ICMSSN202: Grupo = ['ICMSSN202', icmsSt];
const GRUPOS_CSOSN: Record<string, Grupo> = {
  '101': ['ICMSSN101', creditoSimples],
  '201': ['ICMSSN201', t => icmsSt(t) + creditoSimples(t)],
  '202': ICMSSN202,
  '203': ICMSSN202,
  '500': ['ICMSSN500', stRetido],
  '900': ['ICMSSN900', t => icmsProprio(t, 'NUNCA') + icmsSt(t) + creditoSimples(t)],
};

/**
 * A missing code counts as 00, but an unknown one takes the group of 90 and keeps its own text in
 * the CST element. Codes aren't padded here, so "0" is unknown.
 */
export function grupoIcmsRegimeNormal(tributos: TributosItemNfce): string {
  const cst = tributos.cst ?? '00';
  const [nome, conteudo] = GRUPOS_CST[cst] ?? ICMS90;
  return bloco(nome, tag('orig', tributos.origem) + tag('CST', cst) + conteudo(tributos));
}

export function grupoIcmsSimples(tributos: TributosItemNfce): string {
  const csosn = tributos.csosn ?? '102';
  // Codes that have no entry of their own, such as 103, share the group of 102, which holds
  // nothing beyond origin and code.
  const [nome, conteudo] = GRUPOS_CSOSN[csosn] ?? ICMSSN102;
  return bloco(nome, tag('orig', tributos.origem) + tag('CSOSN', csosn) + conteudo(tributos));
}

/** Neither base nor rate exists for these in the layout. */
export const CST_SEM_BASE: readonly string[] = ['04', '05', '06', '07', '08', '09'];
const CST_POR_ALIQUOTA = ['01', '02'];
const CST_POR_QUANTIDADE = '03';

/** PIS and COFINS follow one rule. */
export function grupoContribuicao(
  nome: 'PIS' | 'COFINS',
  cst: string,
  base: number,
  percentual: number,
  contribuicao: number,
): string {
  // The codes below are compared with two digits, so "1" must become "01" first.
  const codigo = cst.padStart(2, '0');
  const cstDoGrupo = tag('CST', codigo);
  // Base, rate and amount passed for these codes are dropped.
  if (CST_SEM_BASE.includes(codigo)) return bloco(nome, bloco(`${nome}NT`, cstDoGrupo));
  if (codigo === CST_POR_QUANTIDADE) {
    // The till taxes by percentage alone, and the group has no other place for it.
    const zeros = aliquota('qBCProd', 0) + aliquota('vAliqProd', 0) + valor(`v${nome}`, 0);
    return bloco(nome, bloco(`${nome}Qtde`, cstDoGrupo + zeros));
  }
  // What remains, such as 49, goes to the group for other operations, with the same three values.
  const grupo = CST_POR_ALIQUOTA.includes(codigo) ? `${nome}Aliq` : `${nome}Outr`;
  const valores = valor('vBC', base) + aliquota(`p${nome}`, percentual) + valor(`v${nome}`, contribuicao);
  return bloco(nome, bloco(grupo, cstDoGrupo + valores));
}
