import { setImmediate as cederAVez } from 'node:timers/promises';
import { type Banco, emTransacao, preparar } from '../../dados/conexao';
import { comoRegistro } from '../../util/leitura';
import type { ServicoFilaEnvio, TipoEventoFila } from '../ligacao-retaguarda/fila-envio';
import { montarVendaFinalizada } from './venda-reconstruida';

export const JANELA_CONFERENCIA_VENDAS_MS = 2_592_000_000;
/** The back office takes no more in one question. */
export const LOTE_CONFERENCIA_VENDAS = 500;
/** After a loss in the back office thousands may be missing; in between the cashier goes on. */
const VENDAS_POR_VEZ = 20;

export interface ReferenciaVenda {
  id: string;
  numeroLocal: number;
}

export interface ResultadoReenfileiramento {
  vendas: number;
  /** Orders that went along with their sale. */
  pedidos: number;
  /** Missing sales that cannot be rebuilt. */
  ignoradas: number;
}

/**
 * The sales that the back office should hold by now, oldest first. What was tried out on the demo catalogue is set
 * aside for good: the back office knows none of its products.
 */
export function listarVendasFinalizadasRecentes(banco: Banco, agoraMs: number): ReferenciaVenda[] {
  return preparar<ReferenciaVenda>(
    banco,
    `SELECT id, numero_local AS numeroLocal FROM venda
     WHERE criada_em >= ? AND status = 'FINALIZADA' AND historico_restaurado = 0
       AND id NOT IN (
         SELECT coalesce(payload ->> '$.id', '') FROM fila_envio
         WHERE status = 'QUARENTENA' AND tipo = 'VENDA_FINALIZADA' AND json_valid(payload))
     ORDER BY criada_em, numero_local`,
  ).all(new Date(agoraMs - JANELA_CONFERENCIA_VENDAS_MS).toISOString());
}

/** Puts each missing sale into the outbox again, unless its event still waits there. */
export async function enfileirarVendasAusentes(
  banco: Banco,
  fila: Pick<ServicoFilaEnvio, 'enfileirar'>,
  ausentes: ReferenciaVenda[],
): Promise<ResultadoReenfileiramento> {
  const resultado = { vendas: 0, pedidos: 0, ignoradas: 0 };
  if (ausentes.length === 0) return resultado;
  const vendasNaFila = idsNoPayload(banco, 'VENDA_FINALIZADA', payload => payload.id);
  const pedidosNaFila = idsNoPayload(banco, 'PEDIDO_FINALIZADO', payload => payload.pedidoId);

  const enfileirar = (vendaId: string) => {
    if (vendasNaFila.has(vendaId)) return;
    const venda = montarVendaFinalizada(banco, vendaId);
    if (!venda) {
      resultado.ignoradas++;
      return;
    }
    const { pedidoId, payload } = venda;
    if (pedidoId && !pedidosNaFila.has(pedidoId)) {
      fila.enfileirar('PEDIDO_FINALIZADO', { pedidoId, vendaId });
      pedidosNaFila.add(pedidoId);
      resultado.pedidos++;
    }
    fila.enfileirar('VENDA_FINALIZADA', payload);
    vendasNaFila.add(vendaId);
    resultado.vendas++;
  };
  for (let inicio = 0; inicio < ausentes.length; inicio += VENDAS_POR_VEZ) {
    if (inicio > 0) await cederAVez();
    const vez = ausentes.slice(inicio, inicio + VENDAS_POR_VEZ);
    emTransacao(banco, () => {
      for (const { id } of vez) enfileirar(id);
    });
  }
  return resultado;
}

/** What the events of one type that still wait are about. */
export function idsNoPayload(
  banco: Banco,
  tipo: TipoEventoFila,
  lerId: (payload: Record<string, unknown>) => unknown,
): Set<string> {
  const payloads = banco
    .prepare(`SELECT payload FROM fila_envio WHERE status NOT IN ('ENVIADO', 'QUARENTENA') AND tipo = ?`)
    .pluck()
    .iterate(tipo) as Iterable<string>;
  const ids = new Set<string>();
  for (const payload of payloads) {
    try {
      const id = lerId(comoRegistro(JSON.parse(payload)));
      if (typeof id === 'string') ids.add(id);
    } catch {
      // One that can't be read must not hide the others.
    }
  }
  return ids;
}
