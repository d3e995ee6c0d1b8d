import type { Processo } from './estado';

/** True when this running terminal is the one that the store's counters depend on. */
export function caixaServidor(_processo: Processo): boolean {
  return false;
}
