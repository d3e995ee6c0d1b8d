import { multiplicarEDividir, valorBruto } from './dinheiro';

export type ModoIngrediente = 'KG' | 'PERCENTUAL' | 'UNIDADE';

/** An ingredient of a product sold by its ingredients; amounts are for ONE unit of the product. */
export interface IngredienteVenda {
  componenteId: string;
  descricao: string;
  modo: ModoIngrediente;
  quantidadeDecimilesimos: number;
  custoDecimilesimos: number;
  pesoBaseMilesimos: number | null;
}

export interface ItemRateioIngrediente {
  quantidadeMilesimos: number;
  custoDecimilesimos: number;
}

export interface PrecoDoIngrediente {
  precoUnitarioCentavos: number;
  descontoCentavos: number;
}

export function consumoPorUnidade(modo: ModoIngrediente, quantidade: number, pesoUnidadeKg = 1): number {
  if (!Number.isFinite(quantidade) || quantidade <= 0) return 0;
  return modo === 'PERCENTUAL' ? (quantidade / 100) * pesoUnidadeKg : quantidade;
}

/** Null when a percentage has no weight to be taken of. */
export function quantidadeDoIngrediente(
  ingrediente: Pick<IngredienteVenda, 'modo' | 'quantidadeDecimilesimos' | 'pesoBaseMilesimos'>,
  quantidadeProdutoMilesimos: number,
): number | null {
  // The back office lowers its stock by this same floating-point order; exact integers would
  // differ from it by a gram now and then.
  const pesoBaseKg = ingrediente.pesoBaseMilesimos == null ? null : ingrediente.pesoBaseMilesimos / 1000;
  if (ingrediente.modo === 'PERCENTUAL' && !(pesoBaseKg !== null && pesoBaseKg > 0)) return null;
  const consumo = consumoPorUnidade(
    ingrediente.modo,
    ingrediente.quantidadeDecimilesimos / 10_000,
    pesoBaseKg ?? 1,
  );
  return Math.round(quantidadeProdutoMilesimos * consumo);
}

const FOLGA_DA_BUSCA = 12;
const ITENS_DA_BUSCA = 3;

/**
 * Divides the product's total among its ingredients as unit prices. The values of the items, less
 * their discounts, add up to the total exactly.
 */
export function ratearPrecoPelosIngredientes(
  totalCentavos: number,
  itens: ItemRateioIngrediente[],
): PrecoDoIngrediente[] {
  if (itens.length === 0) return [];
  if (!Number.isSafeInteger(totalCentavos) || totalCentavos < 0) {
    throw new Error('Total inválido no rateio');
  }

  const quantidades = itens.map(item => item.quantidadeMilesimos);
  const precos = dividirPorPeso(totalCentavos, pesosDoRateio(itens)).map((parte, i) => {
    const quantidade = quantidades[i] as number;
    return quantidade > 0 ? Math.max(1, multiplicarEDividir(parte, 1000, quantidade)) : 1;
  });
  const valores = () => precos.map((preco, i) => valorBruto(quantidades[i] as number, preco));

  const primeiro = Math.max(0, itens.length - ITENS_DA_BUSCA);
  const alvo = totalCentavos - somar(valores().slice(0, primeiro));
  const opcoes = precos
    .slice(primeiro)
    .map((preco, i) => precosVizinhos(preco, quantidades[primeiro + i] as number));
  const exatos = combinacaoExata(opcoes, alvo);
  if (exatos) {
    precos.splice(primeiro, exatos.precos.length, ...exatos.precos);
  } else {
    const ultimo = itens.length - 1;
    const falta = totalCentavos - somar(valores().slice(0, ultimo));
    precos[ultimo] = menorPrecoQueCobre(falta, quantidades[ultimo] as number);
  }

  const finais = valores();
  let excesso = somar(finais) - totalCentavos;
  const resultado: PrecoDoIngrediente[] = [];
  for (let i = itens.length - 1; i >= 0; i--) {
    const descontoCentavos = Math.min(excesso, finais[i] as number);
    excesso -= descontoCentavos;
    resultado.unshift({ precoUnitarioCentavos: precos[i] as number, descontoCentavos });
  }
  return resultado;
}

function somar(valores: number[]): number {
  return valores.reduce((soma, valor) => soma + valor, 0);
}

/** By cost, unless one is missing: then by quantity alone. */
function pesosDoRateio(itens: ItemRateioIngrediente[]): bigint[] {
  const todosTemCusto = itens.every(item => item.custoDecimilesimos > 0);
  const pesos = itens.map(item => {
    const quantidade = BigInt(item.quantidadeMilesimos);
    return todosTemCusto ? quantidade * BigInt(item.custoDecimilesimos) : quantidade;
  });
  return pesos.some(peso => peso > 0n) ? pesos : pesos.map(() => 1n);
}

/** Largest remainder; on equal remainders the later item gets the centavo. */
function dividirPorPeso(totalCentavos: number, pesos: bigint[]): number[] {
  const soma = pesos.reduce((a, b) => a + b, 0n);
  const partes = pesos.map((peso, posicao) => {
    const produto = BigInt(totalCentavos) * peso;
    return { posicao, centavos: Number(produto / soma), resto: produto % soma };
  });
  const faltam = totalCentavos - somar(partes.map(parte => parte.centavos));
  const naOrdemDaSobra = partes.toSorted((a, b) =>
    a.resto === b.resto ? b.posicao - a.posicao : a.resto > b.resto ? -1 : 1,
  );
  for (const parte of naOrdemDaSobra.slice(0, faltam)) parte.centavos += 1;
  return partes.map(parte => parte.centavos);
}

interface Opcao {
  preco: number;
  valor: number;
  desvio: number;
}

function precosVizinhos(ideal: number, quantidade: number): Opcao[] {
  const opcoes: Opcao[] = [];
  for (let preco = ideal - FOLGA_DA_BUSCA; preco <= ideal + FOLGA_DA_BUSCA; preco++) {
    if (preco < 1) continue;
    opcoes.push({ preco, valor: valorBruto(quantidade, preco), desvio: Math.abs(preco - ideal) });
  }
  return opcoes;
}

interface Combinacao {
  precos: number[];
  desvio: number;
}

/**
 * The combination that hits the target with the smallest sum of shifts. Prices are tried upwards,
 * the first item outermost, and only a strictly better one replaces: that order decides ties.
 */
function combinacaoExata(opcoes: Opcao[][], alvo: number): Combinacao | null {
  const [daVez = [], ...seguintes] = opcoes;
  let melhor: Combinacao | null = null;
  for (const opcao of daVez) {
    if (melhor && opcao.desvio >= melhor.desvio) continue;
    if (seguintes.length === 0) {
      if (opcao.valor === alvo) melhor = { precos: [opcao.preco], desvio: opcao.desvio };
      continue;
    }
    const resto = combinacaoExata(seguintes, alvo - opcao.valor);
    if (resto && (!melhor || opcao.desvio + resto.desvio < melhor.desvio)) {
      melhor = { precos: [opcao.preco, ...resto.precos], desvio: opcao.desvio + resto.desvio };
    }
  }
  return melhor;
}

function menorPrecoQueCobre(faltaCentavos: number, quantidadeMilesimos: number): number {
  if (faltaCentavos <= 0) return 1;
  if (quantidadeMilesimos <= 0) throw new Error('Ingrediente sem quantidade no rateio');
  // A value rounds up from half a centavo, so covering N needs only N - 0,5.
  const quantidade = BigInt(quantidadeMilesimos);
  const minimo = 1000n * BigInt(faltaCentavos) - 500n;
  return Math.max(1, Number((minimo + quantidade - 1n) / quantidade));
}
