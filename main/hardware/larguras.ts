// The columns of this station's paper, in the normal font and in the condensed one. Texts read them
// when they are built: the printer may change meanwhile.
export let LARGURA = 48;
export let LARGURA_CONDENSADA = 64;

export function definirLarguras(normal: number, condensada: number): void {
  LARGURA = normal;
  definirLarguraCondensada(condensada);
}

export function definirLarguraCondensada(colunas: number): void {
  LARGURA_CONDENSADA = colunas;
}
