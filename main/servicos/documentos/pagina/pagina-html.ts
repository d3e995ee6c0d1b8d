// What the pages for the system's printers share. Text from outside stands in element content alone.

export function escapar(texto: string): string {
  return texto.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');
}

export interface PaginaHtml {
  titulo: string;
  estilo: string;
  /** Already HTML. */
  corpo: string;
  /** Of `portador`. */
  portador?: string;
}

export function montarPagina({ titulo, estilo, corpo, portador = '' }: PaginaHtml): string {
  return `<!DOCTYPE html>
<html lang="pt-BR"><head><meta charset="utf-8">${portador}<title>${escapar(titulo)}</title>
<style>${estilo}</style></head>
<body>${corpo}</body></html>`;
}

/** Text for a printer's own language, which the print router takes out of the page again. */
export function portador(nome: string, texto: string): string {
  return `<meta name="${nome}" content="${Buffer.from(texto, 'utf8').toString('base64')}">`;
}

/** Only the exact form that `portador` writes; null for any other page. */
export function lerPortador(html: string, nome: string): string | null {
  const conteudo = new RegExp(`<meta name="${nome}" content="([A-Za-z0-9+/=]+)">`).exec(html)?.[1];
  return conteudo === undefined ? null : Buffer.from(conteudo, 'base64').toString('utf8');
}
