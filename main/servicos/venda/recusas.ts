import type { Recusa, SugestaoLiberacao } from '../../../compartilhado/api';
import { totaisDaVenda } from './modelo';
import type { NucleoVenda } from './nucleo';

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

// The supervisor's screen shows reais, units and points, all of them hundredths or thousandths here.
export const emReais = (centavos: number) => centavos / 100;
export const emPontos = (percentualMil: number) => percentualMil / 100;
export const emUnidades = (milesimos: number) => milesimos / 1000;

export function totalCupom(nucleo: NucleoVenda): number {
  return emReais(totaisDaVenda(nucleo.venda).totalCentavos);
}
