// What was sent to the back office and not answered yet, kept exactly as it went: the same key must never carry
// another amount.

import type { RecebimentoCaderneta } from '../../../compartilhado/api';
import { type Banco, preparar } from '../../dados/conexao';
import { agoraIso } from '../../util/identificadores';

interface Corpo {
  clienteId: string;
  chaveIdempotencia: string;
  titulosIds: string[];
  /** In reais, as are all values here. */
  valorRecebido: number;
  desconto: number;
  pagamentos: { finalizadoraId: string; valor: number }[];
  observacao: string;
  sessaoCaixaId: string | null;
}

export interface RecebimentoEnviado {
  clienteNome: string;
  sessaoId: string | null;
  corpo: Corpo;
}

const ORGANIZACAO = `coalesce((SELECT organizacao_id FROM identidade_terminal WHERE id = 1), '')`;

interface Linha {
  cliente_nome: string;
  sessao_id: string | null;
  corpo: string;
}

export function guardarEnviado(
  banco: Banco,
  recebimento: RecebimentoCaderneta,
  chave: string,
  sessaoId: string | null,
): RecebimentoEnviado {
  const { clienteId, clienteNome } = recebimento;
  const corpo: Corpo = {
    clienteId,
    chaveIdempotencia: chave,
    titulosIds: recebimento.tituloIds,
    valorRecebido: recebimento.valorRecebidoCentavos / 100,
    desconto: recebimento.descontoCentavos / 100,
    pagamentos: recebimento.pagamentos.map(({ finalizadoraId, valorCentavos }) => ({
      finalizadoraId,
      valor: valorCentavos / 100,
    })),
    observacao: recebimento.observacao ?? '',
    sessaoCaixaId: recebimento.sessaoCaixaId,
  };
  preparar(
    banco,
    `INSERT INTO recebimento_enviado (chave, organizacao_id, cliente_id, cliente_nome, sessao_id, corpo, criado_em)
     VALUES (?, ${ORGANIZACAO}, ?, ?, ?, ?, ?)`,
  ).run(chave, clienteId, clienteNome, sessaoId, JSON.stringify(corpo), agoraIso());
  return { clienteNome, sessaoId, corpo };
}

export function lerEnviado(banco: Banco, chave: string): RecebimentoEnviado | null {
  const linha = preparar<Linha>(banco, 'SELECT * FROM recebimento_enviado WHERE chave = ?').get(chave);
  if (!linha) return null;
  return { clienteNome: linha.cliente_nome, sessaoId: linha.sessao_id, corpo: JSON.parse(linha.corpo) };
}

/** Of this customer, or of all; never those that another company's terminal left here. */
export function chavesEnviadas(banco: Banco, clienteId: string | null = null): string[] {
  return preparar<{ chave: string }>(
    banco,
    `SELECT chave FROM recebimento_enviado WHERE organizacao_id = ${ORGANIZACAO} AND cliente_id = coalesce(?, cliente_id)
     ORDER BY criado_em, rowid`,
  )
    .all(clienteId)
    .map(({ chave }) => chave);
}

export function esquecerEnviado(banco: Banco, chave: string): void {
  preparar(banco, 'DELETE FROM recebimento_enviado WHERE chave = ?').run(chave);
}
