import { afterEach, beforeEach, expect, test } from 'vitest';
import { montarPedidos, type PedidosDeTeste } from '../../testes/apoio/pedidos';
import { CHAVE_DA_LOJA, iniciarServidorDaLoja } from '../../testes/servidor-loja';
import { ClienteLoja } from '../servicos/loja-rede';
import type { Remetente } from './contrato';
import { tratadoresDaRedeLoja } from './rede-loja';

const JANELA = {} as Remetente;
let t: PedidosDeTeste;
beforeEach(() => {
  t = montarPedidos();
  t.produto(1, 1000);
});
afterEach(() => t.fechar());

test('points the terminal to a store server, between two sales, and tests the link', async () => {
  const servidor = await iniciarServidorDaLoja();
  const clienteLoja = new ClienteLoja(t.banco, 'organizacao');
  const rede = tratadoresDaRedeLoja({ ...t, clienteLoja, servidorLoja: { aplicar: () => {} } }, () => {});
  const entrada = { modo: 'CAIXA', servidorAtivo: false, enderecoServidor: servidor.url } as const;
  const gravar = (chaveServidor: string) => rede.gravar(JANELA, { ...entrada, chaveServidor });

  t.venda.lancarEntrada('1');
  expect(await gravar(CHAVE_DA_LOJA)).toMatchObject({ erro: expect.stringContaining('Termine ou salve') });
  const semEndereco = { ok: false, erro: 'Informe o endereço e a chave do servidor da loja' };
  expect(await rede.testar(JANELA)).toEqual(semEndereco);

  await t.venda.descartarVenda();
  const gravada = await gravar(CHAVE_DA_LOJA.toLowerCase());
  expect(gravada).toMatchObject({ dados: { enderecoServidor: servidor.url, davsPendentes: 0 } });
  expect(gravada).toEqual({ ok: true, dados: await rede.ler(JANELA) });
  const conectado = { ok: true, dados: { mensagem: 'Conectado ao servidor da loja (Caixa do balcão).' } };
  expect(await rede.testar(JANELA)).toEqual(conectado);
  await gravar('OUTRA');
  expect(await rede.testar(JANELA)).toEqual({ ok: false, erro: 'Chave da loja inválida' });
  await servidor.fechar();
  expect(await rede.testar(JANELA)).toEqual({ ok: false, erro: 'Servidor da loja não respondeu' });
});
