import { afterEach, expect, test } from 'vitest';
import { abrirLoja } from '../apoio/loja-com-balcao';
import type { ProgramaAberto } from '../apoio/programa';
import { criarTeclado } from '../apoio/teclado';

const ACUCAR = '7891000300105';
const ARROZ = '7891000100103';
const LEITE = '7891000600108';

const abertos: ProgramaAberto[] = [];
afterEach(async () => {
  for (const programa of abertos.splice(0)) await programa.fechar();
});

/** Nothing is answered meanwhile. */
function pararPor(ms: number): void {
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms);
}

test('writes a quote with keyboard and scanner alone, while the back end hangs now and then', async () => {
  const { caixa, balcao } = await abrirLoja();
  abertos.push(balcao, caixa);
  const { apertar, digitar, bipar, ver } = await criarTeclado(balcao);
  const { venda } = balcao.ctx;
  const noDav = () => venda.estado().itens.map(i => [i.codigoProduto, i.quantidadeMilesimos / 1000]);
  const foco = () => balcao.pagina.evaluate(() => document.activeElement?.id);
  await ver('Entrar');
  await digitar('2');
  await digitar('4862');
  await ver('inicia um orçamento');

  // Scanned before there is a quote: it opens one, and the product comes after the seller.
  await bipar(ARROZ);
  await expect.poll(foco).toBe('vendedor-balcao');
  await digitar('2');
  await expect.poll(foco).toBe('quantidade-balcao');

  // Each code launches the product before it.
  await digitar('12');
  const bipados = bipar(ACUCAR, LEITE);
  pararPor(1000);
  await bipados;
  await apertar('Enter');
  await expect.poll(noDav).toEqual([
    [1, 12],
    [3, 1],
    [6, 1],
  ]);

  await bipar(ARROZ);
  await apertar('Enter');
  await ver('Produto já está na grade');
  await apertar('Enter');
  await expect.poll(noDav).toContainEqual([1, 13]);

  // A burst loses no letter.
  await expect.poll(foco).toBe('entrada-venda');
  const letras = 'arroz'.repeat(24);
  await bipar(letras);
  // Not by `:focus`: the window of another test may stand before this one.
  expect(await balcao.pagina.evaluate(() => (document.activeElement as HTMLInputElement).value)).toBe(letras);
  await apertar('Escape', 'Escape');

  await apertar('F2');
  await ver('Forma de pagamento do orçamento');
  await apertar('Enter', 'Enter', 'Enter');
  await ver('Gravar DAV');
  // Refused while the register is away, the same key tries again.
  caixa.ctx.servidorLoja.parar();
  await digitar('Dona Lourdes');
  await apertar('Enter');
  await ver('Grave de novo quando a rede voltar.');
  caixa.ctx.servidorLoja.aplicar();
  const gravado = apertar('Enter', 'Enter');
  pararPor(300);
  await gravado;
  await ver('gravado e enviado ao caixa.');
  const [dav, ...outros] = caixa.ctx.pedidos.listar();
  expect(dav).toMatchObject({ apelido: 'Dona Lourdes', quantidadeItens: 3, status: 'SALVO' });
  expect(outros).toEqual([]);
  expect(noDav()).toEqual([]);
});
