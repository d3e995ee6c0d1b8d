// Older saves folded the address into the note: "note | Entrega em: address".
const MARCA_DO_ENDERECO = /(?:^|\|\s*|\n)entrega em:/i;

export function separarObservacaoPedido(texto: string | null | undefined): {
  observacao: string;
  endereco: string;
} {
  const inteira = (texto ?? '').trim();
  const marca = MARCA_DO_ENDERECO.exec(inteira);
  if (!marca) return { observacao: inteira, endereco: '' };
  return {
    observacao: inteira.slice(0, marca.index).trim(),
    endereco: inteira.slice(marca.index + marca[0].length).trim(),
  };
}
