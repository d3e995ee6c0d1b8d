/*
 * Starts the page: builds the program, renders the component tree with it as context, then starts
 * the colours, the watchers and the readings. Each of these hands back its own ending, and the
 * function returned to the caller runs them together.
 */
import { createRoot } from 'react-dom/client';
import type { ApiPdv } from '../../compartilhado/api';
import { ContextoPrograma } from '../programa/programa';
import { Aplicacao } from './aplicacao';
import { criarPrograma } from './criar-programa';
import { iniciarCores } from './inicio/cores';
import { iniciarLeituras } from './inicio/leituras';
import { iniciarVigias } from './inicio/vigias';
import { calarNavegador } from './teclado';

/** Draws the program into an element; the answer ends it with its timers and subscriptions. */
export function iniciarPrograma(pdv: ApiPdv, raiz: HTMLElement): () => void {
  const programa = criarPrograma(pdv);
  const pagina = createRoot(raiz);
  pagina.render(
    <ContextoPrograma value={programa}>
      <Aplicacao />
    </ContextoPrograma>,
  );
  const fins = [calarNavegador(), iniciarCores(programa), iniciarVigias(programa), iniciarLeituras(programa)];
  // The subscriptions and timers end first, so none of them is left changing state for a tree that
  // is already gone.
  return () => {
    for (const fim of fins) fim();
    pagina.unmount();
  };
}
