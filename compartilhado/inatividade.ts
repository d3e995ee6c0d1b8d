/** The payment screen never locks: the customer is standing there with the money. */
const FASES_QUE_BLOQUEIAM = ['venda', 'abertura'];

export function deveBloquearTela(ultimoUso: number, agora: number, minutos: number, fase: string): boolean {
  if (!Number.isFinite(minutos) || minutos <= 0) return false;
  return FASES_QUE_BLOQUEIAM.includes(fase) && agora - ultimoUso >= minutos * 60_000;
}
