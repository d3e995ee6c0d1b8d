// What the window offers for a withdrawal or a supply; each computer keeps its own lists.

import type { TipoMovimentoManual } from '../../../compartilhado/api';
import { MOTIVO_VALE } from '../../../compartilhado/movimento-caixa';
import type { Banco } from '../../dados/conexao';
import { gravarConfiguracao, lerConfiguracao } from '../../dados/configuracao';

/**
 * What a computer offers until it has a readable list of its own.
 */
const MOTIVOS_PADRAO: Record<TipoMovimentoManual, readonly string[]> = {
  SANGRIA: [MOTIVO_VALE],
  SUPRIMENTO: ['Fundo de troco', 'Reforço do cofre'],
};

const CONTAS_DESTINO_PADRAO = [
  'Cofre',
  'Caixa administrativo',
  'Conta bancária',
  'Conta de despesas',
  'Funcionário',
];

const CHAVE_CONTAS = 'contasDestinoMovimento';

/**
 * Each kind has its own setting, such as motivosSANGRIA.
 */
export function motivosDoMovimento(banco: Banco, tipo: TipoMovimentoManual): string[] {
  return lerLista(banco, `motivos${tipo}`, MOTIVOS_PADRAO[tipo]);
}

export function definirMotivosDoMovimento(
  banco: Banco,
  tipo: TipoMovimentoManual,
  motivos: readonly string[],
): string[] {
  const lista = limpar(motivos);
  // Checked after the cleaning, so a list that already has this reason keeps it where it stands;
  // otherwise it goes first.
  if (tipo === 'SANGRIA' && !lista.includes(MOTIVO_VALE)) lista.unshift(MOTIVO_VALE);
  return gravarLista(banco, `motivos${tipo}`, lista);
}

export function contasDestino(banco: Banco): string[] {
  return lerLista(banco, CHAVE_CONTAS, CONTAS_DESTINO_PADRAO);
}

export function definirContasDestino(banco: Banco, contas: readonly string[]): string[] {
  return gravarLista(banco, CHAVE_CONTAS, limpar(contas));
}

function limpar(textos: readonly string[]): string[] {
  // Trimming and cutting come before the Set, so texts that differ only past 60 characters or in
  // outer spaces count as one, and the first keeps its place.
  return [...new Set(textos.map(texto => texto.trim().slice(0, 60)).filter(Boolean))];
}

function gravarLista(banco: Banco, chave: string, lista: string[]): string[] {
  gravarConfiguracao(banco, chave, JSON.stringify(lista));
  return lista;
}

function lerLista(banco: Banco, chave: string, padrao: readonly string[]): string[] {
  try {
    const lista: unknown = JSON.parse(lerConfiguracao(banco, chave, ''));
    // All or nothing: a single item that isn't text drops the stored list for the defaults. A
    // stored empty list passes and stays empty.
    if (Array.isArray(lista) && lista.every(item => typeof item === 'string')) return lista;
  } catch {
    // Never written, or unreadable.
  }
  // A copy, so that a caller who changes the list doesn't touch the shared defaults.
  return [...padrao];
}
