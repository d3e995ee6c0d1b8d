/*
 * Puts the same questions to the reader while quotes are being written and while opening its
 * connection fails. Each test builds its own `leitor` over the database that `beforeEach` opened;
 * `ler` checks the two readings against each other and hands back the ids. Afterwards the reader
 * stops before the database closes.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../../testes/apoio/banco';
import { LeitorDePedidos } from '.';
import { comoDavs } from './leituras';

const AGORA = new Date('2026-03-02T12:00:00.000Z');

let teste: BancoDeTeste;
let leitor: LeitorDePedidos;
beforeEach(() => {
  teste = abrirBancoDeTeste();
});
afterEach(async () => {
  await leitor.parar();
  teste.fechar();
});

/**
 * The id is stored as `criado_em` too, so the quotes also differ in age.
 */
const gravar = (id: string) =>
  teste.banco.exec(`INSERT INTO pedido_salvo (id, numero, terminal_origem_id, operador_id, itens_json, total_centavos,
    criado_em, origem) VALUES ('${id}', 1, 'balcao', 'rita', '{"itens":[{},{}]}', 100, '${id}', 'BALCAO')`);

async function ler() {
  const abertos = comoDavs(await leitor.ler('abertos', AGORA));
  const filtro = { busca: 'á', situacao: 'TODAS', pagina: 1 } as const;
  const quem = { terminalId: 'balcao', naVenda: null, agora: AGORA };
  const { total } = await leitor.ler('orcamentos', { filtro: { ...filtro, busca: '' }, ...quem });
  // No row holds an 'á': this search finds nothing, while the empty one counts every open quote.
  expect(await leitor.ler('orcamentos', { filtro, ...quem })).toMatchObject({ total: 0 });
  expect(total).toBe(abertos.length);
  return abertos.map(({ id }) => id);
}

test('answers beside the sale, with all that was written before the question and nothing half written', async () => {
  leitor = new LeitorDePedidos(teste.banco);
  for (let vez = 10; vez < 30; vez++) {
    gravar(`dav-${vez}`);
    expect(await ler()).toHaveLength(vez - 9);
  }
  // dav-10 to dav-29 make 20; the 21st counts only after COMMIT.
  teste.banco.exec('BEGIN');
  gravar('dav-30');
  expect(await ler()).toHaveLength(20);
  teste.banco.exec('COMMIT');
  expect(await ler()).toHaveLength(21);
});

test('answers also while its thread fails', async () => {
  leitor = new LeitorDePedidos(teste.banco, {
    abrir: () => {
      throw new Error('sem memória');
    },
  });
  for (const id of ['a', 'b']) gravar(id);
  expect(await ler()).toEqual(['a', 'b']);
});
