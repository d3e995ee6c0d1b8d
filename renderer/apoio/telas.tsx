/*
 * Draws one scene, chosen by the cena parameter of the page's address. It gathers the scenes of
 * the sibling folders, publishes their names and steps on window, and runs the chosen one over a
 * fake PDV with that scene's script.
 */
import { createRoot } from 'react-dom/client';
import { criarPrograma } from '../aplicacao/criar-programa';
import { iniciarPrograma } from '../aplicacao/iniciar';
import { ContextoPrograma } from '../aplicacao/programa';
import type { Cena } from './cena';
import { criarPdvFalso } from './pdv-falso';
import '../kit';

// Entry of the pictures alone: the program never loads this file.

const pastas = import.meta.glob<{ cenas: Cena[] }>('../*/cenas.tsx', { eager: true });
const cenas = Object.values(pastas).flatMap(pasta => pasta.cenas);

// Set before a scene is chosen, so the list is there even when cena is absent or unknown and
// nothing is drawn.
Object.assign(window, { cenas: cenas.map(({ nome, passos = [] }) => ({ nome, passos })) });

const nome = new URLSearchParams(location.search).get('cena');
const cena = cenas.find(candidata => candidata.nome === nome);
if (cena) {
  const { pdv } = criarPdvFalso(cena.roteiro);
  const raiz = document.getElementById('raiz')!;
  // A scene with its own element gets just that, inside the program's context; without one the
  // whole program starts.
  if (cena.elemento) {
    createRoot(raiz).render(
      <ContextoPrograma value={criarPrograma(pdv)}>{cena.elemento()}</ContextoPrograma>,
    );
  } else {
    iniciarPrograma(pdv, raiz);
  }
}
