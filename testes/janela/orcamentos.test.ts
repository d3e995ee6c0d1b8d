/*
 * Works the quote list as an operator in a hurry would, typing and scanning without waiting, and
 * checks which quote, sale or delivery comes of it. The set-up is stacked: abrirCaixaDoBalcao
 * starts the server and the program and fills the shared variables, abrirLista adds two quotes,
 * and abrirListaComNumeros gives them numbers that are easy to confuse. afterEach closes the
 * program before the server it talks to.
 */
import { setTimeout as esperar } from 'node:timers/promises';
import { afterEach, expect, test, vi } from 'vitest';
import { abrirPareado, type ProgramaAberto } from '../apoio/programa';
import { criarTeclado } from '../apoio/teclado';
import { iniciarRetaguarda, type Retaguarda } from '../retaguarda';

const ACUCAR = '7891000300105';
const ARROZ = '7891000100103';
const LEITE = '7891000600108';

let programa: ProgramaAberto;
let retaguarda: Retaguarda;
afterEach(async () => {
  await programa.fechar();
  await retaguarda.fechar();
});

/** The store's counter cash register, paired, with its shift open and quotes written by counters. */
async function abrirCaixaDoBalcao() {
  retaguarda = await iniciarRetaguarda();
  programa = await abrirPareado(retaguarda, { edicao: 'CAIXA_BALCAO' });
  return { ...(await criarTeclado(programa)), ...programa.ctx, pagina: programa.pagina };
}

/** Nothing is answered meanwhile. */
function pararPor(ms: number): void {
  // Nobody changes the value, so the wait runs its full time and blocks the whole thread. The
  // program lives in this same process and stands still too, while the browser goes on by itself.
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms);
}

/** Its list, with a quote of two packs of rice and one of three of milk. */
async function abrirLista() {
  const programa = await abrirCaixaDoBalcao();
  const { ver, abrirCaixa, venda, pedidos, pagina } = programa;
  await abrirCaixa();
  await ver('Nenhum orçamento neste filtro.');
  for (const [codigo, apelido] of [
    [`2*${ARROZ}`, 'Dona Lourdes'],
    [`3*${LEITE}`, 'Seu Antônio'],
  ] as const) {
    // Written in this order, Antônio's quote gets the number 2, which the tests below count on.
    venda.lancarEntrada(codigo);
    await pedidos.gravarDav({ apelido, observacao: '' });
  }
  // The quotes were saved without the page; this event makes it fetch its list again.
  await pagina.evaluate(() => window.dispatchEvent(new Event('focus')));
  await ver('Seu Antônio');
  return programa;
}

test("keeps one customer's goods out of the other's quote, without waiting for the screen", async () => {
  const { apertar, digitar, bipar, ver, venda, pagina } = await abrirLista();
  const itens = () => venda.estado().itens.map(i => [i.codigoProduto, i.quantidadeMilesimos / 1000]);
  const foco = () => pagina.evaluate(() => document.activeElement?.id);
  await apertar('F7');
  await ver('aberto para alterar');
  await bipar(ACUCAR);
  await expect.poll(foco).toBe('quantidade-balcao');
  // The sugar has been scanned but its quantity not confirmed when the quote is put back. The next
  // one must open with its two packs of rice alone.
  await apertar('F4');
  await ver('voltou para a lista');

  await apertar('F8');
  await digitar('lourdes');
  await apertar('F7');
  await expect.poll(itens).toEqual([[1, 2]]);
  await apertar('F2');
  await ver('Total restante');
  await apertar('Escape');
  await bipar(LEITE);
  await expect.poll(foco).toBe('quantidade-balcao');
  // Confirms the quantity on offer; only then does the milk stand in the sale, as [6, 1].
  await apertar('Enter');
  await expect.poll(itens).toEqual([
    [1, 2],
    [6, 1],
  ]);
});

/** Lourdes' quote gets the number 112, and Antônio, who came after her, a CNPJ that holds it; 113 is of yesterday. */
async function abrirListaComNumeros() {
  const programa = await abrirLista();
  const { banco, venda, pedidos, pagina, apertar, ver } = programa;
  venda.lancarEntrada(ACUCAR);
  await pedidos.gravarDav({ apelido: 'De ontem', observacao: '' });
  // The CNPJ contains 112 and 113 alike, so a search for either number also finds Antônio, whose
  // own number is 2.
  banco.exec(`UPDATE pedido_salvo SET numero = 112 WHERE apelido = 'Dona Lourdes';
    UPDATE pedido_salvo SET cliente_documento = '11211300000181' WHERE apelido = 'Seu Antônio';
    UPDATE pedido_salvo SET numero = 113, criado_em = datetime(criado_em, '-1 day') WHERE apelido = 'De ontem'`);
  await pagina.evaluate(() => window.dispatchEvent(new Event('focus')));
  await ver('11.211.300/0001-81');
  const naVenda = () => venda.estado().origemPedidoNumero;
  // Waits for both sides: the program must have let go of the quote, and the page must show the
  // list again, before a test goes on typing.
  const devolver = async () => {
    await apertar('Escape');
    await expect.poll(naVenda).toBe(null);
    await pagina.waitForSelector('.orcamentos');
  };
  return { ...programa, naVenda, devolver };
}

test('charges the quote whose number was typed, or none', async () => {
  const { apertar, digitar, bipar, ver, naVenda, devolver, pagina } = await abrirListaComNumeros();
  await apertar('F8');
  await digitar('112');
  await apertar('F5');
  await expect.poll(naVenda).toBe(112);
  await devolver();

  // Beside the search, and not confirmed.
  await ver('Seu Antônio');
  await pagina.click('.orcamentos-grade .cliente');
  await pagina.keyboard.type('112');
  await apertar('F5', 'F5');
  await expect.poll(naVenda).toBe(112);
  await devolver();

  await ver('Seu Antônio');
  await pagina.keyboard.type('113');
  await apertar('F5');
  // Antônio still matches through his CNPJ, but being found is not being chosen, so neither F5 nor
  // the two keys after it may act on him. Only the arrow below picks his row, and then 2 is
  // charged.
  await ver('Nenhum orçamento escolhido pelo número 113');
  await apertar('F7', 'F6');
  expect([naVenda(), await pagina.$('[role="dialog"]')]).toEqual([null, null]);
  await apertar('ArrowDown', 'F5');
  await expect.poll(naVenda).toBe(2);
  await devolver();

  // A product scanned here enters nothing, and leaves the chosen row.
  await ver('Seu Antônio');
  await apertar('ArrowDown');
  await bipar(LEITE);
  await ver('não entrou na venda');
  await apertar('F5');
  await expect.poll(naVenda).toBe(112);
});

test('charges the quote that was typed while the last one still left the screen', async () => {
  const { apertar, ver, naVenda, venda, pedidos, pagina } = await abrirListaComNumeros();
  // The original is kept before the spy takes its place; calling it by name from inside the mock
  // would call the mock again.
  const devolver = pedidos.devolverOrcamento.bind(pedidos);
  vi.spyOn(pedidos, 'devolverOrcamento').mockImplementation(() => esperar(250).then(devolver));
  const finalizar = venda.finalizar.bind(venda);
  vi.spyOn(venda, 'finalizar').mockImplementation(opcoes => esperar(250).then(() => finalizar(opcoes)));
  const pedir = async (texto: string) => {
    // At 100 ms a key, 112 takes about 300 ms, so the typing starts before the 250 ms of the
    // slowed calls are over and F5 comes after them.
    await pagina.keyboard.type(texto, { delay: 100 });
    await apertar('F5');
  };
  const cobrado = async (numero: number) => {
    await expect.poll(naVenda).toBe(numero);
    await ver('Formas de pagamento');
  };

  await pedir('11');
  await ver('Nenhum orçamento escolhido pelo número 11');
  // Typed right after the refused 11, this has to begin a new number: joined to the old digits it
  // would charge 112.
  await pedir('2');
  await cobrado(2);
  await apertar('Escape');
  await pedir('112');
  await cobrado(112);
  await apertar('Escape');
  await pedir('seu');
  await cobrado(2);
  await apertar('Escape');
  await pedir('112');
  await cobrado(112);
  // It is still the one in hand, though another is newer.
  await apertar('Escape');
  await pagina.waitForSelector('.orcamentos .escolhida');
  await apertar('F5');
  await cobrado(112);

  await apertar('1', 'Enter', 'Enter');
  await ver('Confirmar venda');
  await apertar('F10');
  // The sale is still being finished, 250 ms late, when the next number is typed.
  await pedir('2');
  await cobrado(2);
});

test('opens the payment of a quote whose receipt is scanned on the list, wherever the cursor stands', async () => {
  const { apertar, digitar, bipar, ver, naVenda, devolver, pagina } = await abrirListaComNumeros();
  // The code ends in the number of the quote: 9900000000113 opens 113, and 9900000000999 below is
  // reported as 999.
  const [DE_HOJE, DE_ONTEM] = ['9900000000112', '9900000000113'];
  const busca = () => pagina.$eval('.orcamentos-busca input', campo => (campo as HTMLInputElement).value);
  // The search, two places further along by Tab, and no key at all, which leaves the cursor where
  // the list puts it.
  for (const lugar of [['F8'], ['F8', 'Tab'], ['F8', 'Tab', 'Tab', 'Tab'], []]) {
    await ver('Seu Antônio');
    await apertar(...lugar);
    await bipar(DE_ONTEM, DE_ONTEM);
    await expect.poll(naVenda).toBe(113);
    await ver('Formas de pagamento');
    // The same paper once more, now in its own payment, has to pass without a message.
    await bipar(DE_ONTEM);
    expect(await pagina.evaluate(() => document.body.textContent)).not.toMatch(/não entrou|não abriu/);
    await devolver();
  }

  await bipar('9900000000999');
  await ver('Orçamento 999 não encontrado');
  // An unknown receipt charges nothing and leaves no digits in the search, where they would hide
  // the other quotes.
  expect([naVenda(), await busca()]).toEqual([null, '']);

  // What follows is for the payment; the next customer's paper lies under the last one's receipt.
  const pago = Promise.all([bipar(DE_HOJE), digitar('1')]);
  // The scan and the key are under way but not awaited, so the program stops before it can answer
  // them, and the 1 has to wait for the payment.
  pararPor(800);
  await pago;
  await digitar('60');
  await ver('Finalização da venda');
  await apertar('Enter');
  await ver('concluída');
  await bipar(DE_ONTEM);
  await expect.poll(naVenda).toBe(113);
  await ver('Formas de pagamento');
  await devolver();
  await bipar(DE_HOJE);
  await ver('Orçamento 112 já virou venda');
  // The next key is for the quote that was refused.
  expect(await pagina.$eval('.orcamentos .escolhida', linha => linha.textContent)).toContain('000112');
});

test('goes on with the quote that was being written when the window went', async () => {
  const { apertar, digitar, bipar, ver, venda, pagina } = await abrirLista();
  await apertar('F2');
  await bipar(ACUCAR);
  const foco = () => pagina.evaluate(() => document.activeElement?.id);
  await expect.poll(foco).toBe('vendedor-balcao');
  await digitar('2');
  await expect.poll(foco).toBe('quantidade-balcao');
  await apertar('Enter');
  await expect.poll(() => venda.estado().itens).toHaveLength(1);
  // The sale itself is kept by the program. That F2 then asks for the form of payment shows that
  // the page still takes it for a quote being written.
  await pagina.reload();
  await ver('Açúcar');
  await apertar('F2');
  await ver('Forma de pagamento do orçamento');
});

test('finds, delivers, sells and exchanges the goods of a quote once, however often a key is pressed', async () => {
  const { apertar, digitar, bipar, ver, irAte, pedidos, pagina, banco } = await abrirLista();
  // Asked of the program anew at each call and in every situation, so the quote is still found
  // once it is FATURADO.
  const orcamento = async () =>
    (await pedidos.listarOrcamentos({ busca: '1', situacao: 'TODAS', pagina: 1 })).itens[0];

  await apertar('F8');
  await digitar('lourdes');
  await ver('Exibindo 1 de 1 registro');
  // Past dates, situations and "Filtrar" to the delivery of the selected quote.
  await apertar('Tab', 'Tab', 'Tab', 'Tab', 'Tab', 'Enter', 'Enter');
  await ver('DETALHES DA ENTREGA');
  await apertar('Tab', 'Tab');
  await pagina.keyboard.type('Wilson');
  await bipar(LEITE);
  await ver('não entrou na venda');
  // A product and a receipt are scanned into the delivery form; the name checked below must still
  // be exactly Wilson, without their digits.
  await bipar('9900000000002');
  await ver('Orçamento 2 não abriu');
  await apertar('Tab', 'Tab', 'ArrowRight', 'Tab');
  // Both presses are sent off while the program stands still, so the second cannot rely on the
  // first having been answered.
  const salva = apertar('Enter', 'Enter');
  pararPor(800);
  await salva;
  await expect
    .poll(async () => (await orcamento())?.entrega)
    .toMatchObject({ situacao: 'EM_ROTA', entregador: 'Wilson' });

  // The form has to be gone first, or F5 would be pressed in it and not on the list.
  await pagina.waitForSelector('.entrega', { hidden: true });
  const cobrado = apertar('F5', 'F5');
  pararPor(800);
  await cobrado;
  await ver('Formas de pagamento');
  await digitar('1');
  await digitar('60');
  await ver('Finalização da venda');
  await apertar('Enter');
  await ver('concluída');
  await apertar('Escape');
  await ver('Faturado');

  await apertar('F8');
  await digitar('1');
  await ver('Exibindo 1 de 1 registro');
  await apertar('Shift+F10');
  await ver('Devolução / Troca');
  await apertar('ArrowDown', 'Enter');
  await pagina.waitForSelector('.devolucao-quantidade:enabled');
  await pagina.keyboard.type('1');
  // From the operation's choice to the new products, which the scanner sends without a pause.
  await apertar('Enter', 'Shift+Tab', 'ArrowDown');
  const bipados = bipar(LEITE, LEITE, ACUCAR);
  pararPor(800);
  await bipados;
  await ver('T02');
  await irAte('Confirmar devolução');
  await apertar('Enter', 'Enter');
  // One of the two packs of rice comes back, 5580 / 2 = 2790. The new goods cost 2 * 559 + 469 =
  // 1587, which leaves 1203 for the customer.
  await ver('Devolver ao cliente: R$ 12,03');
  // The pattern has one element and lengths must agree, so a second request from the repeated
  // Enter would fail here.
  expect(retaguarda.devolucoes.pedidas).toMatchObject([
    { itens: [{ sequencia: 1, quantidadeMilesimos: 1000 }], motivo: 'Troca' },
  ]);
  expect(await orcamento()).toMatchObject({ situacao: 'FATURADO', devolucao: 'PARCIAL' });
  const vendas = banco.prepare('SELECT total_centavos FROM venda ORDER BY numero_local').pluck().all();
  expect(vendas).toEqual([5580, 2 * 559 + 469]);
});

test('books a quote with the form that the customer changed to', async () => {
  const { apertar, digitar, ver, venda, pedidos, banco } = await abrirLista();
  const dinheiro = banco.prepare("SELECT id FROM finalizadora WHERE tipo = 'DINHEIRO'").pluck().get();
  venda.lancarEntrada(`2*${ACUCAR}`);
  // Two packs of sugar at 469 make 938, planned in cash; the quote is saved with that form.
  venda.escolherFormaOrcamento([{ finalizadoraId: dinheiro as string, valorCentavos: 938 }]);
  await pedidos.gravarDav({ apelido: 'Wagner', observacao: '' });
  await apertar('F8');
  await digitar('wagner');
  await ver('Exibindo 1 de 1 registro');
  await apertar('F5');
  await ver('Confirmar venda');

  // Changes the form and confirms it in one go, while the program answers nothing.
  const trocado = apertar('F6', '2', 'Enter', 'Enter');
  pararPor(800);
  await trocado;
  await expect.poll(() => venda.estado().pagamentos).toMatchObject([{ tipo: 'CARTAO_DEBITO' }]);
  await ver('Confirmar venda');
  await apertar('Enter');
  await ver('concluída');
  const pagos = banco.prepare('SELECT tipo, valor_centavos FROM venda_pagamento').raw().all();
  // The card has taken the place of the planned cash; had it been added beside it, there would be
  // two rows.
  expect(pagos).toEqual([['CARTAO_DEBITO', 938]]);
});
