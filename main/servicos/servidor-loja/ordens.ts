import { type RespostaDaRede, recusar } from './resposta';

const LEMBRAR_MS = 3_600_000;

/**
 * The last word of each terminal on each quote. The network may deliver what a terminal gave up long ago, after its
 * newer word. Each terminal numbers what it says; the clocks of two are never compared. What is on its way dies with
 * this program, so that nothing of this has to outlive it.
 */
export class OrdensRecebidas {
  /** By quote and terminal, the one that spoke last at the end. */
  private readonly palavras = new Map<string, { ordem: number; em: number }>();

  /** Null when it may be done. Terminals of earlier versions don't number. */
  recusaDe(davId: string, terminalId: string, ordem: unknown): RespostaDaRede | null {
    if (!davId || !terminalId || typeof ordem !== 'number') return null;
    const agora = performance.now();
    for (const [antiga, { em }] of this.palavras) {
      if (agora - em < LEMBRAR_MS) break;
      this.palavras.delete(antiga);
    }
    const chave = JSON.stringify([davId, terminalId]);
    const maior = this.palavras.get(chave)?.ordem ?? ordem;
    if (ordem < maior) return recusar(409, 'Este terminal já mandou uma versão mais nova deste DAV');
    this.palavras.delete(chave);
    this.palavras.set(chave, { ordem, em: agora });
    return null;
  }
}
