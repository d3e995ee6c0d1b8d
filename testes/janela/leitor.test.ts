import { afterEach, expect, test } from 'vitest';
import { abrirPrograma, type ProgramaAberto } from '../apoio/programa';
import { criarTeclado } from '../apoio/teclado';

const ARROZ = '7891000100103';
const FEIJAO = '7891000200104';
const LEITE = '7891000600108';

let programa: ProgramaAberto;
afterEach(() => programa.fechar());

test('loses no product when the operator scans without waiting for the screen', async () => {
  programa = await abrirPrograma();
  const { apertar, digitar, bipar, ver } = await criarTeclado(programa);
  const { venda, banco } = programa.ctx;
  const naVenda = () => venda.estado().itens.map(i => [i.codigoProduto, i.quantidadeMilesimos / 1000]);
  await ver('Entrar');
  await digitar('2');
  await digitar('4862');
  await ver('Abertura de caixa');
  await digitar('100');
  await ver('Venda vazia');

  await bipar(ARROZ, FEIJAO, ARROZ, LEITE, ARROZ);
  await expect.poll(naVenda).toEqual([
    [1, 3],
    [2, 1],
    [6, 1],
  ]);

  // The panel's own value stays as it was, and the product enters when it closes.
  await apertar('Ctrl+p');
  await ver('Alterar preço');
  await bipar(FEIJAO);
  await ver(`Código ${FEIJAO} lido.`);
  expect(naVenda()[1]).toEqual([2, 1]);
  await apertar('Escape');
  await expect.poll(naVenda).toContainEqual([2, 2]);

  // Bananas ask for their weight; what comes after them waits for the answer.
  await bipar('13', LEITE);
  await ver('Peso: Banana Prata');
  await apertar('Escape');
  await expect.poll(naVenda).toContainEqual([6, 2]);

  // In the payment it neither becomes an amount nor finishes the sale.
  await apertar('F5');
  await ver('Formas de pagamento');
  await digitar('1');
  await digitar('200');
  await ver('Finalização da venda');
  await bipar(LEITE);
  await ver(`O código ${LEITE} não entrou na venda.`);
  expect(banco.prepare('SELECT count(*) FROM venda').pluck().get()).toBe(0);
  await apertar('Enter');
  await ver('troco R$ 87,32');
});
