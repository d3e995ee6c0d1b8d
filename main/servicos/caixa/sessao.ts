// The cash session of this terminal: opened once, closed once, and looked up in the table at every question.

import type { CaixaDiaAnterior, Recusa, SessaoCaixa } from '../../../compartilhado/api';
import { preparar } from '../../dados/conexao';
import { nomeOperador } from '../../dados/consultas';
import type { NucleoCaixa } from './nucleo';

export interface LinhaSessao {
  id: string;
  terminal_id: string;
  operador_abertura_id: string;
  aberto_em: string;
  fechado_em: string | null;
  valor_abertura_centavos: number;
  observacao: string | null;
  status: string;
  /** Only on sessions brought back from the back office's history, as is the next one. */
  operador_nome: string | null;
  resumo_dinheiro_json: string | null;
}

export function montar({ banco }: NucleoCaixa, linha: LinhaSessao): SessaoCaixa {
  return {
    id: linha.id,
    terminalId: linha.terminal_id,
    operadorAberturaId: linha.operador_abertura_id,
    operadorAberturaNome: linha.operador_nome ?? nomeOperador(banco, linha.operador_abertura_id),
    abertoEm: linha.aberto_em,
    valorAberturaCentavos: linha.valor_abertura_centavos,
    status: linha.status,
  };
}

export function sessaoAberta(nucleo: NucleoCaixa): SessaoCaixa | null {
  const linha = preparar<LinhaSessao>(
    nucleo.banco,
    `SELECT * FROM sessao_caixa WHERE terminal_id = ? AND status = 'ABERTA' LIMIT 1`,
  ).get(nucleo.terminalId);
  return linha ? montar(nucleo, linha) : null;
}

/** DD/MM/YYYY in the calendar of this computer. */
function dataLocal(data: Date): string {
  return [data.getDate(), data.getMonth() + 1, data.getFullYear()]
    .map(parte => String(parte).padStart(2, '0'))
    .join('/');
}

/** The open session when it was opened on another day, a later one included: the clock may have been set back. */
export function sessaoDeOutroDia(nucleo: NucleoCaixa): CaixaDiaAnterior | null {
  const sessao = sessaoAberta(nucleo);
  if (!sessao) return null;
  const abertura = new Date(sessao.abertoEm);
  if (Number.isNaN(abertura.getTime())) return null;
  const dataAbertura = dataLocal(abertura);
  if (dataAbertura === dataLocal(nucleo.agora())) return null;
  return {
    sessaoId: sessao.id,
    abertoEm: sessao.abertoEm,
    dataAbertura,
    mensagem: `Caixa aberto em ${dataAbertura} ainda não foi fechado. Feche o caixa de ${dataAbertura} para abrir o de hoje.`,
  };
}

export function travaDiaAnterior(nucleo: NucleoCaixa): Recusa | null {
  const outroDia = sessaoDeOutroDia(nucleo);
  if (!outroDia) return null;
  const { mensagem, dataAbertura } = outroDia;
  return { ok: false, erro: mensagem, caixaDiaAnterior: { dataAbertura } };
}
