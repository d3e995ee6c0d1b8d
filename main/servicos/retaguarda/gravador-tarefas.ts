import { type Banco, emTransacao } from '../../dados/conexao';
import { comoRegistro } from '../../util/leitura';
import { aplicarDescida, type ContextoDescida } from './catalogo';
import { temMais } from './catalogo/tem-mais';
import { aplicarHistoricoRestaurado } from './pagina-historico';

type Resposta = Record<string, unknown>;

/**
 * What an answer of the back office can become, each whole or not at all. Beside a sale, `ceder` is called before
 * each record: it may throw, to give way, and nothing is written.
 */
export const TAREFAS = {
  descida(banco: Banco, resposta: Resposta, contexto: ContextoDescida, ceder?: () => void) {
    const { lotes, cursores } = resposta;
    const resultado = doMesmoTerminal(banco, 'organizacao_id', contexto.organizacaoId, () =>
      aplicarDescida(banco, comoRegistro(lotes), comoRegistro(cursores), contexto, ceder),
    );
    return { ...resultado, temMais: temMais(resposta) };
  },

  /** A back office that doesn't know the question yet is asked again in the next cycle. */
  historico(banco: Banco, pagina: Resposta, terminalId: string, ceder?: () => void) {
    if (pagina.versao !== 1) return 0;
    return doMesmoTerminal(banco, 'terminal_id', terminalId, () =>
      aplicarHistoricoRestaurado(banco, pagina, terminalId, ceder),
    );
  },
};

/** The terminal may have passed to another company since the question, and a thread hears of no stop. */
function doMesmoTerminal<T>(
  banco: Banco,
  coluna: 'organizacao_id' | 'terminal_id',
  esperado: string,
  gravar: () => T,
): T {
  return emTransacao(banco, () => {
    const atual = banco.prepare(`SELECT ${coluna} FROM identidade_terminal`).pluck().get() ?? esperado;
    if (atual !== esperado) throw new Error('Este caixa foi pareado de novo enquanto a resposta vinha.');
    return gravar();
  });
}

export type Tarefa = keyof typeof TAREFAS;
export type Resultado<T extends Tarefa> = ReturnType<(typeof TAREFAS)[T]>;

/** A proxy may close in the middle of an answer as if it ended there. */
export const RESPOSTA_CORTADA = 'A resposta da retaguarda não chegou inteira.';

export function lerResposta(corpo: Uint8Array): Resposta {
  try {
    return comoRegistro(JSON.parse(Buffer.from(corpo).toString()));
  } catch {
    throw new Error(RESPOSTA_CORTADA);
  }
}
