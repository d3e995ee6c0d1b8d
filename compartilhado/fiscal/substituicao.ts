/*
 * Works out the ICMS-ST of one item. The item's code decides first: one that says the tax was
 * already withheld never leads to a new charge, and on a sale it carries the amounts known from
 * the purchase. Otherwise a sale under ST gets a base, by reference price or by MVA, then the tax
 * less the ICMS of the sale itself. Each path writes its steps and gaps into the memoria and
 * avisos lists of the running calculation, which belong to the caller.
 */
import { arredondar, dinheiro, interna, percentual } from './arredondar';
import type { ContextoFiscal, ItemEmCalculo, ItemFiscal, StRetidoItem } from './calculo-fiscal';
import { stJaRetida } from './codigos-tributarios';

interface StCalculada {
  baseSt: number;
  mvaAplicada: number;
  aliquotaSt: number;
  valorSt: number;
  valorFcpSt: number;
  stRetido: StRetidoItem | null;
}

/**
 * One shared object, returned as it is where no ST is due, so a result must not be changed in
 * place.
 */
const SEM_ST: StCalculada = {
  baseSt: 0,
  mvaAplicada: 0,
  aliquotaSt: 0,
  valorSt: 0,
  valorFcpSt: 0,
  stRetido: null,
};

/** ICMS owed in place of who sells after the store, or withheld by who sold to it. */
export function calcularSt(
  contexto: ContextoFiscal,
  item: ItemFiscal,
  andamento: ItemEmCalculo,
  valores: { valorIpi: number; valorIcms: number },
): StCalculada {
  const saida = contexto.direcao === 'SAIDA';
  if (!stJaRetida(andamento.codigo)) {
    return item.regra.temSt && saida ? stDaSaida(contexto, item, andamento, valores) : SEM_ST;
  }
  if (item.regra.temSt) {
    andamento.memoria.push(`Sem cálculo de ST: código ${andamento.codigo} indica imposto já retido antes.`);
  }
  return saida ? { ...SEM_ST, stRetido: stRetidoAntes(item, andamento) } : SEM_ST;
}

function stDaSaida(
  { ufEmpresa, ufDestino }: ContextoFiscal,
  { regra, quantidade }: ItemFiscal,
  { baseCheia, memoria, avisos }: ItemEmCalculo,
  { valorIpi, valorIcms }: { valorIpi: number; valorIcms: number },
): StCalculada {
  let aliquotaSt = regra.aliquotaSt;
  // Written as a negated comparison so that NaN takes the fallback too.
  if (!(aliquotaSt > 0)) {
    aliquotaSt = regra.aliquotaIcms;
    avisos.push(
      'A categoria tem substituição tributária mas está sem alíquota de ST: usamos a alíquota interna do ICMS.',
    );
  }
  // State keys are looked up in capitals, and a missing destination counts as the company's own
  // state.
  const uf = (ufDestino ?? ufEmpresa).toUpperCase();
  // An MVA of 0 set for a state still wins over the general one, since only null or undefined
  // falls through.
  const mvaDaUf = regra.mvaPorUf?.[uf];
  let mvaAplicada = mvaDaUf ?? regra.mvaOriginal;

  let baseSt: number;
  // The price per unit replaces the MVA: 2 units at 5.00 give a base of 10.00, whatever they sold
  // for.
  if (regra.pautaFiscal && regra.pautaFiscal > 0) {
    mvaAplicada = 0;
    baseSt = interna(quantidade * regra.pautaFiscal);
    memoria.push(
      `Base ST por pauta fiscal: ${quantidade} x ${dinheiro(regra.pautaFiscal)} = ${dinheiro(baseSt)}`,
    );
  } else {
    // IPI enters this base: 100.00 plus 10.00 of IPI at an MVA of 40% gives 154.00.
    const baseComIpi = interna(baseCheia + valorIpi);
    baseSt = interna(baseComIpi * (1 + mvaAplicada / 100));
    const ajuste = mvaDaUf == null ? '' : ` [MVA ajustada de ${uf}]`;
    memoria.push(
      `Base ST: (${dinheiro(baseComIpi)}) x (1 + MVA ${mvaAplicada}%) = ${dinheiro(baseSt)}${ajuste}`,
    );
  }
  if (regra.reducaoBaseSt > 0) {
    baseSt = interna(baseSt * (1 - regra.reducaoBaseSt / 100));
    memoria.push(`Redução de base ST de ${regra.reducaoBaseSt}%: base ${dinheiro(baseSt)}`);
  }

  const stCheia = percentual(baseSt, aliquotaSt);
  // A base of 135.00 at 18% gives 24.30, less 18.00 of own ICMS leaves 6.30. With a low reference
  // price the own ICMS can exceed the full ST, and the result stops at 0.
  const valorSt = Math.max(0, interna(stCheia - valorIcms));
  memoria.push(
    `ST: ${dinheiro(baseSt)} x ${aliquotaSt}% = ${dinheiro(stCheia)}, ` +
      `menos o ICMS próprio ${dinheiro(valorIcms)} = ${dinheiro(valorSt)}`,
  );
  let valorFcpSt = 0;
  if (regra.aliquotaFcpSt > 0) {
    valorFcpSt = percentual(baseSt, regra.aliquotaFcpSt);
    memoria.push(`FCP-ST ${regra.aliquotaFcpSt}% sobre ${dinheiro(baseSt)} = ${dinheiro(valorFcpSt)}`);
  }
  return { baseSt, mvaAplicada, aliquotaSt, valorSt, valorFcpSt, stRetido: null };
}

/** Null when no purchase of the product told what was withheld. */
function stRetidoAntes(
  { stRetidoUnitario: st, quantidade }: ItemFiscal,
  { codigo, memoria, avisos }: ItemEmCalculo,
): StRetidoItem | null {
  if (!st || !(st.valor > 0 || st.base > 0)) {
    avisos.push(
      `Código ${codigo} sem ST retida registrada: nenhuma entrada deste produto trouxe a base e o valor do ST, ` +
        'e o grupo sai zerado.',
    );
    return null;
  }
  const base = arredondar(st.base * quantidade);
  const valor = arredondar(st.valor * quantidade);
  // The rate is a percentage, so unlike the amounts per unit it isn't multiplied by the quantity.
  const aliquota = arredondar(st.aliquota, 4);
  memoria.push(
    `ST retida anteriormente (última entrada): base ${dinheiro(base)}, ST ${dinheiro(valor)}, alíquota ${aliquota}%`,
  );
  return { base, valor, aliquota, substituto: arredondar(st.substituto * quantidade) };
}
