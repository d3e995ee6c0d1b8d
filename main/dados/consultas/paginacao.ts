const TAMANHOS_DA_LISTA = [10, 20, 30, 100];

/** Where a numbered page of a list begins and how many rows it holds. */
export function paginaDaLista(pagina: number, tamanho: number): { inicio: number; limite: number } {
  const limite = TAMANHOS_DA_LISTA.includes(tamanho) ? tamanho : 20;
  const numero = Math.max(1, Math.trunc(pagina) || 1);
  return { inicio: (numero - 1) * limite, limite };
}
