import { atualizarBuscaProdutos, temBuscaPendente } from '../../../dados/busca-produtos';
import { type Banco, emTransacao, preparar } from '../../../dados/conexao';
import { ENTIDADES_DA_DESCIDA } from './especificacoes';
import { aplicarLoteEntidade } from './lote';
import type { ContextoDescida, ResultadoDescida } from './modelo';
import { Preparados } from './preparados';
import { textoNaoVazio } from './valores';

export { ENTIDADES_DA_DESCIDA } from './especificacoes';
export { aplicarLoteEntidade } from './lote';
export type { ContextoDescida, ResultadoDescida, ResultadoLoteEntidade } from './modelo';

/** Where the download stands, per entity. Empty before the first one. */
export function lerCursores(banco: Banco): Record<string, string> {
  const linhas = preparar<{ entidade: string; cursor: string }>(
    banco,
    'SELECT entidade, cursor FROM cursor_sync ORDER BY entidade',
  ).all();
  return Object.fromEntries(linhas.map(({ entidade, cursor }) => [entidade, cursor]));
}

/**
 * One download pass: everything of it lands with its cursors, or the failure is thrown and nothing does. Beside
 * a sale, `ceder` is called before each item and may throw, and the caller brings the product search up to date.
 */
export function aplicarDescida(
  banco: Banco,
  lotes: Record<string, unknown>,
  cursoresRecebidos: Record<string, unknown>,
  contexto: ContextoDescida,
  ceder?: () => void,
): ResultadoDescida {
  const resultado: ResultadoDescida = { porEntidade: [], recebidos: 0, aplicados: 0, cursores: [] };
  const preparados = new Preparados(banco, ceder);
  emTransacao(banco, () => {
    for (const entidade of ENTIDADES_DA_DESCIDA) {
      const itens = lotes[entidade];
      if (!Array.isArray(itens) || itens.length === 0) continue;
      const lote = aplicarLoteEntidade(banco, entidade, itens, contexto, preparados);
      resultado.porEntidade.push(lote);
      resultado.recebidos += itens.length;
      resultado.aplicados += lote.gravados + lote.removidos;
    }
    // Now, and not at the operator's next key.
    if (!ceder && temBuscaPendente(banco, false)) {
      atualizarBuscaProdutos(banco, undefined, { comReconstrucao: false });
    }
    for (const entidade of ENTIDADES_DA_DESCIDA) {
      // Never of an entity that this version can't store: its past would not come again for the one that can.
      const cursor = textoDoCursor(cursoresRecebidos[entidade]);
      if (cursor === null) continue;
      preparados
        .obter(
          `INSERT INTO cursor_sync (entidade, cursor) VALUES (?, ?)
           ON CONFLICT (entidade) DO UPDATE SET cursor = excluded.cursor WHERE cursor <> excluded.cursor`,
        )
        .run(entidade, cursor);
      resultado.cursores.push({ entidade, cursor });
    }
  });
  return resultado;
}

function textoDoCursor(cursor: unknown): string | null {
  return typeof cursor === 'number' && Number.isFinite(cursor) ? String(cursor) : textoNaoVazio(cursor);
}
