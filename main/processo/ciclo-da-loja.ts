import type { Contexto } from '../contexto';
import { enfileirarOrcamentosNaRetaguarda } from '../servicos/pedidos/orcamentos-retaguarda';

const INTERVALO_MS = 20_000;

/** Keeps this terminal, the store server and what the back office knows of the quotes in step. Answers what ends it. */
export function iniciarCicloDaLoja(ctx: Contexto, intervaloMs = INTERVALO_MS): () => void {
  // A failure is answered to whoever starts a quote, and the next call tries again.
  void ctx.pedidos.inicializarNumeracao().catch(() => {});
  const rodar = () => {
    try {
      varrerOrcamentos(ctx);
    } catch (erro) {
      console.error('Falha ao enfileirar os orçamentos do balcão:', erro);
    }
    void ctx.pedidos.sincronizarLoja();
  };
  // At once: what was sold since a copy was made, or before the power failed, would be sold again.
  rodar();
  const relogio = setInterval(rodar, intervaloMs).unref();
  return () => clearInterval(relogio);
}

export function varrerOrcamentos({ banco, fila, terminalId, clienteLoja }: Contexto): number {
  return enfileirarOrcamentosNaRetaguarda(banco, fila, terminalId, clienteLoja.configurado());
}
