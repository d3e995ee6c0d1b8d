import type { Recusa, SugestaoLiberacao } from '../../../compartilhado/api';
import { lerEstado } from './estado';
import type { NucleoVenda, OperacaoLiberada } from './nucleo';

export function recusar(erro: string): Recusa {
  return { ok: false, erro };
}

/** A refusal that a supervisor may lift; the window asks for the release and repeats the operation. */
export function recusarComLiberacao(
  nucleo: NucleoVenda,
  erro: string,
  sugestao: Omit<SugestaoLiberacao, 'clienteId'>,
): Recusa {
  return { ok: false, erro, liberacao: { ...sugestao, clienteId: nucleo.venda.clienteId } };
}

/**
 * One supervisor approval executes one action on one target, once. A given id counts only while it is the
 * newest approval of exactly that; without one, a standing approval serves.
 */
export function consumirLiberacao(
  nucleo: NucleoVenda,
  acao: string,
  alvoItemId: string | null,
  liberacaoId?: string | null,
  operacao?: OperacaoLiberada,
): boolean {
  const valida = nucleo.liberacao?.aprovacaoValida(acao, alvoItemId, operacao);
  if (!valida || (liberacaoId && liberacaoId !== valida)) return false;
  nucleo.liberacao?.consumir(valida);
  return true;
}

// The supervisor's screen shows reais, units and points, all of them hundredths or thousandths here.
export const emReais = (centavos: number) => centavos / 100;
export const emPontos = (percentualMil: number) => percentualMil / 100;
export const emUnidades = (milesimos: number) => milesimos / 1000;

export function totalCupom(nucleo: NucleoVenda): number {
  return emReais(lerEstado(nucleo).totalCentavos);
}
