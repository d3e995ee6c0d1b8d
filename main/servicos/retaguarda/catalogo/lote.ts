/*
 * Applies the items of one entity to its table, guided by that entity's specification. Each item
 * ends in exactly one counter: it is removed, written or passed over. A removal deletes or
 * deactivates the row; a write first clears rows that stand in its way, then inserts or updates by
 * id. The statements come from the shared `Preparados`, so repeated shapes are prepared once. An
 * error leaves the loop at once, and undoing the items before it is up to the caller's
 * transaction.
 */
import type { Banco } from '../../../dados/conexao';
import { especificacao } from './especificacoes';
import type {
  ContextoDescida,
  EspecificacaoEntidade,
  ItemRecebido,
  ResultadoLoteEntidade,
  Valores,
} from './modelo';
import { Preparados } from './preparados';
import { marcadoComoRemovido, paraLigar, paraValorSql, textoNaoVazio } from './valores';

/**
 * Also the names of the counters in the result, which is how the answer of `aplicarItem` picks the
 * one to raise.
 */
type Destino = 'gravados' | 'removidos' | 'ignorados';

/** Opens no transaction: the caller wraps the whole pass. */
export function aplicarLoteEntidade(
  banco: Banco,
  entidade: string,
  itens: unknown[],
  contexto: ContextoDescida,
  preparados = new Preparados(banco),
): ResultadoLoteEntidade {
  const resultado = { entidade, gravados: 0, removidos: 0, ignorados: 0 };
  const regras = especificacao(entidade);
  // An entity without a specification is no error: its items are only counted.
  if (!regras) return { ...resultado, ignorados: itens.length };
  // Collected before the first item is applied, so that `vemJunto` also knows the ids that come
  // later in the batch.
  const ids = new Set(itens.map(idDoItem));
  const lote = { regras, preparados, contexto, vemJunto: (id: string) => ids.has(id) };
  for (const item of itens) {
    preparados.ceder();
    const id = idDoItem(item);
    resultado[id ? aplicarItem(lote, id, item as ItemRecebido) : 'ignorados']++;
  }
  return resultado;
}

interface Lote {
  regras: EspecificacaoEntidade;
  preparados: Preparados;
  contexto: ContextoDescida;
  vemJunto(id: string): boolean;
}

function idDoItem(item: unknown): string | null {
  return typeof item === 'object' && item !== null ? textoNaoVazio((item as ItemRecebido).id) : null;
}

function aplicarItem(lote: Lote, id: string, item: ItemRecebido): Destino {
  const { regras, preparados, contexto } = lote;
  if (marcadoComoRemovido(item)) return aplicarRemocao(lote, id) ? 'removidos' : 'ignorados';

  const valores: Valores = {};
  // A field that is absent gives undefined and leaves its column out of the statement, so the
  // stored value survives. A null is written as null.
  for (const [campo, coluna] of regras.colunas) {
    const valor = paraValorSql(item[campo]);
    if (valor !== undefined) valores[coluna] = valor;
  }
  valores.id = id;
  // Has to be read before `preencher`, which may fill in the time itself; afterwards a received
  // time and a filled-in one look the same.
  const datado = 'atualizado_em' in valores;
  regras.preencher?.(valores, contexto);
  // With nothing but the id there is nothing to write.
  if (Object.keys(valores).length === 1) return 'ignorados';
  // An existing row that lacks them fails the pass instead: what the back office meant can't be told.
  if (regras.obrigatorias.some(coluna => valores[coluna] == null) && !existe(lote, id)) return 'ignorados';

  // Room is made before the write, since a unique value still held by another row would make the
  // insert fail. `aposGravar` runs even when the row itself did not change, because what hangs on
  // it may have.
  try {
    regras.antesDeGravar?.(preparados, id, valores, lote.vemJunto);
    for (const grupo of regras.unicasReaproveitaveis) liberarValor(lote, id, valores, grupo);
    gravar(lote, valores, datado);
    regras.aposGravar?.(preparados, id, item);
  } catch (cause) {
    // Whoever has to find the item in the back office needs its name.
    throw new Error(`${regras.entidade} ${id}: ${(cause as Error).message}`, { cause });
  }
  return 'gravados';
}

function existe({ regras, preparados }: Lote, id: string): boolean {
  return preparados.obter(`SELECT 1 FROM ${regras.tabela} WHERE id = ?`).get(id) !== undefined;
}

/** A code moves to another row: whoever held it goes. */
function liberarValor(lote: Lote, id: string, valores: Valores, grupo: readonly string[]) {
  // Counts only when the item brings the whole group. A null in it matches no row, as `=` is never
  // true for null in SQL.
  if (!grupo.every(coluna => coluna in valores)) return;
  const iguais = grupo.map(coluna => `${coluna} = ?`).join(' AND ');
  apagar(lote, `${iguais} AND id <> ?`, ...grupo.map(coluna => paraLigar(valores[coluna]!)), id);
}

/** Answers how many rows went. */
function apagar({ regras, preparados }: Lote, condicao: string, ...valores: unknown[]): number {
  const { tabela, guardarAoApagar } = regras;
  // Must come before the DELETE, with the same condition and values: afterwards the rows to keep
  // something of are gone.
  if (guardarAoApagar) preparados.obter(`${guardarAoApagar} WHERE ${condicao}`).run(...valores);
  return preparados.obter(`DELETE FROM ${tabela} WHERE ${condicao}`).run(...valores).changes;
}

/**
 * Writes only what differs: every row that changes travels on to the store's counters. A time that was filled in
 * here is no difference.
 */
function gravar({ regras, preparados }: Lote, valores: Valores, datado: boolean): void {
  const colunas = Object.keys(valores);
  // A short key instead of the SQL, which is then built only the first time. `datado` belongs in
  // it because it changes the WHERE, and the column order because the values are bound by
  // position.
  const forma = `${regras.tabela} ${datado} ${colunas}`;
  preparados
    .obter(forma, () => textoDaGravacao(regras.tabela, colunas, datado))
    .run(...colunas.map(coluna => paraLigar(valores[coluna]!)));
}

function textoDaGravacao(tabela: string, colunas: string[], datado: boolean): string {
  const trocadas = colunas.filter(coluna => coluna !== 'id');
  // With `descricao`, `atualizado_em` and `id` and no received time, only `descricao` is compared.
  // If it differs, the filled-in time is written along with it; if not, the row stays untouched.
  // `IS NOT` also notices a change from or to null, and `false` stands in when no column is left
  // to compare.
  const comparadas = trocadas.filter(coluna => datado || coluna !== 'atualizado_em');
  return `INSERT INTO ${tabela} (${colunas}) VALUES (${colunas.map(() => '?')})
    ON CONFLICT (id) DO UPDATE SET ${trocadas.map(coluna => `${coluna} = excluded.${coluna}`)}
    WHERE ${comparadas.map(coluna => `${coluna} IS NOT excluded.${coluna}`).join(' OR ') || 'false'}`;
}

/** Answers whether there was a row to remove. */
function aplicarRemocao(lote: Lote, id: string): boolean {
  const { regras, preparados } = lote;
  const { tabela, remocao } = regras;
  if (remocao.modo === 'DESATIVAR') {
    const { coluna } = remocao;
    const desativar = preparados.obter(`UPDATE ${tabela} SET ${coluna} = 0 WHERE id = ? AND ${coluna} <> 0`);
    // A row that was already inactive reports no change, so its existence is asked for: a repeated
    // removal still counts as removed.
    return desativar.run(id).changes > 0 || existe(lote, id);
  }
  // These go even when the row itself is missing, but only the row decides the answer.
  // `guardarAoApagar` runs after them and no longer finds them.
  for (const [dependente, coluna] of remocao.dependentes) {
    preparados.obter(`DELETE FROM ${dependente} WHERE ${coluna} = ?`).run(id);
  }
  return apagar(lote, 'id = ?', id) > 0;
}
