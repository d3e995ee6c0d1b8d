/*
 * Asks the back office, batch by batch, which of the recently finalised sales it lacks, and queues
 * those again. `conferirVendasSeVenceu` decides whether the check is due and turns most failures
 * into a log line, so that they don't end the cycle. `geracao` goes along so that a cycle which
 * lost its ownership stops after the answer and queues nothing.
 */
import { comoRegistro } from '../../../util/leitura';
import {
  enfileirarVendasAusentes,
  LOTE_CONFERENCIA_VENDAS,
  listarVendasFinalizadasRecentes,
  type ReferenciaVenda,
} from '../conferencia-vendas';
import { type NucleoSincronizacao, vigente } from './nucleo';
import { ErroIdentidade, postar } from './pedidos';
import { registrarLog } from './status';

/** The safety net below the outbox: in the first cycle after each start, then from time to time. */
export async function conferirVendasSeVenceu(nucleo: NucleoSincronizacao, geracao: number): Promise<void> {
  const { encerrando, ultimaConferenciaVendasMs: ultima, opcoes } = nucleo;
  const agora = Date.now();
  // One that lies ahead was taken before the clock was set back.
  const recente = ultima <= agora && agora - ultima < opcoes.intervaloConferenciaVendasMs;
  // Zero stands for not yet checked and is always due. With an interval of 60 000 ms, a check 30
  // 000 ms old returns here and one of exactly 60 000 ms runs.
  if (encerrando || (ultima !== 0 && recente)) return;
  // Before it runs: one that fails waits for its next time as well.
  nucleo.ultimaConferenciaVendasMs = agora;
  try {
    await conferirVendas(nucleo, geracao);
  } catch (erro) {
    // An identity error concerns the whole cycle, so the caller gets it.
    if (erro instanceof ErroIdentidade) throw erro;
    if (!vigente(nucleo, geracao)) return;
    const detalhe = `Conferência das vendas não rodou (${(erro as Error).message}). Nova tentativa no próximo horário.`;
    registrarLog(nucleo, 'SUBIDA', 'conferencia-vendas', 0, false, detalhe);
  }
}

async function conferirVendas(nucleo: NucleoSincronizacao, geracao: number): Promise<void> {
  const recentes = listarVendasFinalizadasRecentes(nucleo.banco, Date.now());
  const perguntadas = new Set<string>();
  const ausentes: ReferenciaVenda[] = [];
  for (let inicio = 0; inicio < recentes.length; inicio += LOTE_CONFERENCIA_VENDAS) {
    const vendas = recentes.slice(inicio, inicio + LOTE_CONFERENCIA_VENDAS);
    for (const { id } of vendas) perguntadas.add(id);
    const resposta = await postar(nucleo, '/api/pdv/sync/conferir-vendas', { versaoContrato: 1, vendas });
    // What earlier batches found is dropped too, as queueing happens only after the last one.
    if (!vigente(nucleo, geracao)) return;
    const lista = comoRegistro(resposta).ausentes;
    // A missing list must not pass for "nothing is absent"; the throw also leaves the earlier
    // batches unqueued.
    if (!Array.isArray(lista)) throw new Error('A retaguarda não devolveu a lista de vendas ausentes.');
    for (const { id, numeroLocal } of lista.map(comoRegistro)) {
      // Only ids asked about in this run count, in this batch or one before it.
      if (typeof id !== 'string' || !perguntadas.has(id.trim())) continue;
      ausentes.push({ id: id.trim(), numeroLocal: typeof numeroLocal === 'number' ? numeroLocal : 0 });
    }
  }
  const { vendas, pedidos, ignoradas } = await enfileirarVendasAusentes(nucleo.banco, nucleo.fila, ausentes);
  // Conditions that don't hold leave `false` and are filtered out; with no text left, the log gets
  // null.
  const detalhe = [
    ausentes.length > 0 &&
      `${ausentes.length} venda(s) não estão na retaguarda. ${vendas} reenfileirada(s) para subir de novo.`,
    pedidos > 0 && `${pedidos} pedido(s) de DAV reenfileirado(s) junto da venda.`,
    ignoradas > 0 && `${ignoradas} venda(s) sem item ou pagamento no caixa: não deu para reconstruir.`,
  ].filter(Boolean);
  registrarLog(nucleo, 'SUBIDA', 'conferencia-vendas', vendas, ignoradas === 0, detalhe.join(' ') || null);
}
