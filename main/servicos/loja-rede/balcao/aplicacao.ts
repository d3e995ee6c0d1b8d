import { setTimeout } from 'node:timers/promises';
import {
  atualizarBuscaProdutos,
  reconstruirBuscaProdutos,
  semAvisarBusca,
} from '../../../dados/busca-produtos';
import { type Banco, emTransacao, preparar } from '../../../dados/conexao';
import { gravarConfiguracao, lerConfiguracao } from '../../../dados/configuracao';
import { agoraIso } from '../../../util/identificadores';
import {
  type CatalogoDaLoja,
  CONFIGS_DO_BALCAO,
  type DeltaDaLoja,
  type LinhaDoCatalogo,
  TABELAS_DO_BALCAO,
  type TabelaDoBalcao,
} from './catalogo';
import { duvidarDasLinhas, guardarHashesDoDelta } from './hashes';
import { emLotes, type Passos } from './lotes';

/** Whoever waits to write looks again within this time. */
const VEZ_DA_TELA_MS = 8;
/** A changed product costs the search index far more than its own row. */
const PRODUTOS_POR_VEZ = 100;

const COLUNAS_DA_COPIA = 'balcaoColunasCatalogo';

/** The search looks into these. */
const NA_BUSCA: TabelaDoBalcao[] = ['produto', 'codigo_barras_produto'];

/** Everything anew, as when a counter is linked. */
export function aplicarCatalogoDaLoja(
  banco: Banco,
  catalogo: CatalogoDaLoja,
): { produtos: number; operadores: number } {
  const { tabelas } = catalogo;
  return emTransacao(banco, () => {
    semAvisarBusca(banco, () => {
      for (const tabela of TABELAS_DO_BALCAO) {
        const linhas = tabelas[tabela];
        if (!linhas || colunasLocais(banco, tabela).length === 0) continue;
        banco.prepare(`DELETE FROM ${tabela}`).run();
        gravarLinhas(banco, tabela, linhas);
      }
    });
    reconstruirBuscaProdutos(banco);
    gravarMetaDoCatalogo(banco, catalogo);
    // It came without hashes: the next request reports none, and gets them with every table.
    banco.exec('DELETE FROM balcao_hash_catalogo');
    gravarConfiguracao(banco, 'balcaoHashesCatalogo', '');
    return { produtos: tabelas.produto?.length ?? 0, operadores: tabelas.usuario_operador?.length ?? 0 };
  });
}

interface LinhasDoDelta {
  alteradas: number;
  removidas: number;
}

/** In one transaction, for the thread of the screen. */
export function aplicarDeltaDaLoja(banco: Banco, delta: DeltaDaLoja): LinhasDoDelta {
  return emTransacao(banco, () => {
    const passos = passosDoDelta(banco, delta);
    let passo = passos.next();
    while (!passo.done) passo = passos.next();
    return passo.value;
  });
}

/** Commits block by block, so that the screen never waits long for the file. */
export async function aplicarDeltaDaLojaEmLotes(banco: Banco, delta: DeltaDaLoja): Promise<LinhasDoDelta> {
  const passos = passosDoDelta(banco, delta);
  let passo = passos.next();
  while (!passo.done) {
    await setTimeout(VEZ_DA_TELA_MS);
    passo = passos.next();
  }
  return passo.value;
}

/** The version comes last: after an interruption anywhere, the same delta comes again and does no harm. */
function* passosDoDelta(banco: Banco, delta: DeltaDaLoja): Passos<LinhasDoDelta> {
  const feitas: LinhasDoDelta = { alteradas: 0, removidas: 0 };
  for (const tabela of TABELAS_DO_BALCAO) {
    const mudanca = delta.tabelas[tabela];
    const colunas = colunasLocais(banco, tabela);
    if (!mudanca || colunas.length === 0) continue;
    yield* duvidarDasLinhas(banco, tabela, mudanca);
    if ('completa' in mudanca) {
      feitas.alteradas += mudanca.completa.length;
      yield* substituir(banco, tabela, mudanca.completa, colunas.includes('id'));
    } else {
      const { alteradas, removidas } = mudanca;
      yield* emLotes(banco, removidas, lote => apagarLinhas(banco, tabela, lote));
      yield* emLotes(banco, alteradas, lote => gravarLinhas(banco, tabela, lote));
      feitas.removidas += removidas.length;
      feitas.alteradas += alteradas.length;
    }
    if (!NA_BUSCA.includes(tabela)) continue;
    while (atualizarBuscaProdutos(banco, PRODUTOS_POR_VEZ, { comReconstrucao: false }) > 0) yield;
  }
  atualizarBuscaProdutos(banco);
  yield;
  yield* guardarHashesDoDelta(banco, delta);
  emTransacao(banco, () => gravarMetaDoCatalogo(banco, delta));
  return feitas;
}

/**
 * Row by row, so that whoever sells meanwhile never finds the table empty. Most of a whole table is here already:
 * written again, it would keep a quote waiting that is saved meanwhile.
 */
function* substituir(
  banco: Banco,
  tabela: TabelaDoBalcao,
  linhas: LinhaDoCatalogo[],
  temId: boolean,
): Passos<void> {
  if (!temId) {
    emTransacao(banco, () => {
      banco.prepare(`DELETE FROM ${tabela}`).run();
      gravarLinhas(banco, tabela, linhas);
    });
    return yield;
  }
  yield* emLotes(banco, linhas, lote => gravarLinhas(banco, tabela, semAsIguais(banco, tabela, lote)));
  const recebidas = new Set(linhas.map(({ id }) => String(id)));
  const locais = banco.prepare(`SELECT id FROM ${tabela}`).pluck().all().map(String);
  const sobram = locais.filter(id => !recebidas.has(id));
  yield* emLotes(banco, sobram, lote => apagarLinhas(banco, tabela, lote));
}

function semAsIguais(banco: Banco, tabela: TabelaDoBalcao, linhas: LinhaDoCatalogo[]): LinhaDoCatalogo[] {
  const locais = preparar<LinhaDoCatalogo>(
    banco,
    `SELECT * FROM ${tabela} WHERE id IN (SELECT value FROM json_each(?))`,
  ).all(JSON.stringify(linhas.map(({ id }) => id)));
  const porId = new Map(locais.map(local => [local.id, local]));
  return linhas.filter(linha => {
    const local = porId.get(linha.id);
    return !local || Object.keys(local).some(coluna => valorSql(linha[coluna]) !== local[coluna]);
  });
}

function apagarLinhas(banco: Banco, tabela: TabelaDoBalcao, ids: string[]): void {
  banco
    .prepare(`DELETE FROM ${tabela} WHERE id IN (SELECT value FROM json_each(?))`)
    .run(JSON.stringify(ids));
}

/** What a newer server has and this counter lacks is left out. Column names only ever come from the local table. */
function gravarLinhas(banco: Banco, tabela: TabelaDoBalcao, linhas: LinhaDoCatalogo[]): void {
  const colunas = colunasLocais(banco, tabela);
  // Otherwise the search never hears of a replaced row: a barcode would go on finding the product that had it.
  banco.pragma('recursive_triggers = ON');
  try {
    for (const linha of linhas) {
      const presentes = colunas.filter(coluna => Object.hasOwn(linha, coluna));
      if (presentes.length === 0) continue;
      preparar(
        banco,
        `INSERT OR REPLACE INTO ${tabela} (${presentes}) VALUES (${presentes.map(() => '?')})`,
      ).run(...presentes.map(coluna => valorSql(linha[coluna])));
    }
  } finally {
    banco.pragma('recursive_triggers = OFF');
  }
}

/** None for a table that this database lacks. */
function colunasLocais(banco: Banco, tabela: TabelaDoBalcao): string[] {
  return preparar<{ name: string }>(banco, 'SELECT name FROM pragma_table_info(?)')
    .all(tabela)
    .map(({ name }) => name);
}

function valorSql(valor: unknown): string | number | null {
  if (valor === null || valor === undefined) return null;
  if (typeof valor === 'boolean') return valor ? 1 : 0;
  return typeof valor === 'number' || typeof valor === 'string' ? valor : JSON.stringify(valor);
}

/** False once an update of this program brought columns that were left out of every row that is here. */
export function copiaTemTodasAsColunas(banco: Banco): boolean {
  return lerConfiguracao(banco, COLUNAS_DA_COPIA, '') === colunasDoCatalogo(banco);
}

function colunasDoCatalogo(banco: Banco): string {
  return String(TABELAS_DO_BALCAO.flatMap(tabela => colunasLocais(banco, tabela)).length);
}

function gravarMetaDoCatalogo(banco: Banco, catalogo: CatalogoDaLoja | DeltaDaLoja): void {
  const { versao, terminalServidorId, servidor } = catalogo;
  for (const [chave, valor] of Object.entries(catalogo.config ?? {})) {
    if (CONFIGS_DO_BALCAO.includes(chave)) gravarConfiguracao(banco, chave, String(valor));
  }
  gravarConfiguracao(banco, COLUNAS_DA_COPIA, colunasDoCatalogo(banco));
  gravarConfiguracao(banco, 'balcaoVersaoCatalogo', versao);
  gravarConfiguracao(banco, 'balcaoTerminalServidorId', String(terminalServidorId ?? ''));
  gravarConfiguracao(banco, 'balcaoServidorNome', String(servidor ?? ''));
  gravarConfiguracao(banco, 'balcaoUltimaCargaEm', agoraIso());
}
