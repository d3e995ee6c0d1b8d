import { vi } from 'vitest';
import type { Falha, ServidorRetaguarda } from '../retaguarda/servidor';

/**
 * The server does what is asked, but the time for its answer runs out first: at once, and on a computer of any
 * speed. Other calls have no limit from here on.
 */
export function esgotarTempo(servidor: ServidorRetaguarda, falha: Falha = {}): void {
  let limite = new AbortController();
  vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => {
    limite = new AbortController();
    return limite.signal;
  });
  const antesDeResponder = () => limite.abort(new DOMException('', 'TimeoutError'));
  servidor.falhar({ ...falha, antesDeResponder });
}
