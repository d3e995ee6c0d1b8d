import { formatarCentavos } from '../dinheiro';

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

/** Steps on the way to a value keep four decimals. */
export function interna(valor: number): number {
  return arredondar(valor, 4);
}

export function percentual(valor: number, aliquota: number): number {
  // This order of the two operations decides the last digit.
  return interna(valor * (aliquota / 100));
}

/** 1500.25 is "1.500,25". */
export function dinheiro(valor: number): string {
  return formatarCentavos(Math.round(arredondar(valor) * 100));
}
