/** The barcode on the receipt of a saved order; a cash register that scans it pulls the order. */
export function codigoDoPedido(numero: number): string {
  return `99${String(Math.trunc(numero)).padStart(11, '0')}`;
}

export function numeroDoCodigoDoPedido(texto: string): number | null {
  const partes = /^99([0-9]{11})$/.exec(texto.trim());
  return partes ? Number(partes[1]) : null;
}

/**
 * The orders of a register and the quotes of its store are numbered apart, so that two may share one. The newest comes
 * first: its customer is the likeliest to stand there.
 */
export function pedidosDoNumero<P extends { numero: number; idadeMinutos: number }>(
  pedidos: P[],
  numero: number | null,
): P[] {
  return pedidos
    .filter(pedido => pedido.numero === numero)
    .sort((um, outro) => um.idadeMinutos - outro.idadeMinutos);
}
