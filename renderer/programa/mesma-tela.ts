import { segurarTeclas } from '../kit';
import { soCodigosLidos } from './codigo-lido';
import { telaAtual } from './estado';
import type { Programa } from './programa';

/** For what comes after a wait: by then the keys may belong to another screen, or to a panel opened meanwhile. */
export function mesmaTela(p: Programa): () => boolean {
  const { overlayAberto } = p.ler();
  const tela = telaAtual(p.ler());
  return () => p.ler().overlayAberto === overlayAberto && telaAtual(p.ler()) === tela;
}

/**
 * Keys wait until the screen changes, or until the answered function is called. Unless they were meant for what is
 * there by then, only the products scanned among them go on.
 */
export function segurarAteMudar(p: Programa, eraParaEla: () => boolean): () => void {
  const aindaAqui = mesmaTela(p);
  const soltar = segurarTeclas();
  const terminar = () => {
    cancelar();
    soltar(eraParaEla() ? undefined : soCodigosLidos);
  };
  const cancelar = p.assinar(() => {
    if (!aindaAqui()) terminar();
  });
  return terminar;
}

/** Opens what a key asked for as soon as the wait is over, unless something else has opened meanwhile. */
export async function abrirDepois<T>(
  p: Programa,
  esperar: () => Promise<T>,
  abrir: (lido: T) => unknown,
): Promise<void> {
  const aindaAqui = mesmaTela(p);
  let abrindo = false;
  const terminar = segurarAteMudar(p, () => abrindo && !aindaAqui());
  try {
    const lido = await esperar();
    abrindo = aindaAqui();
    if (abrindo) await abrir(lido);
  } finally {
    terminar();
  }
}

/** Keys typed during the work are for where it leads; a question that opened meanwhile gets only scanned products. */
export async function comTeclasEmEspera<T>(
  p: Programa,
  trabalho: () => Promise<T>,
  eraParaEla = () => p.ler().overlayAberto === null,
): Promise<T> {
  const terminar = segurarAteMudar(p, eraParaEla);
  try {
    return await trabalho();
  } finally {
    terminar();
  }
}
