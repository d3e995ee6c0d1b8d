import { type RespostaDaRede, recusar } from './resposta';

const LEMBRAR_MS = 3_600_000;

interface Palavra {
  ordem: number;
  em: number;
  /** The items as this terminal last took or left them here. */
  visto: string | null;
}

/**
 * The last word of each terminal on each quote. The network may deliver what a terminal gave up long ago, after its
 * newer word. Each terminal numbers what it says; the clocks of two are never compared. What is on its way dies with
 * this program, so that nothing of this has to outlive it.
 */
export class OrdensRecebidas {
  /** By quote and terminal, the one that spoke last at the end. */
  private readonly palavras = new Map<string, Palavra>();

  /** Null when it may be done. Terminals of earlier versions don't number. */
  recusaDe(davId: string, terminalId: string, ordem: unknown): RespostaDaRede | null {
    if (!davId || !terminalId || typeof ordem !== 'number') return null;
    const agora = performance.now();
    for (const [antiga, { em }] of this.palavras) {
      if (agora - em < LEMBRAR_MS) break;
      this.palavras.delete(antiga);
    }
    const chave = chaveDe(davId, terminalId);
    const { ordem: maior, visto } = this.palavras.get(chave) ?? { ordem, visto: null };
    if (ordem < maior) return recusar(409, 'Este terminal já mandou uma versão mais nova deste DAV');
    this.palavras.delete(chave);
    this.palavras.set(chave, { ordem, em: agora, visto });
    return null;
  }

  visto(davId: string, terminalId: string): string | null {
    return this.palavras.get(chaveDe(davId, terminalId))?.visto ?? null;
  }

  viu(davId: string, terminalId: string, itensJson: string): void {
    const palavra = this.palavras.get(chaveDe(davId, terminalId));
    if (palavra) palavra.visto = itensJson;
  }
}

const chaveDe = (...partes: string[]) => JSON.stringify(partes);
