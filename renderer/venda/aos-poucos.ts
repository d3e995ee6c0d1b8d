import { type UIEvent, useState } from 'react';

const LINHAS = 60;

/**
 * Orders that nobody takes up again add up to thousands, and drawing them all takes longer than a scan: so
 * many at first, and more as the operator goes down.
 */
export function useAosPoucos<T>(lista: T[], destaque = 0) {
  const [linhas, setLinhas] = useState(LINHAS);
  const desenhados = lista.slice(0, Math.max(linhas, destaque + LINHAS));
  const aoRolar = ({ currentTarget }: UIEvent<HTMLElement>) => {
    const { scrollTop, clientHeight, scrollHeight } = currentTarget;
    if (scrollTop + 2 * clientHeight > scrollHeight) setLinhas(desenhados.length + LINHAS);
  };
  return { desenhados, aoRolar };
}
