/*
 * Ties the identity, counter and store connection functions to one process object, so that the
 * window's side calls them without knowing it. Nothing is read while the object is built: each
 * call passes the process as it stands then.
 */
import type { PontesIdentidade } from '../ipc';
import {
  conexaoDaLoja,
  definirInicioComWindows,
  procurarCaixasDoBalcao,
  trocarCaixaDoBalcaoDaRede,
  trocarDeLojaDoCaixa,
} from './conexao-loja';
import type { Processo } from './estado';
import { estadoDaIdentidade, parear } from './identidade';
import { ligacaoDoBalcao, ligarEsteBalcao, testarBalcao } from './ligacao-balcao';

/** What the window may ask for with or without a context: pairing, the counter's link, the store connection. */
export function criarPontesIdentidade(processo: Processo): PontesIdentidade {
  return {
    estado: () => estadoDaIdentidade(processo),
    // Without a context, or when its check yields null or undefined, the answer falls back to the
    // plain identity state.
    conferir: async () => processo.ctx?.identidade.conferir() ?? estadoDaIdentidade(processo),
    parear: (urlRetaguarda, codigo) => parear(processo, urlRetaguarda, codigo),
    ligacaoBalcao: () => ligacaoDoBalcao(processo),
    testarBalcao,
    // The three connection values travel as one object, while the operator stays a separate
    // argument.
    ligarBalcao: (endereco, chave, nome, operador) =>
      ligarEsteBalcao(processo, { endereco, chave, nome }, operador),
    conexaoLer: () => conexaoDaLoja(processo),
    conexaoIniciarComWindows: ativo => definirInicioComWindows(processo, ativo),
    conexaoTrocarDeLoja: entrada => trocarDeLojaDoCaixa(processo, entrada),
    conexaoProcurarCaixasDoBalcao: () => procurarCaixasDoBalcao(processo),
    conexaoTrocarCaixaDoBalcao: entrada => trocarCaixaDoBalcaoDaRede(processo, entrada),
  };
}
