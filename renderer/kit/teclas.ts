import { useLayoutEffect, useRef } from 'react';
import { adiarTecla, guardarTecla, seguintesDe, TECLA_DOBRADA_MS } from './teclas-adiantadas';

/**
 * True: the key was used, its default is cancelled and nobody else sees it. "campo": it belongs to the
 * focused field, and no layer below may take it. False: the next layer decides.
 */
export type OuvinteDeTeclas = (evento: KeyboardEvent) => boolean | 'campo';

const pilha: { atual: OuvinteDeTeclas; sobreTudo: boolean }[] = [];

let anterior = '';
let abertoEm = Number.NEGATIVE_INFINITY;

/**
 * For a question that an Enter answers, from when it is `aberta`: the one that led to it, pressed twice, does not.
 * Where one question leads to the next, each has a name.
 */
export function useSemEnterDobrado(aberta: boolean | string = true): void {
  useLayoutEffect(() => {
    if (!aberta) return;
    if (anterior === 'Enter') abertoEm = Date.now();
    return () => {
      abertoEm = Number.NEGATIVE_INFINITY;
    };
  }, [aberta]);
}

let apertadas = 0;

/** So far, and in their turn: one that waits does not count yet. Held down, a key counts once. */
export const teclasApertadas = (): number => apertadas;

function ehEnterDobrado({ key, repeat }: KeyboardEvent): boolean {
  const dobrado = key === 'Enter' && anterior === 'Enter' && Date.now() - abertoEm < TECLA_DOBRADA_MS;
  anterior = key;
  if (!repeat) apertadas++;
  return dobrado;
}

/** True: nobody gets the key. A number: only what comes in so many milliseconds can tell, it is asked about again. */
type Triagem = (evento: KeyboardEvent, seguintes: KeyboardEvent[] | null) => boolean | number;

let triagem: Triagem = () => false;

/** Decides about each key before all layers: what waits here was not pressed yet, for the doubled Enter neither. */
export function useTriagemDeTeclas(nova: Triagem): void {
  useLayoutEffect(() => {
    triagem = nova;
    return () => {
      triagem = () => false;
    };
  });
}

function triar(evento: KeyboardEvent): boolean {
  const fora = triagem(evento, seguintesDe(evento));
  if (typeof fora === 'number') adiarTecla(evento, fora);
  return fora !== false;
}

// One listener for all layers: the topmost layer decides first, and since no state can change between
// two layers, one key press has one effect.
function distribuir(evento: KeyboardEvent): void {
  const usada = guardarTecla(evento) || triar(evento) || ehEnterDobrado(evento) || decidir(evento);
  if (usada !== true) return;
  evento.preventDefault();
  evento.stopImmediatePropagation();
}

function decidir(evento: KeyboardEvent): boolean | 'campo' {
  for (const ouvinte of [...pilha].reverse()) {
    const uso = ouvinte.atual(evento);
    if (uso) return uso;
  }
  return false;
}

/**
 * Keys of the whole window, before any field sees them, while the component is drawn and `ativo`. The layer
 * drawn last decides first; one that is `sobreTudo` stays above those that come after it.
 */
export function useTeclas(ouvinte: OuvinteDeTeclas, ativo = true, sobreTudo = false): void {
  const referencia = useRef(ouvinte);
  useLayoutEffect(() => {
    referencia.current = ouvinte;
  });
  useLayoutEffect(() => {
    if (!ativo) return;
    const camada = { atual: (evento: KeyboardEvent) => referencia.current(evento), sobreTudo };
    if (pilha.length === 0) window.addEventListener('keydown', distribuir, true);
    const acima = sobreTudo ? 0 : pilha.filter(outra => outra.sobreTudo).length;
    pilha.splice(pilha.length - acima, 0, camada);
    return () => {
      pilha.splice(pilha.indexOf(camada), 1);
      if (pilha.length === 0) window.removeEventListener('keydown', distribuir, true);
    };
  }, [ativo, sobreTudo]);
}
