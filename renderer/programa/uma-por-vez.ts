import { useRef } from 'react';
import { segurarAteMudar } from './mesma-tela';
import { usePrograma } from './programa';

/**
 * Confirming twice before the answer confirms once; a call that breaks off becomes a notice. The keys that follow are
 * for the screen below. A panel whose answer comes from outside can be left meanwhile, so it holds no keys.
 */
export function useUmaPorVez({ respondeDeFora = false } = {}): (trabalho: () => Promise<unknown>) => void {
  const p = usePrograma();
  const emAndamento = useRef(false);
  return trabalho => {
    if (emAndamento.current) return;
    emAndamento.current = true;
    const terminar = respondeDeFora ? undefined : segurarAteMudar(p, () => p.ler().overlayAberto === null);
    void p.executar(trabalho).then(() => {
      emAndamento.current = false;
      terminar?.();
    });
  };
}
