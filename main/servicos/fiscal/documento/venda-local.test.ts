/*
 * Tests how a sale stored on the terminal becomes a fiscal document. Each test registers products,
 * rings up and pays a sale through the test terminal, and then builds the document from the
 * database. Some change the stored rows in between, to stand for a registration mended later or
 * for a sale that can have no note. Sales work in cents and the document in reais, so the expected
 * amounts also cover the conversion and the rounding.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { RegraFiscal, SnapshotFiscal } from '../../../../compartilhado/fiscal/regra-fiscal';
import { montarTerminal, type TerminalDeTeste } from '../../../../testes/apoio/venda';
import { PACOTE_DE_TESTE, snapshotDeTeste } from '../../../../testes/fiscal/loja';
import { ErroFiscalDeCadastro } from './regra-do-item';
import { montarDocumentoDaVendaLocal, type OpcoesDoDocumento } from './venda-local';

let t: TerminalDeTeste;
beforeEach(() => {
  // A new terminal for each test, so sales and mended rules don't carry over. The payment forms
  // have to exist before vender pays with Dinheiro.
  t = montarTerminal();
  t.forma('Dinheiro', 'DINHEIRO');
  t.forma('PIX', 'PIX');
});
afterEach(() => t.fechar());

/**
 * Registers a product with the standard test rule; regra and outros replace single fields of it,
 * also with values that are wrong on purpose.
 */
function vendavel(
  codigo: number,
  precoCentavos: number,
  regra?: Partial<RegraFiscal>,
  outros?: Partial<SnapshotFiscal>,
): void {
  t.produto(codigo, precoCentavos, { fiscal_snapshot_json: snapshotDeTeste(regra, outros) });
}

/** Rings the codes up and pays in cash, with a note over whatever is due. */
async function vender(...entradas: string[]): Promise<string> {
  for (const entrada of entradas) t.venda.lancarEntrada(entrada);
  // Read after the last entry, since discounts and payments already made lower what is due. The
  // cash is rounded up to a multiple of 50 reais: 13.91 due is paid with 50.00 and gives 36.09 of
  // change.
  const { restanteCentavos } = t.venda.estado();
  t.venda.adicionarPagamento({
    finalizadoraId: 'Dinheiro',
    valorCentavos: Math.ceil(restanteCentavos / 5000) * 5000,
  });
  const resposta = await t.venda.finalizar();
  // Fails at once with the terminal's own message, instead of later on a sale that isn't there.
  if (!resposta.ok) throw new Error(resposta.erro);
  return resposta.dados.vendaId;
}

/**
 * Builds the document under regime 3 unless told otherwise. The issuer is copied, so the shared
 * test package stays as it is.
 */
const montar = (vendaId: string, opcoes: Partial<OpcoesDoDocumento> = {}, codigoRegime = 3) =>
  montarDocumentoDaVendaLocal(
    t.banco,
    vendaId,
    { ...PACOTE_DE_TESTE, emitente: { ...PACOTE_DE_TESTE.emitente, codigoRegime } },
    { serie: 1, numero: 7, tipoEmissao: 1, ...opcoes },
  );

test('holds items, discounts and payments that add up to what the customer paid', async () => {
  vendavel(
    1,
    1000,
    {},
    { camposExtras: [{ slug: 'a', rotulo: 'Taxa', valor: '0,10', calculo: 'POR_UNIDADE' }] },
  );
  // Code 06 bears no contribution, so the totals of PIS and COFINS come from the first item alone.
  vendavel(2, 333, { cstPis: '06', cstCofins: '06' });
  t.venda.lancarEntrada('1');
  t.venda.descontoItemValor(t.venda.estado().ultimoItemId!, 50);
  t.venda.lancarEntrada('3*2');
  // 300 means 3%. After the 0.50 off the first item, 9.50 + 9.99 = 19.49 is due, and 3% of that is
  // 0.58.
  t.venda.descontoVendaPercentual(300);
  t.venda.adicionarPagamento({ finalizadoraId: 'PIX', valorCentavos: 500 });
  const vendaId = await vender();
  const { criada_em } = t.banco.prepare('select criada_em from venda').get() as { criada_em: string };

  const documento = montar(vendaId);
  // The 0.58 is shared out as 0.28 and 0.30, which makes the discounts 0.78 and 0.30, together
  // 1.08; 19.99 - 1.08 = 18.91. The extra charge of 0.10 is only told in the texts and adds
  // nothing to the total.
  expect(documento).toMatchObject({
    emitidaEm: new Date(criada_em),
    consumidor: null,
    troco: 36.09,
    itens: [
      {
        numero: 1,
        codigo: '1',
        valorTotal: 10,
        desconto: 0.78,
        informacoesAdicionais: 'Taxa R$ 0,10/un: R$ 0,10',
      },
      { numero: 2, quantidade: 3, valorUnitario: 3.33, valorTotal: 9.99, desconto: 0.3 },
    ],
    pagamentos: [
      { meio: '20', valor: 5, indicadorPagamento: 0, bandeira: null },
      { meio: '01', valor: 50, descricao: 'Dinheiro' },
    ],
    totais: {
      valorProdutos: 19.99,
      valorDesconto: 1.08,
      valorTotal: 18.91,
      valorPis: 0.15,
      valorCofins: 0.7,
    },
    informacoesComplementares:
      'Volte sempre | Tributos informados fora do leiaute oficial (campos extras): R$ 0,10',
  });
});

// Each row gives a title, the changes to the rule, the regime, and what the item and the totals
// must show for a product of 100.00. In the last one the ST base is (100 + 10 of IPI) x 1.40 =
// 154, and the ST is 18% of it less the 18.00 of own ICMS, 9.72. With 3.08 of FCP the total is
// 112.80, without the IPI.
test.each<[string, Partial<RegraFiscal>, number, object, object]>([
  [
    'follows the code that the engine used',
    { csosn: '102' },
    3,
    { cst: '00', csosn: null, valorIcms: 18 },
    { valorIcms: 18 },
  ],
  [
    'holds no own ICMS, FCP or contributions that the code has no room for',
    { cstIcms: null, csosn: '101', aliquotaFcp: 2, cstPis: '4', cstCofins: '03' },
    1,
    { cst: null, csosn: '101', baseIcms: 0, valorIcms: 0, valorFcp: 0, valorPis: 0, valorCofins: 0 },
    { baseIcms: 0, valorIcms: 0, valorFcp: 0, valorPis: 0, valorCofins: 0, valorTotal: 100 },
  ],
  [
    'keeps own ICMS, but no FCP, under the Simples code for the rest',
    { cstIcms: null, csosn: '900', aliquotaFcp: 2 },
    1,
    { valorIcms: 18, valorFcp: 0 },
    { valorIcms: 18, valorFcp: 0 },
  ],
  [
    'holds no ST under a code without it',
    { temSt: true, aliquotaSt: 18, mvaOriginal: 40, aliquotaFcpSt: 2 },
    3,
    { baseSt: 0, valorSt: 0, valorFcpSt: 0 },
    { valorSt: 0, valorFcpSt: 0, valorTotal: 100 },
  ],
  [
    'adds ST and its FCP to the total, and never IPI',
    {
      cstIcms: '10',
      temSt: true,
      aliquotaSt: 18,
      mvaOriginal: 40,
      aliquotaFcpSt: 2,
      temIpi: true,
      aliquotaIpi: 10,
    },
    3,
    { baseSt: 154, valorSt: 9.72, baseFcpSt: 154, valorFcpSt: 3.08 },
    { valorSt: 9.72, valorFcpSt: 3.08, valorIpi: 0, valorTotal: 112.8 },
  ],
])('%s', async (_, regra, codigoRegime, tributos, totais) => {
  vendavel(1, 10_000, regra);
  const documento = montar(await vender('1'), {}, codigoRegime);
  // Item and totals are checked together, because a value dropped from the item must be missing
  // from the sum as well.
  expect(documento.itens[0]!.tributos).toMatchObject(tributos);
  expect(documento.totais).toMatchObject(totais);
});

test('gives no negative base to a weighed item that is given away', async () => {
  // Raises the operator's limit to 100%, which the discount on the weighed item below needs.
  t.entrar({ limiteDescontoPctMil: 10_000 });
  vendavel(1, 1000);
  t.pesavel(2, 148, 2, {
    fiscal_snapshot_json: snapshotDeTeste({ cstIcms: '30', temSt: true, mvaOriginal: 50 }),
  });
  // 740 g at 1.48 a kilo is 1.0952, charged as 1.10. The whole discount is 1.10 too, so a base
  // taken from the unrounded product would fall just below zero.
  t.venda.lancarProduto('p2', 740);
  t.venda.descontoItemPercentual(t.venda.estado().ultimoItemId!, 10_000);
  // The second product gives the sale a total above zero, without which no note could be made.
  const [dado] = montar(await vender('1')).itens;
  expect(dado).toMatchObject({ valorTotal: 1.1, desconto: 1.1, tributos: { baseSt: 0 } });
});

test('names the consumer by the number typed for the note, then by the customer’s own if it can exist', async () => {
  vendavel(1, 1000);
  t.cliente('Ana', 0, { cpf_cnpj: '52998224725' });
  t.venda.vincularCliente('Ana');
  const vendaId = await vender('1');
  expect(montar(vendaId).consumidor).toEqual({ documento: '52998224725', nome: 'Ana', email: null });
  // The typed number replaces only the document; the name still comes from the linked customer.
  expect(montar(vendaId, { cpfCnpjConsumidor: '11222333000181' }).consumidor).toMatchObject({
    documento: '11222333000181',
    nome: 'Ana',
  });
  // Repeated digits fail the check digits of a CPF. Without a usable number the consumer is left
  // out altogether, name included.
  t.banco.prepare("update cliente set cpf_cnpj = '111.111.111-11'").run();
  expect(montar(vendaId).consumidor).toBeNull();
});

// One day of waiting is plausible and keeps the time of the sale. 6000 days is beyond the 30 that
// are accepted, and -1 puts the contingency before its own sale; both take the time of the
// contingency.
test.each([
  { dias: 1, daVenda: true },
  { dias: 6000, daVenda: false },
  { dias: -1, daVenda: false },
])('dates a contingency $dias days after its sale by the sale: $daVenda', async ({ dias, daVenda }) => {
  vendavel(1, 1000);
  const vendaId = await vender('1');
  const vendidaEm = new Date(t.banco.prepare('select criada_em from venda').pluck().get() as string);
  // Far apart, one of the two clocks was astray: the one that an empty battery had set back, or ahead.
  const entrouEmContingenciaEm = new Date(vendidaEm.getTime() + dias * 24 * 60 * 60_000);
  expect(montar(vendaId, { tipoEmissao: 9, entrouEmContingenciaEm }).emitidaEm).toEqual(
    daVenda ? vendidaEm : entrouEmContingenciaEm,
  );
});

test('tells each payment as it was made', async () => {
  vendavel(1, 1000);
  const vendaId = await vender('1');
  // Writes the rows straight into the table, to reach combinations of type, brand and instalments
  // without going through the terminal.
  const pagar = t.banco.prepare(
    `insert into venda_pagamento (id, venda_id, finalizadora_id, finalizadora_nome, tipo, valor_centavos, parcelas,
       bandeira, autorizacao, cobranca_pix_id) values (?, ?, '', 'Forma', ?, 100, ?, ?, ?, ?)`,
  );
  // A PIX with a charge behind it becomes 17; without one it is 20, as in the first test.
  pagar.run('a', vendaId, 'PIX', 1, null, null, 'cobranca');
  // The brand is recognised in spite of its lower case and the trailing blank.
  pagar.run('b', vendaId, 'CARTAO_CREDITO', 3, 'visa ', '123', null);
  pagar.run('c', vendaId, 'PRAZO', 1, null, null, null);
  // An unknown type and an unknown brand both fall back to 99, and the document is still made.
  pagar.run('d', vendaId, 'NOVIDADE', 1, 'SODEXO', null, null);
  // The first payment is the cash that vender took, so it is skipped.
  expect(montar(vendaId).pagamentos.slice(1)).toEqual([
    { meio: '17', descricao: 'Forma', valor: 1, indicadorPagamento: 0, bandeira: null, autorizacao: null },
    { meio: '03', descricao: 'Forma', valor: 1, indicadorPagamento: 1, bandeira: '01', autorizacao: '123' },
    { meio: '05', descricao: 'Forma', valor: 1, indicadorPagamento: 1, bandeira: null, autorizacao: null },
    { meio: '99', descricao: 'Forma', valor: 1, indicadorPagamento: 0, bandeira: '99', autorizacao: null },
  ]);
});

// Product 1 starts with a registration error, product 2 without any rule, and product 3 in order.
test('takes over a registration mended after the sale, and never changes a valid one', async () => {
  t.produto(1, 1000, { fiscal_snapshot_json: '{"erro":"Arroz está sem NCM."}' });
  t.produto(2, 1000, { fiscal_snapshot_json: '{"ncm":"1"}' });
  vendavel(3, 1000);
  const vendaId = await vender('1', '2', '3');
  const corrigir = (codigo: number, ncm: string) =>
    t.banco
      .prepare('update produto set fiscal_snapshot_json = ? where codigo = ?')
      .run(snapshotDeTeste({}, { ncm }), codigo);

  expect(() => montar(vendaId)).toThrow(new ErroFiscalDeCadastro('Arroz está sem NCM.'));
  // Only product 1 is mended, so the next attempt stores its rule with the item and then stops at
  // product 2.
  corrigir(1, '11111111');
  expect(() => montar(vendaId)).toThrow(
    'Produto 2 está sem regra fiscal no caixa. Sincronize o catálogo (Ctrl+F9) e tente de novo.',
  );
  // All three products change, yet item 1 keeps 11111111: the rule it took during the failed
  // attempt was stored for good. Item 3 was valid from the start and keeps the NCM of its sale.
  for (const codigo of [1, 2, 3]) corrigir(codigo, '22222222');
  expect(montar(vendaId).itens.map(item => item.ncm)).toEqual(['11111111', '22222222', '10063021']);
});

/**
 * Only the beginning of the message, which is enough because toThrow looks for a part of the text.
 */
const invalido = (campo: string) => `O campo ${campo} do cadastro fiscal está vazio ou inválido.`;
// Rows with null in the last place must be accepted: empty extra fields, and a class that regime 1
// doesn't check.
test.each([
  [{}, { ncm: 1905 as never }, 3, invalido('ncm')],
  [{ aliquotaPis: '1,65' as never }, {}, 1, invalido('aliquotaPis')],
  [{}, { cfop: null as never }, 1, invalido('cfop')],
  [{}, { camposExtras: [{ slug: 'a', rotulo: 'A', valor: 2 as never }] }, 1, invalido('valor')],
  [{}, { camposExtras: [{ slug: 'a', valor: null }, null] }, 1, null],
  [
    { cstIbsCbs: '200', cClassTrib: '200005' },
    {},
    3,
    'Classificação IBS/CBS inválida ou não suportada no modelo 65: CST 200, cClassTrib 200005.',
  ],
  [{ cstIbsCbs: '200', cClassTrib: '200005' }, {}, 1, null],
])(
  'names the product whose rule %o %o no note of regime %i can have',
  async (regra, outros, regime, defeito) => {
    vendavel(1, 1000, regra, outros);
    const vendaId = await vender('1');
    if (defeito) {
      // The failed attempt repairs nothing while the product itself is still faulty, so the second
      // call fails alike and its text can be checked.
      expect(() => montar(vendaId, {}, regime)).toThrow(ErroFiscalDeCadastro);
      expect(() => montar(vendaId, {}, regime)).toThrow(`Produto 1: ${defeito}`);
    }
    t.banco
      .prepare('update produto set fiscal_snapshot_json = ?')
      .run(snapshotDeTeste({}, { ncm: '22222222' }));
    // Once the product is mended, a faulty item takes the new NCM, while a valid one stays with
    // that of its sale.
    expect(montar(vendaId, {}, regime).itens[0]!.ncm).toBe(defeito ? '22222222' : '10063021');
  },
);

test('refuses a sale that can have no note', async () => {
  t.produto(1, 1000);
  const vendaId = await vender('1');
  expect(() => montar('outra')).toThrow('Venda não encontrada neste caixa.');
  t.banco.prepare('update venda set total_centavos = 0').run();
  expect(() => montar(vendaId)).toThrow('Venda com total zerado não emite NFC-e (RN29).');
  // The total is still zero here, so the message also shows that missing items are noticed before
  // the total.
  t.banco.prepare('update venda_item set cancelado = 1').run();
  expect(() => montar(vendaId)).toThrow('Venda sem item não emite NFC-e.');
});
