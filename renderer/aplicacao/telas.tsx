/*
 * Draws the one scene named by the cena query parameter, either as a lone element inside the
 * program context or as the whole program over a scripted back end.
 */
import { createRoot } from 'react-dom/client';
import type { Cena } from '../apoio/cena';
import { criarPdvFalso } from '../apoio/pdv-falso';
import { ContextoPrograma } from '../programa/programa';
import { criarPrograma } from './criar-programa';
import { iniciarPrograma } from './iniciar';
import '../kit';

// Entry of the pictures alone: the program never loads this file.

const pastas = import.meta.glob<{ cenas: Cena[] }>('../*/cenas.tsx', { eager: true });
const cenas = Object.values(pastas).flatMap(pasta => pasta.cenas);

Object.assign(window, { cenas: cenas.map(({ nome, passos = [] }) => ({ nome, passos })) });

const nome = new URLSearchParams(location.search).get('cena');
/**
 * Names must be unique across all folders, because find takes the first match. An unknown or
 * absent name draws nothing.
 */
const cena = cenas.find(candidata => candidata.nome === nome);
if (cena) {
  const { pdv } = criarPdvFalso(cena.roteiro);
  const raiz = document.getElementById('raiz')!;
  if (cena.elemento) {
    createRoot(raiz).render(
      <ContextoPrograma value={criarPrograma(pdv)}>{cena.elemento()}</ContextoPrograma>,
    );
  } else {
    iniciarPrograma(pdv, raiz);
  }
}
