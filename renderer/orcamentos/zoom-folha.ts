/*
 * Keeps the zoom of a sheet between 0.6 and 1.3, in steps of a tenth, and turns keys, Ctrl with
 * the wheel and the returned callbacks into changes of it. They all pass through mudar, which
 * writes to localStorage and then sets the state, so the next mount reads the same size back
 * through lerZoom.
 */
import { useEffect, useState } from 'react';
import { useTeclas } from '../kit';

const MENOR = 0.6;
const MAIOR = 1.3;
const PASSO = 0.1;
const NORMAL = 1;
const CHAVE = 'pdv.orcamento-a4.zoom';
const LARGURA_DA_FOLHA = 780;
const SOBRA_DA_MOLDURA = 26;

/**
 * Rounding to a tenth removes the drift of binary fractions: 0.7 + 0.1 gives 0.7999999999999999,
 * which becomes 0.8. It also makes the comparisons with MENOR and MAIOR exact.
 */
const limitar = (zoom: number) => Math.round(Math.min(MAIOR, Math.max(MENOR, zoom)) * 10) / 10;

export function lerZoom(guardado: string | null): number {
  const zoom = Number(guardado);
  // Nothing stored gives Number(null), which is 0, and other text gives NaN: both fall back to
  // NORMAL. A stored '5' becomes 1.3.
  return zoom > 0 && Number.isFinite(zoom) ? limitar(zoom) : NORMAL;
}

/** Keys of a zoom, on the main block or on the keypad. */
function passoDaTecla({ key, code }: KeyboardEvent): number | null {
  if (key === '+' || key === '=' || code === 'NumpadAdd') return PASSO;
  if (key === '-' || code === 'NumpadSubtract') return -PASSO;
  return key === '0' || code === 'Numpad0' ? 0 : null;
}

/** The sheet's size on this computer; it outlives the program. */
export function useZoomDaFolha() {
  const [zoom, setZoom] = useState(() => lerZoom(localStorage.getItem(CHAVE)));
  const mudar = (passo: number) => {
    const novo = passo === 0 ? NORMAL : limitar(zoom + passo);
    localStorage.setItem(CHAVE, String(novo));
    setZoom(novo);
  };
  useTeclas(evento => {
    const passo = evento.ctrlKey && !evento.altKey ? passoDaTecla(evento) : null;
    if (passo === null) return false;
    mudar(passo);
    return true;
  });
  // There is no dependency list, so the listener is replaced after each render and mudar adds to
  // the current zoom, not to an old one.
  useEffect(() => {
    const rodar = (evento: WheelEvent) => {
      if (!evento.ctrlKey) return;
      evento.preventDefault();
      mudar(evento.deltaY < 0 ? PASSO : -PASSO);
    };
    // Browsers treat wheel listeners on the window as passive by default, and preventDefault would
    // then not stop the page's own zoom.
    window.addEventListener('wheel', rodar, { passive: false });
    return () => window.removeEventListener('wheel', rodar);
  });
  return {
    zoom,
    largura: Math.round(LARGURA_DA_FOLHA * zoom) + SOBRA_DA_MOLDURA,
    diminuir: zoom > MENOR ? () => mudar(-PASSO) : null,
    aumentar: zoom < MAIOR ? () => mudar(PASSO) : null,
    voltarAoNormal: () => mudar(0),
  };
}
