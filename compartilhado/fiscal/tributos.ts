/*
 * Works out the taxes of each item on its own, then adds the items up into the document's totals.
 * For one item, a single full base is formed from the amounts, and a shared working record carries
 * that base, the ICMS code, the calculation notes and the warnings through the tax steps. The
 * order is fixed because later steps take earlier results: the ST receives the IPI and the ICMS,
 * the DIFAL receives the IPI and the ICMS rate. Amounts are rounded for output only when the
 * item's result is built.
 */
import { arredondar, dinheiro, interna, percentual } from './arredondar';
import type {
  CalculoFiscal,
  ContextoFiscal,
  ItemCalculado,
  ItemEmCalculo,
  ItemFiscal,
} from './calculo-fiscal';
import {
  codigoDoIcms,
  cstIpiNaoTributado,
  regraIncompativelComRegime,
  temIcmsProprio,
} from './codigos-tributarios';
import { calcularDifal, memoriaDoDifal } from './difal';
import { aproximarTributos } from './ibpt';
import { calcularIcms } from './icms';
import { calcularSt } from './substituicao';
import { extrasDoItem } from './tributos-extras';

// The back office runs the same rules: a note issued offline must carry its values to the centavo. So
// each step rounds where it does, and also the operations that a checkout never meets stand here.

/** Taxes of a document's items, and their totals: sums of what each item declares, already rounded. */
export function calcular(contexto: ContextoFiscal, itens: ItemFiscal[]): CalculoFiscal {
  const calculados = itens.map(item => calcularItem(contexto, item));
  // The addends are already rounded, so this rounding clears what binary addition leaves behind,
  // as in 0.1 + 0.2 = 0.30000000000000004. No items give 0.
  const somar = (valor: (item: ItemCalculado) => number) =>
    arredondar(calculados.reduce((soma, item) => soma + valor(item), 0));

  const valorProdutos = somar(item => item.valorProdutos);
  const desconto = somar(item => item.desconto);
  const acessorios = somar(item => item.frete + item.seguro + item.despesas);
  const valorIpi = somar(item => item.valorIpi);
  const valorSt = somar(item => item.valorSt);
  const valorFcpSt = somar(item => item.valorFcpSt);
  // The grand total takes only what is charged on top of the products: 100 of products, 10 of
  // accessories, 5 of IPI, 8 of ST and 1 of FCP-ST, less a discount of 4, give 120. ICMS, PIS,
  // COFINS and DIFAL are reported but not added. An item without DIFAL counts as 0 in the three
  // DIFAL totals.
  return {
    itens: calculados,
    totais: {
      valorProdutos,
      desconto,
      baseIcms: somar(item => item.baseIcms),
      valorIcms: somar(item => item.valorIcms),
      valorFcp: somar(item => item.valorFcp),
      baseSt: somar(item => item.baseSt),
      valorSt,
      valorFcpSt,
      valorPis: somar(item => item.valorPis),
      valorCofins: somar(item => item.valorCofins),
      valorIpi,
      valorTotalTributos: somar(item => item.valorTotalTributos),
      valorAproximadoTributos: somar(item => item.valorAproximadoTributos),
      valorAproximadoTributosFederal: somar(item => item.valorAproximadoTributosFederal),
      valorAproximadoTributosEstadual: somar(item => item.valorAproximadoTributosEstadual),
      valorAproximadoTributosMunicipal: somar(item => item.valorAproximadoTributosMunicipal),
      valorFcpUfDestino: somar(item => item.difal?.valorFcpUfDestino ?? 0),
      valorIcmsUfDestino: somar(item => item.difal?.valorIcmsUfDestino ?? 0),
      valorIcmsUfRemetente: somar(item => item.difal?.valorIcmsUfRemetente ?? 0),
      valorTributosExtras: somar(item => item.valorTributosExtras),
      valorTotal: arredondar(valorProdutos + acessorios + valorIpi + valorSt + valorFcpSt - desconto),
    },
  };
}

export function calcularItem(contexto: ContextoFiscal, item: ItemFiscal): ItemCalculado {
  const { regra, quantidade } = item;
  const { ufEmpresa, ufDestino, regimeEmpresa } = contexto;
  const simples = regimeEmpresa === 'SIMPLES';
  // The steps receive these same two arrays through andamento and push onto them. They must stay
  // the same objects up to the return, or the lines of a step would be lost.
  const memoria: string[] = [];
  const avisos: string[] = [];

  const valorProdutos = interna(quantidade * item.valorUnitario);
  // An amount that is null or undefined counts as zero, here and in the next three.
  const frete = interna(item.frete ?? 0);
  const seguro = interna(item.seguro ?? 0);
  const despesas = interna(item.despesas ?? 0);
  const desconto = interna(item.desconto ?? 0);
  // A destination that is null or not two characters long counts as inside the company's state.
  // Case is ignored, so "sp" against "SP" is not interstate.
  const interestadual =
    ufDestino !== null && ufDestino.length === 2 && ufDestino.toUpperCase() !== ufEmpresa.toUpperCase();
  const codigo = codigoDoIcms(regra, regimeEmpresa);
  // A rule that does not fit the regime only adds a warning; the calculation goes on with the code
  // that was found.
  if (regraIncompativelComRegime(regra, regimeEmpresa)) avisos.push(avisoDeRegime(codigo, simples));

  memoria.push(`Produtos: ${quantidade} x ${dinheiro(item.valorUnitario)} = ${dinheiro(valorProdutos)}`);
  if (frete || seguro || despesas || desconto) {
    memoria.push(
      `Acessórios: frete ${dinheiro(frete)}, seguro ${dinheiro(seguro)}, ` +
        `despesas ${dinheiro(despesas)}, desconto ${dinheiro(desconto)}`,
    );
  }
  memoria.push(
    interestadual
      ? `Operação interestadual: ${ufEmpresa} para ${ufDestino}`
      : `Operação dentro de ${ufEmpresa}`,
    `CFOP ${item.cfop}, ${simples ? 'CSOSN' : 'CST'} ${codigo}`,
  );

  // Accessories raise the base and the discount lowers it: 100 + 10 + 0 + 5 - 15 = 100. IPI, PIS
  // and COFINS are all taken of this same figure.
  const baseCheia = interna(valorProdutos + frete + seguro + despesas - desconto);
  const andamento: ItemEmCalculo = { codigo, interestadual, baseCheia, memoria, avisos };
  // IPI comes first: it is part of the ST's base.
  const { baseIpi, valorIpi } = calcularIpi(contexto, item, andamento);
  // Must run before the ST, which is given this ICMS value, and before the DIFAL, which is given
  // this rate as the interstate one.
  const icms = calcularIcms(contexto, item, andamento);
  const st = calcularSt(contexto, item, andamento, { valorIpi, valorIcms: icms.valorIcms });
  const { valorPis, valorCofins } = calcularPisCofins(item, andamento);
  const difal = calcularDifal(contexto, {
    interestadual,
    semIcms: !temIcmsProprio(codigo),
    baseCheia,
    valorIpi,
    aliquotaInterestadual: icms.aliquotaIcms,
  });
  memoria.push(...memoriaDoDifal(contexto, interestadual, difal));
  const aproximados = aproximarTributos(item, andamento);
  const extras = extrasDoItem(item, andamento);

  // The sum of taxes is added from the working values and rounded once, not from the rounded
  // fields beside it. Of the DIFAL it takes only the two amounts of the destination state, not the
  // sender's share, and 0 when there is none.
  return {
    referencia: item.referencia,
    cfop: item.cfop,
    cst: codigo,
    interestadual,
    valorProdutos: arredondar(valorProdutos),
    frete: arredondar(frete),
    seguro: arredondar(seguro),
    despesas: arredondar(despesas),
    desconto: arredondar(desconto),
    baseIcms: arredondar(icms.baseIcms),
    aliquotaIcms: icms.aliquotaIcms,
    valorIcms: arredondar(icms.valorIcms),
    baseFcp: arredondar(icms.baseFcp),
    valorFcp: arredondar(icms.valorFcp),
    baseSt: arredondar(st.baseSt),
    mvaAplicada: st.mvaAplicada,
    aliquotaSt: st.aliquotaSt,
    valorSt: arredondar(st.valorSt),
    valorFcpSt: arredondar(st.valorFcpSt),
    basePis: arredondar(baseCheia),
    valorPis: arredondar(valorPis),
    baseCofins: arredondar(baseCheia),
    valorCofins: arredondar(valorCofins),
    baseIpi: arredondar(baseIpi),
    valorIpi: arredondar(valorIpi),
    valorTotalTributos: arredondar(
      icms.valorIcms +
        icms.valorFcp +
        st.valorSt +
        st.valorFcpSt +
        valorPis +
        valorCofins +
        valorIpi +
        (difal ? difal.valorIcmsUfDestino + difal.valorFcpUfDestino : 0) +
        extras.valorTributosExtras,
    ),
    ...aproximados,
    ...extras,
    stRetido: st.stRetido,
    difal,
    memoria,
    avisos,
  };
}

/**
 * Expects that the caller has already found the mismatch; the flag only chooses which of the two
 * directions is worded.
 */
function avisoDeRegime(codigo: string, simples: boolean): string {
  return simples
    ? `A regra deste item está sem CSOSN e a empresa é do Simples Nacional: o CST ${codigo} entrou no lugar ` +
        'dele. Revise a categoria fiscal antes de emitir.'
    : `A regra deste item está sem CST de ICMS e a empresa não é do Simples: o CSOSN ${codigo} entrou no lugar ` +
        'dele, e isso zera ou distorce o ICMS. Revise a categoria fiscal antes de emitir.';
}

/**
 * The direction of the operation selects which CST decides: the exit one for "SAIDA", the entry
 * one for anything else.
 */
function calcularIpi({ direcao }: ContextoFiscal, { regra }: ItemFiscal, andamento: ItemEmCalculo) {
  const cst = direcao === 'SAIDA' ? regra.cstIpiSaida : regra.cstIpiEntrada;
  // The negated comparison also stops a rate that is NaN or undefined, which "<= 0" would let
  // through. No note is written in these cases.
  if (!regra.temIpi || !(regra.aliquotaIpi > 0) || cstIpiNaoTributado(cst))
    return { baseIpi: 0, valorIpi: 0 };
  const baseIpi = andamento.baseCheia;
  const valorIpi = percentual(baseIpi, regra.aliquotaIpi);
  andamento.memoria.push(`IPI: base ${dinheiro(baseIpi)} x ${regra.aliquotaIpi}% = ${dinheiro(valorIpi)}`);
  return { baseIpi, valorIpi };
}

/**
 * Both contributions are taken of the full base separately, neither on top of the other: a base of
 * 200 at 1.65% and 7.6% gives 3.30 and 15.20.
 */
function calcularPisCofins({ regra }: ItemFiscal, { baseCheia, memoria }: ItemEmCalculo) {
  if (regra.monofasico) {
    memoria.push(
      `PIS/COFINS monofásico (CST ${regra.cstPis}/${regra.cstCofins}): sem valor na saída, ` +
        'o tributo foi pago na indústria.',
    );
    return { valorPis: 0, valorCofins: 0 };
  }
  const valorPis = percentual(baseCheia, regra.aliquotaPis);
  const valorCofins = percentual(baseCheia, regra.aliquotaCofins);
  memoria.push(
    `PIS ${regra.aliquotaPis}% = ${dinheiro(valorPis)}, ` +
      `COFINS ${regra.aliquotaCofins}% = ${dinheiro(valorCofins)} sobre ${dinheiro(baseCheia)}`,
  );
  return { valorPis, valorCofins };
}
