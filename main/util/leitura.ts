// Reading what came from outside, field by field: whatever is missing or of another kind counts as empty.

/** The members of an answer; none when it is not an object. */
export function comoRegistro(valor: unknown): Record<string, unknown> {
  return typeof valor === 'object' && valor !== null && !Array.isArray(valor)
    ? (valor as Record<string, unknown>)
    : {};
}

/** Numbers too: codes and numbers of documents come either way. */
export function texto(valor: unknown): string {
  return typeof valor === 'string' || typeof valor === 'number' ? String(valor) : '';
}

export function textoOuNulo(valor: unknown): string | null {
  return texto(valor) || null;
}

export function inteiro(valor: unknown): number {
  return Number.isSafeInteger(valor) ? (valor as number) : 0;
}

/** From an amount in reais, as a number or as a decimal text. */
export function centavos(reais: unknown): number {
  const valor = Math.round(Number(texto(reais)) * 100);
  return Number.isFinite(valor) ? valor : 0;
}
