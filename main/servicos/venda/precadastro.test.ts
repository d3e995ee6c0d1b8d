/*
 * Runs the on-the-spot registration of weighed products against a test terminal's database and
 * queue, with the session and the tax rule replaced by stubs. The stubs read variables that a test
 * may change midway, so one service instance sees permission or tax rule disappear. Success is
 * judged by what lands in the database and by an actual sale, refusals by their exact text.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { SessaoOperador } from '../../../compartilhado/api';
import { montarTerminal, type TerminalDeTeste } from '../../../testes/apoio/venda';
import { produtoPorCodigoBalanca } from '../../dados/consultas';
import { ServicoPrecadastro } from './precadastro';

let t: TerminalDeTeste;
let snapshot: object | null;
let podePrecadastrarPesavel: boolean;
let servico: ServicoPrecadastro;

beforeEach(() => {
  t = montarTerminal();
  snapshot = { cfop: '5102' };
  podePrecadastrarPesavel = true;
  // A function, so that each call picks up the current value of the permission.
  const atual = () => ({ operador: { id: 'operador-1', podePrecadastrarPesavel } }) as SessaoOperador;
  servico = new ServicoPrecadastro(t.banco, { atual }, t.fila, { snapshotPesavelPadrao: () => snapshot });
});
afterEach(() => t.fechar());

/**
 * Trimmed, the description has 56 characters: long enough to prove the cut of the short one at 40,
 * while the full text stays whole.
 */
const entrada = {
  codigoBalanca: 123,
  descricao: ` ${'Linguiça artesanal '.repeat(3)}`,
  precoVendaCentavos: 2990,
};

test('makes a product that sells at once, and tells the back office in the same transaction', () => {
  const descricao = entrada.descricao.trim();
  const resposta = servico.criar(entrada);
  expect(resposta).toEqual({ ok: true, dados: { produtoId: expect.any(String), descricao } });
  expect(produtoPorCodigoBalanca(t.banco, 123)).toMatchObject({
    codigo: -123,
    descricao,
    descricaoReduzida: descricao.slice(0, 40),
    unidadeSigla: 'KG',
    pesavel: true,
    estoqueMilesimos: 0,
  });
  // Exactly one event may be queued for one product.
  const eventos = t.banco.prepare('select tipo, payload from fila_envio').all() as { payload: string }[];
  expect(eventos).toEqual([{ tipo: 'PRODUTO_PRECADASTRADO', payload: expect.any(String) }]);
  expect(JSON.parse(eventos[0]!.payload)).toMatchObject({ codigoBalanca: 123, operadorId: 'operador-1' });
  // The negative code can be typed like any other, without a scale label.
  expect(t.venda.lancarEntrada('-123')).toMatchObject({ ok: true });
});

test('refuses what the store could not sell or the catalogue already has', () => {
  // An inactive product still owns its scale code.
  t.pesavel(7, 100, 55, { situacao: 'INATIVO', descricao: 'Presunto' });
  // Its scale code is 67 now, but its own code -66 is what a new product with scale code 66 would
  // receive.
  t.produto(-66, 100, { descricao: 'Salame', codigo_balanca: 67 });
  const casos = [
    [{ descricao: 'ab ' }, 'Descreva o produto com pelo menos 3 letras'],
    [{ precoVendaCentavos: 0 }, 'Informe o preço por quilo'],
    [{ codigoBalanca: 1.5 }, 'Código de balança inválido'],
    [{ codigoBalanca: 55 }, 'O código 55 já é de Presunto.'],
    [{ codigoBalanca: 66 }, 'O código 66 já é de Salame.'],
  ] as const;
  for (const [mudanca, erro] of casos) {
    expect(servico.criar({ ...entrada, ...mudanca })).toEqual({ ok: false, erro });
  }
  snapshot = null;
  expect(servico.criar(entrada)).toMatchObject({ erro: expect.stringContaining('categoria fiscal padrão') });
  // The tax rule is still missing at this point, so the answer also shows that permission is
  // tested first.
  podePrecadastrarPesavel = false;
  expect(servico.disponivel()).toEqual({
    pode: false,
    motivo: 'Você não tem permissão para cadastrar produto no caixa.',
  });
});
