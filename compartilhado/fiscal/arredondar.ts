/**
 * Rounds the reais of tax rules, which the back office computes in floating point too. The nudge of
 * one epsilon carries a half that no double holds exactly to its far side: 1.005 gives 1.01.
 */
export function arredondar(valor: number, casas = 2): number {
  if (!Number.isFinite(valor)) return 0;
  const escala = 10 ** casas;
  const escalado = valor * escala;
  // Adding 0 turns -0 into 0.
  return Math.round(escalado + escalado * Number.EPSILON) / escala + 0;
}
