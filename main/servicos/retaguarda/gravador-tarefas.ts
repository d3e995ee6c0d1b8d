import type { Banco } from '../../dados/conexao';
import { comoRegistro } from '../../util/leitura';
import { aplicarDescida, type ContextoDescida } from './catalogo';
import { temMais } from './catalogo/tem-mais';
import { aplicarHistoricoRestaurado } from './pagina-historico';

type Resposta = Record<string, unknown>;

/** What an answer of the back office can become, each whole or not at all. */
export const TAREFAS = {
  /** With `indexar` off the product search still has to be brought up to date. */
  descida(banco: Banco, resposta: Resposta, contexto: ContextoDescida, indexar = true) {
    const { lotes, cursores } = resposta;
    const resultado = aplicarDescida(banco, comoRegistro(lotes), comoRegistro(cursores), contexto, indexar);
    return { ...resultado, temMais: temMais(resposta) };
  },

  /** A back office that doesn't know the question yet is asked again in the next cycle. */
  historico(banco: Banco, pagina: Resposta, terminalId: string) {
    return pagina.versao === 1 ? aplicarHistoricoRestaurado(banco, pagina, terminalId) : 0;
  },
};

export type Tarefa = keyof typeof TAREFAS;
export type Resultado<T extends Tarefa> = ReturnType<(typeof TAREFAS)[T]>;

export function lerResposta(corpo: Uint8Array): Resposta {
  return comoRegistro(JSON.parse(Buffer.from(corpo).toString()));
}
