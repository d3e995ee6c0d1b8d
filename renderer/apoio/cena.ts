import type { ReactNode } from 'react';
import type { Roteiro } from './pdv-falso';

/** "F5" and "Ctrl+D" press keys; `digitar` types a text into the focused field. */
export type Passo = string | { digitar: string } | { esperarMs: number };

/**
 * One picture. `elemento` draws a piece alone; without it the whole program starts over the scripted back
 * end and `passos` lead to the screen as an operator would.
 */
export interface Cena {
  nome: string;
  elemento?: () => ReactNode;
  roteiro?: Roteiro;
  passos?: Passo[];
}
