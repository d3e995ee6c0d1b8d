/*
 * Calculates IBS and CBS for an item and writes the XML groups for the item and for the whole
 * note. A classification, found by CST and class, decides whether there is a base at all, how far
 * the rates are reduced and which elements are written. The item's calculation carries that
 * classification along, so the same result can go first to the item's group and then, with those
 * of the other items, to the totals. A refused classification throws before anything is
 * calculated.
 */
import { MODELO_NFCE } from './chave-acesso';
import {
  buscarClassificacao,
  CLASSE_PADRAO,
  type ClassificacaoIbsCbs,
  CST_PADRAO,
  classificacaoValida,
} from './classificacoes-ibs-cbs';
import { bloco, decimal, tag } from './xml';

/** The fixed rates of the test year, in percent; the amounts don't enter the note's value. */
export const ALIQUOTA_IBS_UF = 0.1;
/**
 * Although zero, this rate goes through the same steps as the others, because its group is written
 * with zeros.
 */
export const ALIQUOTA_IBS_MUN = 0;
export const ALIQUOTA_CBS = 0.9;

const REGIME_NORMAL = 3;

/**
 * Amounts in reais. The charges are added to the product and the discount is taken off; the taxes
 * listed here are then subtracted from the base. What is null or absent counts as zero.
 */
export interface ValoresIbsCbs {
  valorProduto: number;
  frete?: number | null;
  seguro?: number | null;
  outras?: number | null;
  desconto?: number | null;
  valorIcms?: number | null;
  valorFcp?: number | null;
  valorPis?: number | null;
  valorCofins?: number | null;
}

/**
 * Absent codes mean the default classification, and an absent model means the consumer note.
 */
export interface ParametrosIbsCbs {
  cstIbsCbs?: string | null;
  cClassTrib?: string | null;
  modelo?: number | null;
}

export interface CalculoIbsCbs {
  base: number;
  ibsUf: number;
  ibsMun: number;
  cbs: number;
  /** Absent for full taxation. */
  classificacao?: ClassificacaoIbsCbs;
}

/** Only an issuer under the regime normal informs these taxes. */
export function informaIbsCbs(codigoRegime: number): boolean {
  return codigoRegime === REGIME_NORMAL;
}

// These taxes have a plain rounding of their own, without the tax engine's nudge.
const emCentavos = (valor: number) => Math.round(valor * 100) / 100;

/**
 * Applies a reduction in percent and keeps four decimals, as many as the XML shows: 0.9 reduced by
 * 60 gives 0.36. The amounts are calculated from this rounded rate, so they agree with the rate
 * written beside them.
 */
function aliquotaEfetiva(aliquota: number, reducao: number): number {
  return Math.round(aliquota * (1 - reducao / 100) * 10_000) / 10_000;
}

/** Why a note of this model can't have the classification; null when it can. */
export function recusaDaClassificacao(parametros: ParametrosIbsCbs): string | null {
  const { cstIbsCbs, cClassTrib } = parametros;
  const modelo = parametros.modelo ?? MODELO_NFCE;
  if (classificacaoValida(cstIbsCbs, cClassTrib, modelo)) return null;
  return (
    `Classificação IBS/CBS inválida ou não suportada no modelo ${modelo}: ` +
    `CST ${cstIbsCbs ?? CST_PADRAO}, cClassTrib ${cClassTrib ?? CLASSE_PADRAO}. ` +
    'Confira a categoria fiscal com o contador.'
  );
}

/**
 * The refusal comes first, and the lookup's result is taken as present on the strength of it. Both
 * must therefore judge the same codes and model.
 */
function classificar(parametros: ParametrosIbsCbs): ClassificacaoIbsCbs {
  const recusa = recusaDaClassificacao(parametros);
  if (recusa) throw new Error(recusa);
  const { cstIbsCbs, cClassTrib, modelo } = parametros;
  return buscarClassificacao(cstIbsCbs, cClassTrib, modelo ?? undefined)!;
}

export function calcularIbsCbs(valores: ValoresIbsCbs, parametros: ParametrosIbsCbs): CalculoIbsCbs {
  const classificacao = classificar(parametros);
  // The classification goes along with the zeros, since it is what later keeps the item out of the
  // totals and leaves only the codes in its group.
  if (!classificacao.geraGIbsCbs) return { base: 0, ibsUf: 0, ibsMun: 0, cbs: 0, classificacao };

  const v = valores;
  const soma = v.valorProduto + (v.frete ?? 0) + (v.seguro ?? 0) + (v.outras ?? 0) - (v.desconto ?? 0);
  const impostos = (v.valorIcms ?? 0) + (v.valorFcp ?? 0) + (v.valorPis ?? 0) + (v.valorCofins ?? 0);
  // Discount and taxes together can exceed the price; the base then stops at zero.
  const base = emCentavos(Math.max(0, soma - impostos));
  const imposto = (aliquota: number, reducao: number) =>
    emCentavos((base * aliquotaEfetiva(aliquota, reducao)) / 100);
  return {
    base,
    ibsUf: imposto(ALIQUOTA_IBS_UF, classificacao.pRedIBS),
    ibsMun: imposto(ALIQUOTA_IBS_MUN, classificacao.pRedIBS),
    cbs: imposto(ALIQUOTA_CBS, classificacao.pRedCBS),
    ...(classificacao.cst === CST_PADRAO ? {} : { classificacao }),
  };
}

/**
 * With parameters given, the classification is looked up again from them, while the amounts still
 * come from the calculation, so both must describe the same item. Without them, a calculation that
 * carries no classification is written with the default one.
 */
export function grupoIbsCbsItem(calculo: CalculoIbsCbs, parametros?: ParametrosIbsCbs): string {
  const linha = parametros ? classificar(parametros) : (calculo.classificacao ?? classificar({}));
  // The table's flag decides whether the reduction is stated, not the percentage or the rate, so
  // the group also appears under a rate of zero.
  const reducao = (aliquota: number, percentual: number) =>
    linha.exigeGRed
      ? bloco(
          'gRed',
          tag('pRedAliq', decimal(percentual, 4)) +
            tag('pAliqEfet', decimal(aliquotaEfetiva(aliquota, percentual), 4)),
        )
      : '';
  const valores =
    tag('vBC', decimal(calculo.base)) +
    bloco(
      'gIBSUF',
      tag('pIBSUF', decimal(ALIQUOTA_IBS_UF, 4)) +
        reducao(ALIQUOTA_IBS_UF, linha.pRedIBS) +
        tag('vIBSUF', decimal(calculo.ibsUf)),
    ) +
    bloco(
      'gIBSMun',
      tag('pIBSMun', decimal(ALIQUOTA_IBS_MUN, 4)) +
        reducao(ALIQUOTA_IBS_MUN, linha.pRedIBS) +
        tag('vIBSMun', decimal(calculo.ibsMun)),
    ) +
    tag('vIBS', decimal(calculo.ibsUf + calculo.ibsMun)) +
    bloco(
      'gCBS',
      tag('pCBS', decimal(ALIQUOTA_CBS, 4)) +
        reducao(ALIQUOTA_CBS, linha.pRedCBS) +
        tag('vCBS', decimal(calculo.cbs)),
    );
  return bloco(
    'IBSCBS',
    tag('CST', linha.cst) +
      tag('cClassTrib', linha.cClassTrib) +
      (linha.geraGIbsCbs ? bloco('gIBSCBS', valores) : ''),
  );
}

/** Written even when no item is taxed: an item with the group requires it. */
export function grupoIbsCbsTotal(calculos: readonly CalculoIbsCbs[]): string {
  // Full taxation leaves the classification out, so its absence counts as taxed here.
  const tributados = calculos.filter(({ classificacao }) => classificacao?.geraGIbsCbs ?? true);
  // Sums the amounts already rounded per item, so the totals match the items; the last rounding
  // removes the residue of floating-point addition.
  const somar = (campo: 'base' | 'ibsUf' | 'ibsMun' | 'cbs') =>
    emCentavos(tributados.reduce((soma, calculo) => soma + calculo[campo], 0));
  const [ibsUf, ibsMun] = [somar('ibsUf'), somar('ibsMun')];
  const zero = (...nomes: string[]) => nomes.map(nome => tag(nome, decimal(0))).join('');
  const devolvido = zero('vDif', 'vDevTrib');
  const creditos = zero('vCredPres', 'vCredPresCondSus');
  return bloco(
    'IBSCBSTot',
    tag('vBCIBSCBS', decimal(somar('base'))) +
      bloco(
        'gIBS',
        bloco('gIBSUF', devolvido + tag('vIBSUF', decimal(ibsUf))) +
          bloco('gIBSMun', devolvido + tag('vIBSMun', decimal(ibsMun))) +
          tag('vIBS', decimal(ibsUf + ibsMun)) +
          creditos,
      ) +
      bloco('gCBS', devolvido + tag('vCBS', decimal(somar('cbs'))) + creditos),
  );
}
