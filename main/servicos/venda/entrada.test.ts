/*
 * Checks what happens when something is typed or scanned into the sale: how the text is read,
 * which product and price it leads to, whether it joins an existing line, and when it is refused
 * or needs a supervisor. The tests drive t.venda on a test terminal that is set up anew before
 * each one and closed after it. Products, scale masks and settings are inserted first, then
 * entries are made and the resulting lines or refusals compared. Refusals go to t.aprovar, which
 * stands in for the supervisor and answers the id of the release.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { digitoVerificadorEan13 } from '../../../compartilhado/etiqueta-balanca';
import { montarTerminal, type TerminalDeTeste } from '../../../testes/apoio/venda';
import { gravarConfiguracao } from '../../dados/configuracao';

let t: TerminalDeTeste;
/**
 * These three are read through the functions given to montarTerminal, so a test can change the
 * mode, the cash session or the lock in the middle of a sale.
 */
let balcao: boolean;
let caixaAberto: boolean;
let trava: { ok: false; erro: string; caixaDiaAnterior: { dataAbertura: string } } | null;

beforeEach(() => {
  balcao = false;
  caixaAberto = true;
  trava = null;
  t = montarTerminal({
    modoBalcao: () => balcao,
    caixa: {
      sessaoAberta: () => (caixaAberto ? ({ id: 'sessao' } as never) : null),
      travaDiaAnterior: () => trava,
      gravarMovimento: () => '',
      abrirGaveta: async () => {},
    },
  });
  // Code and price in centavos. Product 1 gets the id p1 and the barcode 7890000000001, which the
  // tests below rely on.
  t.produto(1, 469);
  t.produto(2, 1000, { permite_fracao_produto: 1 });
  // The third number is the code on the scale labels, which differs from the product code: 45 on a
  // label means product 3.
  t.pesavel(3, 1999, 45, { descricao: 'Queijo' });
  // Labels that begin with 21 fit both prefixes. They have to be read as a value, so the longer
  // prefix must win over the shorter one.
  mascara('2', 'PESO');
  mascara('21', 'VALOR');
});
afterEach(() => t.fechar());

/**
 * Prefix and product code always take 7 digits together, 1 + 6 or 2 + 5. With 5 digits of weight
 * or value that makes 12, and the check digit completes the 13 of an EAN-13.
 */
function mascara(prefixo: string, formato: string) {
  t.inserir('mascara_balanca', {
    id: prefixo,
    nome: prefixo,
    prefixo,
    formato,
    digitos_codigo: prefixo.length === 1 ? 6 : 5,
    digitos_valor: 5,
    atualizado_em: '',
  });
}

/**
 * Takes the first 12 digits and adds the check digit, so the tests can spell out prefix, code and
 * value.
 */
function etiqueta(semDigito: string): string {
  return semDigito + digitoVerificadorEan13(semDigito);
}

/** The lines as quantity, unit price and origin of the weight. */
const linhas = () =>
  t.venda
    .estado()
    .itens.map(i => [i.codigoProduto, i.quantidadeMilesimos, i.precoUnitarioCentavos, i.origemPeso]);

describe('entry line', () => {
  test('reads quantity, barcode, internal code and scale labels', () => {
    // A negative code must be read as a code, not as a quantity or a sign to strip.
    t.produto(-99, 300);
    for (const texto of [
      ' 7890000000001 ',
      '3*1',
      '0,125 X 2',
      '2.5x2',
      '-99',
      etiqueta('200004501250'),
      etiqueta('210004501000'),
    ]) {
      expect(t.venda.lancarEntrada(texto), texto).toMatchObject({ ok: true });
    }
    // Barcode and "3*1" meet in one line: 1000 + 3000 = 4000. Comma, point, spaces and either case
    // of the x are accepted: 125 + 2500 = 2625. The value label of 1000 centavos at 1999 a kilo
    // gives 500 thousandths, and stays apart from the weight label of the same product.
    expect(linhas()).toEqual([
      [1, 4000, 469, null],
      [2, 2625, 1000, null],
      [-99, 1000, 300, null],
      [3, 1250, 1999, 'ETIQUETA'],
      [3, 500, 1999, 'ETIQUETA'],
    ]);
    // The fourth amount is 1.250 x 1999 = 2498.75, rounded to 2499. The last is the 1000 printed
    // on the label, not a product of the rounded weight.
    expect(t.venda.estado()).toMatchObject({
      subtotalCentavos: 1876 + 2625 + 300 + 2499 + 1000,
      itens: { 1: { codigoBarras: '7890000000002', estoqueMilesimos: 100_000, sequencia: 2 } },
    });
  });

  // The text "3" is both the barcode added to p1 and the code of p3. Typed alone it goes to the
  // barcode; with p3 given as the picked product, the text only supplies the quantity.
  test('sells the picked product, though its code is the barcode of another', () => {
    t.inserir('codigo_barras_produto', { id: 'x', produto_id: 'p1', codigo: '3' });
    const pesar = (liberacaoId?: string) => t.venda.lancarEntrada('0,5*3', liberacaoId, null, 'p3');
    t.venda.lancarEntrada('2*3');
    // The inner call is refused and yields the request, the approval turns it into an id, and the
    // outer call repeats the entry with it.
    expect(pesar(t.aprovar(pesar()))).toMatchObject({ ok: true });
    expect(linhas()).toEqual([
      [1, 2000, 469, null],
      [3, 500, 1999, 'MANUAL'],
    ]);
  });

  test('refuses with the text that tells the operator what to do', () => {
    t.produto(5, 0);
    t.produto(6, 100, { situacao: 'INATIVO' });
    // Moves the check digit one up, with 9 turning to 0, so the label is certain to be misread.
    const ilegivel = etiqueta('200004501250').replace(/.$/, digito => String((Number(digito) + 1) % 10));
    // A product whose barcode looks like a label must not be sold by a misread one.
    t.inserir('codigo_barras_produto', { id: 'x', produto_id: 'p1', codigo: ilegivel });
    // Four decimals are no quantity, so "1,2345*1" is looked up whole as a code. A barcode in the
    // place of the quantity is refused as a quantity. An unknown scale code also brings back the
    // code itself, 77, for registering the product.
    const casos: [string, object][] = [
      ['  ', { erro: 'Digite ou bipe um código' }],
      ['0*1', { erro: 'Quantidade inválida' }],
      ['7891000300105*1', { erro: 'Quantidade inválida' }],
      ['1,2345*1', { erro: 'Produto 1,2345*1 não encontrado' }],
      ['2,5x1', { erro: 'UN não aceita quantidade fracionada' }],
      ['777', { erro: 'Produto 777 não encontrado' }],
      ['5', { erro: 'Produto sem preço. Venda bloqueada.' }],
      ['6', { erro: 'Produto bloqueado para venda' }],
      [ilegivel, { erro: 'Etiqueta ilegível, pese novamente.' }],
      [etiqueta('200004500000'), { erro: 'Etiqueta com peso zerado. Pese o produto de novo.' }],
      [etiqueta('210004500000'), { erro: 'Etiqueta com valor zerado. Pese o produto de novo.' }],
      [
        etiqueta('200007701000'),
        {
          erro: 'Produto de balança 77 não cadastrado neste caixa',
          precadastroPesavel: { codigoBalanca: 77 },
        },
      ],
    ];
    for (const [texto, recusa] of casos) {
      expect(t.venda.lancarEntrada(texto), texto).toMatchObject({ ok: false, ...recusa });
    }
    // A refused entry must not leave an empty sale open.
    expect(t.venda.estado().ativa).toBe(false);
  });

  test('charges the value on the label, and keeps the catalogue price when it strays too far', () => {
    t.pesavel(7, 20_000, 70);
    // 1001 centavos at 20_000 a kilo are 50 thousandths after rounding. The unit price is worked
    // back from that, 1001 / 0.050 = 20_020, so that the line closes on the value of the label.
    t.venda.lancarEntrada(etiqueta('210007001001'));
    // 103 centavos round to 5 thousandths and give 20_600, which is 3% above the catalogue; the
    // line then keeps 20_000 as its table price.
    t.venda.lancarEntrada(etiqueta('210007000103'));
    // With this tolerance the same 3% passes, and no table price is kept.
    gravarConfiguracao(t.banco, 'toleranciaEtiquetaMil', '300');
    t.venda.lancarEntrada(etiqueta('210007000103'));
    expect(
      t.venda.estado().itens.map(i => [i.totalCentavos, i.precoUnitarioCentavos, i.precoTabelaCentavos]),
    ).toEqual([
      [1001, 20_020, null],
      [103, 20_600, 20_000],
      [103, 20_600, null],
    ]);
  });
});

// The retired products stand both before and after the one on sale, so taking simply the first or
// the last match would fail.
test('sells the product on sale when a retired one kept its scale code', () => {
  t.pesavel(8, 500, 80, { situacao: 'INATIVO' });
  t.pesavel(9, 700, 80);
  t.pesavel(10, 900, 80, { situacao: 'INATIVO' });
  t.venda.lancarEntrada(etiqueta('200008001250'));
  expect(linhas()).toEqual([[9, 1250, 700, 'ETIQUETA']]);
});

describe('lines that add up and lines that do not', () => {
  test('adds to the line of the same product unless that line is something of its own', () => {
    t.venda.lancarEntrada('1');
    // A discounted line is closed to further units: the next entry opens a second line, and the
    // one after that adds to the second.
    t.venda.descontoItemPercentual(t.venda.estado().ultimoItemId!, 100);
    t.venda.lancarEntrada('1');
    t.venda.lancarEntrada('1');
    t.venda.lancarEntrada('3');
    t.venda.lancarEntrada('3');
    // Each label stands for a package of its own, so two equal ones stay two lines and neither
    // joins the typed weight.
    t.venda.lancarEntrada(etiqueta('200004501250'));
    t.venda.lancarEntrada(etiqueta('200004501250'));
    expect(linhas()).toEqual([
      [1, 1000, 469, null],
      [1, 2000, 469, null],
      [3, 2000, 1999, 'MANUAL'],
      [3, 1250, 1999, 'ETIQUETA'],
      [3, 1250, 1999, 'ETIQUETA'],
    ]);
  });

  // The cash session is closed on purpose: a quote at the counter does not need one.
  test('asks at the counter, and spends the answer on the next entry', () => {
    balcao = true;
    caixaAberto = false;
    t.venda.lancarEntrada('1');
    const pergunta = {
      ok: false,
      erro: 'Produto 1 já está no orçamento.',
      produtoRepetido: { descricao: 'Produto 1' },
    };
    expect(t.venda.lancarEntrada('1')).toEqual(pergunta);
    t.venda.decidirProdutoRepetido('NOVA');
    t.venda.lancarEntrada('1');
    // Asked again because NOVA served only the entry before it.
    expect(t.venda.lancarEntrada('1')).toEqual(pergunta);
    t.venda.decidirProdutoRepetido('SOMAR');
    t.venda.lancarEntrada('1');
    // SOMAR adds to the first line of the product, not to the newest.
    expect(linhas().map(linha => linha[1])).toEqual([2000, 1000]);
  });
});

test('sells only with an open cash session of today, except that a begun sale goes on', () => {
  caixaAberto = false;
  expect(t.venda.lancarEntrada('1')).toMatchObject({ erro: 'Abra o caixa antes de vender neste terminal' });
  caixaAberto = true;
  trava = { ok: false, erro: 'Feche o caixa de ontem', caixaDiaAnterior: { dataAbertura: '21/12/2025' } };
  // The very object of the lock must come back, so that its caixaDiaAnterior reaches the window
  // unchanged.
  expect(t.venda.lancarEntrada('1')).toBe(trava);
  trava = null;
  t.venda.lancarEntrada('1');
  // The same lock as before, but now the sale has a line and may be finished.
  trava = { ok: false, erro: 'Feche o caixa de ontem', caixaDiaAnterior: { dataAbertura: '21/12/2025' } };
  expect(t.venda.lancarEntrada('1')).toMatchObject({ ok: true });
});

describe('typed weight', () => {
  test('needs a release for each entry and each change, or the permission', () => {
    const recusa = t.venda.lancarEntrada('1,250*3');
    expect(recusa).toEqual({
      ok: false,
      erro: 'Peso digitado na mão precisa da liberação do fiscal.',
      liberacao: {
        acao: 'PESO_MANUAL',
        titulo: 'Peso digitado na mão',
        alvoItemId: null,
        clienteId: null,
        valorCentavos: 2499,
        contexto: {
          itemDescricao: 'Queijo',
          unidade: 'KG',
          pesoDigitado: 1.25,
          precoUnitario: 19.99,
          valorItem: 24.99,
        },
      },
    });
    const liberacaoId = t.aprovar(recusa);
    expect(t.venda.lancarEntrada('1,250*3', liberacaoId)).toMatchObject({ ok: true });
    // The id was spent by the entry above; the same weight needs a new release.
    expect(t.venda.lancarEntrada('1,250*3', liberacaoId)).toMatchObject({ ok: false });

    const itemId = t.venda.estado().ultimoItemId!;
    // A change names the line as its target, while a new entry has no line yet and asks with null.
    expect(t.venda.alterarQuantidade(itemId, 900)).toMatchObject({ liberacao: { alvoItemId: itemId } });
    // A weight that comes from the checkout scale needs no release, and the line takes over its
    // origin.
    t.venda.alterarQuantidade(itemId, 800, 'BALANCA_CHECKOUT');
    expect(linhas()).toEqual([[3, 800, 1999, 'BALANCA_CHECKOUT']]);
    t.entrar({ podePesoManual: true });
    t.venda.alterarQuantidade(itemId, 900);
    expect(linhas()).toEqual([[3, 900, 1999, 'MANUAL']]);
  });

  test('is released once for a product that already stands in the quote', () => {
    balcao = true;
    t.venda.lancarEntrada('3');
    const liberacaoId = t.aprovar(t.venda.lancarEntrada('0,500*3'));
    // The release is spent here although the entry stops at the question about the repeated
    // product. It has to be remembered, so that the next call passes without an id and the
    // supervisor is not asked twice.
    expect(t.venda.lancarEntrada('0,500*3', liberacaoId)).toHaveProperty('produtoRepetido');
    t.venda.decidirProdutoRepetido('SOMAR');
    expect(t.venda.lancarEntrada('0,500*3')).toMatchObject({ ok: true });
    expect(linhas()).toEqual([[3, 1500, 1999, 'MANUAL']]);
    t.aprovar(t.venda.lancarEntrada('0,500*3'));
    expect(t.venda.lancarEntrada('0,500*3')).toHaveProperty('produtoRepetido');
    // Dropping the quote also drops the remembered release: the same entry asks for one again.
    t.venda.descartarVenda();
    expect(t.venda.lancarEntrada('0,500*3')).toHaveProperty('liberacao');
  });
});

describe('stock floor', () => {
  beforeEach(() => gravarConfiguracao(t.banco, 'controleEstoqueNoCaixa', '1'));

  test('stops at the minimum, counting every line, until a supervisor releases that product once', () => {
    t.produto(10, 200, { estoque_milesimos: 10_000, estoque_minimo_milesimos: 5_000 });
    // 10 in stock less 5 leaves exactly the minimum of 5, which is still allowed.
    expect(t.venda.lancarEntrada('5*10')).toMatchObject({ ok: true });
    const recusa = t.venda.lancarEntrada('10');
    // The quantity in the context is that of the whole sale, 5 + 1 = 6, which would leave 4. The
    // value is that of the new unit alone, 200 centavos.
    expect(recusa).toMatchObject({
      erro: 'Estoque de Produto 10: saldo 10 UN, mínimo 5 UN. Sem o fiscal, vendem-se até 5 UN.',
      liberacao: {
        alvoItemId: 'p10',
        valorCentavos: 200,
        contexto: { quantidade: 6, estoqueMinimo: 5, saldoAposVenda: 4, valorItem: 2 },
      },
    });
    t.aprovar(recusa);
    expect(t.venda.lancarEntrada('10')).toMatchObject({ ok: true });
    const itemId = t.venda.estado().ultimoItemId!;
    // The release given for the sixth unit is used up, so a seventh asks again.
    expect(t.venda.alterarQuantidade(itemId, 7000)).toMatchObject({ liberacao: { alvoItemId: 'p10' } });
    // 5500 would also break the stock floor, but the fraction is refused first: no supervisor
    // should be asked for a quantity that the unit cannot have.
    expect(t.venda.alterarQuantidade(itemId, 5500)).toMatchObject({
      erro: 'UN não aceita quantidade fracionada',
    });
    expect(t.venda.alterarQuantidade(itemId, 3000)).toMatchObject({ ok: true });
  });

  // Both have zero stock. The negative code marks the one made at the till, which is sold with a
  // warning instead of being refused.
  test('knows products with no stock left, and those made at the till that have none yet', () => {
    t.produto(11, 200, { estoque_milesimos: 0 });
    t.produto(-12, 200, { estoque_milesimos: 0 });
    expect(t.venda.lancarProduto('p11', 1000)).toMatchObject({
      erro: 'Estoque de Produto 11: saldo 0 UN. Sem o fiscal, não dá para vender.',
    });
    expect(t.venda.lancarProduto('p-12', 1000)).toMatchObject({
      dados: { aviso: 'Produto sem estoque no catálogo local' },
    });
  });
});

describe('product sold through its ingredients', () => {
  // By default one unit and a cost of one: 10_000 in these columns is 1, so 30_000 units become
  // 3000 thousandths on the line.
  const ingrediente = (componente_id: string, colunas = {}) =>
    t.inserir('produto_ingrediente', {
      produto_id: 'p20',
      componente_id,
      ordem: Number(componente_id.slice(1)),
      quantidade_decimilesimos: 10_000,
      custo_decimilesimos: 10_000,
      ...colunas,
    });

  // The basket itself has no stock, so a check on it instead of on the ingredients would refuse
  // every sale below.
  beforeEach(() => {
    t.produto(20, 1000, { descricao: 'Cesta', vender_pelos_ingredientes: 1, estoque_milesimos: 0 });
    t.produto(21, 500);
    t.produto(22, 500);
  });

  test('enters one line each, closing on the price, and never its own stock', () => {
    gravarConfiguracao(t.banco, 'controleEstoqueNoCaixa', '1');
    ingrediente('p21', { quantidade_decimilesimos: 30_000 });
    ingrediente('p22', { custo_decimilesimos: 20_000 });
    expect(t.venda.lancarEntrada('20')).toMatchObject({ dados: { descricao: 'Cesta', aviso: null } });
    expect(linhas().map(linha => linha.slice(0, 2))).toEqual([
      [21, 3000],
      [22, 1000],
    ]);
    // At their own prices the ingredients would make 3 x 500 + 500 = 2000; the lines must close on
    // the 1000 of the basket.
    expect(t.venda.estado().totalCentavos).toBe(1000);
  });

  test('enters nothing when one ingredient is barred', () => {
    t.produto(23, 500, { situacao: 'INATIVO' });
    ingrediente('p21');
    ingrediente('p23');
    expect(t.venda.lancarEntrada('20')).toMatchObject({
      erro: 'Ingrediente Produto 23 bloqueado para venda',
    });
    // The first ingredient is fit for sale, yet it must not stay behind alone when the second is
    // refused.
    expect(t.venda.estado().ativa).toBe(false);
  });
});
