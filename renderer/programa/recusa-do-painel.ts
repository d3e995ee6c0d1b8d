import { useRef, useState } from 'react';
import type { AvisoNaTela, TipoAviso } from '../kit';
import { usePrograma } from './programa';

export interface RecusaDoPainel {
  recusar(texto: string, tipo?: TipoAviso): void;
  fecharAceito(): void;
}

/** The refusal of an earlier try leaves with the panel: beside the accepted value it would look like its own. */
export function useRecusaDoPainel(): RecusaDoPainel {
  const p = usePrograma();
  const [aberto] = useState(() => p.ler().overlayAberto);
  const recusa = useRef<AvisoNaTela | null>(null);
  return {
    recusar(texto, tipo = 'erro') {
      p.avisarNaTela(texto, tipo);
      recusa.current = p.ler().aviso;
    },
    fecharAceito() {
      if (recusa.current && p.ler().aviso === recusa.current) p.mudar({ aviso: null });
      p.fecharSeAberto(aberto);
    },
  };
}
