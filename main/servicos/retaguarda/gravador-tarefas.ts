import { type Banco, emTransacao } from '../../dados/conexao';
import { comoRegistro } from '../../util/leitura';
import { contarSaldosGravados, saldosGravados } from '../ligacao-retaguarda/saldo-devedor';
import { aplicarDescida, type ContextoDescida } from './catalogo';
import { temMais } from './catalogo/tem-mais';
import { aplicarHistoricoRestaurado } from './pagina-historico';

type Resposta = Record<string, unknown>;

/**
 * What an answer of the back office can become, each whole or not at all. Beside a sale, `ceder` is called before
 * each record: it may throw, to give way, and nothing is written.
 */
const TAREFAS = {
  /** Null when it has to be asked for again: a customer may have paid since. */
  descida(
    banco: Banco,
    resposta: Resposta,
    { saldosAntes, ...contexto }: ContextoDescida & { saldosAntes: number },
    ceder?: () => void,
  ) {
    if (saldosGravados(banco) !== saldosAntes) return null;
    const { lotes, cursores } = resposta;
    const resultado = aplicarDescida(banco, comoRegistro(lotes), comoRegistro(cursores), contexto, ceder);
    if (resultado.porEntidade.some(({ entidade }) => entidade === 'cliente')) contarSaldosGravados(banco);
    return { ...resultado, temMais: temMais(resposta) };
  },

  /** A back office that doesn't know the question yet is asked again in the next cycle. */
  historico(banco: Banco, pagina: Resposta, terminalId: string, ceder?: () => void) {
    return pagina.versao === 1 ? aplicarHistoricoRestaurado(banco, pagina, terminalId, ceder) : 0;
  },
};

export interface PedidoDeGravacao {
  tarefa: Tarefa;
  corpo: Uint8Array;
  contexto: unknown;
  /** Who asked the back office: every pairing makes another one. */
  dispositivoId: string;
}

/** The terminal may have been paired anew since the question, and a thread hears of no stop. */
export function realizar(
  banco: Banco,
  { tarefa, contexto, dispositivoId }: Omit<PedidoDeGravacao, 'corpo'>,
  resposta: Resposta,
  ceder?: () => void,
): unknown {
  return emTransacao(banco, () => {
    const atual = banco.prepare('SELECT dispositivo_id FROM identidade_terminal').pluck().get();
    if (atual !== undefined && atual !== dispositivoId) {
      throw new Error('Este caixa foi pareado de novo enquanto a resposta vinha.');
    }
    return TAREFAS[tarefa](banco, resposta, contexto as never, ceder);
  });
}

export type Tarefa = keyof typeof TAREFAS;
export type Contexto<T extends Tarefa> = Parameters<(typeof TAREFAS)[T]>[2];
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
