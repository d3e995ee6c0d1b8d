/** SEFAZ refuses any older note, also one of contingency. */
const IDADE_MAXIMA_MS = 30 * 24 * 60 * 60_000;

/**
 * A contingency note was born with its sale. Unless the clock was astray then: no sale comes after its own
 * contingency, and none waited that long for it.
 */
export function instanteDaEmissao(vendidaEm: string, entrouEmContingenciaEm: Date | null): Date {
  const vendida = new Date(vendidaEm);
  if (!entrouEmContingenciaEm) return vendida;
  const espera = entrouEmContingenciaEm.getTime() - vendida.getTime();
  return espera >= 0 && espera < IDADE_MAXIMA_MS ? vendida : entrouEmContingenciaEm;
}
