import type { ApiPdv } from '../../compartilhado/api';
import { type Canal, PONTE } from './canais';

/** The window that sent a request, as far as handlers may touch it. */
export interface Remetente {
  corDaBarra(cor: string): void;
  impressoras(): Promise<string[]>;
}

/** Where requests arrive and events leave; start-up gives the one of the desktop layer. */
export interface Ponte {
  tratar(canal: string, tratador: (remetente: Remetente, ...argumentos: unknown[]) => unknown): void;
}

type Operacoes<F extends keyof ApiPdv> = {
  [M in keyof ApiPdv[F] as M extends 'aoMudar' | 'aoMudarLoja' | 'aoAvisar' ? never : M]: ApiPdv[F][M];
};

/** The handlers of one family: the page's own declaration, with the sender in front. */
export type Tratadores<F extends keyof ApiPdv> = {
  [M in keyof Operacoes<F>]: Operacoes<F>[M] extends (...argumentos: infer A) => Promise<infer R>
    ? (remetente: Remetente, ...argumentos: A) => R | Promise<R>
    : never;
};

export function registrarFamilia<F extends keyof ApiPdv>(
  ponte: Ponte,
  familia: F,
  tratadores: Partial<Tratadores<F>>,
): void {
  const canais = PONTE[familia] as Record<string, Canal>;
  for (const [operacao, tratador] of Object.entries(tratadores)) {
    const canal = canais[operacao];
    if (canal && tratador) ponte.tratar(canal, tratador as (...a: unknown[]) => unknown);
  }
}
