import { type FocusEvent, useLayoutEffect, useRef, useState } from 'react';

export type Lugar = 'numero' | 'vendedor' | 'busca' | 'quantidade';

const VIGIA_DO_FOCO_MS = 800;

interface PropsFoco {
  /** Nothing was written yet: the number opens or recovers a quote. */
  nova: boolean;
  /** Another layer has the keys, or the field itself waits for an answer. */
  parado: boolean;
  focoPesquisa: number;
  focoVendedor: number;
  focoQuantidade: number;
}

/** Runs in the redraw that brings the new value. */
function useAoMudar(valor: number, efeito: () => void): void {
  const anterior = useRef(valor);
  useLayoutEffect(() => {
    if (anterior.current === valor) return;
    anterior.current = valor;
    efeito();
  });
}

/** One place has the keyboard, and gets it back whatever happened meanwhile: nobody has to look before scanning. */
export function useFocoDoBalcao({ nova, parado, focoPesquisa, focoVendedor, focoQuantidade }: PropsFoco) {
  const campos = useRef<Partial<Record<Lugar, HTMLInputElement | null>>>({});
  const lugar = useRef<Lugar>('busca');
  const [editandoVendedor, setEditandoVendedor] = useState(false);
  const estaParado = useRef(parado);
  estaParado.current = parado;

  const focar = () => {
    if (!estaParado.current) campos.current[lugar.current]?.focus();
  };
  const irPara = (novo: Lugar) => {
    lugar.current = novo;
    setEditandoVendedor(novo === 'vendedor');
    focar();
  };

  // A request of the same redraw comes after these, and wins.
  useLayoutEffect(() => {
    if (nova) irPara('numero');
    else if (lugar.current === 'numero') irPara('busca');
  }, [nova]);
  useAoMudar(focoPesquisa, () => irPara('busca'));
  useAoMudar(focoVendedor, () => irPara('vendedor'));
  useAoMudar(focoQuantidade, () => {
    irPara('quantidade');
    if (!estaParado.current) campos.current.quantidade?.select();
  });

  useLayoutEffect(() => {
    if (parado) return;
    focar();
    const vigia = setInterval(focar, VIGIA_DO_FOCO_MS);
    return () => clearInterval(vigia);
  }, [parado, editandoVendedor]);

  /** The seller comes first: until then a press on another field leaves the keyboard where it is. */
  const aoFocar = (novo: Lugar) => () => {
    if (editandoVendedor && novo !== 'vendedor') focar();
    else lugar.current = novo;
  };

  return {
    campo: (nome: Lugar) => ({
      ref: (elemento: HTMLInputElement | null) => {
        campos.current[nome] = elemento;
      },
      onFocus: aoFocar(nome),
    }),
    /** Tab leads on from the number, while a panel or another window gives the keyboard back to it. */
    sairDoNumero({ target }: FocusEvent) {
      const saiu = document.activeElement !== target && !estaParado.current;
      if (saiu && lugar.current === 'numero') lugar.current = 'busca';
    },
    /** A code that waited for the seller may have moved on to its quantity by now. */
    sairDoVendedor() {
      if (lugar.current === 'vendedor') irPara('busca');
    },
    editandoVendedor,
    irPara,
    focar,
  };
}
