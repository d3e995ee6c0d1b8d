/**
 * Supplies the colours of a window frame from two sources: a fixed list searched by name, and a
 * theme computed from a single hex colour. The name search falls back to a default, whereas the
 * computation gives null for a malformed colour and leaves the fallback to its caller. The
 * computation darkens the colour until white contrasts enough with it, then blends that result
 * with black or white to get the other shades.
 */
export interface TemaMoldura {
  nome: string;
  rotulo: string;
  /** Title bar, key ruler and dividers. */
  forte: string;
  escuro: string;
  tinta: string;
  borda: string;
  /** Drawn on top of `forte`. */
  realce: string;
}

/** Height of the title bar that the page draws, in pixels. */
export const ALTURA_BARRA_JANELA = 44;

export const COR_TEMA_PADRAO = 'VERMELHA';

const VERMELHA: TemaMoldura = {
  nome: COR_TEMA_PADRAO,
  rotulo: 'Vermelha',
  forte: '#c8102e',
  escuro: '#8c0a20',
  tinta: '#fbe9ec',
  borda: '#f0c4cc',
  realce: '#ffffff',
};

export const TEMAS: readonly TemaMoldura[] = [
  VERMELHA,
  {
    nome: 'AZUL',
    rotulo: 'Azul',
    forte: '#1554c0',
    escuro: '#0d3a8a',
    tinta: '#e7effb',
    borda: '#c3d6f3',
    realce: '#ffffff',
  },
  {
    nome: 'VERDE',
    rotulo: 'Verde',
    forte: '#1f7a3d',
    escuro: '#14562a',
    tinta: '#e8f5ec',
    borda: '#c2e2cd',
    realce: '#ffffff',
  },
  {
    nome: 'GRAFITE',
    rotulo: 'Grafite',
    forte: '#333b47',
    escuro: '#1f2937',
    tinta: '#eef0f3',
    borda: '#d4d9e0',
    realce: '#ffffff',
  },
  {
    nome: 'ROXA',
    rotulo: 'Roxa',
    forte: '#5b21b6',
    escuro: '#3f1585',
    tinta: '#f1eafc',
    borda: '#d8c6f2',
    realce: '#ffffff',
  },
];

export function temaPorNome(nome?: string | null): TemaMoldura {
  // The match is exact and case-sensitive: `roxa`, null and undefined all end up as the default.
  return TEMAS.find(tema => tema.nome === nome) ?? VERMELHA;
}

type Rgb = readonly [number, number, number];

const PRETO: Rgb = [0, 0, 0];
const BRANCO: Rgb = [255, 255, 255];
const CONTRASTE_MINIMO = 4.5;
const PASSOS_DE_ESCURECIMENTO = 10;

/**
 * Needs the full `#rrggbb` form; with `#fff` the last slice is empty and its channel becomes NaN.
 */
const canais = (cor: string): Rgb => [
  Number.parseInt(cor.slice(1, 3), 16),
  Number.parseInt(cor.slice(3, 5), 16),
  Number.parseInt(cor.slice(5, 7), 16),
];

/**
 * Moves each channel towards `alvo` by the share `parte`, where 0 keeps the colour and 1 gives the
 * target. Within that range channels stay between 0 and 255, so two hex digits suffice. For
 * example, 118 moved 0.9 towards 255 is 241.3, rounded to 241, or `f1`.
 */
export function misturar(cor: string, alvo: Rgb, parte: number): string {
  const misturados = canais(cor).map((canal, i) => Math.round(canal + (alvo[i]! - canal) * parte));
  return `#${misturados.map(canal => canal.toString(16).padStart(2, '0')).join('')}`;
}

/** Relative luminance of WCAG 2.0. */
export function luminancia(cor: string): number {
  const linear = (canal: number) => {
    const s = canal / 255;
    return s <= 0.03928 ? s / 12.92 : ((s + 0.055) / 1.055) ** 2.4;
  };
  const [vermelho, verde, azul] = canais(cor);
  return 0.2126 * linear(vermelho) + 0.7152 * linear(verde) + 0.0722 * linear(azul);
}

/** The back office keeps one colour; it is darkened until the frame's white text reads well on it. */
export function temaDaCor(cor: string | null | undefined): TemaMoldura | null {
  // Keeps anything that `canais` would misread away from the arithmetic below.
  if (!cor || !/^#[0-9a-f]{6}$/i.test(cor)) return null;
  let forte = cor.toLowerCase();
  // White, the brightest input, passes after six steps, so ten are enough for any colour.
  for (let passo = 0; passo < PASSOS_DE_ESCURECIMENTO; passo++) {
    // 1.05 is the luminance of white, 1, plus the 0.05 that the contrast formula adds to both
    // sides.
    if (1.05 / (luminancia(forte) + 0.05) >= CONTRASTE_MINIMO) break;
    forte = misturar(forte, PRETO, 0.12);
  }
  return {
    nome: 'RETAGUARDA',
    rotulo: 'Cor da retaguarda',
    forte,
    escuro: misturar(forte, PRETO, 0.3),
    tinta: misturar(forte, BRANCO, 0.9),
    borda: misturar(forte, BRANCO, 0.75),
    realce: '#ffffff',
  };
}
