/*
 * Kills a selling process ten times over one database file and checks after each kill that no sale
 * is half written. The child reports confirmed sales on stdout, and those numbers must be found in
 * the tables afterwards. The sales are then built twice in the same shape, once from the rows and
 * once from the queued events, so that one comparison covers items, payments and cash. The file
 * survives from round to round, so each check also covers what earlier falls left.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout as esperar } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { abrirBanco, type Banco } from '../../main/dados/conexao';
import { PRODUTOS } from '../../main/dados/seed-linhas';
import { sortearNoTeste } from '../apoio/semente';
import type { Sorteio } from '../apoio/sorteio';

const QUEDAS = 10;

let pasta: string;
beforeEach(() => {
  pasta = mkdtempSync(path.join(tmpdir(), 'pdv-queda-'));
});
afterEach(() => rmSync(pasta, { recursive: true, force: true }));

/** Sells until the process is killed in the middle of whatever it does; answers the sales it had confirmed. */
async function venderAteCair(caminho: string, sortear: Sorteio): Promise<number[]> {
  const programa = path.join(import.meta.dirname, 'vender.ts');
  const processo = spawn(
    process.execPath,
    ['--import', 'tsx', programa, caminho, String(sortear(1_000_000))],
    {
      stdio: ['ignore', 'pipe', 'pipe'],
    },
  );
  // Chunks are joined first and split into lines at the end, so a number cut in two by the pipe
  // comes out whole.
  let numeros = '';
  let erros = '';
  processo.stdout.on('data', dados => (numeros += dados));
  processo.stderr.on('data', dados => (erros += dados));
  const fim = once(processo, 'close');
  // Waiting for the first output makes sure that the child has started up and confirmed a sale;
  // the race ends the wait if it dies before that.
  await Promise.race([once(processo.stdout, 'data'), fim]);
  await esperar(sortear(80));
  processo.kill('SIGKILL');
  // The pipes are drained by the time of 'close', so sales confirmed just before the kill are
  // counted too.
  const [, sinal] = await fim;
  if (sinal !== 'SIGKILL') throw new Error(`Parou de vender sozinho: ${erros}`);
  return numeros.trim().split('\n').map(Number);
}

interface Partes {
  itens: string[];
  pagamentos: string[];
  naGaveta: number;
}

/** By sale, as the tables tell it, what belongs to no sale included. */
function gravadas(banco: Banco): Record<string, Partes> {
  const vendas: Record<string, Partes> = {};
  // Makes the entry on first mention, so an item or payment whose sale is missing still shows up
  // and breaks the comparison.
  const parte = (id: string) => (vendas[id] ??= { itens: [], pagamentos: [], naGaveta: 0 });
  const ler = (sql: string) => banco.prepare(sql).raw().all() as [string, string, number][];
  // The sales go first so that one without items or payments has an entry as well.
  for (const [id] of ler('SELECT id FROM venda')) parte(id);
  for (const [venda, id] of ler('SELECT venda_id, id FROM venda_item')) parte(venda).itens.push(id);
  for (const [venda, id] of ler('SELECT venda_id, id FROM venda_pagamento')) parte(venda).pagamentos.push(id);
  const movimentos = `SELECT venda_id, direcao, valor_centavos FROM movimento_caixa WHERE venda_id IS NOT NULL`;
  for (const [venda, direcao, valor] of ler(movimentos)) {
    // What comes in less what goes out: 1500 in and 500 of change out leave 1000, which has to
    // match the total in the event.
    parte(venda).naGaveta += direcao === 'ENTRADA' ? valor : -valor;
  }
  return vendas;
}

/** The same, as the back office will hear it. */
function anunciadas(banco: Banco): Record<string, Partes> {
  const eventos = banco
    .prepare(`SELECT payload FROM fila_envio WHERE tipo = 'VENDA_FINALIZADA'`)
    .pluck()
    .all() as string[];
  return Object.fromEntries(
    eventos.map(payload => {
      const { id, itens, pagamentos, totalCentavos } = JSON.parse(payload);
      const ids = (linhas: { id: string }[]) => linhas.map(linha => linha.id);
      // The total can stand for the cash because the child pays each sale with
      // 'finalizadora-dinheiro' alone.
      return [id, { itens: ids(itens), pagamentos: ids(pagamentos), naGaveta: totalCentavos }];
    }),
  );
}

test('keeps every sale whole and with its receipt, or nothing of it, however often the power goes', async () => {
  const sortear = sortearNoTeste();
  const caminho = path.join(pasta, 'pdv.sqlite');
  const confirmadas: number[] = [];
  for (let queda = 0; queda < QUEDAS; queda++) {
    confirmadas.push(...(await venderAteCair(caminho, sortear)));
    // Opened once the child is dead and closed before the next one starts, so the test and a child
    // do not hold the file at the same time.
    const banco = abrirBanco(caminho);
    try {
      expect(gravadas(banco)).toEqual(anunciadas(banco));
      const numeros = banco
        .prepare('SELECT numero_local FROM venda ORDER BY rowid')
        .pluck()
        .all() as number[];
      expect(new Set(numeros).size).toBe(numeros.length);
      // A sale may be stored whole without its number having been printed, so the table may hold
      // more than was confirmed, but not less.
      expect(numeros).toEqual(expect.arrayContaining(confirmadas));
      // No paper and no notice of a sale: the operator would ring it up again.
      const cupons = banco.prepare('SELECT documento FROM fila_impressao ORDER BY rowid').pluck().all();
      expect(cupons).toEqual(numeros.map(numero => `Cupom da venda ${numero}`));
      // Stock left plus quantity sold must give the seeded stock: 3000 sold and 47000 left make
      // 50000. Without coalesce a product that was not sold would give NULL. The order by code has
      // to match that of PRODUTOS.
      const estoques = banco
        .prepare(
          `SELECT estoque_milesimos + (SELECT coalesce(sum(quantidade_milesimos), 0) FROM venda_item
             WHERE produto_id = produto.id) FROM produto ORDER BY codigo`,
        )
        .pluck()
        .all();
      expect(estoques).toEqual(PRODUTOS.map(produto => produto.estoque));
    } finally {
      banco.close();
    }
  }
});
