import { type RefObject, useLayoutEffect, useState } from 'react';
import { alcancaveis, FOCAVEIS, naFrente } from './alcance';
import { useTeclas } from './teclas';

/** Tab goes round inside the frame: past its end lie the fields of the screen below. */
function girarFoco(moldura: Element, paraTras: boolean): boolean {
  const elementos = alcancaveis(moldura);
  const ponta = elementos.at(paraTras ? 0 : -1);
  if (moldura.contains(document.activeElement) && document.activeElement !== ponta) return false;
  elementos.at(paraTras ? -1 : 0)?.focus();
  return true;
}

/** The inactivity lock lies over it: the keys aren't for this frame, even if it opened later. */
export const estaInerte = (moldura: RefObject<HTMLElement | null>): boolean =>
  !moldura.current || moldura.current.closest('[inert]') !== null;

/** A press on plain ground must not take the keyboard away from the field that has it. */
export function segurarFoco(evento: MouseEvent): void {
  if (!(evento.target as Element).closest(`${FOCAVEIS}, pre`)) evento.preventDefault();
}

/** Where the focus was before each frame, nearest first: what it came from may be gone when it closes. */
const origens = new WeakMap<Element, HTMLElement[]>();

function lerOrigens(): HTMLElement[] {
  const ativo = document.activeElement;
  if (!(ativo instanceof HTMLElement) || ativo === document.body) return [];
  const moldura = ativo.closest('[data-moldura]');
  return [ativo, ...((moldura && origens.get(moldura)) ?? [])];
}

export const estaNaFrente = (elemento: Element): boolean => naFrente().contains(elemento);

/**
 * Back to where it was, unless that is gone or covered now: a panel may have opened under the inactivity lock,
 * and the login follows below the copy of a closing.
 */
function devolverFoco(anteriores: HTMLElement[]): void {
  const tela = naFrente();
  (anteriores.find(candidato => tela.contains(candidato)) ?? alcancaveis(tela)[0])?.focus();
}

/**
 * Puts the focus into a frame when it opens, unless one of its fields took it, and gives it back to where
 * it was when the frame goes. Meanwhile nothing below gets a key. The frame's element carries `data-moldura`.
 */
export function useFocoDaMoldura(moldura: RefObject<HTMLElement | null>): void {
  const [anteriores] = useState(lerOrigens);
  useLayoutEffect(() => {
    const elemento = moldura.current;
    if (!elemento) return;
    origens.set(elemento, anteriores);
    if (!elemento.contains(document.activeElement)) alcancaveis(elemento)[0]?.focus();
    return () => {
      // Later, because the frame that replaces this one takes the focus in the same redraw.
      queueMicrotask(() => {
        if (document.activeElement === document.body) devolverFoco(anteriores);
      });
    };
  }, [moldura, anteriores]);
  useTeclas(evento => {
    if (estaInerte(moldura)) return false;
    return (evento.key === 'Tab' && girarFoco(moldura.current!, evento.shiftKey)) || 'campo';
  });
}
