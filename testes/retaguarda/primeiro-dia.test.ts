/*
 * Follows a whole register through its first day against the test back office: pairing, first
 * catalogue, sales, a price change and closing. The register runs on a real database file in a
 * temporary folder. The total of each sale shows which price the register holds at that moment,
 * and this is how the test sees whether a catalogue change was kept.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { expect, test } from 'vitest';
import { criarContexto } from '../../main/contexto';
import { abrirBanco } from '../../main/dados/conexao';
import { gravarIdentidade } from '../../main/servicos/identidade/identidade';
import { identidadePareada } from '../apoio/retaguarda';
import { iniciarRetaguarda } from '.';

test('gives a new terminal its catalogue, takes its sales and sends a new price, but never half of a change', async () => {
  const retaguarda = await iniciarRetaguarda();
  const pasta = mkdtempSync(path.join(tmpdir(), 'pdv-primeiro-dia-'));
  const caminhoBanco = path.join(pasta, 'pdv.sqlite');
  const banco = abrirBanco(caminhoBanco);
  gravarIdentidade(banco, identidadePareada(retaguarda));
  // The identity must be in the file before the context starts, and the context opens that file by
  // itself.
  banco.close();
  const ctx = criarContexto({ caminhoBanco, versao: '1.0.0', identidadeDesenvolvimento: false });
  const sincronizar = () => ctx.sync.sincronizarAgora();
  // Sells one item, pays the exact total in cash and returns that total.
  const vender = async () => {
    ctx.venda.lancarEntrada('7891000100103');
    // `pluck` makes `get` return the bare id in place of a row.
    const dinheiro = ctx.banco.prepare("SELECT id FROM finalizadora WHERE tipo = 'DINHEIRO'").pluck().get();
    const { totalCentavos } = ctx.venda.estado();
    ctx.venda.adicionarPagamento({ finalizadoraId: dinheiro as string, valorCentavos: totalCentavos });
    expect(await ctx.venda.finalizar()).toMatchObject({ ok: true });
    return totalCentavos;
  };

  expect(await sincronizar()).toMatchObject({ ok: true, dados: { recebidos: expect.any(Number) } });
  expect(ctx.sessao.entrar(2, '4862')).toMatchObject({ ok: true });
  expect(await ctx.caixa.abrir(10_000)).toMatchObject({ ok: true });
  expect(await vender()).toBe(2790);
  await sincronizar();
  expect(retaguarda.sincronizacao.vendas()).toMatchObject([{ numeroLocal: 1, totalCentavos: 2790 }]);
  expect(ctx.sync.status()).toMatchObject({ online: true, totalPendentes: 0, situacaoIdentidade: 'OK' });

  const catalogo = retaguarda.sincronizacao.catalogo('org-1');
  const [arroz, feijao] = catalogo.itens('produto');
  // This is the product that `vender` sells, so its price tells whether the change was kept: 2790
  // before, 3100 after.
  catalogo.mudar('produto', { ...arroz!, precoVendaCentavos: 3100 });
  // A product without a description cannot be saved by the register, and it comes down together
  // with the good change.
  catalogo.mudar('produto', { ...feijao!, descricao: null });
  expect(await sincronizar()).toMatchObject({
    erro: expect.stringMatching(
      /um item de catálogo que o caixa não conseguiu gravar \(.*produto\.descricao/,
    ),
  });
  // Still the old price: the good change was dropped along with the bad one.
  expect(await vender()).toBe(2790);
  catalogo.mudar('produto', feijao!);
  // Two, not one: the price that was not kept comes down again beside the repaired product.
  expect(await sincronizar()).toMatchObject({ ok: true, dados: { recebidos: 2 } });
  expect(await vender()).toBe(3100);

  // The third sale came after the last sync asked for here, so the count of 3 below needs it sent
  // by the end of this call, before the database closes.
  await ctx.sync.encerrar(60_000);
  expect(retaguarda.sincronizacao.vendas()).toHaveLength(3);
  ctx.banco.close();
  await retaguarda.fechar();
  rmSync(pasta, { recursive: true, force: true });
});
