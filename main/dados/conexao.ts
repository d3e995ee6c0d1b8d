import { closeSync, mkdirSync, openSync, readSync, rmSync } from 'node:fs';
import path from 'node:path';
import Database from 'better-sqlite3';
import { formatarCentavos } from '../../compartilhado/dinheiro';
import { semAcento } from '../../compartilhado/texto';
import type { Banco } from './banco';
import { prepararBuscaProdutos } from './busca-produtos';
import { aplicarMigracoes } from './migracoes';

export type { Banco };
export { semAcento };

const ESPERA_MS = 5000;
const COCHILO_MS = 3;

/** Opens the file ready for every writer, without touching its tables. */
export function abrirConexao(caminho: string): Banco {
  if (caminho !== ':memory:') mkdirSync(path.dirname(caminho), { recursive: true });
  const banco = new Database(caminho, { timeout: ESPERA_MS });
  try {
    banco.pragma('journal_mode = WAL');
    banco.pragma('foreign_keys = ON');
    // A sale that was confirmed to the customer must survive a power cut.
    banco.pragma('synchronous = FULL');
    registrarFuncoes(banco);
    return banco;
  } catch (erro) {
    banco.close();
    throw erro;
  }
}

/** For a thread that only reads. It waits little: whoever asked it can go on without it. */
export function abrirParaLer(caminho: string): Banco {
  const banco = new Database(caminho, { readonly: true, fileMustExist: true, timeout: 250 });
  registrarFuncoes(banco);
  return banco;
}

/** Opens the file and brings its tables and its search index up to date. */
export function abrirBanco(caminho: string): Banco {
  if (ehCopia(caminho)) for (const fim of ['-wal', '-shm']) rmSync(caminho + fim, { force: true });
  const banco = abrirConexao(caminho);
  try {
    aplicarMigracoes(banco);
    prepararBuscaProdutos(banco);
    return banco;
  } catch (erro) {
    banco.close();
    throw erro;
  }
}

/**
 * A copy put in the place of the database says so in its header. The log beside it is that of the database that was
 * there, and would damage it.
 */
function ehCopia(caminho: string): boolean {
  const versoes = Buffer.alloc(2);
  try {
    const arquivo = openSync(caminho, 'r');
    try {
      readSync(arquivo, versoes, 0, 2, 18);
    } finally {
      closeSync(arquivo);
    }
  } catch {
    // There is none yet, or opening it tells what is wrong.
  }
  return versoes.equals(Buffer.of(1, 1));
}

/**
 * Runs the work whole or not at all: as a savepoint when the caller already has a transaction open.
 * It takes the write lock at once, since one that reads first fails when another connection has written.
 */
export function emTransacao<T>(banco: Banco, trabalho: () => T): T {
  esperarAVez(banco);
  return banco.transaction(trabalho).immediate();
}

/**
 * Waits until no other connection writes. SQLite's own wait looks again after ever longer naps, and so holds a sale
 * up long after the other one is done; these naps stay short.
 */
export function esperarAVez(banco: Banco): void {
  if (banco.inTransaction) return;
  const espera = banco.pragma('busy_timeout', { simple: true }) as number;
  const fim = performance.now() + espera;
  banco.exec(`PRAGMA busy_timeout = ${Math.min(espera, COCHILO_MS)}`);
  try {
    while (!podeGravar(banco, performance.now() < fim));
  } finally {
    banco.exec(`PRAGMA busy_timeout = ${espera}`);
  }
}

function podeGravar(banco: Banco, esperando: boolean): boolean {
  try {
    banco.exec('BEGIN IMMEDIATE; ROLLBACK');
    return true;
  } catch (erro) {
    if (esperando && String((erro as { code?: unknown }).code).startsWith('SQLITE_BUSY')) return false;
    throw erro;
  }
}

const preparadas = new WeakMap<Banco, Map<string, Database.Statement>>();

/**
 * Prepares a fixed text once per connection. Every caller of the same text shares the statement:
 * read it with `get` or `all`, and leave `pluck`, `raw` and `iterate` to `banco.prepare`.
 */
export function preparar<Linha = unknown>(banco: Banco, sql: string): Database.Statement<unknown[], Linha> {
  let doBanco = preparadas.get(banco);
  if (!doBanco) {
    doBanco = new Map();
    preparadas.set(banco, doBanco);
  }
  let comando = doBanco.get(sql);
  if (!comando) {
    comando = banco.prepare(sql);
    doBanco.set(sql, comando);
  }
  return comando as Database.Statement<unknown[], Linha>;
}

/** The four ways in which an operator may type or read a price, for the searches. */
export function textoPreco(centavos: number): string {
  const tela = formatarCentavos(Math.trunc(centavos));
  const simples = tela.replaceAll('.', '');
  return `${tela} R$ ${tela} ${simples} ${simples.replace(',', '.')}`;
}

function registrarFuncoes(banco: Banco): void {
  banco.function('sem_acento', { deterministic: true }, valor => {
    if (valor === null) return null;
    return typeof valor === 'string' ? semAcento(valor) : String(valor);
  });
  banco.function('texto_preco', { deterministic: true }, valor => {
    const numero = typeof valor === 'string' && valor.trim() !== '' ? Number(valor) : valor;
    return typeof numero === 'number' && Number.isFinite(numero) ? textoPreco(numero) : '';
  });
}
