import { type Banco, preparar } from '../../../dados/conexao';
import type { ContextoDescida, ResultadoDescida } from './modelo';

export type { ContextoDescida, ResultadoDescida, ResultadoLoteEntidade } from './modelo';

/** Where the download stands, per entity. Empty before the first one. */
export function lerCursores(banco: Banco): Record<string, string> {
  const linhas = preparar<{ entidade: string; cursor: string }>(
    banco,
    'SELECT entidade, cursor FROM cursor_sync ORDER BY entidade',
  ).all();
  return Object.fromEntries(linhas.map(({ entidade, cursor }) => [entidade, cursor]));
}

/** One download pass: everything of it lands with its cursors, or the failure is thrown and nothing does. */
export function aplicarDescida(
  _banco: Banco,
  lotes: Record<string, unknown>,
  _cursoresRecebidos: Record<string, unknown>,
  _contexto: ContextoDescida,
): ResultadoDescida {
  if (Object.keys(lotes).length > 0) throw new Error('Esta versão do caixa ainda não recebe o catálogo.');
  return { porEntidade: [], recebidos: 0, aplicados: 0, cursores: [] };
}
