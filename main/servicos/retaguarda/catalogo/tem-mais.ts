/*
 * Tells whether the back office holds more than it sent: a flag is `true`, directly or inside an
 * object, or some batch is full. With `limiteLote` 500, a list of 500 means more and one of 499
 * does not.
 */
import { comoRegistro } from '../../../util/leitura';

const SINAIS_DE_MAIS = ['temMais', 'haMais', 'hasMore', 'maisPendentes'];

/** Back offices of several ages say it in several ways. */
export function temMais(resposta: Record<string, unknown>): boolean {
  const anunciado = SINAIS_DE_MAIS.some(sinal => {
    const valor = resposta[sinal];
    return valor === true || (typeof valor === 'object' && Object.values(valor ?? {}).includes(true));
  });
  if (anunciado) return true;
  const { limiteLote, lotes } = resposta;
  return (
    typeof limiteLote === 'number' &&
    limiteLote > 0 &&
    Object.values(comoRegistro(lotes)).some(lote => Array.isArray(lote) && lote.length >= limiteLote)
  );
}
