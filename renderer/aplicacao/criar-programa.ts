/*
 * Assembles the one program object of the page. The core is made over the bridge first, then each
 * group of operations is built around a reference to it, and the groups are merged into that same
 * object at the end. The launch queue and the launches are made once here and handed to the groups
 * that share them, so product entry and the key dispatcher work on one queue.
 */
import type { ApiPdv } from '../../compartilhado/api';
import { operacoesDaSessao } from '../acesso/sessao';
import { operacoesDoDav } from '../balcao/dav';
import { entradaDoBalcao } from '../balcao/entrada-balcao';
import { operacoesDaGravacao } from '../balcao/gravacao';
import { operacoesDaLiberacao } from '../liberacao/operacoes';
import { operacoesDosOrcamentos } from '../orcamentos/operacoes';
import { criarNucleo } from '../programa/nucleo';
import type { Nucleo, Programa } from '../programa/programa';
import { operacoesDaEntrada } from '../venda/operacoes/entrada';
import { criarFilaDeLancamentos } from '../venda/operacoes/fila-lancamentos';
import { criarLancamentos } from '../venda/operacoes/lancamento';
import { operacoesDaVenda } from '../venda/operacoes/venda';
import { despachante } from './operacoes/acoes';
import { operacoesDoCodigoLido } from './operacoes/codigo-lido';
import { operacoesComuns } from './operacoes/comuns';

/** Builds the page's program over the bridge. The operations call one another through it. */
export function criarPrograma(pdv: ApiPdv): Programa {
  const nucleo = criarNucleo(pdv);
  // The cast runs ahead of the contents: until the assign at the end, only the core's members are
  // there. A group may keep this reference while it is built, but has to look up its sibling
  // operations when they are called.
  const programa = nucleo as Programa;
  const fila = criarFilaDeLancamentos(programa);
  const lancamentos = criarLancamentos(programa, fila);
  const operacoes: Omit<Programa, keyof Nucleo> = {
    ...operacoesComuns(programa),
    ...operacoesDaLiberacao(programa),
    ...operacoesDaSessao(programa),
    ...operacoesDaVenda(programa),
    ...operacoesDosOrcamentos(programa),
    ...operacoesDoDav(programa),
    ...operacoesDaGravacao(programa),
    ...operacoesDaEntrada(programa, fila, lancamentos, entradaDoBalcao(programa, lancamentos)),
    ...operacoesDoCodigoLido(programa),
    executarAcao: despachante(programa, fila),
  };
  // Fills the object the groups already hold; a spread into a new one would leave them with a core
  // that has no operations.
  return Object.assign(nucleo, operacoes);
}
