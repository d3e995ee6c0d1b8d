// Which rows this counter holds, as the hashes that its store server gave them: by them it learns what changed.

import { type Banco, emTransacao, preparar } from '../../../dados/conexao';
import { gravarConfiguracao, lerConfiguracao } from '../../../dados/configuracao';
import { comoRegistro } from '../../../util/leitura';
import {
  type DeltaDaLoja,
  type HashesDoCatalogo,
  type MudancaDaTabela,
  TABELAS_DO_BALCAO,
  type TabelaDoBalcao,
} from './catalogo';
import { emLotes, type Passos } from './lotes';

const CHAVE = 'balcaoHashesCatalogo';
const NA_TABELA = 'T';

type Entrada = [tabela: string, id: string, hash: string];

export function lerHashesDoCatalogo(banco: Banco): HashesDoCatalogo {
  const guardados = lerConfiguracao(banco, CHAVE, '');
  if (guardados === '') return {};
  if (guardados !== NA_TABELA && !trazerDoTexto(banco, guardados)) return {};
  const hashes: HashesDoCatalogo = {};
  for (const [tabela, id, hash] of banco
    .prepare('SELECT tabela, id, hash FROM balcao_hash_catalogo')
    .raw()
    .iterate() as Iterable<[TabelaDoBalcao, string, string]>) {
    hashes[tabela] ??= {};
    hashes[tabela][id] = hash;
  }
  return hashes;
}

/** Earlier versions kept them all in one text. */
function trazerDoTexto(banco: Banco, texto: string): boolean {
  const entradas = entradasDoTexto(texto);
  emTransacao(banco, () => {
    banco.exec('DELETE FROM balcao_hash_catalogo');
    gravarEntradas(banco, entradas ?? []);
    gravarConfiguracao(banco, CHAVE, entradas ? NA_TABELA : '');
  });
  return entradas !== null;
}

function entradasDoTexto(texto: string): Entrada[] | null {
  try {
    const lido: unknown = JSON.parse(texto);
    if (typeof lido !== 'object' || lido === null) return null;
    return Object.entries(lido).flatMap(([tabela, linhas]) =>
      Object.entries(comoRegistro(linhas)).map(([id, hash]): Entrada => [tabela, id, String(hash)]),
    );
  } catch {
    return null;
  }
}

/**
 * Comes before the rows. A load that breaks off among them may meet, the next time, a server that is back at the rows
 * of before: with their hashes still here, it would not send them again.
 */
export function* duvidarDasLinhas(
  banco: Banco,
  tabela: TabelaDoBalcao,
  mudanca: MudancaDaTabela,
): Passos<void> {
  if ('completa' in mudanca) {
    esquecer(banco, tabela, mudanca);
    return;
  }
  const ids = [...mudanca.removidas, ...mudanca.alteradas.map(({ id }) => String(id))];
  yield* emLotes(banco, ids, lote =>
    gravarEntradas(
      banco,
      lote.map((id): Entrada => [tabela, id, '']),
    ),
  );
}

export function* guardarHashesDoDelta(banco: Banco, { tabelas, hashes }: DeltaDaLoja): Passos<void> {
  for (const tabela of TABELAS_DO_BALCAO) {
    const mudanca = tabelas[tabela];
    const novos = hashes[tabela];
    if (!mudanca || !novos) continue;
    emTransacao(banco, () => {
      esquecer(banco, tabela, mudanca);
      // Half of a table's hashes would name only half of the rows that may have to go.
      if ('completa' in mudanca) gravarConfiguracao(banco, CHAVE, '');
    });
    const ids = 'completa' in mudanca ? Object.keys(novos) : mudanca.alteradas.map(({ id }) => String(id));
    const entradas = ids
      .filter(id => Object.hasOwn(novos, id))
      .map((id): Entrada => [tabela, id, novos[id]!]);
    yield* emLotes(banco, entradas, lote => gravarEntradas(banco, lote));
  }
  gravarConfiguracao(banco, CHAVE, NA_TABELA);
}

function esquecer(banco: Banco, tabela: TabelaDoBalcao, mudanca: MudancaDaTabela): void {
  if ('completa' in mudanca) {
    preparar(banco, 'DELETE FROM balcao_hash_catalogo WHERE tabela = ?').run(tabela);
    return;
  }
  preparar(
    banco,
    'DELETE FROM balcao_hash_catalogo WHERE tabela = ? AND id IN (SELECT value FROM json_each(?))',
  ).run(tabela, JSON.stringify(mudanca.removidas));
}

function gravarEntradas(banco: Banco, entradas: Entrada[]): void {
  const gravar = preparar(
    banco,
    'INSERT OR REPLACE INTO balcao_hash_catalogo (tabela, id, hash) VALUES (?, ?, ?)',
  );
  for (const entrada of entradas) gravar.run(...entrada);
}
