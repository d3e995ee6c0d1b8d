import { afterEach, expect, test } from 'vitest';
import { gerarHashPin } from '../../main/util/senha';
import { cadastrarFiscal } from '../apoio/liberacao';
import { abrirPrograma, type ProgramaAberto } from '../apoio/programa';
import { criarTeclado } from '../apoio/teclado';

let programa: ProgramaAberto;
afterEach(() => programa.fechar());

test('gets through a whole day at the register with the keyboard alone', async () => {
  programa = await abrirPrograma();
  const { pagina } = programa;
  const { banco } = programa.ctx;
  const { apertar, digitar, ver, irAte, abrirCaixa } = await criarTeclado(programa);
  cadastrarFiscal(programa.ctx, { nome: 'Marcos Vieira', pin_hash: gerarHashPin('9517') });

  await abrirCaixa();
  await ver('Venda vazia');

  // Three products without a pause, then a discount that only the supervisor may give.
  for (const codigo of ['3*7891000600108', '7891000100103', '7891000200104']) await digitar(codigo);
  await ver('R$ 53,57');
  await apertar('Ctrl+d');
  await ver('Desconto no item');
  await digitar('50');
  await ver('Liberação do fiscal de caixa');
  // The list with its one supervisor comes after the prompt, and only then the password is asked for.
  await expect
    .poll(() => pagina.evaluate(() => document.activeElement?.getAttribute('type')))
    .toBe('password');
  await digitar('9517');
  await ver('-R$ 4,45');
  // "CPF na nota?"
  await apertar('F2');
  await ver('Cliente da venda');
  await pagina.keyboard.type('11144477735');
  await ver('CPF só na nota');
  await apertar('Tab', 'Enter');
  await ver('111.444.777-35');

  await apertar('F5');
  await ver('Formas de pagamento');
  await digitar('1');
  await digitar('50');
  await ver('Finalização da venda');
  await apertar('Enter');
  await ver('troco R$ 0,88');

  // The next customer's product over the copy of the last receipt; card and PIX share the payment.
  await digitar('7891001200101');
  await ver('R$ 21,99');
  // Forgot the wallet: the sale waits aside.
  await apertar('F9');
  await ver('Salvar pedido');
  await digitar('Moça de azul');
  await ver('Pedido 1 salvo.');
  await apertar('F10');
  await ver('Moça de azul');
  await apertar('Enter');
  await ver('Pedido recuperado.');
  // Still nowhere to be found: nothing was changed, and it waits again.
  await apertar('F5');
  await ver('Formas de pagamento');
  await apertar('Escape');
  await ver('Orçamento 1 voltou para a lista, em aberto.');
  await apertar('F10');
  await ver('Moça de azul');
  await apertar('Enter');
  await ver('Pedido recuperado.');
  await apertar('F5');
  await digitar('2');
  await digitar('10');
  await ver('R$ 11,99');
  await digitar('4');
  await apertar('Enter');
  await ver('Confirmar venda');
  await apertar('Enter');
  await ver('concluída');

  // An order that is on the screen again is given up: nothing of it may stay there.
  await apertar('Escape');
  await digitar('7891000600108');
  await ver('R$ 5,59');
  await apertar('F9');
  await ver('Salvar pedido');
  await digitar('Moço do leite');
  await ver('Tela liberada.');
  await apertar('F10');
  await ver('Moço do leite');
  await apertar('Enter');
  await ver('Pedido recuperado.');
  await apertar('F10');
  await ver('Moço do leite');
  await apertar('Delete');
  await ver('Pedido descartado');
  await apertar('Escape');
  await ver('Venda vazia');

  // On credit: the form itself asks for the customer.
  await digitar('7891000400106');
  await ver('R$ 18,99');
  await apertar('F5');
  await digitar('5');
  await ver('Cliente da venda');
  await pagina.keyboard.type('Demonstração Um');
  await ver('disponível');
  await apertar('Enter');
  await ver('Cliente: Cliente Demonstração Um');
  await apertar('Enter');
  await ver('Confirmar venda');
  await apertar('F10');
  await ver('concluída');
  await apertar('Escape');

  await apertar('Ctrl+F3');
  await ver('Movimento de caixa');
  await apertar('F6');
  await pagina.keyboard.type('30');
  await apertar('Tab');
  await digitar('Demonstração Um');
  await ver('52998224725');
  await apertar('Enter', 'Enter');
  await ver('Retirada de R$ 30,00 registrada.');

  await apertar('Ctrl+F10');
  await ver('Resumo de caixa');
  await irAte('Fechar caixa');
  await apertar('Enter', 'Enter');
  await ver('Conferência cega');
  for (const contado of ['119,12', '10', '0', '11,99']) {
    await pagina.keyboard.type(contado);
    await apertar('Tab');
  }
  await irAte('Confirmar e revelar');
  await apertar('Enter');
  await ver('Caixa fechado | quebra R$ 0,00');
  await apertar('Enter');
  await ver('Entrar');

  const vendas = banco.prepare('SELECT total_centavos FROM venda ORDER BY numero_local').pluck().all();
  expect(vendas).toEqual([4912, 2199, 1899]);
  const diferencas = banco.prepare('SELECT diferenca_centavos FROM conferencia_item').pluck().all();
  expect(diferencas.filter(Boolean)).toEqual([]);
});
