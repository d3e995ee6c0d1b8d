/*
 * Reads and writes the rows of `liberacao_pedido` and shapes them for the interface. A row enters
 * by an insert that leaves a known id as it is, may then be approved by an update that looks at
 * its status first, and is read back whole by id. Deadlines are stored as instants in UTC text, so
 * the seconds left are worked out from the clock at each reading and are never stored.
 */
import type { PedidoLiberacao, StatusLiberacao } from '../../../compartilhado/api';
import { type Banco, preparar } from '../../dados/conexao';

/** How long a request is expected to wait, until the back office tells its own instant. */
export const TIMEOUT_ESTIMADO_MS = 60_000;

export interface LinhaLiberacao {
  id: string;
  acao: string;
  alvo_item_id: string | null;
  venda_local_id: string | null;
  cliente_id: string | null;
  valor_centavos: number;
  motivo: string;
  contexto_json: string;
  /** The back office may send texts that `StatusLiberacao` does not list. */
  status: string;
  criado_em: string;
  expira_em: string | null;
  decidido_em: string | null;
  decidido_por: string | null;
  decidido_por_id: string | null;
  justificativa: string | null;
  canal: string | null;
  consumido_em: string | null;
  enviado: number;
  decisao_enviada: number;
  dispensado_em: string | null;
  origem_terminal_id: string | null;
  operador_codigo: number | null;
}

/** A call to the back office; on a counter, the same call to the store server. */
export type TransporteLiberacao = (metodo: 'GET' | 'POST', rota: string, corpo?: unknown) => Promise<unknown>;

export function lerPedido(banco: Banco, id: string): LinhaLiberacao | undefined {
  return preparar<LinhaLiberacao>(banco, 'select * from liberacao_pedido where id = ?').get(id);
}

/**
 * The defaults come before the spread, so any key present in `linha` wins over them, an explicit
 * null included. An id already stored is left untouched and nothing is reported: whoever must know
 * reads the row afterwards.
 */
export function inserirPedido(
  banco: Banco,
  linha: Pick<LinhaLiberacao, 'id' | 'acao' | 'motivo' | 'criado_em'> & Partial<LinhaLiberacao>,
): void {
  preparar(
    banco,
    `insert into liberacao_pedido
       (id, acao, alvo_item_id, cliente_id, valor_centavos, motivo, contexto_json, status, criado_em, expira_em,
        decidido_em, decidido_por, canal, enviado, dispensado_em, origem_terminal_id, operador_codigo)
     values (@id, @acao, @alvo_item_id, @cliente_id, @valor_centavos, @motivo, @contexto_json, @status, @criado_em,
        @expira_em, @decidido_em, @decidido_por, @canal, @enviado, @dispensado_em, @origem_terminal_id,
        @operador_codigo)
     on conflict (id) do nothing`,
  ).run({
    alvo_item_id: null,
    cliente_id: null,
    valor_centavos: 0,
    contexto_json: '{}',
    status: 'PENDENTE',
    expira_em: null,
    decidido_em: null,
    decidido_por: null,
    canal: null,
    enviado: 0,
    dispensado_em: null,
    origem_terminal_id: null,
    operador_codigo: null,
    ...linha,
  });
}

/** An approval by PIN, typed here or on a counter; it still has to reach the back office. */
export function registrarDecisaoLocal(
  banco: Banco,
  pedidoId: string,
  fiscal: { id: string; nome: string },
  decididoEm: string,
): void {
  // An expired request can still be approved, but one with any other status keeps its decision,
  // and the update then changes nothing without an error.
  preparar(
    banco,
    `update liberacao_pedido set status = 'APROVADO', decidido_em = ?, decidido_por = ?, decidido_por_id = ?,
       canal = 'SENHA_LOCAL', decisao_enviada = 0
     where id = ? and status in ('PENDENTE', 'EXPIRADO')`,
  ).run(decididoEm, fiscal.nome, fiscal.id, pedidoId);
}

/**
 * Text that does not parse gives null instead of an exception.
 */
export function lerContexto(linha: Pick<LinhaLiberacao, 'contexto_json'>): Record<string, unknown> | null {
  try {
    return JSON.parse(linha.contexto_json);
  } catch {
    return null;
  }
}

/**
 * A negative `ms` gives a past instant. The ISO texts share one format, so comparing them as text
 * in SQL follows time.
 */
export function daquiA(ms: number): string {
  return new Date(Date.now() + ms).toISOString();
}

export function paraUi(linha: LinhaLiberacao): PedidoLiberacao {
  // Only a pending request with a deadline counts down. With 59600 ms left the screen gets 60;
  // 2000 ms past the deadline gives -2, raised to 0. An unreadable date gives NaN, which the final
  // `|| 0` turns into 0.
  const falta = linha.status === 'PENDENTE' && linha.expira_em ? Date.parse(linha.expira_em) - Date.now() : 0;
  return {
    id: linha.id,
    acao: linha.acao,
    alvoItemId: linha.alvo_item_id,
    valorCentavos: linha.valor_centavos,
    motivo: linha.motivo,
    status: linha.status as StatusLiberacao,
    criadoEm: linha.criado_em,
    expiraEm: linha.expira_em,
    segundosRestantes: Math.max(0, Math.round(falta / 1000)) || 0,
    decididoPor: linha.decidido_por,
    justificativa: linha.justificativa,
    canal: linha.canal,
    consumido: linha.consumido_em !== null,
    enviado: linha.enviado === 1,
  };
}
