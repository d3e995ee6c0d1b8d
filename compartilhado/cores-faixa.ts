/**
 * Holds the fixed colour palettes for a band on the screen and finds one by its stored name. The
 * neutral palette is both the first choice in the list and the answer when a name is not found.
 */
export interface PaletaFaixa {
  nome: string;
  rotulo: string;
  fundo: string;
  borda: string;
  texto: string;
  valor: string;
}

export const COR_FAIXA_PADRAO = 'NEUTRA';

const NEUTRA: PaletaFaixa = {
  nome: COR_FAIXA_PADRAO,
  rotulo: 'Branca (padrão)',
  fundo: '#ffffff',
  borda: '#d9d9d9',
  texto: '#6b7280',
  valor: '#000000',
};

export const PALETAS_FAIXA: readonly PaletaFaixa[] = [
  NEUTRA,
  {
    nome: 'VERDE',
    rotulo: 'Verde',
    fundo: '#f6ffed',
    borda: '#52c41a',
    texto: '#3f6600',
    valor: '#135200',
  },
  {
    nome: 'AZUL',
    rotulo: 'Azul',
    fundo: '#e6f4ff',
    borda: '#1677ff',
    texto: '#0958d9',
    valor: '#002c8c',
  },
  {
    nome: 'GRAFITE',
    rotulo: 'Grafite',
    fundo: '#f0f2f4',
    borda: '#8c8c8c',
    texto: '#595959',
    valor: '#1f2328',
  },
  {
    nome: 'AMBAR',
    rotulo: 'Âmbar',
    fundo: '#fff7e6',
    borda: '#fa8c16',
    texto: '#ad4e00',
    valor: '#613400',
  },
  {
    nome: 'ROXA',
    rotulo: 'Roxa',
    fundo: '#f9f0ff',
    borda: '#722ed1',
    texto: '#531dab',
    valor: '#22075e',
  },
];

export function paletaPorNome(nome?: string | null): PaletaFaixa {
  // The comparison is exact: "VERDE" is found, while "verde", null or an unknown name gives the
  // neutral palette. The shared object itself is returned, so callers must not change it.
  return PALETAS_FAIXA.find(paleta => paleta.nome === nome) ?? NEUTRA;
}
