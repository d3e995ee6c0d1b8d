/*
 * Runs whole download passes against a real test database and checks the rows, counts and cursors
 * they leave. Each test gets a fresh database from `beforeEach`, hands batches keyed by entity to
 * `aplicarDescida` through `descer`, and reads the tables back with `ler`. Several tests run two
 * or more passes in a row, because what a pass does depends on the rows the one before it left.
 * The first test instead holds the column lists in `ESPECIFICACOES` against the schema itself.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../../testes/apoio/banco';
import { temBuscaPendente } from '../../../dados/busca-produtos';
import type { Banco } from '../../../dados/conexao';
import { pesquisarProdutos } from '../../../dados/consultas';
import { aplicarDescida, lerCursores } from '.';
import { ESPECIFICACOES } from './especificacoes';

let teste: BancoDeTeste;
let banco: Banco;

beforeEach(() => {
  teste = abrirBancoDeTeste();
  banco = teste.banco;
});
afterEach(() => teste.fechar());

/**
 * The least a new product needs from outside: `descricao_reduzida` and `atualizado_em` are also
 * required, but are filled in while applying. `outros` is spread last, so it can override any of
 * these fields.
 */
const produto = (id: string, codigo: number, outros: object = {}) => ({
  id,
  codigo,
  descricao: `Produto ${codigo}`,
  unidadeSigla: 'UN',
  precoVendaCentavos: 100,
  ...outros,
});
const forma = (id: string, nome: string, outros: object = {}) => ({ id, nome, tipo: 'OUTRO', ...outros });
/**
 * `agora` is a plain word rather than a time, so that a test can tell from `atualizado_em` which
 * pass wrote a row.
 */
const descer = (lotes: Record<string, unknown>, cursores: Record<string, unknown> = {}, agora = 'agora') =>
  aplicarDescida(banco, lotes, cursores, { organizacaoId: 'org-1', agora });
/**
 * Rows come back as arrays in the order of the SELECT, not as objects.
 */
const ler = (sql: string) => banco.prepare(sql).raw().all();

test('knows only columns that exist, and every one that a new row needs', () => {
  for (const { tabela, colunas, obrigatorias } of ESPECIFICACOES) {
    const doBanco = banco.pragma(`table_info(${tabela})`) as {
      name: string;
      notnull: number;
      dflt_value: unknown;
    }[];
    // One-way check: a table may have columns that the download does not know, but not the
    // reverse.
    expect(doBanco.map(({ name }) => name)).toEqual(expect.arrayContaining([...colunas.values()]));
    // `id` is named separately because SQLite reports `notnull` as 0 for a primary key that was
    // not declared NOT NULL.
    const precisa = doBanco.filter(({ name, notnull, dflt_value }) =>
      name === 'id' ? true : notnull && dflt_value === null,
    );
    expect([...obrigatorias].sort()).toEqual(precisa.map(({ name }) => name).sort());
  }
});

// Of the 8 items received (5 products, 2 barcodes, 1 operator) 4 are applied. The entity `futura`
// is unknown, so neither its item nor its cursor counts. The empty `cliente` batch gives no line
// in `porEntidade`, yet its cursor 0 is kept as '0', while the blank cursor of `operador` is
// dropped. The counts follow the order of `ESPECIFICACOES`, which is why `operador`, sent first,
// is reported last.
test('turns one pass into rows, and keeps its cursors', () => {
  const fiscal = { ncm: '19059090' };
  const horarios = [{ diaSemana: 1, inicio: '08:00', fim: '17:30' }];
  const operador = { nome: 'Joana', codigoOperador: 7, pinHash: 'x' };
  expect(
    descer(
      {
        operador: [{ id: 'o1', ...operador, vendedor: true, horariosPermitidos: horarios }],
        produto: [
          produto(' p1 ', 1, { fiscalSnapshotJson: fiscal, pesavel: true, taraGramas: Number.NaN }),
          produto('p2', 2, { descricaoReduzida: 'Curto', marcaProduto: null, desconhecido: 1 }),
          { id: 'sem-codigo', descricao: 'x' },
          { id: 3 },
          null,
        ],
        codigoBarras: [{ id: 'b1', produtoId: 'p1', codigo: 7891000300105 }, { id: 'b2' }],
        cliente: [],
        futura: [{ id: 'f1' }],
      },
      { produto: 42, codigoBarras: ' c ', cliente: 0, operador: ' ', futura: 9 },
    ),
  ).toEqual({
    porEntidade: [
      { entidade: 'produto', gravados: 2, removidos: 0, ignorados: 3 },
      { entidade: 'codigoBarras', gravados: 1, removidos: 0, ignorados: 1 },
      { entidade: 'operador', gravados: 1, removidos: 0, ignorados: 0 },
    ],
    recebidos: 8,
    aplicados: 4,
    cursores: [
      { entidade: 'produto', cursor: '42' },
      { entidade: 'codigoBarras', cursor: 'c' },
      { entidade: 'cliente', cursor: '0' },
    ],
  });
  expect(lerCursores(banco)).toEqual({ produto: '42', codigoBarras: 'c', cliente: '0' });
  // The id ' p1 ' was trimmed, and p1 took its full description as the short one because none was
  // sent.
  expect(
    ler('SELECT id, descricao_reduzida, pesavel, fiscal_snapshot_json, atualizado_em FROM produto'),
  ).toEqual([
    ['p1', 'Produto 1', 1, JSON.stringify(fiscal), 'agora'],
    ['p2', 'Curto', 0, null, 'agora'],
  ]);
  expect(
    ler('SELECT organizacao_id, vendedor, pode_cancelar_item, horarios_permitidos FROM usuario_operador'),
  ).toEqual([['org-1', 1, 1, JSON.stringify(horarios)]]);
  // The barcode was sent as a number and is found by its text.
  expect(pesquisarProdutos(banco, '7891000300105', 0, 5).produtos.map(({ id }) => id)).toEqual(['p1']);
  expect(temBuscaPendente(banco, false)).toBe(false);
});

test('writes a row again only when the back office changed something in it', () => {
  const linha = (componenteId: string, quantidadeDecimilesimos = 5000) => ({
    componenteId,
    quantidadeDecimilesimos,
  });
  const comLista = (...ingredientesVenda: unknown[]) => ({
    produto: [produto('p1', 1, { ingredientesVenda })],
  });
  // SQLite's running count of rows changed on this connection; it stands still only if a pass
  // wrote nothing at all.
  const mudancas = () => ler('SELECT total_changes()')[0];
  descer({ ...comLista(linha('a'), linha('b')), finalizadora: [forma('f1', 'Pix')] });
  const antes = mudancas();
  // The second pass differs only in `agora`. Both items still count as applied, but the new time
  // alone is no reason to write.
  expect(
    descer({ ...comLista(linha('a'), linha('b')), finalizadora: [forma('f1', 'Pix')] }, {}, 'depois')
      .aplicados,
  ).toBe(2);
  expect(mudancas()).toEqual(antes);

  const ingredientes = () =>
    ler('SELECT componente_id, ordem, quantidade_decimilesimos FROM produto_ingrediente ORDER BY ordem');
  descer(comLista(linha('a'), linha('b', 4000)), {}, 'depois');
  expect(ingredientes()).toEqual([
    ['a', 0, 5000],
    ['b', 1, 4000],
  ]);
  // Only an ingredient changed, so the product row keeps its old time.
  expect(ler('SELECT atualizado_em FROM produto')).toEqual([['agora']]);
  descer({ produto: [produto('p1', 1, { precoVendaCentavos: 200 })] }, {}, 'depois');
  expect(ler('SELECT preco_venda_centavos, atualizado_em FROM produto')).toEqual([[200, 'depois']]);
  // The text 'x' is skipped, and of the two entries for b the later wins. `ordem` is the position
  // in the list as received, hence 2.
  descer(comLista('x', linha('b', 1), { ...linha('b', 2), modo: 'kg' }));
  expect(ingredientes()).toEqual([['b', 2, 2]]);
  descer(comLista());
  expect(ingredientes()).toEqual([]);
});

test('lets codes move between rows', () => {
  const barras = (id: string, produtoId: string, codigo: string) => ({ id, produtoId, codigo });
  descer({ produto: [produto('p1', 1), produto('p2', 2)], codigoBarras: [barras('b1', 'p1', '111')] });
  // p1 and p2 swap their codes within one batch, so for a moment each wants a code that the other
  // still holds. Barcode 111 arrives under a new id, and the old row b1 has to go.
  descer({ produto: [produto('p1', 2), produto('p2', 1)], codigoBarras: [barras('b2', 'p2', '111')] });
  expect(ler('SELECT id, codigo FROM produto ORDER BY id')).toEqual([
    ['p1', 2],
    ['p2', 1],
  ]);
  expect(ler('SELECT id, produto_id FROM codigo_barras_produto')).toEqual([['b2', 'p2']]);
});

test('keeps the old row of a payment form that was created anew under the same name', () => {
  descer({ finalizadora: [forma('f1', 'Dinheiro'), forma('f2', 'Pix'), forma('f3', 'Vale')] });
  descer({ finalizadora: [forma('f4', 'Dinheiro')] });
  // f4 gives its name up to f5 and becomes "antiga 2", since f1 already holds "antiga". f2 and f3
  // merely swap names in the same batch, so both stay active and get no suffix.
  descer({ finalizadora: [forma('f5', 'Dinheiro'), forma('f2', 'Vale'), forma('f3', 'Pix')] });
  expect(ler('SELECT id, nome, ativa FROM finalizadora ORDER BY id')).toEqual([
    ['f1', 'Dinheiro (antiga)', 0],
    ['f2', 'Vale', 1],
    ['f3', 'Pix', 1],
    ['f4', 'Dinheiro (antiga 2)', 0],
    ['f5', 'Dinheiro', 1],
  ]);
});

test('removes what the back office marks as gone, in each of its ways', () => {
  const mascara = { nome: 'Peso', prefixo: '2' };
  descer({
    produto: [produto('p1', 1, { ingredientesVenda: [{ componenteId: 'a' }] }), produto('p2', 2)],
    codigoBarras: [{ id: 'b1', produtoId: 'p1', codigo: '111' }],
    cliente: [{ id: 'c1', codigo: 1, nome: 'Ana' }],
    mascaraBalanca: [{ id: 'm1', ...mascara }],
  });
  // p2 stays: a false `removido`, the text '1' in `excluido` and a blank `apagadoEm` do not mark
  // it as gone. An id that has no row here is ignored rather than counted as removed. The mask
  // goes although it comes with all its fields.
  const { porEntidade } = descer({
    produto: [
      { id: 'p1', removido: 1 },
      produto('p2', 2, { removido: false, excluido: '1', apagadoEm: ' ' }),
      { id: 'nunca-veio', tombstone: true },
    ],
    cliente: [
      { id: 'c1', deletado: 'true' },
      { id: 'c1', removidoEm: '2026-01-01' },
    ],
    mascaraBalanca: [{ id: 'm1', ...mascara, excluidoEm: '2026-01-01' }],
  });
  expect(porEntidade.map(({ gravados, removidos, ignorados }) => [gravados, removidos, ignorados])).toEqual([
    [1, 1, 1],
    [0, 2, 0],
    [0, 1, 0],
  ]);
  expect(ler('SELECT id FROM produto')).toEqual([['p2']]);
  // A customer is only switched off, whereas products and masks are deleted, the product together
  // with its barcodes and ingredients.
  expect(ler('SELECT ativo FROM cliente')).toEqual([[0]]);
  for (const tabela of ['codigo_barras_produto', 'produto_ingrediente', 'mascara_balanca'])
    expect(ler(`SELECT * FROM ${tabela}`)).toEqual([]);
});

// A new row that lacks a required field is merely ignored, as above, but an existing one makes the
// pass fail. In the second case barcode b1 comes before `cliente` in the order of application, so
// its absence afterwards shows that earlier work was undone too.
test.each([
  [
    'an existing row that comes without what it needs',
    { produto: [produto('p2', 2), { id: 'p1', codigo: 1 }] },
  ],
  ['null where a value must stand', { cliente: [{ id: 'c1', codigo: 1, nome: 'Ana', ativo: null }] }],
])('leaves nothing of a pass behind that holds %s', (_, lotes) => {
  descer({ produto: [produto('p1', 1)] }, { produto: 1 });
  expect(() =>
    descer({ codigoBarras: [{ id: 'b1', produtoId: 'p1', codigo: '1' }], ...lotes }, { produto: 2 }),
  ).toThrow(/^(produto p1|cliente c1): NOT NULL/);
  expect(ler('SELECT id, (SELECT count(*) FROM codigo_barras_produto) FROM produto')).toEqual([['p1', 0]]);
  // The cursor must not move to 2 without the rows that belong to it.
  expect(lerCursores(banco)).toEqual({ produto: '1' });
});
