/*
 * Shows the floating menu of a quote's row, placed from the button's position and worked by mouse
 * or keyboard. `entradasDoMenu` turns the quote's state into a list of entries, and `MenuDaLinha`
 * draws that list and runs the chosen one. Once drawn, the menu is measured and `topoDoMenu`
 * decides whether it goes under or over the button. Scrolling the grid or resizing the window
 * closes it.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { Orcamento } from '../../compartilhado/api';
import { classes, Icone, manterFoco, type NomeIcone, useTeclas } from '../kit';

/**
 * Pixels between the button and the menu; `MARGEM` is the least distance kept from the window's
 * edge when the menu has to be squeezed in.
 */
const VAO = 2;
const MARGEM = 8;

export interface Ancora {
  top: number;
  bottom: number;
  /** From the window's right edge. */
  direita: number;
}

/** Under the button; over it when the grid ends before the menu does. */
export function topoDoMenu({ top, bottom }: Ancora, altura: number, fimDaGrade: number, janela: number) {
  // With the button from 470 to 500, a menu 120 high and a grid ending at 600, `abaixo` is 502 and
  // would end at 622, so the menu goes to 470 - 120 - 2 = 348. With the button from 60 to 90 and a
  // grid ending at 200, above would be -62, so it stays at 92, or higher if the window is too
  // short.
  const abaixo = bottom + VAO;
  if (abaixo + altura <= fimDaGrade) return abaixo;
  const acima = top - altura - VAO;
  return acima >= MARGEM ? acima : Math.max(MARGEM, Math.min(abaixo, janela - altura - MARGEM));
}

interface Entrada {
  texto: string;
  dica: string;
  icone: NomeIcone;
  agir: () => void;
}

type Escolha = 'reimprimir' | 'devolver' | 'emitirNfe';

/** What can be done with the quote as it stands. */
export function entradasDoMenu(
  { situacao, cupomChave, nfeEmitida }: Orcamento,
  fechar: () => void,
  acoes: Record<Escolha, () => void>,
): Entrada[] {
  const entrada = (escolha: Escolha, icone: NomeIcone, texto: string, dica: string): Entrada => ({
    icone,
    texto,
    dica,
    // The menu closes first, so it is not left open while the action runs.
    agir() {
      fechar();
      acoes[escolha]();
    },
  });
  // Reprinting is offered in every state, so the list is never empty. The other two need a billed
  // quote, and the NF-e also needs a receipt key and no NF-e issued yet.
  const faturado = situacao === 'FATURADO';
  return [
    entrada(
      'reimprimir',
      'imprimir',
      'Reimprimir DAV',
      'Imprime o DAV de novo na impressora do DAV (FX-890), para o cliente assinar',
    ),
    faturado &&
      entrada(
        'devolver',
        'devolver',
        'Devolução / Troca',
        'Mercadoria que voltou: devolve ao estoque, abate o título da venda e reimprime o DAV atualizado',
      ),
    faturado &&
      Boolean(cupomChave) &&
      !nfeEmitida &&
      entrada('emitirNfe', 'documento', 'Emitir NF-e', 'NF-e referenciada ao cupom'),
  ].filter(opcao => opcao !== false);
}

interface PropsMenuDaLinha {
  ancora: Ancora;
  grade: HTMLElement | null;
  entradas: Entrada[];
  /** Opened by a key, it starts on its first entry. */
  peloTeclado: boolean;
  onFechar: () => void;
}

export function MenuDaLinha({ ancora, grade, entradas, peloTeclado, onFechar }: PropsMenuDaLinha) {
  const menu = useRef<HTMLDivElement>(null);
  // A first guess for the first render, as the height is unknown until the menu is in the page.
  // The layout effect corrects it before the browser paints, so the menu is not seen to jump.
  const [topo, setTopo] = useState(ancora.bottom + VAO);
  // -1 means that no entry is highlighted, as when the mouse opened the menu.
  const [destaque, setDestaque] = useState(peloTeclado ? 0 : -1);
  useLayoutEffect(() => {
    const altura = menu.current!.getBoundingClientRect().height;
    const fimDaGrade = grade?.getBoundingClientRect().bottom ?? window.innerHeight;
    setTopo(topoDoMenu(ancora, altura, fimDaGrade, window.innerHeight));
  }, [ancora, grade]);

  // Holds the latest `onFechar`, so a parent that passes a new function on each render does not
  // make the listeners below be removed and added again.
  const fechar = useRef(onFechar);
  useEffect(() => {
    fechar.current = onFechar;
  });
  useEffect(() => {
    const aoMover = () => fechar.current();
    window.addEventListener('resize', aoMover);
    grade?.addEventListener('scroll', aoMover);
    return () => {
      window.removeEventListener('resize', aoMover);
      grade?.removeEventListener('scroll', aoMover);
    };
  }, [grade]);

  // The highlight wraps: with 3 entries, down from 2 gives (2 + 1 + 3) % 3 = 0. Up from -1 would
  // give 1, hence its own case that goes to the last entry. A held Enter is taken but runs
  // nothing, so the press that opened the menu cannot also choose from it.
  useTeclas(({ key, repeat }) => {
    const passo = { ArrowDown: 1, ArrowUp: -1 }[key];
    if (passo) {
      const { length } = entradas;
      setDestaque(destaque < 0 && passo < 0 ? length - 1 : (destaque + passo + length) % length);
    } else if (key === 'Escape' || key === 'Tab') onFechar();
    else if (key !== 'Enter' || destaque < 0) return false;
    else if (!repeat) entradas[destaque]!.agir();
    return true;
  });
  return (
    <div
      ref={menu}
      className="flutuante orcamentos-menu"
      role="menu"
      style={{ top: topo, right: ancora.direita }}
    >
      {entradas.map(({ texto, dica, icone, agir }, i) => (
        <button
          key={texto}
          type="button"
          role="menuitem"
          tabIndex={-1}
          title={dica}
          className={classes(i === destaque && 'destaque')}
          onMouseDown={manterFoco}
          onMouseEnter={() => setDestaque(i)}
          onClick={agir}
        >
          <Icone nome={icone} />
          {texto}
        </button>
      ))}
    </div>
  );
}
