import type { ApiPdv } from '../compartilhado/api';
import { iniciarPrograma } from './aplicacao/iniciar';
import './kit';

declare global {
  interface Window {
    /** The page's one way out, put there before this script runs. */
    pdv: ApiPdv;
  }
}

const raiz = document.getElementById('raiz');
if (!raiz) throw new Error('Elemento raiz não encontrado');
iniciarPrograma(window.pdv, raiz);
