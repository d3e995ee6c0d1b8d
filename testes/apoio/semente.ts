import { onTestFailed } from 'vitest';
import { criarSorteio, type Sorteio } from './sorteio';

/** Another draw on every run. A failure prints its seed: given back as SEMENTE, it draws the same again. */
export function sortearNoTeste(): Sorteio {
  const semente = Number(process.env.SEMENTE) || Date.now() % 1_000_000;
  onTestFailed(() => console.error(`Para repetir: SEMENTE=${semente}`));
  return criarSorteio(semente);
}
