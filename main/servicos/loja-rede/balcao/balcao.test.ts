/*
 * Links a counter to a store server that runs inside the test, then checks that catalogue cycles
 * keep the counter's copy equal to the store's. Two databases are in play: loja.banco belongs to
 * the server and banco to the counter, and both are new for each test. A test changes the store's
 * side by SQL, lets ligar or a cycle carry the change over, and compares the two. Failures come
 * from loja.falhar on the network side and from SQLite triggers on the counter's side.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../../testes/apoio/banco';
import { CHAVE_DA_LOJA, iniciarServidorDaLoja, type ServidorDaLoja } from '../../../../testes/servidor-loja';
import type { Banco } from '../../../dados/conexao';
import { gravarConfiguracao, lerConfiguracao } from '../../../dados/configuracao';
import { pesquisarProdutos } from '../../../dados/consultas';
import { aplicarSeed } from '../../../dados/seed';
import { gravarIdentidade, identidadeDeDesenvolvimento, lerIdentidade } from '../../identidade/identidade';
import { ServicoCatalogoBalcao } from '.';
import { executarCicloDoCatalogo } from './ciclo';
import { lerLigacaoBalcao, nomeSugeridoDoBalcao, prepararIdentidadeDoBalcao } from './identidade';
import { ligarBalcao } from './ligacao';

let loja: ServidorDaLoja;
let teste: BancoDeTeste;
let banco: Banco;

beforeEach(async () => {
  loja = await iniciarServidorDaLoja();
  // Lets the server assemble anew at once, when a counter asks with F6.
  loja.servidor.definirAtualizacaoComRetaguarda(async () => true);
  aplicarSeed(loja.banco);
  teste = abrirBancoDeTeste();
  banco = teste.banco;
});
afterEach(async () => {
  await loja.fechar();
  teste.fechar();
});

/**
 * An empty name makes the link fall back on nomeSugeridoDoBalcao, as the end of the first test
 * shows.
 */
const ligar = (nome = '', servidor = loja) =>
  ligarBalcao(banco, { endereco: servidor.url, chave: CHAVE_DA_LOJA.toLowerCase(), nome });
/**
 * Sorted by id, so that the two databases compare equal whatever order their rows were written in.
 */
const linhas = (onde: Banco, tabela: string) => onde.prepare(`SELECT * FROM ${tabela} ORDER BY id`).all();

describe('link', () => {
  test('makes a counter of whatever terminal it was, with the whole catalogue of the store', async () => {
    // Starts from a paired and revoked terminal, so the link has to replace the origin and clear
    // the revocation.
    gravarIdentidade(banco, { ...identidadeDeDesenvolvimento(), origem: 'PAREAMENTO', revogadoEm: '2026' });
    const produtos = loja.banco.prepare('SELECT count(*) FROM produto').pluck().get();
    // The name has 57 characters with its leading space. It is trimmed, put in capitals and cut to
    // 40: five times "BALCÃO " makes 35, and "BALCÃ" the other 5.
    expect(await ligar(` ${'balcão '.repeat(8)}`)).toEqual({
      ok: true,
      dados: { servidor: 'Caixa do balcão', produtos, operadores: 3 },
    });
    expect(lerIdentidade(banco)).toMatchObject({
      origem: 'BALCAO_LOJA',
      nomeTerminal: 'BALCÃO BALCÃO BALCÃO BALCÃO BALCÃO BALCÃ',
      nomeLoja: 'Caixa do balcão',
      organizacaoId: 'organizacao',
      revogadoEm: null,
    });
    // Equal totals show that the search index was rebuilt too, and not only the product rows
    // copied.
    expect(pesquisarProdutos(banco, 'açúcar').total).toBe(pesquisarProdutos(loja.banco, 'açúcar').total);

    const { terminalId } = lerLigacaoBalcao(banco);
    const pareadoEm = lerIdentidade(banco)?.pareadoEm;
    // Preparing the identity again keeps the moment of pairing, and linking again keeps the
    // terminal's id; only the name changes.
    expect(prepararIdentidadeDoBalcao(banco)?.pareadoEm).toBe(pareadoEm);
    await ligar();
    expect(lerLigacaoBalcao(banco)).toMatchObject({ terminalId, nome: nomeSugeridoDoBalcao() });
  });

  test('writes nothing until nothing can go wrong any more', async () => {
    // The attempts fail one after another on the key, on the missing operators and on the lost
    // answer. The operators stay deleted for the last one, which still reports the lost answer.
    const recusas = [await ligarBalcao(banco, { endereco: loja.url, chave: 'errada', nome: '' })];
    loja.banco.exec('DELETE FROM usuario_operador');
    recusas.push(await ligar());
    loja.falhar({ rota: 'GET /catalogo', perderResposta: true });
    recusas.push(await ligar());
    // A link that succeeded would put false in this list and fail the comparison.
    expect(recusas.map(recusa => !recusa.ok && recusa.erro)).toEqual([
      'A chave da loja não confere com a do caixa do balcão.',
      'O caixa do balcão ainda não tem operadores. Abra o caixa do balcão e sincronize antes.',
      expect.stringMatching(/^O caixa do balcão não respondeu em 127/),
    ]);
    // Both are still as in a new database, so none of the three refusals left a half-made counter.
    expect([lerIdentidade(banco), lerConfiguracao(banco, 'modoTerminal', '')]).toEqual([null, '']);
  });

  test('leaves no quote behind that the store server of another company still has to get', async () => {
    // This setting reaches the counter with the first link, which is what gives the last check
    // something to find cleared.
    gravarConfiguracao(loja.banco, 'lojaDoDav', '{"nome":"Primeira","cnpj":"1"}');
    await ligar();
    const outra = await iniciarServidorDaLoja({ organizacaoId: 'outra' });
    aplicarSeed(outra.banco);
    // One quote still waiting to be sent is enough to refuse a server of another organisation.
    banco.exec(`INSERT INTO dav_envio_pendente (pedido_id, criado_em) VALUES ('p', '')`);
    expect(await ligar('', outra)).toMatchObject({
      erro: expect.stringContaining('há 1 DAV(s) deste balcão'),
    });
    // Now the quote is saved but no longer waiting, so the link goes through and marks it as
    // already announced.
    banco.exec(`DELETE FROM dav_envio_pendente;
      INSERT INTO pedido_salvo (id, numero, terminal_origem_id, operador_id, itens_json, total_centavos, criado_em)
      VALUES ('p', 1, 'b', '', '{}', 0, '')`);
    expect(await ligar('', outra)).toMatchObject({ ok: true });
    // The other's registers don't get what they lack of it.
    expect(banco.prepare('SELECT servidor_avisado FROM pedido_salvo').pluck().get()).toBe(1);
    expect(lerIdentidade(banco)?.organizacaoId).toBe('outra');
    // Nor the name of the first company on the papers of the other.
    expect(lerConfiguracao(banco, 'lojaDoDav', '')).toBe('');
    // afterEach closes only loja, so the second server has to be closed here.
    await outra.fechar();
  });
});

// The same expectations have to hold with the worker and without it.
describe.each([{ semWorker: true }, { semWorker: false }])('catalogue cycle %o', ({ semWorker }) => {
  test('follows every change of the store server, and only asks while nothing changes', async () => {
    await ligar();
    const renovados: string[] = [];
    let davEmAndamento = false;
    const servico = new ServicoCatalogoBalcao({
      banco,
      cliente: { renovarNumeroDav: async id => void renovados.push(id) },
      // Read through a function, so that the test can change the answer between cycles of the same
      // service.
      davEmAndamento: () => davEmAndamento,
      semWorker,
    });
    const ciclo = async () => {
      const antes = loja.chamadas.length;
      const estado = { conectado: true, servidor: 'Caixa do balcão' };
      expect(await servico.sincronizarComRetaguarda()).toMatchObject({ estado, retaguarda: 'ok' });
      // The slice leaves out the first call of the cycle as well as the earlier ones; the lists
      // below begin with the second call.
      return loja.chamadas.slice(antes + 1).map(({ rota }) => rota);
    };
    // The link brought no hashes: the first cycle gets them.
    loja.banco.exec(`UPDATE produto SET preco_venda_centavos = 999 WHERE codigo = 1`);
    // aplicarCatalogoDaLoja cleared the hashes, so this cycle asks for a delta. The next finds the
    // version unchanged and stops there.
    expect(await ciclo()).toEqual(['GET /versao', 'POST /catalogo-delta']);
    expect(await ciclo()).toEqual(['GET /versao']);

    // From here on a quote is being written, and the changes have to arrive all the same.
    davEmAndamento = true;
    loja.banco.exec(`
      UPDATE produto SET descricao = 'Pão de queijo mineiro' WHERE codigo = 1;
      DELETE FROM codigo_barras_produto WHERE produto_id = (SELECT id FROM produto WHERE codigo = 2);
      DELETE FROM produto WHERE codigo = 2;
      INSERT INTO produto_ingrediente (produto_id, componente_id, ordem) VALUES ('a', 'b', 5);
      UPDATE codigo_barras_produto SET produto_id = (SELECT id FROM produto WHERE codigo = 4)
        WHERE produto_id = (SELECT id FROM produto WHERE codigo = 3);`);
    gravarConfiguracao(loja.banco, 'davValidadeDias', '9');
    await ciclo();
    // Sets fiscal_snapshot_json to null on both sides, which takes that column out of the
    // comparison.
    const semFiscal = (onde: Banco) =>
      linhas(onde, 'produto').map(linha => ({ ...(linha as object), fiscal_snapshot_json: null }));
    expect(semFiscal(banco)).toEqual(semFiscal(loja.banco));
    for (const tabela of ['codigo_barras_produto', 'finalizadora', 'usuario_operador'])
      expect(linhas(banco, tabela)).toEqual(linhas(loja.banco, tabela));
    expect(banco.prepare('SELECT produto_id, ordem FROM produto_ingrediente').raw().all()).toEqual([
      ['a', 5],
    ]);
    expect(pesquisarProdutos(banco, 'mineiro').total).toBe(1);
    // A barcode that went over to another product.
    expect(pesquisarProdutos(banco, '7891000300105').total).toBe(1);
    // Settings travel beside the tables: gravarMetaDoCatalogo stores those listed in
    // CONFIGS_DO_BALCAO, as text.
    expect(lerConfiguracao(banco, 'davValidadeDias', '')).toBe('9');
    // Three cycles have run, yet the number was renewed just once, for this counter's terminal.
    expect(renovados).toEqual([lerLigacaoBalcao(banco).terminalId]);
    await servico.parar();
  });
});

test('gets what an older version of the counter had no column for, once it is updated', async () => {
  const ciclo = () =>
    executarCicloDoCatalogo(banco, { comRetaguarda: true, davEmAndamento: false, intervaloMs: 0 }, true);
  // Dropped before the link, so gravarLinhas leaves the value out of every row and the stored
  // column count is one lower.
  banco.exec('ALTER TABLE finalizadora DROP COLUMN parcelas');
  await ligar();
  loja.banco.exec('UPDATE finalizadora SET parcelas = 3');
  await ciclo();
  banco.exec('ALTER TABLE finalizadora ADD COLUMN parcelas INTEGER');
  // Nothing changed in the store since the last cycle. Only the column count differs from the
  // stored one, which makes copiaTemTodasAsColunas return false, and the values have to come on
  // that account.
  await ciclo();
  expect(banco.prepare('SELECT DISTINCT parcelas FROM finalizadora').pluck().all()).toEqual([3]);
});

test("has the store server's prices also when those change back after a load that broke off", async () => {
  await ligar();
  const ciclo = () =>
    executarCicloDoCatalogo(banco, { comRetaguarda: true, davEmAndamento: false, intervaloMs: 0 }, true);
  const precos = (onde: Banco) =>
    onde.prepare('SELECT preco_venda_centavos FROM produto ORDER BY id').pluck().all();
  loja.banco.exec('UPDATE finalizadora SET ordem = ordem + 1');
  // Gives the counter its hashes, without which the later cycles would have nothing to compare
  // with.
  await ciclo();
  const deAntes = precos(banco);

  loja.banco.exec(`UPDATE produto SET preco_venda_centavos = preco_venda_centavos + 1;
    UPDATE finalizadora SET ordem = ordem + 1`);
  // The trigger breaks the load at the first row of finalizadora, and its message comes back as
  // the cycle's error. The new prices are committed by then, since the steps commit block by
  // block.
  banco.exec(`CREATE TRIGGER quebra BEFORE INSERT ON finalizadora BEGIN SELECT raise(ABORT, 'ocupado'); END`);
  expect(await ciclo()).toMatchObject({ erro: 'ocupado' });
  expect(precos(banco)).not.toEqual(deAntes);
  banco.exec('DROP TRIGGER quebra');
  // Say a price was 500, became 501 here and is 500 again in the store. The hash from before the
  // broken load would match the store's row, and 501 would stay. That is why passosDoDelta calls
  // duvidarDasLinhas before it writes a table's rows.
  loja.banco.exec('UPDATE produto SET preco_venda_centavos = preco_venda_centavos - 1');
  await ciclo();
  expect(precos(banco)).toEqual(deAntes);
});

test('loses a customer who was deleted after a load that broke off at its end', async () => {
  // Leaves the 600 customers added below as the only ones in the store.
  loja.banco.exec('DELETE FROM cliente');
  await ligar();
  const ciclo = () =>
    executarCicloDoCatalogo(banco, { comRetaguarda: true, davEmAndamento: false, intervaloMs: 0 }, true);
  const clientes = (onde: Banco) => onde.prepare('SELECT id FROM cliente ORDER BY id').pluck().all();
  loja.banco.exec('UPDATE produto SET estoque_milesimos = 0');
  await ciclo();
  loja.banco.exec(`WITH RECURSIVE n (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM n WHERE n < 600)
    INSERT INTO cliente (id, codigo, nome, atualizado_em) SELECT 'c' || n, 9000 + n, 'Cliente', '' FROM n`);
  // Fails where the hash of c600 is to be stored. guardarHashesDoDelta runs after the rows of all
  // tables, so the customer can be here already without a hash that tells of him.
  banco.exec(`CREATE TRIGGER quebra BEFORE INSERT ON balcao_hash_catalogo WHEN NEW.id = 'c600'
    BEGIN SELECT raise(ABORT, 'ocupado'); END`);
  expect(await ciclo()).toMatchObject({ erro: 'ocupado' });
  banco.exec('DROP TRIGGER quebra');
  // The store no longer has c600 when the next cycle asks, so the counter has to find out by
  // itself that its row is left over.
  loja.banco.exec(`DELETE FROM cliente WHERE id = 'c600'`);
  await ciclo();
  expect(clientes(banco)).toEqual(clientes(loja.banco));
});

test('takes whole catalogues from an older store server, once no quote is being written', async () => {
  await ligar();
  // These refusals stand for a server that knows neither the version route nor the delta route.
  loja.falhar({ rota: 'GET /versao', recusar: { status: 404 } });
  loja.falhar({ rota: 'POST /catalogo-delta', recusar: { status: 405 } });
  let davEmAndamento = true;
  const servico = new ServicoCatalogoBalcao({
    banco,
    cliente: { renovarNumeroDav: async () => {} },
    davEmAndamento: () => davEmAndamento,
    semWorker: true,
  });
  loja.banco.exec(`UPDATE produto SET descricao = 'Novo'`);
  const novos = () =>
    banco.prepare(`SELECT count(*) > 0 FROM produto WHERE descricao = 'Novo'`).pluck().get();
  await servico.sincronizar();
  // While a quote is being written the cycle ends with the health call, and the old descriptions
  // stay.
  expect([loja.chamadas.at(-1)!.rota, novos()]).toEqual(['GET /saude', 0]);
  davEmAndamento = false;
  await servico.sincronizarComRetaguarda();
  expect(novos()).toBe(1);

  // With the server gone the cycle doesn't throw: it returns a state that is not connected and
  // carries the reason.
  await loja.fechar();
  expect(await servico.sincronizar()).toMatchObject({
    conectado: false,
    erro: expect.stringContaining('O caixa do balcão não respondeu'),
  });
});
