import type { ApiPdv } from '../../compartilhado/api';
import { criarNucleo, type Nucleo } from './nucleo';
import { despachante } from './operacoes/acoes';
import { operacoesComuns } from './operacoes/comuns';
import { operacoesDoDav } from './operacoes/dav';
import { operacoesDaEntrada } from './operacoes/entrada';
import { criarFilaDeLancamentos } from './operacoes/fila-lancamentos';
import { criarLancamentos } from './operacoes/lancamento';
import { operacoesDosOrcamentos } from './operacoes/orcamentos';
import { operacoesDaSessao } from './operacoes/sessao';
import { operacoesDaVenda } from './operacoes/venda';
import type { Programa } from './programa';

/** Builds the page's program over the bridge. The operations call one another through it. */
export function criarPrograma(pdv: ApiPdv): Programa {
  const nucleo = criarNucleo(pdv);
  const programa = nucleo as Programa;
  const fila = criarFilaDeLancamentos(programa);
  const operacoes: Omit<Programa, keyof Nucleo> = {
    ...operacoesComuns(programa),
    ...operacoesDaSessao(programa),
    ...operacoesDaVenda(programa),
    ...operacoesDosOrcamentos(programa),
    ...operacoesDoDav(programa),
    ...operacoesDaEntrada(programa, fila, criarLancamentos(programa, fila)),
    executarAcao: despachante(programa, fila),
  };
  return Object.assign(nucleo, operacoes);
}
