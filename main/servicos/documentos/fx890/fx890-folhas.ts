// The FX-890's continuous form: sheets of fixed lines between two perforations, on a grid of characters.

/** What fits across the form in the page's letter, and in the printer's own. */
export const COLUNAS_FX890 = 105;
export const COLUNAS_NATIVAS_FX890 = 80;
export const LINHAS_POR_FOLHA_FX890 = 30;

/** The carrier of the sheets inside the page. */
export const META_FOLHAS_FX890 = 'fx890-folhas';

export interface LinhaFx890 {
  texto: string;
  negrito?: true;
}
export type FolhaFx890 = LinhaFx890[];

/** One line whatever comes from outside: a line break would push the last lines off the sheet. */
export function linhaFx(texto: string): LinhaFx890 {
  return { texto: texto.replace(/\s/g, ' ') };
}

export function negritoFx(texto: string): LinhaFx890 {
  return { ...linhaFx(texto), negrito: true };
}

export function cortarFx(texto: string, largura: number): string {
  return texto.slice(0, Math.max(0, largura));
}

/** Cut or filled to the width. */
export function colunaFx(texto: string, largura: number): string {
  return cortarFx(texto, largura).padEnd(largura);
}

/** The left text gives way: amounts stand on the right. */
export function esquerdaDireitaFx(esquerda: string, direita: string, largura: number): string {
  if (!direita) return cortarFx(esquerda, largura);
  const cabe = cortarFx(esquerda, largura - direita.length - 1);
  return cabe + ' '.repeat(Math.max(1, largura - cabe.length - direita.length)) + direita;
}

/** Where both sides hold amounts or dates: neither is cut, and what doesn't fit beside the other goes above it. */
export function ladosInteirosFx(esquerda: string, direita: string, largura: number): string[] {
  return !esquerda || esquerda.length + 1 + direita.length <= largura
    ? [esquerdaDireitaFx(esquerda, direita, largura)]
    : [cortarFx(esquerda, largura), esquerdaDireitaFx('', direita, largura)];
}

export function centralizadoFx(texto: string, largura: number): string {
  return ' '.repeat(Math.max(0, Math.floor((largura - texto.length) / 2))) + texto;
}

export function paginaFx(numero: number): string {
  return String(numero).padStart(3, '0');
}

/** What passes the last line is dropped: the sheet has no room for it. */
export function quebrarFx(texto: string, largura: number, maximoDeLinhas: number): string[] {
  const linhas: string[] = [];
  for (const palavra of texto.split(/\s+/).filter(Boolean)) {
    const junto = `${linhas.at(-1)} ${palavra}`;
    if (linhas.length > 0 && junto.length <= largura) linhas[linhas.length - 1] = junto;
    else linhas.push(cortarFx(palavra, largura));
  }
  return linhas.slice(0, maximoDeLinhas);
}

/** In two lines, the first one ending at a dash where there is one. */
export function quebrarNoTraco(texto: string, largura: number): string[] {
  if (texto.length <= largura) return [texto];
  const traco = texto.lastIndexOf(' - ', largura - 2) + 1;
  const resto = texto.slice(traco + 1);
  if (traco === 0 || resto.length > largura) return quebrarFx(texto, largura, 2);
  return [texto.slice(0, traco + 1).trim(), resto.trim()];
}

export const assinaturaFx = (tamanho: number) => '_'.repeat(tamanho);

export interface ConteudoFx890 {
  largura: number;
  /** Stands on every sheet, with the same number of lines. */
  cabecalho(pagina: number, paginas: number): LinhaFx890[];
  corpo: LinhaFx890[];
  /** Closes the last sheet and is never split. */
  fecho: LinhaFx890[];
}

/** The body runs over as many sheets as it takes; the last one keeps the room that the closing needs. */
export function montarFolhas({ largura, cabecalho, corpo, fecho }: ConteudoFx890): FolhaFx890[] {
  const continua = [
    linhaFx('-'.repeat(largura)),
    linhaFx(esquerdaDireitaFx('Não é documento fiscal', 'Continua na próxima folha >>', largura)),
  ];
  const livres = LINHAS_POR_FOLHA_FX890 - cabecalho(1, 1).length;
  const naUltima = Math.max(1, livres - fecho.length);
  const partes: LinhaFx890[][] = [];
  let resto = corpo;
  while (resto.length > naUltima) {
    const quantas = Math.min(livres - continua.length, resto.length - 1);
    partes.push(resto.slice(0, quantas));
    resto = resto.slice(quantas);
  }
  return [
    ...partes.map((parte, i) => [...cabecalho(i + 1, partes.length + 1), ...parte, ...continua]),
    [...cabecalho(partes.length + 1, partes.length + 1), ...resto, ...fecho],
  ];
}
