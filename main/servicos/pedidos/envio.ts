// Quotes changed here that the store server still has to receive, kept in a table until it answers.

import type { Recusa } from '../../../compartilhado/api';
import { situacaoEntregaDoBanco } from '../../../compartilhado/entrega';
import { type Banco, preparar } from '../../dados/conexao';
import { nomeOperador, nomeTerminal } from '../../dados/consultas';
import { type ClienteLoja, type DavDaRede, ErroServidorLoja } from '../loja-rede';
import { lojaConfigurada, type NucleoPedidos, recusar } from './nucleo';
import { aplicarSituacao } from './situacao';
import { esquecerTrocadas } from './versoes';

/** On the caller's transaction. */
export function porNaFila({ banco, agora }: NucleoPedidos, pedidoId: string): void {
  preparar(banco, 'INSERT OR IGNORE INTO dav_envio_pendente (pedido_id, criado_em) VALUES (?, ?)').run(
    pedidoId,
    agora().toISOString(),
  );
}

export function estaNaFila(banco: Banco, pedidoId: string): boolean {
  return preparar(banco, 'SELECT 1 FROM dav_envio_pendente WHERE pedido_id = ?').get(pedidoId) !== undefined;
}

export function davsPendentes({ banco }: NucleoPedidos): number {
  return preparar<{ total: number }>(banco, 'SELECT count(*) AS total FROM dav_envio_pendente').get()!.total;
}

/**
 * Oldest first, until the server can't be reached; it never fails. What is sent becomes free over there, so it
 * travels in line with the released locks, and whoever takes a quote up again waits for both.
 */
export function enviarPendentes(nucleo: NucleoPedidos): Promise<void> {
  nucleo.liberacaoPedido = nucleo.liberacaoPedido.then(() => enviarFila(nucleo)).catch(() => {});
  return nucleo.liberacaoPedido;
}

async function enviarFila(nucleo: NucleoPedidos): Promise<void> {
  const loja = lojaConfigurada(nucleo);
  if (!loja) return;
  const { banco, venda } = nucleo;
  // A finished quote has its own report; this one would open it again.
  preparar(
    banco,
    `DELETE FROM dav_envio_pendente
     WHERE pedido_id NOT IN (SELECT id FROM pedido_salvo WHERE status IN ('SALVO', 'EM_USO'))`,
  ).run();
  const fila = preparar<{ id: string }>(
    banco,
    'SELECT pedido_id AS id FROM dav_envio_pendente ORDER BY criado_em, pedido_id',
  ).all();
  for (const { id } of fila) {
    // The one on screen goes when it is saved or let go.
    if (id === venda.estadoInterno().origemPedidoId) continue;
    if ((await enviar(nucleo, loja, id)) === 'SEM_CONTATO') return;
  }
}

/** What the server says to one quote of the queue: taken, refused in its own words, or nothing at all. */
export async function enviar(
  nucleo: NucleoPedidos,
  loja: ClienteLoja,
  id: string,
): Promise<'ACEITO' | 'SEM_CONTATO' | Recusa> {
  let resposta: 'ACEITO' | Recusa = 'ACEITO';
  const { banco, terminalId } = nucleo;
  const dav = lerDav(banco, id);
  try {
    const editadoPorTerminalId = dav.terminalOrigemId === terminalId ? null : terminalId;
    await loja.enviarDav({ ...dav, editadoPorTerminalId, jaGravado: true });
  } catch (erro) {
    if (!(erro instanceof ErroServidorLoja && erro.status === 409)) {
      preparar(
        banco,
        'UPDATE dav_envio_pendente SET tentativas = tentativas + 1, ultimo_erro = ? WHERE pedido_id = ?',
      ).run(((erro as Error).message || 'falha').slice(0, 200), id);
      return 'SEM_CONTATO';
    }
    resposta = recusar(erro.message);
    // Sold, cancelled or open elsewhere: insisting changes nothing.
    if (erro.situacao) aplicarSituacao(nucleo, id, erro.situacao);
    else esquecerTrocadas(banco, id);
    // Nor when its number is another's by now: it waits to be saved anew.
    if (erro.numeroIndisponivel) {
      preparar(
        banco,
        'UPDATE pedido_salvo SET servidor_avisado = 1 WHERE id = ? AND servidor_remoto = 0',
      ).run(id);
    }
  }
  preparar(banco, 'DELETE FROM dav_envio_pendente WHERE pedido_id = ?').run(id);
  return resposta;
}

function lerDav(banco: Banco, id: string): DavDaRede {
  const linha = preparar<DavDaRede>(
    banco,
    `SELECT id, numero, terminal_origem_id AS terminalOrigemId, terminal_origem_nome AS terminalOrigemNome,
       operador_id AS operadorId, operador_nome AS operadorNome, cliente_id AS clienteId, apelido,
       itens_json AS itensJson, total_centavos AS totalCentavos, criado_em AS criadoEm, observacao,
       entrega_situacao AS entregaSituacao
     FROM pedido_salvo WHERE id = ?`,
  ).get(id)!;
  return {
    ...linha,
    terminalOrigemNome: linha.terminalOrigemNome ?? nomeTerminal(banco, linha.terminalOrigemId),
    operadorNome: linha.operadorNome ?? nomeOperador(banco, linha.operadorId),
    entregaSituacao: situacaoEntregaDoBanco(linha.entregaSituacao),
  };
}
