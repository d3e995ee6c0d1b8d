/*
 * Gathers the query modules under one import and looks up operator and terminal names, with a
 * fallback where no row exists.
 */
import { type Banco, preparar } from '../conexao';

export * from './clientes';
export * from './finalizadoras';
export * from './produtos';

export function nomeOperador(banco: Banco, id: string): string {
  return lerNome(banco, 'SELECT nome FROM usuario_operador WHERE id = ?', id) ?? 'Operador removido';
}

export function nomeTerminal(banco: Banco, id: string): string {
  return lerNome(banco, 'SELECT nome FROM terminal WHERE id = ?', id) ?? id;
}

function lerNome(banco: Banco, sql: string, id: string): string | undefined {
  // Undefined means no row; an empty stored name is returned as it is.
  return preparar<{ nome: string }>(banco, sql).get(id)?.nome;
}
