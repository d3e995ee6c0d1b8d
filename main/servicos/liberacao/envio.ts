import { type Banco, preparar } from '../../dados/conexao';
import { comoRegistro } from '../../util/leitura';
import { esperarComTeto } from '../../util/tempo-limite';
import { daquiA, lerContexto, lerPedido, type TransporteLiberacao } from './modelo';

const ROTA = '/api/pdv/liberacoes';
/** By then nobody answers a request any more, nor waits for it. */
export const DESISTIR_DEPOIS_MS = 24 * 60 * 60 * 1000;
const ESPERA_DE_QUEM_PEDE_MS = 1_000;

/** What the functions of this file need; each of them fails when the call does. */
export interface LigacaoLiberacao {
  banco: Banco;
  operadorCodigo(): number | null;
  tempoLimiteMs: number;
  chamar: TransporteLiberacao;
}

/**
 * Customers wait in line behind whoever asks: a slow call goes on without them. One that fails is sent again
 * with the next update.
 */
export async function semDemora(envio: Promise<void>): Promise<void> {
  await esperarComTeto(envio, ESPERA_DE_QUEM_PEDE_MS);
}

export async function enviarPedido(
  { banco, operadorCodigo, chamar }: LigacaoLiberacao,
  id: string,
): Promise<void> {
  const linha = lerPedido(banco, id);
  if (!linha || linha.enviado === 1) return;
  const resposta = await chamar('POST', ROTA, {
    pedidoLocalId: linha.id,
    acaoCodigo: linha.acao,
    motivo: linha.motivo,
    valor: linha.valor_centavos / 100,
    clienteId: linha.cliente_id,
    vendaLocalId: linha.venda_local_id,
    operadorCodigo: linha.operador_codigo ?? operadorCodigo(),
    contexto: lerContexto(linha) ?? {},
  });
  // Some other page in between answered, such as the log-in of a public network.
  if (resposta === null) throw new Error('A retaguarda respondeu sem os dados da liberação.');
  const { pedido, enviado } = comoRegistro(resposta);
  const { status, expiraEm } = comoRegistro(pedido);
  preparar(
    banco,
    `update liberacao_pedido set enviado = ?, expira_em = coalesce(?, expira_em),
       status = case status when 'PENDENTE' then ? else status end
     where id = ?`,
  ).run(enviado === false ? 0 : 1, textoOuNulo(expiraEm), textoOuNulo(status) ?? 'PENDENTE', id);
}

/** The PIN was checked on the terminal and stays there; the device token proves where this comes from. */
export async function enviarDecisaoLocal(ligacao: LigacaoLiberacao, id: string): Promise<void> {
  const linha = lerPedido(ligacao.banco, id);
  if (!linha?.decidido_por_id) return;
  await enviarPedido(ligacao, id);
  await ligacao.chamar('POST', `${ROTA}/senha-local`, {
    pedidoLocalId: id,
    fiscalId: linha.decidido_por_id,
    decididoEmLocal: linha.decidido_em,
  });
  preparar(ligacao.banco, 'update liberacao_pedido set decisao_enviada = 1 where id = ?').run(id);
}

export async function enviarPendencia(ligacao: LigacaoLiberacao, id: string): Promise<void> {
  const linha = lerPedido(ligacao.banco, id);
  // One that was cancelled before it arrived would show up as new in the supervisor's queue.
  if (linha?.enviado === 0 && linha.status === 'PENDENTE') await enviarPedido(ligacao, id);
  if (linha?.decisao_enviada === 0 && linha.canal === 'SENHA_LOCAL') await enviarDecisaoLocal(ligacao, id);
}

/**
 * Newest first, for whoever waits now. After an outage many are stuck: while the network still hangs, one that
 * used up its time ends the round, or the decisions would only be asked for minutes later.
 */
export async function reenviarPendencias(ligacao: LigacaoLiberacao): Promise<void> {
  const ids = preparar<{ id: string }>(
    ligacao.banco,
    `select id from liberacao_pedido where (enviado = 0 or decisao_enviada = 0) and criado_em > ?
     order by criado_em desc, rowid desc`,
  ).all(daquiA(-DESISTIR_DEPOIS_MS));
  const inicio = performance.now();
  for (const { id } of ids) {
    await enviarPendencia(ligacao, id).catch(() => {});
    if (performance.now() - inicio >= ligacao.tempoLimiteMs) return;
  }
}

export async function avisarCancelamento({ chamar }: LigacaoLiberacao, id: string): Promise<void> {
  await chamar('POST', `${ROTA}/cancelar`, { pedidoLocalId: id });
}

/** Brings the decisions taken elsewhere. What was decided here in the meantime stands. */
export async function buscarDecisoes({ banco, chamar }: LigacaoLiberacao): Promise<void> {
  const { pedidos } = comoRegistro(await chamar('GET', ROTA));
  if (!Array.isArray(pedidos)) return;
  // The answer to a request sent again may have told the decision already, but not who took it, nor why.
  const atualizar = preparar(
    banco,
    `update liberacao_pedido set status = @status, expira_em = coalesce(@expiraEm, expira_em),
       decidido_em = coalesce(@decididoEm, decidido_em), decidido_por = coalesce(@decididoPorNome, decidido_por),
       justificativa = coalesce(@justificativa, justificativa), canal = coalesce(@canal, canal), enviado = @enviado
     where id = @id and (status = 'PENDENTE' or (status = @status and decidido_em is null))`,
  );
  for (const entrada of pedidos.map(comoRegistro)) {
    if (typeof entrada.pedidoLocalId !== 'string') continue;
    atualizar.run({
      id: entrada.pedidoLocalId,
      status: textoOuNulo(entrada.status) ?? 'PENDENTE',
      expiraEm: textoOuNulo(entrada.expiraEm),
      decididoEm: textoOuNulo(entrada.decididoEm),
      decididoPorNome: textoOuNulo(entrada.decididoPorNome),
      justificativa: textoOuNulo(entrada.justificativa),
      canal: textoOuNulo(entrada.canal),
      enviado: entrada.enviado === false ? 0 : 1,
    });
  }
}

export function textoOuNulo(valor: unknown): string | null {
  return typeof valor === 'string' && valor !== '' ? valor : null;
}
