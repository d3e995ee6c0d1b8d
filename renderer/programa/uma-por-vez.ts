import { useRef } from 'react';
import type { EscolhaDeTeclas } from '../kit';
import { mesmaTela } from './mesma-tela';
import { usePrograma } from './programa';
import { comTeclasParaDepois } from './teclas-para-depois';

/**
 * Confirming twice before the answer confirms once; a call that breaks off becomes a notice. The keys that follow are
 * for what comes after the panel: while it stays, it has refused. One whose answer comes from outside can be left
 * meanwhile.
 */
export function useUmaPorVez({
  respondeDeFora = false,
} = {}): (trabalho: () => Promise<unknown>, escolher?: EscolhaDeTeclas) => void {
  const p = usePrograma();
  const emAndamento = useRef(false);
  return (trabalho, escolher) => {
    if (emAndamento.current) return;
    emAndamento.current = true;
    const aindaAqui = mesmaTela(p);
    const espera = {
      eraParaEla: () => !aindaAqui(),
      escolher,
      guardarRecusa: true,
      ...(respondeDeFora && { aoDesistir: () => false }),
    };
    void p
      .executar(() => comTeclasParaDepois(p, trabalho, espera))
      .then(() => {
        emAndamento.current = false;
      });
  };
}
