/*
 * Covers the stored settings and the local counters, each test on a fresh database. Settings are
 * plain text under a key; counters only go up, except when the transaction that took a number is
 * undone.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../testes/apoio/banco';
import { emTransacao } from './conexao';
import {
  elevarContador,
  elevarNumeracaoPedido,
  gravarConfiguracao,
  lerConfiguracao,
  proximoContador,
} from './configuracao';

let teste: BancoDeTeste;
beforeEach(() => {
  teste = abrirBancoDeTeste();
});
afterEach(() => teste.fechar());

test('takes an empty text as a value, and gives the default for a missing key', () => {
  const { banco } = teste;
  gravarConfiguracao(banco, 'vendaInterrompida', '12');
  gravarConfiguracao(banco, 'vendaInterrompida', '');
  expect([lerConfiguracao(banco, 'vendaInterrompida', '7'), lerConfiguracao(banco, 'outra', null)]).toEqual([
    '',
    null,
  ]);
});

test('counts without gaps, and reuses a number whose work was undone', () => {
  const { banco } = teste;
  expect([proximoContador(banco, 'numero_venda'), proximoContador(banco, 'numero_venda')]).toEqual([1, 2]);
  expect(() =>
    emTransacao(banco, () => {
      // The inner call is only a savepoint, so the outer failure takes back its number 3 as well,
      // and the next caller gets 3 again.
      emTransacao(banco, () => proximoContador(banco, 'numero_venda'));
      throw new Error('desfeita');
    }),
  ).toThrow('desfeita');
  expect([proximoContador(banco, 'numero_venda'), proximoContador(banco, 'novo')]).toEqual([3, 1]);
});

test('never lowers a raised counter', () => {
  const { banco } = teste;
  for (const valor of [120, 80, 0]) elevarContador(banco, 'numero_venda', valor);
  expect(proximoContador(banco, 'numero_venda')).toBe(121);

  // A floor that isn't a number is worked out again from the saved orders, then raised to 50. The
  // later 40 changes neither the floor nor the counter, so the next number is 51.
  gravarConfiguracao(banco, 'pisoNumeroDav', 'estragado');
  elevarNumeracaoPedido(banco, 50);
  elevarNumeracaoPedido(banco, 40);
  expect(lerConfiguracao(banco, 'pisoNumeroDav', '')).toBe('50');
  expect(proximoContador(banco, 'numero_pedido')).toBe(51);
});

test.each([-1, 1.5, 2 ** 53, Number.NaN, '9', undefined])(
  'refuses %s as a counter from the back office',
  valor => {
    expect(() => elevarNumeracaoPedido(teste.banco, valor as number)).toThrow(
      'Número do histórico inválido.',
    );
    // The counter is checked before the floor is touched, so a refused value leaves no setting
    // behind.
    expect(lerConfiguracao(teste.banco, 'pisoNumeroDav', null)).toBeNull();
  },
);
