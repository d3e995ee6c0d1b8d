/** Names come from outside: a line break in one would split a printed line. */
export function emUmaLinha(texto: string): string {
  return texto.replace(/\s+/g, ' ').trim();
}

/** The one rule by which searches compare text; stored text keeps its accents. */
export function semAcento(texto: string): string {
  return texto
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase();
}
