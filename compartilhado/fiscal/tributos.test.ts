/*
 * Runs the whole tax calculation for single items and for documents, and compares amounts,
 * explanations and warnings. A plain item worth 100.00, sold inside SP, is the base; small helpers
 * change only the rule, the item or the context that a case is about. Most expectations name a few
 * fields, while one long case fixes the full text and order of the explanations, so a change of
 * wording or of step order fails there.
 */
import { describe, expect, test } from 'vitest';
import { REGRA_DE_TESTE } from '../../testes/fiscal/loja';
import type { ContextoFiscal, ItemCalculado, ItemFiscal } from './calculo-fiscal';
import type { RegraFiscal } from './regra-fiscal';
import { calcular, calcularItem } from './tributos';
import { textoTributosExtras } from './tributos-extras';

/**
 * One unit at 100.00 makes amounts read like rates. It has no NCM, so cases that expect no
 * warnings aren't disturbed by the one about the IBPT table.
 */
const item: ItemFiscal = {
  referencia: 'a',
  quantidade: 1,
  valorUnitario: 100,
  cfop: '5102',
  regra: REGRA_DE_TESTE,
};
const loja: ContextoFiscal = {
  direcao: 'SAIDA',
  ufEmpresa: 'SP',
  ufDestino: 'SP',
  consumidorFinal: true,
  regimeEmpresa: 'PRESUMIDO',
};
const simples: ContextoFiscal = { ...loja, regimeEmpresa: 'SIMPLES' };
/**
 * Keeps consumidorFinal from the store's context, which together with the other state and this
 * indicator is the setting in which the DIFAL cases run.
 */
const paraOutraUf = (ufDestino: string, regimeEmpresa = 'PRESUMIDO'): ContextoFiscal => ({
  ...loja,
  ufDestino,
  regimeEmpresa,
  indicadorIeDestinatario: 9,
});

/**
 * The rule comes last, so one passed inside doItem would be replaced; rule fields belong in the
 * first argument.
 */
const comRegra = (campos: Partial<RegraFiscal>, doItem: Partial<ItemFiscal> = {}): ItemFiscal => ({
  ...item,
  ...doItem,
  regra: { ...REGRA_DE_TESTE, ...campos },
});
/**
 * On the base item: 100.00 plus 40% is 140.00, 18% of it is 25.20, and less 18.00 of own ICMS
 * leaves 7.20.
 */
const comSt = { cstIcms: '10', temSt: true, aliquotaSt: 18, mvaOriginal: 40 };
const comIpi = { temIpi: true, cstIpiSaida: '50', aliquotaIpi: 10 };

describe('an item', () => {
  // Some rows by hand: 0.505 x 1.99 is 1.00495, which would round straight to 1.00 but passes
  // through 1.005 and ends as 1.01. With IPI the ST base is 110.00 x 1.4 = 154.00, and 27.72 less
  // 18.00 leaves 9.72. The state's MVA of 50% gives 150.00, cut by 10% to 135.00, so ST is 24.30
  // less 18.00. The imported item adds 15.5 federal and 18 state to reach 33.5.
  test.each<[string, ContextoFiscal, ItemFiscal, Partial<ItemCalculado>]>([
    [
      'rounds a value over two steps',
      loja,
      comRegra({}, { quantidade: 0.505, valorUnitario: 1.99 }),
      { valorProdutos: 1.01 },
    ],
    ['reduces the base', loja, comRegra({ reducaoBaseIcms: 33.33 }), { baseIcms: 66.67, valorIcms: 12 }],
    [
      'adds FCP on the reduced base',
      loja,
      comRegra({ reducaoBaseIcms: 50, aliquotaFcp: 2 }),
      { baseFcp: 50, valorFcp: 1 },
    ],
    ['takes ST by MVA', loja, comRegra(comSt), { baseSt: 140, valorSt: 7.2, mvaAplicada: 40 }],
    [
      'puts IPI into the base of the ST, not of the ICMS',
      loja,
      comRegra({ ...comSt, ...comIpi }),
      { valorIpi: 10, baseIcms: 100, baseSt: 154, valorSt: 9.72 },
    ],
    [
      'takes ST by reference price, and never below 0',
      loja,
      comRegra({ ...comSt, pautaFiscal: 5 }, { quantidade: 2, valorUnitario: 50 }),
      { baseSt: 10, mvaAplicada: 0, valorSt: 0 },
    ],
    [
      'prefers the MVA of the state, also when no destination is told',
      { ...loja, ufDestino: null },
      comRegra({ ...comSt, mvaPorUf: { SP: 50 }, reducaoBaseSt: 10, aliquotaFcpSt: 2 }),
      { interestadual: false, mvaAplicada: 50, baseSt: 135, valorSt: 6.3, valorFcpSt: 2.7 },
    ],
    [
      'owes no ST on what comes in',
      { ...loja, direcao: 'ENTRADA' },
      comRegra({ ...comSt, ...comIpi, cstIpiEntrada: '03' }),
      { baseSt: 0, valorSt: 0, valorIpi: 0, avisos: [] },
    ],
    [
      'owes no IPI under an untaxed code',
      loja,
      comRegra({ ...comIpi, cstIpiSaida: ' 53 ' }),
      { valorIpi: 0 },
    ],
    [
      'keeps the base of PIS and COFINS paid by the manufacturer',
      loja,
      comRegra({ monofasico: true }),
      { basePis: 100, valorPis: 0, valorCofins: 0 },
    ],
    [
      'takes the imported rate of the approximate taxes',
      loja,
      comRegra(
        { origemMercadoria: 1 },
        { ncm: '1', ibpt: { nacionalFederal: 10, importadosFederal: 15.5, estadual: 18, municipal: 0 } },
      ),
      { valorAproximadoTributosFederal: 15.5, valorAproximadoTributos: 33.5, avisos: [] },
    ],
  ])('%s', (_, contexto, doCaso, esperado) => {
    expect(calcularItem(contexto, doCaso)).toMatchObject(esperado);
  });

  // Amounts withheld are kept per unit, so 3 units turn a base of 2.50 into 7.50, while the rate
  // stays 18.
  test.each(['60', '500'])('under code %s carries the ST that the supplier withheld', codigo => {
    const campos = codigo === '500' ? { cstIcms: null, csosn: codigo } : { cstIcms: codigo };
    const retido = comRegra(
      { ...comSt, ...campos },
      { quantidade: 3, stRetidoUnitario: { base: 2.5, valor: 0.5, substituto: 0.3, aliquota: 18 } },
    );
    // A CSOSN needs the Simples context: under the other regime it would raise a warning of its
    // own and break the empty avisos.
    const contexto = codigo === '500' ? simples : loja;
    expect(calcularItem(contexto, retido)).toMatchObject({
      valorIcms: 0,
      valorSt: 0,
      stRetido: { base: 7.5, valor: 1.5, substituto: 0.9, aliquota: 18 },
      avisos: [],
    });
    expect(calcularItem(contexto, { ...retido, stRetidoUnitario: null })).toMatchObject({
      stRetido: null,
      avisos: [expect.stringContaining(`Código ${codigo} sem ST retida registrada`)],
    });
  });

  // On 1000.00, BA takes 20.5% less 7%, which is 135.00, and RJ takes 20% less 12%, which is
  // 80.00, with 2% of FCP apart. Origin 3 lowers the interstate rate to 4%, so the difference
  // grows to 165.00. The lowercase "ba" shows that the case of the state doesn't matter.
  test.each([
    ['BA', 0, 7, 135, 0],
    ['RJ', 0, 12, 80, 20],
    ['ba', 3, 4, 165, 0],
  ])('sold to a consumer in %s (origin %i) pays the difference there', (uf, origem, aliquota, icms, fcp) => {
    const vendido = comRegra({ origemMercadoria: origem }, { valorUnitario: 1000 });
    expect(calcularItem(paraOutraUf(uf), vendido)).toMatchObject({
      aliquotaIcms: aliquota,
      difal: { valorIcmsUfDestino: icms, valorFcpUfDestino: fcp, valorIcmsUfRemetente: 0 },
    });
    // The same sale by a Simples company owes no difference, and the explanation must say why.
    const doSimples = calcularItem(paraOutraUf(uf, 'SIMPLES'), vendido);
    expect(doSimples.difal).toBeNull();
    expect(doSimples.memoria.some(linha => linha.includes('ADI 5464'))).toBe(true);
  });

  // Freight and discount cancel out, so the goods stay at 1,500.00. The gaps are deliberate: a
  // CSOSN outside Simples, no ST rate, an NCM without IBPT data and an extra field without a
  // formula each raise one warning.
  test('tells each step and each gap in its registration', () => {
    const completo = comRegra(
      {
        ...comSt,
        ...comIpi,
        cstIcms: null,
        csosn: '201',
        aliquotaSt: 0,
        mvaPorUf: { BA: 50 },
        aliquotaFcpSt: 1,
      },
      {
        quantidade: 1.5,
        valorUnitario: 1000,
        frete: 10,
        desconto: 10,
        ncm: '22021000',
        camposExtras: [
          { slug: 'a', rotulo: 'Taxa A', valor: '1,65', calculo: 'PERCENTUAL_SOBRE_ITEM' },
          { slug: 'b', rotulo: 'Taxa B', valor: '0,10', calculo: 'VALOR_POR_UNIDADE' },
          { slug: 'c', rotulo: 'Nota C', valor: 'x' },
          { slug: 'd', rotulo: 'Vazio', valor: ' ' },
          { slug: 'e', rotulo: 'Nulo', valor: null },
          { slug: 'f', rotulo: 'Sem valor' },
          null,
        ],
      },
    );
    const { memoria, avisos, camposExtras, tributosExtras, valorTotalTributos } = calcularItem(
      paraOutraUf('BA'),
      completo,
    );
    expect(memoria).toEqual([
      'Produtos: 1.5 x 1.000,00 = 1.500,00',
      'Acessórios: frete 10,00, seguro 0,00, despesas 0,00, desconto 10,00',
      'Operação interestadual: SP para BA',
      'CFOP 5102, CST 201',
      'IPI: base 1.500,00 x 10% = 150,00',
      'Base ICMS: 1.500,00',
      'Alíquota interestadual 7% (tabela do Senado): ICMS 105,00',
      'Base ST: (1.650,00) x (1 + MVA 50%) = 2.475,00 [MVA ajustada de BA]',
      'ST: 2.475,00 x 18% = 445,50, menos o ICMS próprio 105,00 = 340,50',
      'FCP-ST 1% sobre 2.475,00 = 24,75',
      'PIS 1.65% = 24,75, COFINS 7.6% = 114,00 sobre 1.500,00',
      'DIFAL (EC 87/2015): base 1.650,00 x (20.5% interna de BA - 7% interestadual) = 222,75, 100% para o destino',
      'Taxa A: 1.500,00 x 1.65% = 24,75',
      'Taxa B: 1.5 x 0,10 por unidade = 0,15',
    ]);
    expect(avisos).toEqual([
      'A regra deste item está sem CST de ICMS e a empresa não é do Simples: o CSOSN 201 entrou no lugar dele, ' +
        'e isso zera ou distorce o ICMS. Revise a categoria fiscal antes de emitir.',
      'A categoria tem substituição tributária mas está sem alíquota de ST: usamos a alíquota interna do ICMS.',
      'NCM 22021000 não está na tabela IBPT vigente: o valor aproximado dos tributos sai zerado no cupom.',
      'Campos extras informados (Nota C): guardados com a regra, mas ainda sem fórmula de cálculo publicada.',
    ]);
    // Field c stays although nothing can be computed from it; blank, null and absent values and
    // the null entry are gone.
    expect(camposExtras.map(campo => campo.slug)).toEqual(['a', 'b', 'c']);
    expect(textoTributosExtras(tributosExtras)).toBe('Taxa A 1,65%: R$ 24,75; Taxa B R$ 0,10/un: R$ 0,15');
    // Adds ICMS 105.00, IPI 150.00, ST 340.50, FCP-ST 24.75, PIS 24.75, COFINS 114.00, DIFAL
    // 222.75 and the extra taxes 24.90.
    expect(valorTotalTributos).toBe(1006.65);
  });

  // Covers both a null label and an absent one, and a rate typed with its percent sign.
  test('names an extra tax without a label by its slug', () => {
    const sem = { valor: '2%', calculo: 'PERCENTUAL_SOBRE_ITEM' };
    const camposExtras = [
      { ...sem, slug: 'taxa-a', rotulo: null },
      { ...sem, slug: 'taxa-b' },
    ];
    const { tributosExtras } = calcularItem(simples, comRegra({}, { valorUnitario: 10, camposExtras }));
    expect(textoTributosExtras(tributosExtras)).toBe('taxa-a 2%: R$ 0,20; taxa-b 2%: R$ 0,20');
  });

  test('of a Simples company borrows a CST where the rule has no CSOSN', () => {
    expect(calcularItem(simples, comRegra({ cstIcms: null }))).toMatchObject({
      cst: '102',
      baseIcms: 0,
      avisos: [expect.stringContaining('sem CSOSN e a empresa é do Simples Nacional: o CST 102 entrou')],
    });
  });
});

describe('a document', () => {
  // 10% of 10.05 is 1.005, declared as 1.01 on each item. The total must be 2.02, the sum of the
  // declared values, and not 2.01 from the unrounded ones.
  test('sums what its items declare, already rounded', () => {
    const dez = comRegra({ aliquotaIcms: 10 }, { valorUnitario: 10.05 });
    expect(calcular(loja, [dez, dez]).totais).toMatchObject({ valorIcms: 2.02, valorTotal: 20.1 });
  });

  // The first item comes to 100.00 + 7.20 + 2.80 = 110.00. The second is 102.00 after freight and
  // discount, and its IPI of 10.20 is taken on that, so it adds 112.20.
  test('adds ST with its FCP, IPI and expenses to what is due', () => {
    const { totais } = calcular(loja, [
      comRegra({ ...comSt, aliquotaFcpSt: 2 }),
      comRegra(comIpi, { frete: 3, desconto: 1 }),
    ]);
    expect(totais).toMatchObject({ valorSt: 7.2, valorFcpSt: 2.8, valorIpi: 10.2, valorTotal: 222.2 });
  });

  test('without items is worth nothing', () => {
    const { itens, totais } = calcular(loja, []);
    expect(itens).toEqual([]);
    // The set folds equal values into one, so this holds only if every total is exactly 0, with no
    // null or NaN among them.
    expect(new Set(Object.values(totais))).toEqual(new Set([0]));
  });
});
