import { telaAtual } from './estado';
import type { Programa } from './programa';

/** For what comes after a wait: by then the keys may belong to another screen, or to a panel opened meanwhile. */
export function mesmaTela(p: Programa): () => boolean {
  const { overlayAberto, buscaClienteAberta } = p.ler();
  const tela = telaAtual(p.ler());
  return () => {
    const agora = p.ler();
    return (
      agora.overlayAberto === overlayAberto &&
      agora.buscaClienteAberta === buscaClienteAberta &&
      telaAtual(agora) === tela
    );
  };
}
