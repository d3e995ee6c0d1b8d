/*
 * Shows how long the oldest note has been in contingency, as a line of text and as a badge that
 * opens the notes. Both measure the age with the same ticking hook, so they change by themselves
 * while the page stands still. The badge first rules out states with no deadline and only then
 * starts the clock.
 */
import { useEffect, useState } from 'react';
import type { EstadoFiscal } from '../../compartilhado/api';
import {
  HORAS_ALERTA_CONTINGENCIA,
  HORAS_LIMITE_CONTINGENCIA,
} from '../../compartilhado/fiscal/apresentacao';
import { Etiqueta, manterFoco } from '../kit';

/** Redraws every second, so that a deadline shows when it comes. */
function useHorasDesde(instante: string): number {
  // Date.now is handed over as a function, so React calls it only for the first render.
  const [agora, setAgora] = useState(Date.now);
  useEffect(() => {
    const relogio = setInterval(() => setAgora(Date.now()), 1000);
    return () => clearInterval(relogio);
  }, []);
  return (agora - Date.parse(instante)) / 3_600_000;
}

export function PrazoContingencia({ desde }: { desde: string }) {
  const horas = useHorasDesde(desde);
  // Held at 0 once the limit is passed, which is what switches the text: 24.2 h gives 0, 21.5 h
  // gives 2.5.
  const restam = Math.max(0, HORAS_LIMITE_CONTINGENCIA - horas);
  return (
    <small>
      {restam === 0
        ? 'A nota mais antiga passou das 24 horas. Chame o responsável pela loja.'
        : `A nota mais antiga tem ${horas.toFixed(1)}h; restam ${restam.toFixed(1)}h do prazo legal.`}
    </small>
  );
}

interface PropsBadgeFiscal {
  estado: EstadoFiscal;
  aoAbrir: () => void;
}

/** Only the last hours of the deadline are worth a place above the sale. */
export function BadgeFiscal({ estado, aoAbrir }: PropsBadgeFiscal) {
  // The hook sits in PertoDoPrazo, because a hook may not come after an early return like this
  // one.
  if (!estado.configurado || !estado.contingenciaMaisAntiga) return null;
  return <PertoDoPrazo estado={estado} desde={estado.contingenciaMaisAntiga} aoAbrir={aoAbrir} />;
}

function PertoDoPrazo({ estado, desde, aoAbrir }: PropsBadgeFiscal & { desde: string }) {
  if (useHorasDesde(desde) < HORAS_ALERTA_CONTINGENCIA) return null;
  // Rejected notes come before waiting ones: with one of each, only the rejected one is counted in
  // the badge.
  const { emContingencia, rejeitadas, pendentes } = estado;
  return (
    <Etiqueta
      tom="erro"
      icone="relogio"
      titulo={emContingencia ? 'CONTINGÊNCIA' : 'Notas fiscais'}
      detalhe={`${rejeitadas > 0 ? `${rejeitadas} rejeitada(s)` : `${pendentes} pendente(s)`} - Ctrl+N`}
      title="Ctrl+N abre as notas deste terminal"
      tabIndex={-1}
      onMouseDown={manterFoco}
      onClick={aoAbrir}
    />
  );
}
