import { afterEach, expect, test, vi } from 'vitest';
import { abrirPrograma, type ProgramaAberto } from '../apoio/programa';
import { criarTeclado } from '../apoio/teclado';

const ARROZ = '7891000100103';
const FEIJAO = '7891000200104';
const LEITE = '7891000600108';
const ACUCAR = '7891000300105';

let programa: ProgramaAberto;
afterEach(() => programa.fechar());

test('loses no product when the operator scans without waiting for the screen', async () => {
  programa = await abrirPrograma();
  const { apertar, digitar, bipar, biparEmDuas, ver, abrirCaixa } = await criarTeclado(programa);
  const { venda, banco } = programa.ctx;
  const naVenda = () => venda.estado().itens.map(i => [i.codigoProduto, i.quantidadeMilesimos / 1000]);
  await abrirCaixa();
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

  // The other hand presses a key while the scanner sends: neither half is a quantity, or stays for the next code.
  await biparEmDuas(ACUCAR, 'F6');
  await ver(`Código ${ACUCAR} lido.`);
  await apertar('Escape');
  await expect.poll(naVenda).toContainEqual([3, 1]);
  await biparEmDuas(ACUCAR, 'F5');
  await ver('Formas de pagamento');
  await apertar('Escape');
  await expect.poll(naVenda).toContainEqual([3, 2]);
  await bipar(ACUCAR);
  await expect.poll(naVenda).toContainEqual([3, 3]);

  // Bananas ask for their weight; what comes after them waits for the answer.
  await bipar('13', LEITE);
  await ver('Peso: Banana Prata');
  await apertar('Escape');
  await expect.poll(naVenda).toContainEqual([6, 2]);

  // Keys pressed before the payment is there are for the payment, and no products.
  const antes = naVenda();
  const lancar = venda.lancarEntrada.bind(venda);
  let destravar = () => {};
  const trava = new Promise<void>(pronto => {
    destravar = pronto;
  });
  vi.spyOn(venda, 'lancarEntrada').mockImplementationOnce(
    (...dados) => trava.then(() => lancar(...dados)) as never,
  );
  await bipar(ARROZ);
  await apertar('F5', '2', 'Enter');
  destravar();
  const campo = () => programa.pagina.evaluate(() => document.activeElement?.closest('label')?.textContent);
  await expect.poll(campo).toBe('Valor');
  expect(naVenda()).toEqual([[1, 4], ...antes.slice(1)]);
  await apertar('Escape', 'Backspace');

  // Half of it has arrived when a payment is refused: the rest is no amount.
  let recusar = () => {};
  const recusa = new Promise(pronto => {
    recusar = () => pronto({ ok: false, erro: 'Cartão recusado.' });
  });
  vi.spyOn(venda, 'adicionarPagamento').mockReturnValueOnce(recusa as never);
  await apertar('2', 'Enter', 'Enter');
  await biparEmDuas(LEITE, () => {
    recusar();
    return ver('Cartão recusado.');
  });
  await ver(`Código ${LEITE} lido.`);
  await apertar('Escape', 'Escape');
  await expect.poll(naVenda).toContainEqual([6, 3]);
  await apertar('F5');
  await expect.poll(campo).toBe('Nº');

  // In the payment it neither becomes an amount nor finishes the sale: it enters the next one.
  await digitar('1');
  await digitar('200');
  await ver('Finalização da venda');
  await bipar(LEITE);
  await ver(`Código ${LEITE} lido.`);
  expect(banco.prepare('SELECT count(*) FROM venda').pluck().get()).toBe(0);
  await apertar('Enter');
  await ver('troco R$ ');
  await apertar('Escape');
  await expect.poll(naVenda).toEqual([[6, 1]]);

  // The other hand's Enter comes in the middle of a code.
  await bipar('789', '1000100103');
  await expect.poll(naVenda).toContainEqual([1, 1]);

  // So does the end of a sale: no digit of the next one's first product stays behind, to be sold by itself.
  const finalizar = venda.finalizar.bind(venda);
  let terminar = () => {};
  const fim = new Promise<void>(pronto => {
    terminar = pronto;
  });
  vi.spyOn(venda, 'finalizar').mockImplementationOnce(
    (...dados) => fim.then(() => finalizar(...dados)) as never,
  );
  await apertar('F5', 'Enter', 'Enter');
  await ver('Confirmar venda');
  await apertar('Enter');
  await ver('Finalizando...');
  await biparEmDuas(FEIJAO, () => {
    terminar();
    return ver('finalizada.');
  });
  await expect.poll(naVenda).toEqual([[2, 1]]);
  expect(await programa.pagina.evaluate(() => document.querySelector('input')?.value)).toBe('');
});

test('pays what was scanned for the next customer while the last receipt is on the screen', async () => {
  programa = await abrirPrograma();
  const { apertar, digitar, bipar, ver, abrirCaixa } = await criarTeclado(programa);
  const { venda } = programa.ctx;
  const naVenda = () => venda.estado().itens.map(i => [i.codigoProduto, i.quantidadeMilesimos / 1000]);
  const campo = () => programa.pagina.evaluate(() => document.activeElement?.closest('label')?.textContent);
  await abrirCaixa();
  await ver('Venda vazia');
  await bipar(ARROZ);
  await apertar('F5');
  await ver('Formas de pagamento');
  await digitar('1');
  await digitar('200');
  await ver('Finalização da venda');
  await bipar(LEITE);
  await apertar('Enter');
  await ver('concluída');
  await apertar('F5', 'F5', '1', 'Enter');
  await expect.poll(campo).toBe('Valor');
  expect(naVenda()).toEqual([[6, 1]]);
});
