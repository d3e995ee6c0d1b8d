import { emTransacao, preparar } from '../../../dados/conexao';
import { agoraIso } from '../../../util/identificadores';
import { comoRegistro } from '../../../util/leitura';
import { ErroTempoEsgotado } from '../../../util/tempo-limite';
import type { EventoFila } from '../../ligacao-retaguarda/fila-envio';
import { LOTE_SUBIDA, type NucleoSincronizacao, vigente } from './nucleo';
import { postar } from './pedidos';
import { registrarLog } from './status';

/** Whether so few arrive is no question of their size. */
const MENOR_LOTE = 25;
const IDS_NO_DETALHE = 5;

/** Sends the oldest events that wait; answers how many the back office confirmed. */
export async function subir(
  nucleo: NucleoSincronizacao,
  tempoLimiteMs: number,
  geracao?: number,
): Promise<number> {
  const { fila, loteSubida } = nucleo;
  const lote = fila.proximoLote(loteSubida);
  const confirmados = await enviarLote(nucleo, lote, tempoLimiteMs, geracao);
  const completo = confirmados === lote.length || lote.length < loteSubida;
  if (completo || geracao === undefined || !vigente(nucleo, geracao)) return confirmados;
  // What the back office never takes stays in front for good: one more batch goes past it, each time further on.
  const fim = lote.at(-1)!.sequenciaLocal;
  let seguinte = fila.proximoLote(loteSubida, Math.max(fim, nucleo.subidaAte));
  if (seguinte.length === 0) seguinte = fila.proximoLote(loteSubida, fim);
  nucleo.subidaAte = seguinte.at(-1)?.sequenciaLocal ?? 0;
  return confirmados + (await enviarLote(nucleo, seguinte, tempoLimiteMs, geracao));
}

/** Answers how many were confirmed. */
async function enviarLote(
  nucleo: NucleoSincronizacao,
  eventos: EventoFila[],
  tempoLimiteMs: number,
  geracao?: number,
): Promise<number> {
  if (eventos.length === 0) return 0;
  const { banco, fila, dispositivoId, organizacaoId } = nucleo;
  const corpo = { versaoContrato: 1, dispositivoId, organizacaoId, eventos };
  const inicio = performance.now();
  const resposta = await postar(nucleo, '/api/pdv/sync/subida', corpo, tempoLimiteMs).catch(erro => {
    // A slow line would never carry a whole day without internet in one piece.
    if (erro instanceof ErroTempoEsgotado && eventos.length > MENOR_LOTE) {
      nucleo.loteSubida = Math.max(MENOR_LOTE, Math.ceil(eventos.length / 2));
    }
    throw erro;
  });
  if (performance.now() - inicio < tempoLimiteMs / 2) {
    nucleo.loteSubida = Math.min(LOTE_SUBIDA, nucleo.loteSubida * 2);
  }
  // The events stay as they were, and the back office knows them when they come again.
  if (!vigente(nucleo, geracao)) return 0;

  const { confirmados, recusados, semResposta, motivo } = classificar(eventos, resposta);
  const agora = agoraIso();
  emTransacao(banco, () => {
    fila.marcarEnviados(confirmados.map(({ idEvento }) => idEvento));
    fila.marcarErro(recusados, motivo);
    // One on credit waits for the customer's new balance.
    const carimbar = preparar(
      banco,
      `UPDATE venda SET sincronizada_em = ? WHERE id = ? AND sincronizada_em IS NULL
         AND NOT EXISTS (SELECT 1 FROM venda_pagamento WHERE venda_id = venda.id AND tipo = 'PRAZO')`,
    );
    for (const { tipo, payload } of confirmados) {
      const { id } = comoRegistro(payload);
      if (tipo === 'VENDA_FINALIZADA' && typeof id === 'string') carimbar.run(agora, id);
    }
  });
  nucleo.ultimaSubidaEm = agora;

  const detalhe = [
    recusados.length > 0 && motivo,
    semResposta.length > 0 &&
      `Servidor não confirmou ${semResposta.length} de ${eventos.length} evento(s) (${resumirIds(semResposta)}). Sem ACEITO ou DUPLICADO eles ficam pendentes e sobem de novo no próximo ciclo.`,
  ].filter(Boolean);
  registrarLog(
    nucleo,
    'SUBIDA',
    'eventos',
    confirmados.length,
    detalhe.length === 0,
    detalhe.join(' ') || null,
  );
  return confirmados.length;
}

/** An event without a result of its own was never confirmed, whatever the status of the answer. */
function classificar(eventos: EventoFila[], resposta: unknown) {
  const { resultados } = comoRegistro(resposta);
  const porEvento = new Map<unknown, Record<string, unknown>>();
  for (const resultado of Array.isArray(resultados) ? resultados.map(comoRegistro) : []) {
    if (!porEvento.has(resultado.idEvento)) porEvento.set(resultado.idEvento, resultado);
  }
  const confirmados: EventoFila[] = [];
  const recusados: string[] = [];
  const semResposta: string[] = [];
  let motivo = '';
  for (const evento of eventos) {
    const resultado = porEvento.get(evento.idEvento);
    if (!resultado) semResposta.push(evento.idEvento);
    else if (resultado.situacao === 'ACEITO' || resultado.situacao === 'DUPLICADO') confirmados.push(evento);
    else {
      recusados.push(evento.idEvento);
      motivo ||= typeof resultado.motivo === 'string' && resultado.motivo ? resultado.motivo : 'rejeitado';
    }
  }
  return { confirmados, recusados, semResposta, motivo };
}

function resumirIds(ids: string[]): string {
  return ids.slice(0, IDS_NO_DETALHE).join(', ') + (ids.length > IDS_NO_DETALHE ? '...' : '');
}
