/*
 * Checks that migrations carry old data over correctly, that a failing script leaves no trace, and
 * that the finished schema marks changed orders and products by itself. The update cases bring an
 * empty database to an older version from a temporary folder, insert rows as they looked then, and
 * run the real folder over them. The remaining tests use a fully prepared test database and plain
 * SQL statements, so what they observe comes from the schema and not from application code.
 */
import { cpSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../testes/apoio/banco';
import { abrirConexao, type Banco } from './conexao';
import { aplicarMigracoes, pastaMigracoes } from './migracoes';

/**
 * Two distinct moments, so that a result shows which column a migrated date was taken from.
 */
const T1 = '2025-03-01T12:00:00.000Z';
const T2 = '2025-03-02T12:00:00.000Z';

describe('a terminal that stopped updating', () => {
  let pasta: string;
  let banco: Banco;
  // Each case gets its own empty folder and in-memory database, since the record of applied
  // versions lives in the database.
  beforeEach(() => {
    pasta = mkdtempSync(path.join(tmpdir(), 'pdv-migracoes-'));
    banco = abrirConexao(':memory:');
  });
  afterEach(() => {
    banco.close();
    rmSync(pasta, { recursive: true });
  });

  // Shared start of the inserts into pedido_salvo. It may name only columns that exist at the
  // oldest version where a case uses it, which is 031.
  const pedido = `INSERT INTO pedido_salvo (id, numero, terminal_origem_id, operador_id, itens_json, total_centavos, criado_em)`;

  // Each case names the last version the terminal had (ate), the rows it held (antes), a query,
  // and the rows expected at the end (depois). The expectation describes the state after all later
  // migrations, not just the next one, so a new migration that touches these tables can change it.
  // The rows come in contrasting pairs: a print job with 19 attempts becomes PENDENTE while one
  // with 20 stays ERRO, and a rejected note with code 204 is reopened only if historico_restaurado
  // is 0.
  test.each([
    {
      oque: 'failed print jobs get another chance, those given up on do not',
      ate: '014',
      antes: `INSERT INTO fila_impressao (id, documento, conteudo, status, tentativas, criado_em)
        VALUES ('a', 'CUPOM', '', 'ERRO', 19, '${T1}'), ('b', 'CUPOM', '', 'ERRO', 20, '${T1}')`,
      consulta: 'SELECT id, status, proxima_tentativa_em FROM fila_impressao ORDER BY id',
      depois: [
        ['a', 'PENDENTE', T1],
        ['b', 'ERRO', T1],
      ],
    },
    {
      oque: 'cash opens the drawer',
      ate: '015',
      antes: `INSERT INTO finalizadora (id, nome, tipo, atualizado_em)
        VALUES ('a', 'Dinheiro', 'DINHEIRO', '${T1}'), ('b', 'Cartão', 'CREDITO', '${T1}')`,
      consulta: 'SELECT id, abre_gaveta FROM finalizadora ORDER BY id',
      depois: [
        ['a', 1],
        ['b', 0],
      ],
    },
    {
      oque: 'decided releases count as seen, waiting ones do not',
      ate: '020',
      antes: `INSERT INTO liberacao_pedido (id, acao, motivo, status, criado_em, decidido_em)
        VALUES ('a', 'X', '', 'NEGADO', '${T1}', '${T2}'), ('b', 'X', '', 'EXPIRADO', '${T1}', NULL),
          ('c', 'X', '', 'PENDENTE', '${T1}', NULL), ('d', 'X', '', 'APROVADO', '${T1}', '${T2}')`,
      consulta: 'SELECT id, dispensado_em FROM liberacao_pedido ORDER BY id',
      depois: [
        ['a', T2],
        ['b', T1],
        ['c', null],
        ['d', null],
      ],
    },
    {
      oque: 'catalogues with new columns come down again',
      ate: '022',
      antes: `INSERT INTO cursor_sync VALUES
        ('produto', '1'), ('operador', '1'), ('cliente', '1'), ('finalizadora', '1'), ('fiscal', '1')`,
      consulta: 'SELECT entidade FROM cursor_sync',
      depois: [['fiscal']],
    },
    {
      oque: 'operators still come down after the last migration that concerns them',
      ate: '030',
      antes: `INSERT INTO cursor_sync VALUES ('operador', '1')`,
      consulta: 'SELECT entidade FROM cursor_sync',
      depois: [['operador']],
    },
    {
      oque: 'saved orders go up once, dated by their closing or their making',
      ate: '031',
      antes: `${pedido} VALUES ('a', 1, 't', 'o', '[]', 100, '${T1}'), ('b', 2, 't', 'o', '[]', 100, '${T1}');
        UPDATE pedido_salvo SET encerrado_em = '${T2}' WHERE id = 'b'`,
      consulta:
        'SELECT id, retaguarda_pendente, alterado_em, entrega_situacao, devolucao FROM pedido_salvo ORDER BY id',
      depois: [
        ['a', 1, T1, 'SEM_ENTREGA', null],
        ['b', 1, T2, 'SEM_ENTREGA', null],
      ],
    },
    {
      oque: 'an order may repeat a number, and keeps what it holds, in whatever order its columns were made',
      ate: '059',
      antes: `${pedido} VALUES ('a', 1, 't', 'o', '[]', 100, '${T1}');
        ALTER TABLE pedido_salvo DROP COLUMN cliente_nome;
        ALTER TABLE pedido_salvo ADD COLUMN cliente_nome TEXT;
        UPDATE pedido_salvo SET entrega_endereco = 'Rua A, 10', cliente_documento = '1';
        UPDATE pedido_salvo SET retaguarda_pendente = 0, alterado_em = '${T2}'`,
      consulta: `SELECT id, criado_em, retaguarda_pendente, alterado_em, entrega_endereco, cliente_documento,
        (SELECT count(*) FROM pragma_index_list('pedido_salvo') WHERE origin = 'u') FROM pedido_salvo`,
      depois: [['a', T1, 0, T2, 'Rua A, 10', '1', 0]],
    },
    {
      oque: 'retired addresses lead to the last one, wherever they are stored',
      ate: '026',
      antes: `INSERT INTO configuracao VALUES ('urlRetaguarda', 'https://retaguarda-1.invalid/api', '${T1}'),
          ('feedAtualizacao', 'https://atualizacoes-1.invalid/canal/estavel/', '${T1}'),
          ('textoFechamento:1', 'retaguarda-1.invalid', '${T1}'), ('reservaNumerosDav', '{}', '${T1}');
        INSERT INTO identidade_terminal (id, terminal_id, numero_caixa, nome_terminal, organizacao_id, dispositivo_id,
          token, url_retaguarda, pareado_em) VALUES (1, 't', 1, 'Caixa 1', 'o', 'd', '', 'https://retaguarda-1.invalid', '${T1}')`,
      consulta: `SELECT chave, valor, atualizado_em = '${T1}' FROM configuracao
        UNION ALL SELECT 'identidade', url_retaguarda, 1 FROM identidade_terminal ORDER BY 1`,
      depois: [
        ['feedAtualizacao', 'https://atualizacoes-2.invalid/canal/estavel/', 0],
        ['identidade', 'https://retaguarda-4.invalid', 1],
        ['textoFechamento:1', 'retaguarda-1.invalid', 1],
        ['urlRetaguarda', 'https://retaguarda-4.invalid/api', 0],
      ],
    },
    {
      oque: 'notes that the tax authority has are looked for again, those that it refused are not',
      ate: '067',
      antes: `INSERT INTO nota_fiscal_consumidor (id, venda_id, terminal_id, ambiente, status, codigo_rejeicao,
          historico_restaurado, valor_total_centavos, criada_em, atualizada_em)
        VALUES ('a', 'a', 't', 'PRODUCAO', 'REJEITADA', 204, 0, 1, '${T1}', '${T1}'),
          ('b', 'b', 't', 'PRODUCAO', 'REJEITADA', 778, 0, 1, '${T1}', '${T1}'),
          ('c', 'c', 't', 'PRODUCAO', 'REJEITADA', 204, 1, 1, '${T1}', '${T1}')`,
      consulta: 'SELECT id, status FROM nota_fiscal_consumidor ORDER BY id',
      depois: [
        ['a', 'ENVIADA_SEM_RESPOSTA'],
        ['b', 'REJEITADA'],
        ['c', 'REJEITADA'],
      ],
    },
  ])('updates from $ate: $oque', ({ ate, antes, consulta, depois }) => {
    const todas = readdirSync(pastaMigracoes());
    // Comparing text is enough because the prefixes have a fixed width of three digits: "014" <=
    // "014" is copied, "015" is not.
    for (const nome of todas.filter(n => n.slice(0, 3) <= ate)) {
      cpSync(path.join(pastaMigracoes(), nome), path.join(pasta, nome));
    }
    aplicarMigracoes(banco, pasta);
    // The old rows must go in between the two runs: before the first there are no tables, and
    // after the second there is nothing left to convert.
    banco.exec(antes);
    const novas = aplicarMigracoes(banco);

    // The second run must pick up exactly the files after the old version, in order, although the
    // first run read them from another folder: versions are recorded by number, not by path.
    expect(novas).toEqual(todas.filter(n => n.slice(0, 3) > ate).sort());
    // raw() gives each row as an array of column values, so the expected rows follow the column
    // order of the query. In the case from 059, dropping and adding cliente_nome moves it to the
    // end of the table, so a copy by position would put values in the wrong columns; the last
    // value, 0, says that no unique constraint remains.
    expect(banco.prepare(consulta).raw().all()).toEqual(depois);
    // A further run finds every version recorded and changes nothing.
    expect(aplicarMigracoes(banco)).toEqual([]);
  });

  test('leaves nothing of a file that fails, and tries it again', () => {
    writeFileSync(path.join(pasta, '001-um.sql'), 'CREATE TABLE um (a)');
    // The first statement succeeds and the second fails, so the table dois exists for a moment
    // inside the transaction.
    writeFileSync(path.join(pasta, '002-dois.sql'), 'CREATE TABLE dois (a); INSERT INTO tres VALUES (1)');
    writeFileSync(path.join(pasta, 'leia-me.txt'), '');
    expect(() => aplicarMigracoes(banco, pasta)).toThrow('no such table: tres');
    writeFileSync(path.join(pasta, '002-dois.sql'), 'CREATE TABLE dois (a)');
    // Creating dois again works only because the failed attempt was rolled back. The first file is
    // not repeated, since its own transaction had already been committed, and the text file is
    // ignored.
    expect(aplicarMigracoes(banco, pasta)).toEqual(['002-dois.sql']);

    // Two digits are not a valid prefix; the name is refused before the script is read, so its
    // being empty does not matter.
    writeFileSync(path.join(pasta, '12-tres.sql'), '');
    expect(() => aplicarMigracoes(banco, pasta)).toThrow('Migracao com nome invalido: 12-tres.sql');
  });
});

describe('a saved order', () => {
  let teste: BancoDeTeste;
  beforeEach(() => {
    teste = abrirBancoDeTeste();
    // The insert may leave the order marked, so the mark is cleared afterwards. That works because
    // changing these two columns alone does not set it again.
    teste.banco.exec(`
      INSERT INTO pedido_salvo (id, numero, terminal_origem_id, operador_id, itens_json, total_centavos, criado_em)
      VALUES ('a', 1, 't', 'o', '[]', 100, '${T1}');
      UPDATE pedido_salvo SET retaguarda_pendente = 0, alterado_em = NULL`);
  });
  afterEach(() => teste.fechar());

  // Taking an order into use, writing the same values again or noting what the server answered
  // must not mark it; a change to its content, customer, delivery or final status must.
  test.each([
    [`status = 'EM_USO', em_uso_por_terminal_id = 't'`, false],
    [`total_centavos = 100, itens_json = '[]'`, false],
    [`servidor_avisado = 1, situacao_remota = 'ABERTO'`, false],
    [`status = 'DESCARTADO'`, true],
    [`cliente_id = 'c'`, true],
    [`observacao = 'sem gelo'`, true],
    [`entrega_situacao = 'PENDENTE'`, true],
    [`entrega_endereco = 'Rua A, 10'`, true],
  ])('marks the order to go up again after %s: %s', (mudanca, sobe) => {
    teste.banco.exec(`UPDATE pedido_salvo SET ${mudanca}`);
    // The time of the change varies from run to run, so only its presence is compared. Mark and
    // time must move together: both set or both untouched.
    expect(
      teste.banco
        .prepare(`SELECT retaguarda_pendente, alterado_em IS NOT NULL FROM pedido_salvo`)
        .raw()
        .get(),
    ).toEqual(sobe ? [1, 1] : [0, 0]);
  });
});

test('marks the products of a catalogue upsert without failing on those already marked', () => {
  const { banco, fechar } = abrirBancoDeTeste();
  const gravar = banco.prepare(
    `INSERT INTO produto (id, codigo, descricao, descricao_reduzida, unidade_sigla, preco_venda_centavos, atualizado_em)
     VALUES ('p', 1, 'Arroz', 'Arroz', 'UN', ?, '${T1}')
     ON CONFLICT (id) DO UPDATE SET preco_venda_centavos = excluded.preco_venda_centavos`,
  );
  // Empties the queue so that only the marks made by the statements below are counted.
  banco.exec('DELETE FROM produto_busca_pendente');
  gravar.run(100);
  // The same id takes the update branch this time and meets the mark left by the first run, which
  // must neither raise an error nor be doubled.
  gravar.run(200);
  banco.exec('UPDATE produto SET estoque_milesimos = 5000');
  // Three writes to one product leave a single row in the queue.
  expect(banco.prepare('SELECT * FROM produto_busca_pendente').all()).toEqual([{ produto_id: 'p' }]);
  fechar();
});
