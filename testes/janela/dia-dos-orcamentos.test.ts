/*
 * Fills a register with hundreds of quotes, each with its own payment form, and then charges some
 * of them in the different ways in which an operator can ask for one. The quotes are made straight
 * through the program's services, to be quick, while the charging goes through the window. A list
 * of expected pairs of quote and form grows along the way and is compared at the end with what the
 * database holds. The draws come from a fixed seed.
 */
import { afterEach, expect, test } from 'vitest';
import { codigoDoPedido } from '../../compartilhado/pedido-codigo';
import { listarFinalizadoras } from '../../main/dados/consultas';
import { abrirPareado, type ProgramaAberto } from '../apoio/programa';
import { criarSorteio } from '../apoio/sorteio';
import { criarTeclado } from '../apoio/teclado';
import { iniciarRetaguarda, type Retaguarda } from '../retaguarda';

const PRODUTOS = ['7891000300105', '7891000100103', '7891000600108'];
const QUANTOS = 300;
const DE_ONTEM = 60;
const VENDAS = 20;
/** Cash and both cards: they need nothing else. */
const FORMAS_NA_HORA = 3;

const sortear = criarSorteio(7);

let programa: ProgramaAberto;
let retaguarda: Retaguarda;
afterEach(async () => {
  await programa.fechar();
  await retaguarda.fechar();
});

test('charges each customer the right quote with the right form, through a day of hundreds of quotes', async () => {
  retaguarda = await iniciarRetaguarda();
  programa = await abrirPareado(retaguarda, { edicao: 'CAIXA_BALCAO' });
  const { apertar, digitar, bipar, ver, abrirCaixa } = await criarTeclado(programa);
  const { pagina } = programa;
  const { banco, venda, pedidos } = programa.ctx;
  await abrirCaixa();
  await ver('Nenhum orçamento neste filtro.');

  const formas = listarFinalizadoras(banco);
  // Makes one quote of 1 to 5 units of one product, paid whole with one form, and returns that
  // form's position in the list of forms.
  const combinar = async (quantos: number) => {
    venda.lancarEntrada(`${1 + sortear(5)}*${PRODUTOS[sortear(PRODUTOS.length)]}`);
    const { totalCentavos } = venda.estado();
    const forma = sortear(FORMAS_NA_HORA);
    venda.escolherFormaOrcamento([{ finalizadoraId: formas[forma]!.id, valorCentavos: totalCentavos }]);
    await pedidos.gravarDav({ apelido: `Cliente ${quantos}`, observacao: '' });
    return forma;
  };
  // The filler at position 0 lets a quote's number be its index: the form of quote 1 stands at 1.
  const combinadas = [-1];
  for (let numero = 1; numero <= QUANTOS; numero++) combinadas.push(await combinar(numero));
  // Each number stands in the documents of customers who came later.
  banco.exec(`UPDATE pedido_salvo SET cliente_documento = printf('%05d%03d%03d%03d', numero, numero - 1, numero - 2, numero / 2);
    UPDATE pedido_salvo SET criado_em = datetime(criado_em, '-1 day') WHERE numero <= ${DE_ONTEM}`);
  // The rows were changed behind the window's back; the focus event makes it read the list again.
  // Of 300 quotes, the 60 moved to yesterday drop out of the filter, which leaves 240.
  await pagina.evaluate(() => window.dispatchEvent(new Event('focus')));
  await ver(`de ${QUANTOS - DE_ONTEM} registros`);

  const clicar = async (texto: string) => {
    const botao = (await pagina.waitForSelector(`::-p-xpath(//button[contains(., "${texto}")])`))!;
    const { x, y } = await botao.clickablePoint();
    await pagina.mouse.move(x, y);
    // A press with click count 1 and another with 2 make a double click, as from a hasty hand.
    for (const clickCount of [1, 2]) {
      await pagina.mouse.down({ clickCount });
      await pagina.mouse.up({ clickCount });
    }
  };
  /** The ways in which people ask for a quote's payment. */
  const PEDIR: ((numero: number) => Promise<unknown>)[] = [
    async numero => {
      await apertar('F8');
      await digitar(`${numero}`);
      await apertar('F5');
    },
    async numero => {
      await pagina.keyboard.type(`${numero}`);
      await apertar('F5', 'F5');
    },
    numero => bipar(codigoDoPedido(numero)),
    numero => bipar(codigoDoPedido(numero), codigoDoPedido(numero)),
    async numero => {
      await apertar('F8');
      await digitar(`cliente ${numero}`);
      await ver('Exibindo 1 de 1 registro');
      await clicar('Converter em venda');
    },
  ];
  const vendidos = new Set<number>();
  const esperadas: [number, string][] = [];
  for (let vez = 0; vez < VENDAS; vez++) {
    const jeito = vez % PEDIR.length;
    const porCodigo = jeito === 2 || jeito === 3;
    let numero: number;
    // Draws until the quote is unsold and can be reached: yesterday's are asked for by scanned
    // code alone. Number 45 is thus drawn again at turn 0, but may stay at turns 2 and 3.
    do numero = 1 + sortear(QUANTOS);
    while (vendidos.has(numero) || (!porCodigo && numero <= DE_ONTEM));
    vendidos.add(numero);
    // Odd turns change the agreed form for the next one, in a circle: 2 becomes (2 + 1) % 3 = 0.
    // As 0 is a form too, "not changed" has to be null, and is tested as such.
    const trocada = vez % 2 ? (combinadas[numero]! + 1) % FORMAS_NA_HORA : null;

    await PEDIR[jeito]!(numero);
    if (trocada !== null) {
      // By heart, without a look at the screen.
      await apertar('F6', `${trocada + 1}`, 'Enter', 'Enter');
      await expect
        .poll(() => venda.estado().pagamentos)
        .toMatchObject([{ finalizadoraId: formas[trocada]!.id }]);
    }
    await ver('Confirmar venda');
    expect(venda.estado().origemPedidoNumero).toBe(numero);
    await apertar('F10');
    await ver('concluída');
    esperadas.push([numero, formas[trocada ?? combinadas[numero]!]!.nome]);
    // A number is typed or scanned also over the copy of the last receipt; a name isn't.
    if (jeito % 2) await apertar('Escape');
  }
  // One row for each payment, in the order of the sales: a quote charged twice or paid in two
  // parts would add a row and break the comparison.
  const feitas = banco
    .prepare(
      `SELECT p.numero, vp.finalizadora_nome FROM venda v JOIN pedido_salvo p ON p.id = v.origem_pedido_id
       JOIN venda_pagamento vp ON vp.venda_id = v.id ORDER BY v.numero_local`,
    )
    .raw()
    .all();
  expect(feitas).toEqual(esperadas);
});
