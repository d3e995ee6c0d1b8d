import { telaAtual } from '../estado';
import type { Programa } from '../programa';

/** For what comes after a wait: by then the keys may belong to another screen, or to a panel opened meanwhile. */
export function mesmaTela(p: Programa): () => boolean {
  const { overlayAberto } = p.ler();
  const tela = telaAtual(p.ler());
  return () => p.ler().overlayAberto === overlayAberto && telaAtual(p.ler()) === tela;
}
