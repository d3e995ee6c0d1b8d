import { createRoot } from 'react-dom/client';
import type { Cena } from './cena';
import { criarPdvFalso } from './pdv-falso';
import '../kit';

// Entry of the pictures alone: the program never loads this file.

const pastas = import.meta.glob<{ cenas: Cena[] }>('../*/cenas.tsx', { eager: true });
const cenas = Object.values(pastas).flatMap(pasta => pasta.cenas);

Object.assign(window, { cenas: cenas.map(({ nome, passos = [] }) => ({ nome, passos })) });

const nome = new URLSearchParams(location.search).get('cena');
const cena = cenas.find(candidata => candidata.nome === nome);
if (cena) {
  const { pdv } = criarPdvFalso(cena.roteiro);
  Object.assign(window, { pdv });
  const raiz = createRoot(document.getElementById('raiz')!);
  raiz.render(cena.elemento?.());
}
