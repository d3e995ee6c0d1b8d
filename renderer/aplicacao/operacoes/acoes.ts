/*
 * Turns a named action into its effect, depending on which screen is up. Escape in the counter's
 * fields is dealt with first, then the list of quotes or the counter's cash screen may take the
 * action, and what is left goes to the tables of handlers.
 */
import type { AcaoAtalho } from '../../../compartilhado/atalhos';
import { acoesDoBalcao } from '../../balcao/acoes-balcao';
import { ACOES_TELA_ORCAMENTOS, acaoDoCaixaBalcao } from '../../orcamentos/acoes-caixa-balcao';
import { caixaBalcao, listaOrcamentosVisivel, modoBalcao } from '../../programa/estado';
import type { Programa } from '../../programa/programa';
import { comTeclasParaDepois } from '../../programa/teclas-para-depois';
import { acoesDaVenda } from '../../venda/operacoes/acoes-venda';
import type { FilaDeLancamentos } from '../../venda/operacoes/fila-lancamentos';
import { acoesGerais } from './acoes-gerais';

interface Despachante {
  executarAcao(acao: AcaoAtalho, evento?: KeyboardEvent): Promise<void>;
}

declare module '../../programa/programa' {
  interface Programa extends Despachante {}
}

/** The one way from a key or a clicked button to its effect. */
export function despachante(p: Programa, fila: FilaDeLancamentos): Programa['executarAcao'] {
  const doBalcao = acoesDoBalcao(p);
  const comuns = { ...acoesDaVenda(p, fila), ...acoesGerais(p, fila) };

  return async (acao, evento) => {
    const estado = p.ler();
    const balcao = modoBalcao(estado);
    const campo = evento?.target instanceof HTMLElement ? evento.target.id : null;
    // The first Escape only empties the field; with nothing typed, it goes on as an ordinary
    // action.
    if (balcao && evento?.key === 'Escape' && campo === 'entrada-venda' && estado.entrada !== '') {
      return p.mudarEntrada('');
    }
    if (balcao && evento?.key === 'Escape' && campo === 'vendedor-balcao') {
      return comTeclasParaDepois(p, p.desistirDoVendedor);
    }
    if (listaOrcamentosVisivel(estado)) {
      // The list's own actions end here even when no list is registered; others fall through to
      // the tables.
      if (ACOES_TELA_ORCAMENTOS.has(acao)) return estado.listaDeOrcamentos?.executar(acao);
    } else if (caixaBalcao(estado) && (await acaoDoCaixaBalcao(p, acao))) {
      return;
    }
    // In counter mode its own handler wins over the common one. An action found in neither table
    // does nothing.
    await ((balcao && doBalcao[acao]) || comuns[acao])?.(evento);
  };
}
