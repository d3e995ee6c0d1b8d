import { type RefObject, useLayoutEffect, useState } from 'react';

const FOCAVEIS = 'input, select, textarea, button, [tabindex]:not([tabindex="-1"])';

/** Where the focus was before each frame, nearest first: what it came from may be gone when it closes. */
const origens = new WeakMap<Element, HTMLElement[]>();

function lerOrigens(): HTMLElement[] {
  const ativo = document.activeElement;
  if (!(ativo instanceof HTMLElement) || ativo === document.body) return [];
  const moldura = ativo.closest('[data-moldura]');
  return [ativo, ...((moldura && origens.get(moldura)) ?? [])];
}

/**
 * Puts the focus into a frame when it opens, unless one of its fields took it, and gives it back to where
 * it was when the frame goes. The frame's element carries `data-moldura`.
 */
export function useFocoDaMoldura(moldura: RefObject<HTMLElement | null>): void {
  const [anteriores] = useState(lerOrigens);
  useLayoutEffect(() => {
    const elemento = moldura.current;
    if (!elemento) return;
    origens.set(elemento, anteriores);
    if (!elemento.contains(document.activeElement)) {
      const primeiro = [...elemento.querySelectorAll<HTMLElement>(FOCAVEIS)].find(
        candidato => candidato.tabIndex !== -1 && !candidato.matches(':disabled'),
      );
      primeiro?.focus();
    }
    return () => {
      // Later, because the frame that replaces this one takes the focus in the same redraw.
      queueMicrotask(() => {
        if (document.activeElement !== document.body) return;
        anteriores.find(anterior => anterior.isConnected)?.focus();
      });
    };
  }, [moldura, anteriores]);
}
