/*
 * Checks price changes, discounts and cancellations on a sale that starts with one unit of product
 * 1 at 1000 centavos. The operator's limit is 5% unless a test logs somebody else in. Most tests
 * follow the same path: an operation is refused with a `liberacao`, `t.aprovar` turns that refusal
 * into an id, and the operation is repeated with the id. Approvals are bound to what was asked and
 * are spent by use, so the order of the calls within a test matters.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { montarTerminal, type TerminalDeTeste } from '../../../testes/apoio/venda';

let t: TerminalDeTeste;
let balcao: boolean;
let itemId: string;

beforeEach(() => {
  balcao = false;
  // Passed as a function, so a test can switch the mode after the terminal has been built.
  t = montarTerminal({ modoBalcao: () => balcao });
  t.produto(1, 1000);
  t.produto(2, 300);
  t.venda.lancarEntrada('1');
  itemId = t.venda.estado().ultimoItemId!;
});
afterEach(() => t.fechar());

/**
 * Reads the state anew at each call; an item kept from before an operation might show old values.
 */
const item = (posicao = 0) => t.venda.estado().itens[posicao]!;

/** A payment without the rules of payments, for operations that only ask whether there is one. */
function comPagamento() {
  // One centavo is enough, since only the presence of a payment matters.
  t.venda.substituirEstado({ ...t.venda.estadoInterno(), pagamentos: [{ valorCentavos: 1 } as never] });
}

describe('price change', () => {
  test('measures a new price against the first one and the limit, and undoes it without a trace', () => {
    t.entrar({ podeAlterarPreco: true });
    // 949 is 51 below 1000, or 5.10%, just past the limit.
    expect(t.venda.alterarPreco(itemId, 949)).toMatchObject({
      erro: 'O preço novo fica 5,10% abaixo do original, acima do seu limite (máximo 5,00%).',
      liberacao: {
        acao: 'ALTERAR_PRECO',
        valorCentavos: 949,
        contexto: { precoOriginal: 10, precoPedido: 9.49, reducaoPct: 5.1, totalCupom: 10 },
      },
    });
    t.venda.alterarPreco(itemId, 960);
    // Measured from 1000 this is 8%. Measured from the current 960 it would be about 4.2% and
    // pass, so small steps could creep past the limit.
    expect(t.venda.alterarPreco(itemId, 920)).toMatchObject({ liberacao: { contexto: { reducaoPct: 8 } } });
    // Exactly 5% is still within the limit.
    t.venda.alterarPreco(itemId, 950);
    expect(item()).toMatchObject({ precoUnitarioCentavos: 950, precoOriginalCentavos: 1000 });
    t.venda.alterarPreco(itemId, 99_999);
    t.entrar({ podeAlterarPreco: false });
    // Going back to the first price needs no permission, and it clears the note of the original
    // price.
    expect(t.venda.alterarPreco(itemId, 1000)).toMatchObject({ ok: true });
    expect(item()).toMatchObject({ precoUnitarioCentavos: 1000, precoOriginalCentavos: null });
  });

  test('takes only the price that the supervisor saw', () => {
    const recusa = t.venda.alterarPreco(itemId, 800);
    expect(recusa).toMatchObject({ erro: 'Alterar o preço precisa da liberação do fiscal.' });
    const id = t.aprovar(recusa);
    // Even one centavo less than approved is refused, but the failed attempt doesn't use up the
    // approval: the next line succeeds with it.
    expect(t.venda.alterarPreco(itemId, 799, id)).toMatchObject({ ok: false });
    expect(t.venda.alterarPreco(itemId, 800, id)).toMatchObject({ ok: true });
    expect(item()).toMatchObject({ precoUnitarioCentavos: 800, precoAlteradoLiberacaoId: id });
    // The id was spent on 800, so it can't carry another price.
    const outra = t.venda.alterarPreco(itemId, 700, id);
    expect(outra).toMatchObject({ ok: false });
    // Given and not used: it must not stand in an administrator's way.
    t.aprovar(outra);
    t.entrar({ administrador: true });
    expect(t.venda.alterarPreco(itemId, 1)).toMatchObject({ ok: true });
  });

  test('refuses free items and paid sales', () => {
    const gratis = { erro: 'Preço inválido. O item não pode sair de graça por aqui.' };
    // The last value is one past the largest safe integer. The second argument of `expect` names
    // the price that failed.
    for (const preco of [0, -1, 9.5, Number.NaN, 2 ** 53]) {
      expect(t.venda.alterarPreco(itemId, preco), String(preco)).toMatchObject(gratis);
    }
    comPagamento();
    expect(t.venda.alterarPreco(itemId, 900)).toMatchObject({
      erro: 'Remova os pagamentos antes de alterar o preço',
    });
  });
});

describe('price authorised before the product is entered', () => {
  // The prepared price has an id of its own, which becomes the id of the item once the product is
  // entered.
  test('keeps an authorised price for its product in the same login, through the release as well', () => {
    const recusa = t.venda.prepararPrecoBalcao('p2', 200);
    const liberacaoId = t.aprovar(recusa);
    const preparado = t.venda.prepararPrecoBalcao('p2', 200, liberacaoId);
    // Stops the test with the real reason and lets the compiler see that `dados` exists.
    if (!preparado.ok) throw new Error(preparado.erro);
    const { id } = preparado.dados;
    const expirada = { ok: false, erro: 'Alteração de valor expirada. Tecle F9 novamente.' };
    // The wrong product is turned away, yet the prepared price survives for the right one in the
    // next call.
    expect(t.venda.lancarProduto('p1', 1000, id)).toEqual(expirada);
    // Two units of product 2, which is why the quantity comes out as 2000 thousandths.
    expect(t.venda.lancarEntrada('2*2', null, id)).toMatchObject({ ok: true, dados: { itemId: id } });
    expect(item(1)).toMatchObject({
      id,
      quantidadeMilesimos: 2000,
      precoUnitarioCentavos: 200,
      precoTabelaCentavos: 300,
      precoOriginalCentavos: 300,
      precoAlteradoLiberacaoId: liberacaoId,
    });
    // Entering the item used the prepared price up.
    expect(t.venda.lancarProduto('p2', 1000, id)).toEqual(expirada);

    t.entrar({ podeAlterarPreco: true });
    const outro = t.venda.prepararPrecoBalcao('p2', 290);
    // Logging in again with the same permission is already enough to void what was prepared
    // before.
    t.entrar({ podeAlterarPreco: true });
    expect(t.venda.lancarProduto('p2', 1000, outro.ok ? outro.dados.id : null)).toEqual(expirada);
  });
});

describe('discounts', () => {
  test('gives discounts freely up to the limit, and above it with a release that covers them', () => {
    // Percentages are in hundredths of a percent: 500 is 5.00%, taking 50 off 1000.
    expect(t.venda.descontoItemPercentual(itemId, 500)).toMatchObject({ dados: { totalCentavos: 950 } });
    // The refusal leaves the earlier 5% in force, hence the coupon total of 9.5 in the context.
    const recusa = t.venda.descontoItemPercentual(itemId, 501);
    expect(recusa).toMatchObject({
      erro: 'Desconto acima do seu limite (máximo 5,00%).',
      liberacao: {
        alvoItemId: itemId,
        valorCentavos: 1000,
        contexto: { quantidade: 1, valorItem: 10, descontoPedidoPct: 5.01, totalCupom: 9.5 },
      },
    });
    const id = t.aprovar(recusa);
    // An approval for 5.01% doesn't stretch to 90%, and it is still good for the proper request
    // afterwards.
    expect(t.venda.descontoItemPercentual(itemId, 9000, id)).toMatchObject({ ok: false });
    expect(t.venda.descontoItemPercentual(itemId, 501, id)).toMatchObject({ ok: true });
    expect(t.venda.descontoItemPercentual(itemId, 501, id)).toMatchObject({ ok: false });
    // 334 of 1000 is 33.40%: a discount in money is converted to a percentage to be held against
    // the same limit.
    expect(t.venda.descontoItemValor(itemId, 334)).toMatchObject({
      erro: 'Desconto equivale a 33,40%, acima do seu limite (máximo 5,00%).',
    });
  });

  test('never takes off more than there is, whatever changes afterwards', () => {
    // 10 000 means 100%, so only the value of the item can stop a discount here.
    t.entrar({ limiteDescontoPctMil: 10_000 });
    t.venda.alterarQuantidade(itemId, 3000);
    expect(t.venda.descontoItemValor(itemId, 3001)).toMatchObject({
      erro: 'Desconto maior que o valor do item',
    });
    t.venda.descontoItemValor(itemId, 2500);
    // The discount of 2500 was given on three units worth 3000. With one unit left it is capped at
    // 1000, and the total stops at zero instead of going negative.
    t.venda.alterarQuantidade(itemId, 1000);
    expect(t.venda.estado()).toMatchObject({ totalCentavos: 0, descontoTotalCentavos: 1000 });
    t.venda.descontoItemPercentual(itemId, 0);
    // Given before product 2 is entered, the percentage also covers it: 5.5% of 1300 is 71.5,
    // rounded up to 72.
    t.venda.descontoVendaPercentual(550);
    t.venda.lancarEntrada('2');
    expect(t.venda.estado()).toMatchObject({ descontoVendaCentavos: 72, totalCentavos: 1228 });
    for (const percentual of [-1, 10_001, 5.5, Number.NaN]) {
      expect(t.venda.descontoVendaPercentual(percentual)).toMatchObject({ erro: 'Percentual inválido' });
    }
  });

  test('spreads a discount on the whole sale over the lines to the centavo, in place of theirs', () => {
    t.entrar({ limiteDescontoPctMil: 4000 });
    t.produto(3, 100);
    for (let i = 0; i < 3; i++) {
      // The decision is repeated before each entry, so that the same product makes three separate
      // lines.
      t.venda.decidirProdutoRepetido('NOVA');
      t.venda.lancarEntrada('3');
    }
    // Leaves three lines of 100, a base of 300, for the figures that follow.
    t.venda.cancelarItem(itemId);
    t.venda.descontoVendaPercentual(100);
    // 121 of 300 is 40.33%, just above the limit of 40%.
    expect(t.venda.descontoVendaRateado('VALOR', 121)).toMatchObject({
      erro: 'Desconto equivale a 40,33% da venda, acima do seu limite (máximo 40,00%).',
      liberacao: { alvoItemId: null, valorCentavos: 300 },
    });
    // 100 doesn't divide by three, so the first line takes the spare centavo. The earlier 1% on
    // the sale is dropped, not added on top.
    t.venda.descontoVendaRateado('VALOR', 100);
    const estado = t.venda.estado();
    expect(estado).toMatchObject({ descontoVendaPctMil: 0, totalCentavos: 200 });
    expect(estado.itens.map(i => i.descontoCentavos)).toEqual([34, 33, 33]);
    // As a percentage, the discount is kept on each line as such and replaces the 34, 33 and 33.
    t.venda.descontoVendaRateado('PERCENTUAL', 1000);
    expect(t.venda.estado().itens.map(i => [i.descontoPctMil, i.descontoCentavos])).toEqual([
      [1000, 10],
      [1000, 10],
      [1000, 10],
    ]);
  });

  // The approval is examined before the payments, so the barred attempt has already spent it and
  // the second one asks for a release again.
  test('spends the approval of a sale discount even when a payment bars it', () => {
    const id = t.aprovar(t.venda.descontoVendaPercentual(1000));
    comPagamento();
    expect(t.venda.descontoVendaPercentual(1000, id)).toMatchObject({
      erro: 'Remova os pagamentos antes de alterar o desconto',
    });
    expect(t.venda.descontoVendaPercentual(1000, id)).toHaveProperty('liberacao');
  });
});

describe('cancellation', () => {
  test('renumbers the items after a cancelled one, and uses its approval for no other', () => {
    t.entrar({ podeCancelarItem: false });
    t.venda.lancarEntrada('2');
    const doMeio = t.venda.estado().ultimoItemId!;
    // Without this decision the second unit of product 1 might not get a line of its own, and the
    // test needs one after the cancelled item.
    t.venda.decidirProdutoRepetido('NOVA');
    t.venda.lancarEntrada('1');
    const id = t.aprovar(t.venda.cancelarItem(doMeio));
    // Trying the approval on another item fails without spending it; it still works for its own
    // item next.
    expect(t.venda.cancelarItem(itemId, id)).toMatchObject({
      erro: 'Cancelar item precisa da liberação do fiscal.',
      liberacao: { alvoItemId: itemId, valorCentavos: 1000 },
    });
    expect(t.venda.cancelarItem(doMeio, id)).toMatchObject({ ok: true });
    expect(t.venda.estado().itens.map(i => [i.sequencia, i.codigoProduto])).toEqual([
      [1, 1],
      [2, 1],
    ]);
    // The next number follows the renumbered lines, so it is 3 again and leaves no gap.
    expect(t.venda.estadoInterno()).toMatchObject({ proximaSequencia: 3, ultimoItemId: item(1).id });
    balcao = true;
    // In counter mode the same operator, still without the permission, cancels with no release.
    expect(t.venda.cancelarItem(itemId)).toMatchObject({ ok: true });
  });

  test('empties a cancelled sale and lets go of its order', () => {
    const soltos: (string | null)[] = [];
    // The body runs synchronously up to its first `await`, and it has none, so the id is in the
    // list as soon as `cancelarVenda` returns.
    t.venda.aoDescartarVenda = async pedidoId => {
      soltos.push(pedidoId);
    };
    t.venda.substituirEstado({ ...t.venda.estadoInterno(), origemPedidoId: 'pedido' });
    t.entrar({ podeCancelarItem: false });
    const recusa = t.venda.cancelarVenda();
    expect(recusa).toMatchObject({
      erro: 'Cancelar a venda precisa da liberação do fiscal.',
      liberacao: { alvoItemId: null, contexto: { itensNaVenda: 1, totalCupom: 10 } },
    });
    expect(t.venda.cancelarVenda(t.aprovar(recusa))).toMatchObject({
      dados: { ativa: false, totalCentavos: 0, restanteCentavos: 0, origemPedidoId: null },
    });
    // Called once, with the order's id: the refused first attempt must not let go of the order.
    expect(soltos).toEqual(['pedido']);
  });
});
