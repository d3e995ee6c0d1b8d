/*
 * Runs `CatalogoServidor` against a seeded database to pin down when the catalogue's version
 * moves, when a counter hears of it, and what is answered while no new assembly can be made.
 * Requests go in through `pedir` as a counter's would and come back as parsed JSON. The tests
 * share `banco` and the hand-moved clock `agora`, both renewed before each test. Servers opened
 * through `abrir` are remembered, so that they can be stopped before the database closes.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../../testes/apoio/banco';
import type { Banco } from '../../../dados/conexao';
import { aplicarSeed } from '../../../dados/seed';
import type { CatalogoDaLoja, DeltaDaLoja, HashesDoCatalogo } from '../../loja-rede/balcao/catalogo';
import { CatalogoServidor } from '.';
import { lerVersaoCatalogo, prepararVersaoCatalogo } from './versao';

let teste: BancoDeTeste;
let banco: Banco;
let agora: number;
const abertos: CatalogoServidor[] = [];

beforeEach(() => {
  teste = abrirBancoDeTeste();
  banco = teste.banco;
  aplicarSeed(banco);
  // Reading the version needs the tables made here. The triggers come after the seed, so filling
  // the database does not count as a change.
  prepararVersaoCatalogo(banco);
  agora = 0;
});
afterEach(async () => {
  // `splice(0)` empties the list while handing it over, so the next test starts with no servers to
  // stop.
  await Promise.all(abertos.splice(0).map(servidor => servidor.parar()));
  vi.useRealTimers();
  vi.restoreAllMocks();
  teste.fechar();
});

function abrir(opcoes: ConstructorParameters<typeof CatalogoServidor>[2] = {}): CatalogoServidor {
  const quem = { organizacaoId: 'o', terminalId: 't', nome: 'Caixa' };
  // The options come last, so that a test can replace the clock, even with `undefined` to get the
  // server's own.
  const servidor = new CatalogoServidor(banco, quem, { agora: () => agora, ...opcoes });
  abertos.push(servidor);
  return servidor;
}

/**
 * Without hashes the whole catalogue comes back; with them, even an empty set, the answer has the
 * form of a delta.
 */
async function pedir<T = CatalogoDaLoja>(servidor: CatalogoServidor, hashes?: HashesDoCatalogo): Promise<T> {
  const corpo = hashes && { corpo: Buffer.from(JSON.stringify({ versao: '', hashes })) };
  return JSON.parse(Buffer.concat((await servidor.obter({ versao: '', ...corpo }))!).toString());
}
const encarecer = () => banco.exec('UPDATE produto SET preco_venda_centavos = preco_venda_centavos + 1');

test('moves the version on with whatever a counter gets, and with nothing else', () => {
  const muda = (sql: string) => {
    const antes = lerVersaoCatalogo(banco);
    banco.exec(sql);
    const [origem, revisao] = lerVersaoCatalogo(banco).split(':');
    expect(antes).toContain(origem);
    return Number(revisao) - Number(antes.split(':')[1]);
  };
  const venda = (id: string, cliente: string) =>
    `INSERT INTO venda (id, numero_local, sessao_id, terminal_id, operador_id, cliente_id, status,
       subtotal_centavos, total_centavos, criada_em) VALUES ('${id}', 1, '', '', '', ${cliente}, 'FINALIZADA', 1, 1, '')`;
  // Triggers fire for each written row, changed or not: six payment methods make 6. Of the two
  // settings only the first travels to counters, a sale counts only with a customer, and a
  // rollback takes its revisions back too.
  expect([
    muda('UPDATE finalizadora SET ordem = ordem'),
    muda(`INSERT INTO configuracao VALUES ('davValidadeDias', '5', ''), ('lojaChave', 'x', '')`),
    muda(venda('v1', `'cliente-1'`)),
    muda(venda('v2', 'NULL')),
    muda('BEGIN; DELETE FROM produto; ROLLBACK'),
  ]).toEqual([6, 1, 1, 0, 0]);
  // Preparing again recreates the triggers but keeps the origin and the counts, so a restart does
  // not make every counter's copy look old.
  const versao = lerVersaoCatalogo(banco);
  prepararVersaoCatalogo(banco);
  expect(lerVersaoCatalogo(banco)).toBe(versao);
});

test('assembles once in a while, and never announces what it could not serve', async () => {
  const servidor = abrir();
  const primeiro = await pedir(servidor);
  expect(primeiro).toMatchObject({ versao: lerVersaoCatalogo(banco), servidor: 'Caixa' });
  expect(primeiro.tabelas.produto?.[0]).not.toHaveProperty('fiscal_snapshot_json');
  const precos = ({ tabelas }: CatalogoDaLoja) => tabelas.produto!.map(linha => linha.preco_venda_centavos);

  encarecer();
  // The first assembly was at 0, so at 59,999 ms the old version is still both announced and
  // served; at 60,000 the wait is over.
  agora = 59_999;
  expect([servidor.versaoDisponivel(), (await pedir(servidor)).versao]).toEqual([
    primeiro.versao,
    primeiro.versao,
  ]);
  agora = 60_000;
  expect(servidor.versaoDisponivel()).toBe(lerVersaoCatalogo(banco));
  expect(precos(await pedir(servidor))).toEqual(precos(primeiro).map(preco => Number(preco) + 1));
});

test('announces what changed after its clock was set back, too', async () => {
  // Only `Date` is faked: `performance.now()` and the timers behind `expect.poll` must go on
  // running for the 20 ms to pass.
  vi.useFakeTimers({ toFake: ['Date'] });
  const servidor = abrir({ agora: undefined, intervaloMinimoMs: 20 });
  await pedir(servidor);
  vi.setSystemTime(Date.now() - 3_600_000);
  encarecer();
  await expect.poll(() => servidor.versaoDisponivel()).toBe(lerVersaoCatalogo(banco));
});

test("adds to a customer's balance what was sold on credit and has not gone up yet", async () => {
  // Of the 700 sold, only the 600 on credit are owed; the 100 in cash must stay out of the
  // balance.
  banco.exec(`
    INSERT INTO venda (id, numero_local, sessao_id, terminal_id, operador_id, cliente_id, status, subtotal_centavos,
      total_centavos, criada_em) VALUES ('v', 1, '', '', '', 'cliente-1', 'FINALIZADA', 700, 700, '');
    INSERT INTO venda_pagamento (id, venda_id, finalizadora_id, finalizadora_nome, tipo, valor_centavos)
      VALUES ('a', 'v', 'f', 'Prazo', 'PRAZO', 600), ('b', 'v', 'f', 'Dinheiro', 'DINHEIRO', 100);`);
  const saldo = banco
    .prepare(`SELECT saldo_devedor_centavos FROM cliente WHERE id = 'cliente-1'`)
    .pluck()
    .get();
  const { tabelas } = await pedir(abrir());
  expect(tabelas.cliente!.find(({ id }) => id === 'cliente-1')).toMatchObject({
    saldo_devedor_centavos: (saldo as number) + 600,
  });
});

test('serves the counters also while its thread fails, and says so once', async () => {
  const avisos = vi.spyOn(console, 'warn').mockReturnValue();
  // With no minimum interval, only the pause after a failure can hold a newer version back.
  const servidor = abrir({
    intervaloMinimoMs: 0,
    abrir: () => {
      throw new Error('sem memória');
    },
  });
  const { versao } = await pedir(servidor);
  expect(versao).toBe(lerVersaoCatalogo(banco));
  const { hashes } = await pedir<DeltaDaLoja>(servidor, {});
  encarecer();
  // In its pause it serves what it has, to whoever asks with hashes too.
  expect(servidor.versaoDisponivel()).toBe(versao);
  expect(await pedir<DeltaDaLoja>(servidor, hashes)).toMatchObject({ versao, tabelas: {} });
  // Each wait just ends the current pause, which doubles from 30 s up to 120 s. The newer version
  // is then announced, the request tries the thread again, fails, and gets the old catalogue, and
  // the next pause hides the newer version once more.
  for (const espera of [30_000, 60_000, 120_000, 120_000]) {
    agora += espera;
    expect(servidor.versaoDisponivel()).not.toBe(versao);
    expect((await pedir(servidor)).versao).toBe(versao);
    expect(servidor.versaoDisponivel()).toBe(versao);
  }
  expect(avisos).toHaveBeenCalledTimes(1);
});

test('takes no harm from a request that nobody can read', async () => {
  const servidor = abrir();
  const quebrado = { versao: '', corpo: Buffer.from('{"versao":"","hashes":') };
  expect(await servidor.obter(quebrado)).toBeNull();
  // An empty record for a table still counts as knowing it, so its rows come as `alteradas` and
  // not as `completa`.
  expect((await pedir<DeltaDaLoja>(servidor, { produto: {} })).tabelas.produto).toHaveProperty('alteradas');
});
