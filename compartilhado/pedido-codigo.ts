/** The barcode on the receipt of a saved order; a cash register that scans it pulls the order. */
export function codigoDoPedido(numero: number): string {
  return `99${String(Math.trunc(numero)).padStart(11, '0')}`;
}

export function numeroDoCodigoDoPedido(texto: string): number | null {
  const partes = /^99([0-9]{11})$/.exec(texto.trim());
  return partes ? Number(partes[1]) : null;
}
