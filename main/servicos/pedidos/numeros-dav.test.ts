/*
 * Tries the numbering on a fresh database, with moments counted in milliseconds from `INICIO`, so
 * that reservations run out without waiting. `salvar` only writes a row, as history would;
 * `gravar` takes the whole path of validating, writing and consuming, in that order.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../testes/apoio/banco';
import { elevarNumeracaoPedido } from '../../dados/configuracao';
import {
  consumirNumeroDav,
  espiarNumeroDav,
  liberarNumeroDav,
  pisoNumeroDav,
  renovarNumeroDav,
  reservarNumeroDav,
  validarNumeroDav,
} from './numeros-dav';

const INICIO = Date.parse('2026-03-02T12:00:00.000Z');
const depoisDe = (ms: number) => new Date(INICIO + ms);
const MORRE_EM = 10 * 60_000;
let teste: BancoDeTeste;

beforeEach(() => {
  teste = abrirBancoDeTeste();
});
afterEach(() => teste.fechar());

function salvar(numero: number, terminalId = 't'): void {
  teste.banco
    .prepare(
      `INSERT INTO pedido_salvo (id, numero, terminal_origem_id, operador_id, itens_json, total_centavos, criado_em)
       VALUES (?, ?, ?, 'o', '{}', 0, '')`,
    )
    .run(`pedido-${numero}`, numero, terminalId);
}
const reservar = (terminalId: string, ms = 0) => reservarNumeroDav(teste.banco, terminalId, depoisDe(ms));
const gravar = (numero: number, terminalId: string, ms = 0) => {
  validarNumeroDav(teste.banco, numero, terminalId, depoisDe(ms));
  salvar(numero, terminalId);
  consumirNumeroDav(teste.banco, numero, terminalId);
};

test('numbers on after the history, and fills what was given back, but no older gaps', () => {
  salvar(7);
  salvar(120);
  expect([reservar('A'), reservar('B'), reservar('A')]).toEqual([121, 122, 121]);
  gravar(122, 'B');
  // 121 is still only reserved, so the floor can't climb over it to the saved 122. The next free
  // number is 123.
  expect([pisoNumeroDav(teste.banco), espiarNumeroDav(teste.banco, depoisDe(0))]).toEqual([120, 123]);
  liberarNumeroDav(teste.banco, 'A');
  expect(reservar('C')).toBe(121);
  gravar(121, 'C');
  // With 121 saved the floor climbs over 121 and 122 in one go.
  expect([pisoNumeroDav(teste.banco), reservar('A')]).toEqual([122, 123]);
});

test('reopens no gap in the history when the back office knows less than this computer', () => {
  salvar(120);
  elevarNumeracaoPedido(teste.banco, 50);
  // 121 and not 51: the lower number from the back office doesn't pull the floor down.
  expect(reservar('A')).toBe(121);
});

test('holds a reservation ten minutes from its last renewal, and still saves its number while free', () => {
  reservar('A');
  // Renewed in its last millisecond, the reservation now lives until just before `2 * MORRE_EM -
  // 1`. One millisecond earlier B still gets 2.
  renovarNumeroDav(teste.banco, 'A', depoisDe(MORRE_EM - 1));
  expect(reservar('B', 2 * MORRE_EM - 2)).toBe(2);
  // Too late by a hair: a reservation exactly ten minutes old is dead, and this renewal changes
  // nothing. A may still save 1, since nobody else holds it, and then C gets it.
  renovarNumeroDav(teste.banco, 'A', depoisDe(2 * MORRE_EM - 1));
  expect(() => validarNumeroDav(teste.banco, 1, 'A', depoisDe(2 * MORRE_EM - 1))).not.toThrow();
  expect(reservar('C', 2 * MORRE_EM - 1)).toBe(1);
});

test('replaces a reserved number that history took meanwhile', () => {
  expect(reservar('A')).toBe(1);
  elevarNumeracaoPedido(teste.banco, 50);
  // 1 now lies under the floor of 50, so A's reservation is dropped for 51; once that is saved, 52
  // follows.
  expect(reservar('A')).toBe(51);
  salvar(51);
  expect(reservar('A')).toBe(52);
});

test.each([
  ['of another terminal', 21],
  ['saved', 22],
  ['up to the floor', 20],
  ['with eleven digits', 10_000_000_000],
  ['that is no whole number', 23.5],
])('refuses a number %s', (_, numero) => {
  // With the floor at 20, A gets 21, which B then can't use; 22 is taken by a saved order.
  elevarNumeracaoPedido(teste.banco, 20);
  reservar('A');
  salvar(22);
  expect(() => validarNumeroDav(teste.banco, numero, 'B', depoisDe(0))).toThrow(
    'Número do orçamento indisponível: já gravado ou reservado por outro terminal.',
  );
});

test('reserves nothing for a nameless terminal, nor past the last number', () => {
  expect(() => reservar(' ')).toThrow('Terminal sem identificação.');
  elevarNumeracaoPedido(teste.banco, 9_999_999_999);
  // The floor already stands on the last number, so the next candidate has eleven digits.
  expect(() => reservar('A')).toThrow('limite de 10 dígitos');
});
