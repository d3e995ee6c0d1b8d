/*
 * Checks how a database opens, how a transaction waits for its turn, and what the SQL functions
 * for the searches return. The file tests work in their own temporary folder and close each
 * connection before removing it; the function cases need only a database in memory.
 */
import { copyFileSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { expect, test } from 'vitest';
import { abrirBanco, abrirConexao, type Banco, emTransacao } from './conexao';

test('starts a new terminal with its counters alone, and finds them again', () => {
  const raiz = mkdtempSync(path.join(tmpdir(), 'pdv-conexao-'));
  const caminho = path.join(raiz, 'Trelvo', 'dados', 'pdv.sqlite');
  const banco = abrirBanco(caminho);
  // The second open runs the migrations again, and they must not reset a counter that is already
  // there.
  banco.exec(`UPDATE contador_local SET valor = 7 WHERE chave = 'numero_venda'`);
  banco.close();

  const outra = abrirBanco(caminho);
  expect(outra.prepare('SELECT chave, valor FROM contador_local ORDER BY chave').raw().all()).toEqual([
    ['numero_pedido', 0],
    ['numero_venda', 7],
    ['sequencia_envio', 0],
  ]);
  outra.close();
  rmSync(raiz, { recursive: true });
});

test('opens a copy put in the place of the database, and not the log that was left beside it', () => {
  const raiz = mkdtempSync(path.join(tmpdir(), 'pdv-conexao-'));
  const [caminho, copia, sobra] = ['pdv.sqlite', 'copia', 'sobra'].map(nome => path.join(raiz, nome));
  const banco = abrirBanco(caminho!);
  // The copy is taken while the counters are 0; the 7 is written afterwards and lies in the log.
  // That log is saved before the close, which would remove it.
  banco.exec(`VACUUM INTO '${copia}'; UPDATE contador_local SET valor = 7`);
  copyFileSync(`${caminho}-wal`, sobra!);
  banco.close();

  copyFileSync(copia!, caminho!);
  copyFileSync(sobra!, `${caminho}-wal`);
  // VACUUM INTO writes a file whose header doesn't ask for a log, and abrirBanco takes that as the
  // sign of a copy. It deletes the old log before connecting, so the 7 can't come back.
  const restaurado = abrirBanco(caminho!);
  expect(restaurado.prepare('SELECT DISTINCT valor FROM contador_local').pluck().all()).toEqual([0]);
  expect(restaurado.pragma('integrity_check', { simple: true })).toBe('ok');
  restaurado.close();
  rmSync(raiz, { recursive: true });
});

test('waits for another writer as long as the connection says, and no less the next time', () => {
  const raiz = mkdtempSync(path.join(tmpdir(), 'pdv-conexao-'));
  const [banco, outra] = [1, 2].map(() => abrirConexao(path.join(raiz, 'pdv.sqlite'))) as [Banco, Banco];
  banco.pragma('busy_timeout = 60');
  outra.exec('BEGIN IMMEDIATE');
  const inicio = performance.now();
  // The wait is made of naps of at most 3 ms, repeated until the connection's own 60 ms are over;
  // only then does the busy error get out.
  expect(() => emTransacao(banco, () => 'gravou')).toThrow('database is locked');
  expect(performance.now() - inicio).toBeGreaterThanOrEqual(60);
  outra.exec('COMMIT');
  expect(emTransacao(banco, () => 'gravou')).toBe('gravou');
  expect(banco.pragma('busy_timeout', { simple: true })).toBe(60);
  for (const aberta of [banco, outra]) aberta.close();
  rmSync(raiz, { recursive: true });
});

// Number('') is 0, so without its own check an empty text would be indexed as "0,00" instead of
// nothing.
test.each([
  [`sem_acento('Pão Francês AÇÚCAR')`, 'pao frances acucar'],
  [`sem_acento(12)`, '12'],
  [`sem_acento(NULL)`, null],
  [`texto_preco(0)`, '0,00 R$ 0,00 0,00 0.00'],
  [`texto_preco(-150)`, '-1,50 R$ -1,50 -1,50 -1.50'],
  [`texto_preco('765432')`, '7.654,32 R$ 7.654,32 7654,32 7654.32'],
  [`texto_preco('preço')`, ''],
  [`texto_preco('')`, ''],
  [`texto_preco(NULL)`, ''],
])('turns %s into %s for the searches', (expressao, esperado) => {
  const banco = abrirConexao(':memory:');
  expect(banco.prepare(`SELECT ${expressao}`).pluck().get()).toBe(esperado);
  banco.close();
});
