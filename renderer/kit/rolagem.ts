import type { RefObject } from 'react';
import { useTeclas } from './teclas';

/** How far each key moves the text, in screens of it. */
const ROLAGEM: Record<string, number> = {
  ArrowUp: -0.15,
  ArrowDown: 0.15,
  PageUp: -0.9,
  PageDown: 0.9,
  Home: Number.NEGATIVE_INFINITY,
  End: Number.POSITIVE_INFINITY,
};

/** Keys that scroll what is only read; the focus stays on the button. */
export function useRolagem(texto: RefObject<HTMLElement | null>, ativa = true): void {
  useTeclas(evento => {
    const telas = ROLAGEM[evento.key];
    const elemento = texto.current;
    if (telas === undefined || !elemento || evento.ctrlKey || evento.altKey) return false;
    const { scrollTop, clientHeight, scrollHeight } = elemento;
    elemento.scrollTop = Math.min(Math.max(scrollTop + telas * clientHeight, 0), scrollHeight);
    return true;
  }, ativa);
}
