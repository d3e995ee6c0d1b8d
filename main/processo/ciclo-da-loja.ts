import type { Contexto } from '../contexto';

const INTERVALO_MS = 20_000;

/** Keeps this terminal and the store server in step. Answers what ends it. */
export function iniciarCicloDaLoja({ pedidos }: Contexto): () => void {
  // A failure is answered to whoever starts a quote, and the next call tries again.
  void pedidos.inicializarNumeracao().catch(() => {});
  const relogio = setInterval(() => void pedidos.sincronizarLoja(), INTERVALO_MS).unref();
  return () => clearInterval(relogio);
}
