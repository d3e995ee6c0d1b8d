/*
 * Sells on credit to a customer whose debt leaves too little of the limit, takes the payment of
 * that debt without leaving the sale, and then finishes the same sale. The debt lives in the back
 * end's ledger, so the limit on the screen follows what is settled there. The program closes
 * before the back end.
 */
import { setTimeout as esperar } from 'node:timers/promises';
import { afterEach, expect, test } from 'vitest';
import { TECLA_DOBRADA_MS } from '../../renderer/kit/teclas-adiantadas';
import { abrirPareado, type ProgramaAberto } from '../apoio/programa';
import { criarTeclado } from '../apoio/teclado';
import { iniciarRetaguarda, type Retaguarda } from '../retaguarda';

const ACUCAR = '7891000300105';

let programa: ProgramaAberto;
let retaguarda: Retaguarda;
afterEach(async () => {
  await programa.fechar();
  await retaguarda.fechar();
});

test('sells on credit to a customer at the limit who pays in the middle of the sale', async () => {
  retaguarda = await iniciarRetaguarda();
  programa = await abrirPareado(retaguarda);
  const cliente = retaguarda.sincronizacao
    .catalogo('org-1')
    .itens('cliente')
    .find(({ nome }) => nome === 'Cliente Demonstração Dois')!;
  const titulo = { numero: 1, descricao: 'Compra', vencimento: '2026-01-10', encargos: 0 };
  // The limit is R$ 200,00: with 198 owed, 2,00 is left, less than the 4,69 of the sugar, so the
  // first try is refused. Once the 198 are paid the whole limit is free, and the same keys go
  // through.
  retaguarda.caderneta.titulos.set(cliente.id, [{ ...titulo, id: 'a', saldo: 198 }]);
  const { apertar, digitar, ver, abrirCaixa } = await criarTeclado(programa);
  await abrirCaixa();
  await ver('Venda vazia');
  await digitar(ACUCAR);
  await ver('R$ 4,69');
  await apertar('F2');
  await ver('Cliente da venda');
  await programa.pagina.keyboard.type('Demonstração Dois');
  await ver('disponível');
  await apertar('Enter');
  await ver('Limite disponível R$ 2,00');

  const pagarAPrazo = async () => {
    await apertar('F5');
    await ver('Formas de pagamento');
    await digitar('5');
    await apertar('Enter');
  };
  await pagarAPrazo();
  await ver('Limite disponível de R$ 2,00 insuficiente');
  // The supervisor's panel, the amount and the payment.
  await apertar('Escape', 'Escape', 'Escape');

  await apertar('Ctrl+r');
  await ver('Deve hoje: R$ 198,00');
  // An Enter that comes sooner after a long wait is for the wait.
  await esperar(TECLA_DOBRADA_MS);
  await apertar('Enter');
  await ver('Recebido R$ 198,00');
  await ver('Limite disponível R$ 200,00');
  await pagarAPrazo();
  await ver('Confirmar venda');
  await apertar('F10');
  await ver('concluída');
  // One settlement in the ledger: the debt was paid once, and the sale on credit added no other.
  expect(retaguarda.caderneta.baixas.size).toBe(1);
});
