/*
 * Serves the counters from the store server's database: it stores their requests, takes the
 * decisions made on them and lists them back. Each row carries the terminal it came from, and that
 * origin is compared before a decision is written or a request's id is answered. Bodies arrive
 * untyped, so every field is read defensively before it reaches a row.
 */
import { type Banco, preparar } from '../../dados/conexao';
import { agoraIso } from '../../util/identificadores';
import { comoRegistro } from '../../util/leitura';
import { textoOuNulo } from './envio';
import { fiscalAtivo } from './fiscais';
import {
  daquiA,
  inserirPedido,
  type LinhaLiberacao,
  lerPedido,
  registrarDecisaoLocal,
  TIMEOUT_ESTIMADO_MS,
} from './modelo';

const DIA_MS = 24 * 60 * 60 * 1000;

/** Keeps a counter's request under the counter's own id and answers that id; a resend finds it there. */
export function registrarPedidoDoBalcao(
  banco: Banco,
  terminalId: string,
  nomeBalcao: string,
  corpo: unknown,
): string {
  const pedido = comoRegistro(corpo);
  const id = textoOuNulo(pedido.pedidoLocalId);
  const acao = textoOuNulo(pedido.acaoCodigo);
  if (!id || !acao) throw new Error('Pedido de liberação inválido.');
  // Rounding is needed because 19.9 * 100 gives 1989.9999999999998, which must become 1990. A
  // value that is no number ends as 0 below.
  const centavos = Math.round(Number(pedido.valor ?? 0) * 100);
  const operador = Number(pedido.operadorCodigo);
  // The counter's name is spread last, so it replaces a `balcao` sent in the context; with no
  // name, nothing is added.
  inserirPedido(banco, {
    id,
    acao,
    cliente_id: textoOuNulo(pedido.clienteId),
    valor_centavos: Number.isSafeInteger(centavos) ? centavos : 0,
    motivo: (textoOuNulo(pedido.motivo) ?? 'Pedido do balcão').slice(0, 300),
    contexto_json: JSON.stringify({
      ...comoRegistro(pedido.contexto),
      ...(nomeBalcao && { balcao: nomeBalcao }),
    }),
    criado_em: agoraIso(),
    expira_em: daquiA(TIMEOUT_ESTIMADO_MS),
    origem_terminal_id: terminalId,
    operador_codigo: Number.isSafeInteger(operador) && operador > 0 ? operador : null,
  });
  // The insert skips a known id silently, so only reading the row back tells a resend from an id
  // that another terminal holds. In the second case the stored row stays as it was.
  if (lerPedido(banco, id)?.origem_terminal_id !== terminalId) {
    throw new Error('Pedido de liberação de outro terminal.');
  }
  return id;
}

/** The counter checked the PIN against the same hash; only who holds the store key gets here. */
export function registrarDecisaoDoBalcao(banco: Banco, terminalId: string, corpo: unknown): string {
  const { pedidoLocalId, fiscalId, decididoEmLocal } = comoRegistro(corpo);
  const pedido = lerPedido(banco, textoOuNulo(pedidoLocalId) ?? '');
  // An unknown id and another terminal's request get the same answer.
  if (pedido?.origem_terminal_id !== terminalId) {
    throw new Error('Pedido de liberação não encontrado neste caixa.');
  }
  const fiscal = fiscalAtivo(banco, fiscalId);
  if (!fiscal) throw new Error('Fiscal não encontrado neste caixa.');
  // The counter's own instant is kept when it sends one, since the decision may arrive long after
  // the PIN was typed. For a request already decided the update changes nothing, and the id is
  // answered all the same.
  registrarDecisaoLocal(banco, pedido.id, fiscal, textoOuNulo(decididoEmLocal) ?? agoraIso());
  return pedido.id;
}

/** The same entries that the back office gives a register. */
export function listarDoBalcao(banco: Banco, terminalId: string) {
  // Covers the last 24 hours, newest first; `rowid` settles the order of requests made in the same
  // millisecond.
  const linhas = preparar<LinhaLiberacao>(
    banco,
    `select * from liberacao_pedido where origem_terminal_id = ? and criado_em > ?
     order by criado_em desc, rowid desc limit 50`,
  ).all(terminalId, daquiA(-DIA_MS));
  return linhas.map(linha => ({
    pedidoLocalId: linha.id,
    status: linha.status,
    expiraEm: linha.expira_em,
    decididoEm: linha.decidido_em,
    decididoPorNome: linha.decidido_por,
    justificativa: linha.justificativa,
    canal: linha.canal,
    enviado: linha.enviado === 1,
  }));
}
