/*
 * Takes a note through three stages on one database: before it is marked as a copy, after the mark
 * with some fruitless requests counted, and once the history has come. The first and last stages
 * must answer false in each row; the middle one varies.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../testes/apoio/banco';
import { gravarConfiguracao } from '../../dados/configuracao';
import { contarPedidoDoHistorico, esperaHistorico, marcarCopiaRestaurada } from './copia-restaurada';

const PAREADO_EM = '2026-03-02T12:00:00.000Z';
const ADIANTADA = '2026-03-02T13:00:00.000Z';

let teste: BancoDeTeste;
beforeEach(() => {
  teste = abrirBancoDeTeste();
});
afterEach(() => teste.fechar());

// Both limits are strict: the fourth row asks exactly 24 hours after 13:00 with 20 requests
// counted, so neither holds the note. The last row, with 2, still waits.
test.each([
  ['from before the pairing', '2026-01-01T12:00:00.000Z', PAREADO_EM, true],
  ['by the clock of the other computer, which was ahead', ADIANTADA, PAREADO_EM, true],
  ['sold since', '2026-03-02T13:00:00.001Z', '2026-03-02T13:00:00.001Z', false],
  ['for a day at most, if no page comes', PAREADO_EM, '2026-03-03T13:00:00.000Z', false],
  ['for days, if the link is down', PAREADO_EM, '2026-03-05T13:00:00.000Z', true, 2],
])('a note waits for the history: %s', (_, criadaEm, agora, espera, pedidosEmVao = 20) => {
  const { banco } = teste;
  expect(esperaHistorico(banco, criadaEm, new Date(agora))).toBe(false);
  banco
    .prepare(
      `INSERT INTO nota_fiscal_consumidor (id, venda_id, terminal_id, ambiente, status, criada_em, atualizada_em)
       VALUES ('n', 'v', 't', 'PRODUCAO', 'EM_FILA', ?, '')`,
    )
    .run(ADIANTADA);
  // The stored note is an hour later than the pairing, so the limit becomes 13:00, not 12:00.
  marcarCopiaRestaurada(banco, PAREADO_EM);
  for (let vez = 0; vez < pedidosEmVao; vez++) contarPedidoDoHistorico(banco);
  expect(esperaHistorico(banco, criadaEm, new Date(agora))).toBe(espera);
  gravarConfiguracao(banco, 'historicoRestauradoEm', agora);
  expect(esperaHistorico(banco, criadaEm, new Date(agora))).toBe(false);
});
