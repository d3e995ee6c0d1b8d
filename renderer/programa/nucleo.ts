/*
 * Keeps the window's state in one closure variable and tells the subscribers after each change.
 * Notices and overlays are part of that state, so they too appear and go through `mudar`.
 */
import type { ApiPdv } from '../../compartilhado/api';
import { ESTADO_INICIAL, type EstadoDaTela } from './estado';
import type { Nucleo } from './programa';
import { textoDaFalha } from './tentar';

const DURACAO_DO_AVISO_MS = 4000;

export function criarNucleo(pdv: ApiPdv): Nucleo {
  let estado: EstadoDaTela = ESTADO_INICIAL;
  let fimDoAviso: ReturnType<typeof setTimeout> | undefined;
  const ouvintes = new Set<() => void>();

  const mudar = (parte: Partial<EstadoDaTela>) => {
    estado = { ...estado, ...parte };
    // Walks a copy, since a listener may unsubscribe or add another while it is told: one added
    // now waits for the next change.
    for (const ouvinte of [...ouvintes]) ouvinte();
  };
  const avisarNaTela: Nucleo['avisarNaTela'] = (texto, tipo = 'informacao') => {
    // Without this, a notice shown 3 s after another would vanish after 1 s, by the earlier timer.
    clearTimeout(fimDoAviso);
    fimDoAviso = setTimeout(() => mudar({ aviso: null }), DURACAO_DO_AVISO_MS);
    mudar({ aviso: { texto, tipo } });
  };
  const fecharOverlay = () => mudar({ overlayAberto: null, buscaClienteAberta: false });
  return {
    pdv,
    ler: () => estado,
    mudar,
    assinar(ouvinte) {
      ouvintes.add(ouvinte);
      return () => ouvintes.delete(ouvinte);
    },
    avisarNaTela,
    abrirOverlay: overlayAberto => mudar({ overlayAberto }),
    fecharOverlay,
    fecharSeAberto(overlay) {
      if (estado.overlayAberto === overlay) fecharOverlay();
    },
    async executar(trabalho) {
      try {
        await trabalho();
      } catch (erro) {
        avisarNaTela(textoDaFalha(erro), 'erro');
      }
    },
  };
}
