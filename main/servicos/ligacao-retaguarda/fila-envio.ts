import { type Banco, emTransacao, preparar } from '../../dados/conexao';
import { proximoContador } from '../../dados/configuracao';
import { agoraIso, uuidV7 } from '../../util/identificadores';

export type TipoEventoFila =
  | 'CAIXA_ABERTO'
  | 'MOVIMENTO_CAIXA'
  | 'CAIXA_FECHADO'
  | 'VENDA_FINALIZADA'
  | 'PEDIDO_FINALIZADO'
  | 'PRODUTO_PRECADASTRADO'
  | 'TRABALHO_IMPRESSAO'
  | 'PEDIDO_SALVO'
  | 'PEDIDO_DESCARTADO'
  | 'DEVOLUCAO_CAIXA'
  | 'ORCAMENTO_BALCAO'
  | 'ENTREGA_DEFINIDA'
  | 'ENTREGA_ALTERADA';

/** 'ERRO' still waits and goes up again; 'QUARENTENA' never goes. */
export type StatusFilaEnvio = 'PENDENTE' | 'ENVIADO' | 'ERRO' | 'QUARENTENA';

export interface EventoFila {
  idEvento: string;
  dispositivoId: string;
  organizacaoId: string;
  tipo: TipoEventoFila;
  sequenciaLocal: number;
  criadoEm: string;
  payload: object;
}

// Written exactly as in the index of pending events, or SQLite would not use it.
const PENDENTE = `status NOT IN ('ENVIADO', 'QUARENTENA')`;

/** Facts on their way to the back office, in the order in which they were made. Nothing here waits for a network. */
export class ServicoFilaEnvio {
  private readonly ouvintes: (() => void)[] = [];

  constructor(
    private readonly banco: Banco,
    private readonly organizacaoId: string,
    private readonly dispositivoId: string,
  ) {}

  /** The listener runs inside the transaction of the fact: it may arm a timer, and nothing else. */
  aoEnfileirar(ouvinte: () => void): () => void {
    this.ouvintes.push(ouvinte);
    return () => {
      const posicao = this.ouvintes.indexOf(ouvinte);
      if (posicao >= 0) this.ouvintes.splice(posicao, 1);
    };
  }

  /** Call it inside the transaction that writes the fact, so that neither exists without the other. */
  enfileirar(tipo: TipoEventoFila, payload: object): string {
    const idEvento = uuidV7();
    emTransacao(this.banco, () => {
      preparar(
        this.banco,
        `INSERT INTO fila_envio
           (id_evento, dispositivo_id, organizacao_id, sequencia_local, tipo, payload, status, tentativas, criado_em)
         VALUES (?, ?, ?, ?, ?, ?, 'PENDENTE', 0, ?)`,
      ).run(
        idEvento,
        this.dispositivoId,
        this.organizacaoId,
        proximoContador(this.banco, 'sequencia_envio'),
        tipo,
        JSON.stringify(payload),
        agoraIso(),
      );
    });
    for (const ouvinte of [...this.ouvintes]) {
      try {
        ouvinte();
      } catch {
        // The fact stands even when no upload gets scheduled: the next cycle finds it.
      }
    }
    return idEvento;
  }

  /** The oldest that wait behind this place, refused ones included: they go up again in theirs. */
  proximoLote(tamanho = 200, depoisDe = 0): EventoFila[] {
    return preparar<Omit<EventoFila, 'payload'> & { payload: string }>(
      this.banco,
      `SELECT id_evento AS idEvento, dispositivo_id AS dispositivoId, organizacao_id AS organizacaoId,
         tipo, sequencia_local AS sequenciaLocal, criado_em AS criadoEm, payload
       FROM fila_envio WHERE ${PENDENTE} AND sequencia_local > ? ORDER BY sequencia_local LIMIT ?`,
    )
      .all(depoisDe, tamanho)
      .map(linha => ({ ...linha, payload: JSON.parse(linha.payload) }));
  }

  marcarEnviados(ids: string[]): void {
    if (ids.length === 0) return;
    preparar(
      this.banco,
      `UPDATE fila_envio SET status = 'ENVIADO', enviado_em = ?, erro = NULL
       WHERE id_evento IN (SELECT value FROM json_each(?))`,
    ).run(agoraIso(), JSON.stringify(ids));
  }

  marcarErro(ids: string[], erro: string): void {
    if (ids.length === 0) return;
    preparar(
      this.banco,
      `UPDATE fila_envio SET status = 'ERRO', tentativas = tentativas + 1, erro = ?
       WHERE id_evento IN (SELECT value FROM json_each(?))`,
    ).run(erro, JSON.stringify(ids));
  }

  pendentesPorTipo(): { tipo: string; quantidade: number }[] {
    return preparar<{ tipo: string; quantidade: number }>(
      this.banco,
      `SELECT tipo, count(*) AS quantidade FROM fila_envio WHERE ${PENDENTE} GROUP BY tipo ORDER BY tipo`,
    ).all();
  }

  totalPendentes(): number {
    return preparar<{ total: number }>(
      this.banco,
      `SELECT count(*) AS total FROM fila_envio WHERE ${PENDENTE}`,
    ).get()!.total;
  }
}
