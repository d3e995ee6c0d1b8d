import type { Resposta } from '../../compartilhado/api';
import type { Programa } from '../programa/programa';

/**
 * For what ends in a fresh start as another store's program, or another register's counter: a sale that somebody began
 * meanwhile would stop the change, or be lost to it.
 */
export async function semSair<T>(p: Programa, trocar: () => Promise<Resposta<T>>): Promise<Resposta<T>> {
  let trocou = false;
  p.mudar({ trocandoDeLoja: true });
  try {
    const resposta = await trocar();
    trocou = resposta.ok;
    return resposta;
  } finally {
    if (!trocou) p.mudar({ trocandoDeLoja: false });
  }
}
