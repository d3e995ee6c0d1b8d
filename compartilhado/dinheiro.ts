// Money is whole centavos, quantities are whole milésimos, percentages whole hundredths of a point.

/** `a * b / divisor`, rounded half away from zero; exact even when the product passes 2^53. */
export function multiplicarEDividir(a: number, b: number, divisor: number): number {
  const produto = a * b;
  if (Number.isSafeInteger(produto)) return arredondarDivisao(produto, divisor);
  return arredondarDivisao(BigInt(a) * BigInt(b), divisor);
}

export function arredondarDivisao(numerador: number | bigint, denominador: number): number {
  if (!(denominador > 0)) throw new Error('Denominador inválido no arredondamento');
  const negativo = numerador < 0;
  let quociente: number;
  const soma = typeof numerador === 'number' ? Math.abs(numerador) + Math.floor(denominador / 2) : Infinity;
  if (Number.isSafeInteger(soma)) {
    // Taking the remainder off first keeps the floating-point division exact.
    quociente = (soma - (soma % denominador)) / denominador;
  } else {
    const inteiro = BigInt(numerador);
    const divisor = BigInt(denominador);
    quociente = Number(((negativo ? -inteiro : inteiro) + divisor / 2n) / divisor);
  }
  // Never -0: it would show up in comparisons and in stored JSON.
  return negativo && quociente !== 0 ? -quociente : quociente;
}

export function valorBruto(quantidadeMilesimos: number, precoUnitarioCentavos: number): number {
  return multiplicarEDividir(quantidadeMilesimos, precoUnitarioCentavos, 1000);
}

export function descontoPorPercentual(valorCentavos: number, percentualMil: number): number {
  return multiplicarEDividir(valorCentavos, percentualMil, 10_000);
}

export function quantidadePorValor(valorCentavos: number, precoUnitarioCentavos: number): number {
  if (!(precoUnitarioCentavos > 0)) throw new Error('Preço unitário inválido');
  return multiplicarEDividir(valorCentavos, 1000, precoUnitarioCentavos);
}

export interface FechamentoEtiqueta {
  quantidade: number;
  precoUnitario: number;
  exato: boolean;
}

const ALCANCE_DA_ETIQUETA = 5;

/**
 * Finds the quantity and price whose line value is the total printed on a scale label.
 * The printed value is a fact, the weight only an estimate. The order of the search decides ties:
 * the table price comes first, so that a label it reproduces does not count as a changed price.
 */
export function fecharEtiquetaPorValor(
  valorCentavos: number,
  precoTabelaCentavos: number,
): FechamentoEtiqueta {
  const estimada = quantidadePorValor(valorCentavos, precoTabelaCentavos);
  if (estimada <= 0) return { quantidade: 0, precoUnitario: 0, exato: false };

  const erroDe = (quantidade: number, preco: number) =>
    Math.abs(valorBruto(quantidade, preco) - valorCentavos);
  let melhor = { quantidade: estimada, precoUnitario: precoTabelaCentavos, exato: false };
  let menorErro = erroDe(estimada, precoTabelaCentavos);

  for (let distancia = 0; distancia <= ALCANCE_DA_ETIQUETA; distancia++) {
    const vizinhas = distancia === 0 ? [estimada] : [estimada + distancia, estimada - distancia];
    for (const quantidade of vizinhas) {
      if (quantidade <= 0) continue;
      const derivado = multiplicarEDividir(valorCentavos, 1000, quantidade);
      for (const precoUnitario of [precoTabelaCentavos, derivado, derivado + 1, derivado - 1]) {
        if (precoUnitario <= 0) continue;
        const erro = erroDe(quantidade, precoUnitario);
        if (erro === 0) return { quantidade, precoUnitario, exato: true };
        if (erro < menorErro) {
          menorErro = erro;
          melhor = { quantidade, precoUnitario, exato: false };
        }
      }
    }
  }
  return melhor;
}

/** 987654 is "9.876,54". Plain string work: the search index calls it for every product. */
export function formatarCentavos(centavos: number): string {
  const digitos = String(Math.abs(centavos)).padStart(3, '0');
  let fim = digitos.length - 2;
  let texto = `,${digitos.slice(fim)}`;
  while (fim > 3) {
    texto = `.${digitos.slice(fim - 3, fim)}${texto}`;
    fim -= 3;
  }
  return `${centavos < 0 ? '-' : ''}${digitos.slice(0, fim)}${texto}`;
}

export function formatarReais(centavos: number): string {
  return `R$ ${formatarCentavos(centavos)}`;
}

function comDecimais(valor: number, casas: number): string {
  const digitos = String(Math.abs(valor)).padStart(casas + 1, '0');
  return `${valor < 0 ? '-' : ''}${digitos.slice(0, -casas)},${digitos.slice(-casas)}`;
}

/** The text of an editable field, which the readers below accept back unchanged. */
export function paraCampoDecimal(centesimos: number | null | undefined): string {
  if (centesimos == null || !Number.isFinite(centesimos)) return '';
  return comDecimais(centesimos, 2);
}

export function formatarQuantidade(milesimos: number): string {
  return milesimos % 1000 === 0 ? String(milesimos / 1000) : comDecimais(milesimos, 3);
}

export function formatarPercentual(percentualMil: number): string {
  return `${comDecimais(percentualMil, 2)}%`;
}

function lerDecimal(texto: string, forma: RegExp, casas: number): number | null {
  const partes = forma.exec(texto);
  if (!partes) return null;
  const [, sinal, inteiros, decimais = ''] = partes;
  const valor = Number(`${inteiros}${decimais.padEnd(casas, '0')}`);
  return sinal === '-' && valor !== 0 ? -valor : valor;
}

export function lerValorEmCentavos(texto: string): number | null {
  const limpo = texto.replace(/\s/g, '').replace(/R\$/gi, '');
  return lerDecimal(limpo, /^(-?)([0-9]{1,12})(?:[.,]([0-9]{0,2}))?$/, 2);
}

export function lerQuantidadeEmMilesimos(texto: string): number | null {
  return lerDecimal(texto.replace(/\s/g, ''), /^()([0-9]{1,7})(?:[.,]([0-9]{0,3}))?$/, 3);
}

export function lerPercentualMil(texto: string): number | null {
  return lerDecimal(texto.replace(/[\s%]/g, ''), /^()([0-9]{1,3})(?:[.,]([0-9]{0,2}))?$/, 2);
}
