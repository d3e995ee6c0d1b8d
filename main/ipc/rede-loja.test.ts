/*
 * Checks the store-network handlers against a test database and, for the link, a store server
 * started by the test. The first test follows one configuration from refusal to a working link and
 * on to its failures; the second follows who may change it. Steps build on the settings saved by
 * earlier ones, so their order matters.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { montarPedidos, type PedidosDeTeste } from '../../testes/apoio/pedidos';
import { CHAVE_DA_LOJA, iniciarServidorDaLoja } from '../../testes/servidor-loja';
import { ClienteLoja } from '../servicos/loja-rede';
import { ServicoSessao } from '../servicos/operadores/sessao';
import { gerarHashPin } from '../util/senha';
import type { Remetente } from './contrato';
import { tratadoresDaRedeLoja } from './rede-loja';

/**
 * The handlers ignore the sender, so an empty object will do.
 */
const JANELA = {} as Remetente;
let t: PedidosDeTeste;
beforeEach(() => {
  t = montarPedidos();
  t.produto(1, 1000);
});
afterEach(() => t.fechar());

/**
 * Session and handlers share the database of t, which also supplies the sale and the orders. The
 * terminal's own server and the callback for changed settings do nothing here.
 */
const montar = (clienteLoja = new ClienteLoja(t.banco, 'organizacao')) => {
  const sessao = new ServicoSessao(t.banco, 'terminal');
  const servidorLoja = { aplicar: () => {} };
  return { sessao, rede: tratadoresDaRedeLoja({ ...t, sessao, clienteLoja, servidorLoja }, () => {}) };
};

test('points the terminal to a store server, between two sales, and tests the link', async () => {
  const servidor = await iniciarServidorDaLoja();
  const { rede } = montar();
  const entrada = { modo: 'CAIXA', servidorAtivo: false, enderecoServidor: servidor.url } as const;
  // Only the key varies between saves; mode and address stay the same.
  const gravar = (chaveServidor: string) => rede.gravar(JANELA, { ...entrada, chaveServidor });

  // One item in the open sale is enough for the save to be refused.
  t.venda.lancarEntrada('1');
  expect(await gravar(CHAVE_DA_LOJA)).toMatchObject({ erro: expect.stringContaining('Termine ou salve') });
  const semEndereco = { ok: false, erro: 'Informe o endereço e a chave do servidor da loja' };
  // Proves that the refused save stored nothing: the client still has no address or key.
  expect(await rede.testar(JANELA)).toEqual(semEndereco);

  await t.venda.descartarVenda();
  // Sent in lower case on purpose: the trial below must still connect with it.
  const gravada = await gravar(CHAVE_DA_LOJA.toLowerCase());
  expect(gravada).toMatchObject({ dados: { enderecoServidor: servidor.url, davsPendentes: 0 } });
  // The answer to a save is the same as a fresh read.
  expect(gravada).toEqual({ ok: true, dados: await rede.ler(JANELA) });
  const conectado = { ok: true, dados: { mensagem: 'Conectado ao servidor da loja (Caixa do balcão).' } };
  expect(await rede.testar(JANELA)).toEqual(conectado);
  // Saving does not reveal a wrong key; the trial that follows does.
  await gravar('OUTRA');
  expect(await rede.testar(JANELA)).toEqual({ ok: false, erro: 'Chave da loja inválida' });
  // With the server gone, the failed call must come back as a refusal and not as an exception.
  await servidor.fechar();
  expect(await rede.testar(JANELA)).toEqual({ ok: false, erro: 'Servidor da loja não respondeu' });
});

test('asks who changes the store network when nobody is logged in, once the terminal has operators', async () => {
  const { sessao, rede } = montar();
  const gravar = (enderecoServidor: string, operador?: { codigo: string; pin: string }) =>
    rede.gravar(
      JANELA,
      { modo: 'CAIXA', servidorAtivo: false, enderecoServidor, chaveServidor: 'K7M2QX' },
      operador,
    );
  const endereco = async () => (await rede.ler(JANELA)).enderecoServidor;

  // With no operator registered there is nobody to ask, so the first save passes without
  // credentials.
  t.banco.exec('delete from usuario_operador');
  expect(await gravar('CAIXA-1')).toMatchObject({ ok: true });
  t.banco
    .prepare(
      `insert into usuario_operador (id, organizacao_id, nome, codigo_operador, pin_hash, atualizado_em)
       values ('ana', 'organizacao', 'Ana', 7, ?, '2026-01-01')`,
    )
    .run(gerarHashPin('4862'));

  // Passes with nobody logged in, because caixa-1 and CAIXA-1 are the same address and nothing
  // changes.
  expect(await gravar('caixa-1')).toMatchObject({ ok: true });
  // A real change, so now an operator is asked for.
  expect(await gravar('CAIXA-2')).toMatchObject({ ok: false, pedeOperador: true });
  expect(await gravar('CAIXA-2', { codigo: '7', pin: '1111' })).toEqual({
    ok: false,
    erro: 'Operador ou senha inválidos',
    pedeOperador: true,
  });
  // Neither refused attempt moved the address, which is kept in lower case with scheme and port
  // filled in.
  expect(await endereco()).toBe('http://caixa-1:7410');
  expect(await gravar('CAIXA-2', { codigo: '7', pin: '4862' })).toMatchObject({ ok: true });
  // The code and PIN allowed that one save without logging anybody in.
  expect(sessao.atual()).toBeNull();
  // With somebody logged in, the next change needs no credentials.
  sessao.entrar(7, '4862');
  expect(await gravar('CAIXA-3')).toMatchObject({ ok: true });
  expect(await endereco()).toBe('http://caixa-3:7410');
});
