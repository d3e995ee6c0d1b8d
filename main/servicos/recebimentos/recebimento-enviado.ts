// What was sent to the back office and not answered yet, kept exactly as it went: the same key must never carry
// another amount. What was answered only when it was sent again stays until an operator has read the answer.

import type { RecebimentoCaderneta, ResultadoRecebimento } from '../../../compartilhado/api';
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
  /** Null while nobody has answered. */
  resultado: ResultadoRecebimento | null;
}

const ORGANIZACAO = `coalesce((SELECT organizacao_id FROM identidade_terminal WHERE id = 1), '')`;

interface Linha {
  cliente_nome: string;
  sessao_id: string | null;
  corpo: string;
  resultado: string | null;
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
  return { clienteNome, sessaoId, corpo, resultado: null };
}

export function lerEnviado(banco: Banco, chave: string): RecebimentoEnviado | null {
  const linha = preparar<Linha>(banco, 'SELECT * FROM recebimento_enviado WHERE chave = ?').get(chave);
  if (!linha) return null;
  return {
    clienteNome: linha.cliente_nome,
    sessaoId: linha.sessao_id,
    corpo: JSON.parse(linha.corpo),
    resultado: linha.resultado && JSON.parse(linha.resultado),
  };
}

/** Never those that another company's terminal left here. */
function chaves(banco: Banco, condicao: string, ...valores: unknown[]): string[] {
  return preparar<{ chave: string }>(
    banco,
    `SELECT chave FROM recebimento_enviado WHERE organizacao_id = ${ORGANIZACAO} AND ${condicao}
     ORDER BY criado_em, rowid`,
  )
    .all(...valores)
    .map(({ chave }) => chave);
}

/** Without an answer, of this customer or of all. */
export const chavesSemResposta = (banco: Banco, clienteId: string | null): string[] =>
  chaves(banco, 'resultado IS NULL AND cliente_id = coalesce(?, cliente_id)', clienteId);

export const chavesPorContar = (banco: Banco): string[] => chaves(banco, 'resultado IS NOT NULL');

export function guardarResultado(
  banco: Banco,
  chave: string,
  resultado: ResultadoRecebimento,
): ResultadoRecebimento {
  preparar(banco, 'UPDATE recebimento_enviado SET resultado = ? WHERE chave = ?').run(
    JSON.stringify(resultado),
    chave,
  );
  return resultado;
}

export function esquecerEnviado(banco: Banco, chave: string): void {
  preparar(banco, 'DELETE FROM recebimento_enviado WHERE chave = ?').run(chave);
}
