/*
 * Checks the catalogue, customer, payment form and name queries against a real test database
 * filled by the seed. All the tests share that one database, which is opened once and closed at
 * the end, so rows that a test inserts or changes are still there for the tests after it. Expected
 * totals and balances therefore rest on the seed plus whatever the earlier tests have written.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../testes/apoio/banco';
import type { Banco } from '../conexao';
import { aplicarSeed } from '../seed';
import {
  buscarClientes,
  clientePorId,
  detalheProdutoPorCodigo,
  finalizadoraPorId,
  ingredientesDeVenda,
  listarClientes,
  listarFinalizadoras,
  nomeOperador,
  nomeTerminal,
  produtoPorCodigoBarras,
} from '.';

let teste: BancoDeTeste;
let banco: Banco;

beforeAll(() => {
  teste = abrirBancoDeTeste();
  banco = teste.banco;
  aplicarSeed(banco);
});
afterAll(() => teste.fechar());

test('gives a product with its barcodes, the principal one first', () => {
  // The lookup uses the second barcode, yet the list still begins with the principal one. Part of
  // a barcode, such as "789", finds nothing.
  expect(produtoPorCodigoBarras(banco, '7891000600115')).toMatchObject({
    codigo: 6,
    descricaoReduzida: 'LEITE INTEGRAL 1L',
    permiteFracao: false,
    codigoBalanca: null,
    codigosBarras: ['7891000600108', '7891000600115'],
    marca: null,
  });
  expect(produtoPorCodigoBarras(banco, '789')).toBeNull();
});

test('finds a typed code only whole and only on sale, the barcode before the internal code', () => {
  // Product 2 leaves the sale, and product 1 receives the barcode "20", so that a short number can
  // be read both as a barcode and as an internal code.
  banco.exec(`
    UPDATE produto SET situacao = 'INATIVO' WHERE codigo = 2;
    INSERT INTO codigo_barras_produto (id, produto_id, codigo) SELECT 'b', id, '20' FROM produto WHERE codigo = 1;`);
  const casos = {
    ' 007 ': 7,
    '20': 1,
    '7891000700109': 7,
    '2': null,
    '7891000200104': null,
    '7a': null,
    '': null,
  };
  // Object.keys reorders keys that look like integers, which does no harm because toEqual ignores
  // key order. " 007 " is trimmed, matches no barcode and then becomes the number 7.
  expect(
    Object.fromEntries(Object.keys(casos).map(c => [c, detalheProdutoPorCodigo(banco, c)?.codigo ?? null])),
  ).toEqual(casos);
  expect(detalheProdutoPorCodigo(banco, '7')).toMatchObject({
    grupoNome: 'Mercearia',
    depositoProduto: null,
  });
});

test('takes from the available credit what was sold and not yet sent', () => {
  // Each sale carries one PRAZO payment of 5000, so status and sync time alone decide whether it
  // counts.
  const vender = (id: string, status: string, sincronizada: string | null) => {
    banco
      .prepare(
        `INSERT INTO venda (id, numero_local, sessao_id, terminal_id, operador_id, cliente_id, status,
           subtotal_centavos, total_centavos, criada_em, sincronizada_em)
         VALUES (?, 1, 's', 't', 'o', 'cliente-1', ?, 5000, 5000, '', ?)`,
      )
      .run(id, status, sincronizada);
    banco
      .prepare(
        `INSERT INTO venda_pagamento (id, venda_id, finalizadora_id, finalizadora_nome, tipo, valor_centavos)
         VALUES (?, ?, 'f', 'Prazo', 'PRAZO', 5000)`,
      )
      .run(id, id);
  };
  vender('v1', 'FINALIZADA', null);
  vender('v2', 'CANCELADA', null);
  vender('v3', 'FINALIZADA', '2026-01-01');
  // Only v1 is both finished and unsent. The debt of 17,500 already includes its 5000, and 50,000
  // - 17,500 leaves 32,500; counting v2 or v3 as well would take off another 5000 each.
  expect(clientePorId(banco, 'cliente-1')).toMatchObject({
    limiteCreditoCentavos: 50_000,
    saldoDevedorCentavos: 17_500,
    limiteDisponivelCentavos: 32_500,
  });
});

test('finds customers by name, document or whole code, with "%" as a real wildcard', () => {
  // The third customer is inactive: "ana" would match the name, but must find only Mariana.
  banco.exec(`INSERT INTO cliente (id, codigo, nome, cpf_cnpj, ativo, atualizado_em) VALUES
    ('a', 500, 'Ágata', '777', 1, ''), ('b', 501, 'Mariana', '888', 1, ''), ('c', 502, 'Ana', NULL, 0, '')`);
  const casos: [string, string[]][] = [
    ['a', []],
    ['%', []],
    ['A%', ['a']],
    ['%ANA', ['b']],
    ['ana', ['b']],
    ['77', ['a']],
    ['501', ['b']],
    ['50', []],
  ];
  expect(casos.map(([termo]) => [termo, buscarClientes(banco, termo).map(c => c.id)])).toEqual(casos);
  // 50 is not an accepted page size, so 20 is used. The second page then starts at row 20, past
  // the six active customers, and still reports the full total.
  expect(listarClientes(banco, 1, 50)).toMatchObject({ total: 6, clientes: { length: 6 } });
  expect(listarClientes(banco, 2, 50)).toEqual({ total: 6, clientes: [] });
});

test('offers only the active payment forms, and a PIX key only when it is whole', () => {
  // The empty city makes the PIX data incomplete although the other three fields are filled.
  banco.exec(`
    UPDATE finalizadora SET ativa = 0 WHERE tipo = 'CHEQUE';
    UPDATE finalizadora SET pix_chave = 'loja@exemplo', pix_tipo_chave = 'EMAIL', pix_recebedor = 'Loja', pix_cidade = ''
      WHERE tipo = 'PIX';`);
  expect(listarFinalizadoras(banco).map(forma => forma.nome)).toEqual([
    'Dinheiro',
    'Cartão débito',
    'Cartão crédito',
    'PIX',
    'Prazo (crediário)',
  ]);
  expect(finalizadoraPorId(banco, 'finalizadora-cheque')).toBeNull();
  expect(finalizadoraPorId(banco, 'finalizadora-pix')?.pix).toBeNull();
  banco.exec(`UPDATE finalizadora SET pix_cidade = 'Recife' WHERE tipo = 'PIX'`);
  expect(finalizadoraPorId(banco, 'finalizadora-pix')?.pix).toEqual({
    chave: 'loja@exemplo',
    tipoChave: 'EMAIL',
    recebedor: 'Loja',
    cidade: 'Recife',
  });
});

test('lists the ingredients only of a product sold by them, and names what is gone', () => {
  // The rows go in against their order, and GRAMA is a mode that the query does not pass on: it
  // comes out as UNIDADE.
  banco.exec(`INSERT INTO produto_ingrediente (produto_id, componente_id, ordem, descricao, modo, quantidade_decimilesimos)
    SELECT id, 'x', 2, 'Sal', 'GRAMA', 10 FROM produto WHERE codigo = 17
    UNION ALL SELECT id, 'y', 1, 'Farinha', 'KG', 5000 FROM produto WHERE codigo = 17`);
  const { id } = detalheProdutoPorCodigo(banco, '17')!;
  expect(ingredientesDeVenda(banco, id)).toEqual([]);
  banco.exec('UPDATE produto SET vender_pelos_ingredientes = 1 WHERE codigo = 17');
  expect(ingredientesDeVenda(banco, id)).toMatchObject([
    { componenteId: 'y', modo: 'KG', quantidadeDecimilesimos: 5000, pesoBaseMilesimos: null },
    { componenteId: 'x', modo: 'UNIDADE' },
  ]);
  // An unknown operator gets a fixed label, an unknown terminal its own id.
  expect([nomeOperador(banco, 'operador-1'), nomeOperador(banco, '?'), nomeTerminal(banco, 't9')]).toEqual([
    'Dono da Loja',
    'Operador removido',
    't9',
  ]);
});
