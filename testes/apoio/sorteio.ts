/** Draws whole numbers below a limit: the same ones on every run of the same seed. */
export type Sorteio = (limite: number) => number;

/** Mulberry32: small, and good enough in its low bits too. */
export function criarSorteio(semente: number): Sorteio {
  let estado = semente;
  return limite => {
    estado = (estado + 0x6d2b79f5) | 0;
    let t = Math.imul(estado ^ (estado >>> 15), 1 | estado);
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t;
    return ((t ^ (t >>> 14)) >>> 0) % limite;
  };
}
