export function apenasDigitos(texto: string): string {
  return texto.replace(/[^0-9]/g, '');
}

// Repeated digits pass the arithmetic, but nobody has such a number.
const DIGITOS_IGUAIS = /^(.)\1*$/;

const PESOS_CPF = [11, 10, 9, 8, 7, 6, 5, 4, 3, 2];
const PESOS_CNPJ = [6, 5, 4, 3, 2, 9, 8, 7, 6, 5, 4, 3, 2];

/** CPF and CNPJ share the modulo 11 rule: a remainder of 0 or 1 gives the digit 0. */
function verificadoresConferem(digitos: string, pesos: number[]): boolean {
  return [pesos.slice(1), pesos].every(daVez => {
    const resto = daVez.reduce((soma, peso, i) => soma + peso * Number(digitos[i]), 0) % 11;
    return Number(digitos[daVez.length]) === (resto < 2 ? 0 : 11 - resto);
  });
}

export function cpfValido(texto: string): boolean {
  const digitos = apenasDigitos(texto);
  return digitos.length === 11 && !DIGITOS_IGUAIS.test(digitos) && verificadoresConferem(digitos, PESOS_CPF);
}

export function cnpjValido(texto: string): boolean {
  const digitos = apenasDigitos(texto);
  return digitos.length === 14 && !DIGITOS_IGUAIS.test(digitos) && verificadoresConferem(digitos, PESOS_CNPJ);
}

export function documentoValido(texto: string): boolean {
  return apenasDigitos(texto).length === 11 ? cpfValido(texto) : cnpjValido(texto);
}

/** Punctuates a complete number; one still being typed stays as it was typed. */
export function documentoFormatado(texto: string | null | undefined): string {
  if (!texto) return '';
  const digitos = apenasDigitos(texto);
  if (digitos.length === 11) {
    return digitos.replace(/(...)(...)(...)(..)/, '$1.$2.$3-$4');
  }
  if (digitos.length === 14) {
    return digitos.replace(/(..)(...)(...)(....)(..)/, '$1.$2.$3/$4-$5');
  }
  return texto;
}

export function cepFormatado(texto: string | null | undefined): string {
  if (!texto) return '';
  const digitos = apenasDigitos(texto);
  return digitos.length === 8 ? `${digitos.slice(0, 5)}-${digitos.slice(5)}` : texto;
}
