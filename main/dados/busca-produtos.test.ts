/*
 * Exercises the product search and its index on a real SQLite file, with a fresh database for each
 * test. Products go in through plain SQL, so triggers leave marks, and the next search settles
 * those marks before it answers. Matching and paging come first, then upkeep of the index, locks,
 * failed loads and damage. Several tests depend on whether a search ran in between, since that
 * decides which marks are still pending.
 */
import { closeSync, openSync, writeSync } from 'node:fs';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../testes/apoio/banco';
import {
  atualizarBuscaProdutos,
  exigirReconstrucaoDaBusca,
  prepararBuscaProdutos,
  reconstruirBuscaProdutos,
  semAvisarBusca,
  temBuscaPendente,
} from './busca-produtos';
import { abrirBanco, abrirConexao, type Banco, emTransacao } from './conexao';
import { buscarProdutos, listarProdutos, pesquisarProdutos, produtoPorId } from './consultas';

let teste: BancoDeTeste;
let banco: Banco;

beforeEach(() => {
  teste = abrirBancoDeTeste();
  banco = teste.banco;
  prepararBuscaProdutos(banco);
});
afterEach(() => teste.fechar());

/**
 * Runs on across the tests, so ids and codes don't repeat: p9001, p9002 and so on. The code is
 * part of the searched text, so a term made of digits can match it.
 */
let proximo = 1;
function produto(
  descricao: string,
  dados: { preco?: number; barras?: string; marca?: string; ncm?: string } = {},
) {
  const codigo = 9000 + proximo++;
  const id = `p${codigo}`;
  // Without an ncm the snapshot is text that isn't JSON. The index query must guard it with
  // json_valid, since reading a field from malformed JSON fails the statement.
  banco
    .prepare(
      `INSERT INTO produto (id, codigo, descricao, descricao_reduzida, unidade_sigla, preco_venda_centavos,
         marca_produto, fiscal_snapshot_json, atualizado_em) VALUES (?, ?, ?, '', 'UN', ?, ?, ?, '')`,
    )
    .run(
      id,
      codigo,
      descricao,
      dados.preco ?? 100,
      dados.marca ?? null,
      dados.ncm ? JSON.stringify({ ncm: dados.ncm }) : 'quebrado',
    );
  if (dados.barras)
    banco
      .prepare('INSERT INTO codigo_barras_produto (id, produto_id, codigo) VALUES (?, ?, ?)')
      .run(`b${id}`, id, dados.barras);
  return id;
}

function achados(termo: string, inicio = 0, limite = 30) {
  const { produtos, total } = pesquisarProdutos(banco, termo, inicio, limite);
  return { descricoes: produtos.map(p => p.descricao), total };
}

describe('product search', () => {
  test('finds every word in any order, and the price only with "%"', () => {
    produto('Pão de Francês', { preco: 2590, ncm: '19059090' });
    produto('Pão de Mel 50% Cacau', { preco: 765432, barras: '7891000300105', marca: 'Açaí_Norte' });
    produto('Ovo', { preco: 259 });
    const mel = 'Pão de Mel 50% Cacau';
    // Price and ncm are kept apart from the words and match only with "%". 765432 is indexed as
    // "7.654,32 R$ 7.654,32 7654,32 7654.32", so "%7.654,3" and "% 7654.32" both find it. "_"
    // stands for itself, as in "acai_norte", while "%" in "acai%n" separates two parts.
    const casos: [string, string[]][] = [
      ['', ['Ovo', 'Pão de Francês', mel]],
      ['%', ['Ovo', 'Pão de Francês', mel]],
      ['FRANCES pao', ['Pão de Francês']],
      ['pa', ['Pão de Francês', mel]],
      ['v', ['Ovo']],
      ['p de', ['Pão de Francês', mel]],
      ['pao l', [mel]],
      ['1000300', [mel]],
      ['acai_n', [mel]],
      ['acai%n', [mel]],
      ['i_n', [mel]],
      ['o_n', []],
      ['"pao', []],
      ['25,90', []],
      ['%25,90', ['Pão de Francês']],
      ['pao%5,9', ['Pão de Francês']],
      ['%7.654,3', [mel]],
      ['% 7654.32', [mel]],
      ['%r$', ['Ovo', 'Pão de Francês', mel]],
      ['%1905', ['Pão de Francês']],
      ['%5,', ['Pão de Francês']],
    ];
    expect(casos.map(([termo]) => [termo, achados(termo)])).toEqual(
      casos.map(([termo, descricoes]) => [termo, { descricoes, total: descricoes.length }]),
    );
  });

  test('searches while typing only once there is something to search', () => {
    produto('Água 5L');
    expect(
      ['', 'a', '5', 'ag', '%', ' % ', '%a'].map(termo => [termo, buscarProdutos(banco, termo).length]),
    ).toEqual([
      ['', 0],
      ['a', 0],
      ['5', 1],
      ['ag', 1],
      ['%', 0],
      [' % ', 0],
      ['%a', 1],
    ]);
  });

  test('pages in list order with the whole total, however common the term', () => {
    banco.exec(`WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 3500)
      INSERT INTO produto (id, codigo, descricao, descricao_reduzida, unidade_sigla, preco_venda_centavos, atualizado_em)
      SELECT 'n' || i, i, printf('Vela %04d', i), '', 'UN', 100, '' FROM n`);
    reconstruirBuscaProdutos(banco);
    // SQLite's lower() folds only ASCII, so "Á" stays as it is in the sort key and its bytes come
    // after "v". This product is therefore last, at offset 3500.
    produto('Ábaco de vela');
    const fim = { descricoes: ['Vela 3500', 'Ábaco de vela'], total: 3501 };
    for (const termo of ['', 'v', 'el', 'vela', 'vela e', 'vela vel', 'e l', '%00 vela'])
      expect([termo, achados(termo, 3499, 10)]).toEqual([termo, fim]);
    expect(achados('vela 350').total).toBe(5);
    // For "la 35", 35 numbers end in 35 (0035 to 3435), 40 have it in the middle (0350 to 0359, up
    // to 3350 to 3359), and 3500 begins with it: 76. An offset past the end must keep the total.
    for (const [termo, total] of [
      ['l', 3501],
      ['vela', 3501],
      ['la 35', 76],
      ['%,', 3501],
    ] as const)
      expect([termo, achados(termo, 5000).total, achados(termo, 0, 1).total]).toEqual([termo, total, total]);
    expect(listarProdutos(banco, 176, 50)).toMatchObject({
      produtos: [{ descricao: 'Ábaco de vela' }],
      total: 3501,
    });
    // A limit of 0 gives the usual 30, a large one stops at 100, a negative one gives 1.
    expect([0, 500, -5].map(limite => achados('vela', 0, limite).descricoes.length)).toEqual([30, 100, 1]);
  });
});

describe('keeping the index current', () => {
  test('follows every change that the search can see, and no other', () => {
    const id = produto('Suco de Uva', { barras: '111222333' });
    expect(achados('suco').total).toBe(1);
    banco.prepare('UPDATE produto SET estoque_milesimos = 5 WHERE id = ?').run(id);
    expect(temBuscaPendente(banco)).toBe(false);

    const outro = produto('Néctar');
    // The steps build on each other, in this order. The barcode moves to the other product before
    // the delete, and the check after the loop shows that its new owner was marked too.
    const passos: [string, string, number][] = [
      ['UPDATE produto SET preco_venda_centavos = 777 WHERE id = ?', '%7,77', 1],
      [`UPDATE produto SET situacao = 'INATIVO' WHERE id = ?`, 'suco', 0],
      [`UPDATE produto SET situacao = 'ATIVO' WHERE id = ?`, 'suco', 1],
      [`UPDATE codigo_barras_produto SET produto_id = '${outro}' WHERE produto_id = ?`, 'suco 111222', 0],
      ['DELETE FROM produto WHERE id = ?', 's', 0],
    ];
    for (const [sql, termo, total] of passos) {
      banco.prepare(sql).run(id);
      expect([sql, achados(termo).total]).toEqual([sql, total]);
    }
    expect(achados('nectar 111222').total).toBe(1);
  });

  test('handles marks in batches up to the limit and leaves the rebuild to whoever allows it', () => {
    for (let i = 0; i < 1200; i++) produto(`Item ${i}`);
    exigirReconstrucaoDaBusca(banco);
    // The "*" row is not part of the batches: 1200 marks go as 200, then 1000 in two batches of
    // 500. It stays pending until a call that allows the rebuild, which answers 1.
    expect(atualizarBuscaProdutos(banco, 200, { comReconstrucao: false })).toBe(200);
    expect(atualizarBuscaProdutos(banco, undefined, { comReconstrucao: false })).toBe(1000);
    expect([temBuscaPendente(banco), temBuscaPendente(banco, false)]).toEqual([true, false]);
    expect(atualizarBuscaProdutos(banco)).toBe(1);
    expect(temBuscaPendente(banco)).toBe(false);
    expect(achados('item', 1199)).toEqual({ descricoes: ['Item 999'], total: 1200 });
  });

  test('answers from the last committed index while another connection writes', () => {
    produto('Arroz');
    expect(achados('arroz').total).toBe(1);
    produto('Arroz novo');
    const outra = abrirConexao(teste.caminho);
    // Holds the write lock, so the mark of "Arroz novo" can't be settled. The search goes on with
    // the old index, and the mark waits for the search after the rollback.
    outra.exec('BEGIN IMMEDIATE');
    const inicio = performance.now();
    expect(achados('arroz').total).toBe(1);
    // One that waits for the other connection gives up only then.
    expect(performance.now() - inicio).toBeLessThan(5000);
    outra.exec('ROLLBACK');
    outra.close();
    expect(achados('arroz').total).toBe(2);
    expect(banco.pragma('busy_timeout', { simple: true })).toBe(5000);
  });

  test('loads a catalogue without marks and keeps the triggers when the load fails', () => {
    const carregar = (falha: boolean) =>
      emTransacao(banco, () =>
        semAvisarBusca(banco, () => {
          produto('Carga');
          if (falha) throw new Error('carga');
        }),
      );
    carregar(false);
    expect(temBuscaPendente(banco)).toBe(false);
    expect(() => carregar(true)).toThrow('carga');
    // A full disk undoes the whole transaction by itself, and the triggers with it.
    const paginas = banco.pragma('page_count', { simple: true });
    banco.pragma(`max_page_count = ${paginas}`);
    const carregarSemFim = () =>
      semAvisarBusca(banco, () => {
        for (;;) produto('Carga'.repeat(200));
      });
    // SQLite has already brought the triggers back by then. Without IF NOT EXISTS, the error from
    // creating them twice would replace this one.
    expect(() => emTransacao(banco, carregarSemFim)).toThrow('database or disk is full');
    banco.pragma('max_page_count = 1000000');
    produto('Depois');
    // "Carga" from the first load was committed without a mark and no rebuild followed, so the
    // search doesn't know it.
    expect(achados('').descricoes).toEqual(['Depois']);
  });

  test('drops at the next open what vanished without a trigger, and survives an emptied index', () => {
    const id = produto('Sumido');
    produto('Fica');
    expect(achados('').total).toBe(2);
    // REPLACE removes the row with the same codigo without firing delete triggers, unless
    // recursive_triggers is on. "Sumido" stays in the index unmarked: three rows against two
    // active products, which the next open notices.
    banco
      .prepare(
        `INSERT OR REPLACE INTO produto (id, codigo, descricao, descricao_reduzida, unidade_sigla, preco_venda_centavos, atualizado_em)
       SELECT 'novo', codigo, 'Chegou', '', 'UN', 1, '' FROM produto WHERE id = ?`,
      )
      .run(id);
    prepararBuscaProdutos(banco);
    expect(achados('')).toEqual({ descricoes: ['Chegou', 'Fica'], total: 2 });
    expect(achados('sumido').total).toBe(0);

    // Empties the main index table but not the stretches that hang on it. Numbering restarts at 1,
    // so the old stretches must go first or they would clash with the new rows.
    banco.exec('DELETE FROM produto; DELETE FROM produto_busca; DELETE FROM produto_busca_pendente');
    produto('Outra loja');
    expect([achados('loja'), achados('fica'), achados('a')]).toMatchObject([
      { total: 1 },
      { total: 0 },
      { total: 1 },
    ]);
  });

  test('opens a terminal whose disk damaged the index, and takes new prices there', () => {
    const id = produto('Arroz');
    const tamanho = banco.pragma('page_size', { simple: true }) as number;
    const ondeFica = banco.prepare(
      `SELECT rootpage FROM sqlite_schema WHERE name = 'produto_busca_trecho_docsize'`,
    );
    const pagina = ondeFica.pluck().get() as number;
    // Closing the last connection moves the log into the file. A page still in the log would hide
    // the one wiped below.
    banco.close();
    const arquivo = openSync(teste.caminho, 'r+');
    writeSync(arquivo, Buffer.alloc(tamanho), 0, tamanho, (pagina - 1) * tamanho);
    closeSync(arquivo);

    const falhas = vi.spyOn(console, 'error').mockReturnValue();
    // The product was never searched, so its mark makes the open touch the index and meet the
    // damage. The index then rests, which lets the transaction below commit and keeps the report
    // to one.
    banco = abrirBanco(teste.caminho);
    emTransacao(banco, () => {
      banco.exec('UPDATE produto SET preco_venda_centavos = 250');
      atualizarBuscaProdutos(banco);
    });
    expect(produtoPorId(banco, id)?.precoVendaCentavos).toBe(250);
    expect(falhas).toHaveBeenCalledOnce();
    falhas.mockRestore();
    banco.close();
  });
});
