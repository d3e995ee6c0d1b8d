import { useRef } from 'react';
import { usePrograma } from '../aplicacao/programa';

/** Confirming twice before the answer confirms once; a call that breaks off becomes a notice. */
export function useUmaPorVez(): (trabalho: () => Promise<unknown>) => void {
  const p = usePrograma();
  const emAndamento = useRef(false);
  return trabalho => {
    if (emAndamento.current) return;
    emAndamento.current = true;
    void p.executar(trabalho).then(() => {
      emAndamento.current = false;
    });
  };
}
