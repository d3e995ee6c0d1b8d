/*
 * Turns the values of a cash movement into the text the screen shows, and searches that same text.
 * Because the filter runs on the formatted forms, a search matches what a reader sees, such as a
 * padded number, and not the raw value.
 */
import { formatarReais } from '../../compartilhado/dinheiro';

export const contar = (quantos: number, um: string, varios = `${um}s`): string =>
  `${quantos} ${quantos === 1 ? um : varios}`;

export const formatarPorcentagem = (percentual: number): string =>
  `${percentual.toFixed(1).replace('.', ',')}%`;

/**
 * Null and 0 both give '-'; 42 gives '000042', and a number longer than six digits stays whole.
 */
export const formatarNumeroMovimento = (numero: number | null): string =>
  numero ? String(numero).padStart(6, '0') : '-';

/** The name that a movement keeps at the start of its observation. */
export function funcionarioDaObservacao(observacao: string | null | undefined): string {
  return /^Funcionário: (.+?)(?:\. |$)/.exec(observacao ?? '')?.[1] ?? '-';
}

export interface TextosDoMovimento {
  numeroDocumento: number | null;
  motivo: string | null;
  observacao?: string | null;
  valorCentavos: number;
}

export function movimentoContem(movimento: TextosDoMovimento, filtro: string): boolean {
  const { numeroDocumento, motivo, observacao, valorCentavos } = movimento;
  // An empty or blank filter matches each movement.
  return [formatarNumeroMovimento(numeroDocumento), motivo, observacao, formatarReais(valorCentavos)]
    .filter(Boolean)
    .join(' ')
    .toLowerCase()
    .includes(filtro.trim().toLowerCase());
}

export const nomeDoFuncionario = ({ codigo, nome }: { codigo: number; nome: string }): string =>
  `${codigo} - ${nome}`;
