import { type Banco, emTransacao } from '../../../dados/conexao';

const LOTE_APLICACAO = 500;

/** Work in small commits. It pauses after each: whoever runs it decides whether others get a turn. */
export type Passos<T> = Generator<void, T>;

export function* emLotes<T>(banco: Banco, itens: T[], corpo: (lote: T[]) => void): Passos<void> {
  for (let inicio = 0; inicio < itens.length; inicio += LOTE_APLICACAO) {
    emTransacao(banco, () => corpo(itens.slice(inicio, inicio + LOTE_APLICACAO)));
    yield;
  }
}
