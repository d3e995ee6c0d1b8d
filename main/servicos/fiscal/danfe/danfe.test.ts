/*
 * Pins the printed DANFE line by line, on rolls of 48 and 32 columns. One sample note serves the
 * whole file, and each test changes a few of its fields through `danfe`, which answers the print
 * split into lines. The exact texts fix the order of the blocks, the centring and the amounts at
 * the right edge; the later tests cover how the note stands, absent data and amounts too wide for
 * their line.
 */
import { expect, test } from 'vitest';
import { type DadosDanfe, montarDanfe } from './danfe';

/**
 * The amounts agree with each other: 49.80 + 1.66 = 51.46, less 0.16 is 51.30, which is also 60.00
 * paid less 8.70 of change; the taxes are 4.10 + 5.77 = 9.87. The dates are made from local parts
 * (month 7 is August), so that the printed hours don't depend on the machine's time zone.
 */
const NOTA: DadosDanfe = {
  documento: {
    ambiente: 'PRODUCAO',
    numero: 152,
    serie: 1,
    emitidaEm: new Date(2026, 7, 6, 14, 32, 10),
    emitente: {
      razaoSocial: 'MERCADO MODELO DO BAIRRO LTDA',
      cnpj: '99999999000199',
      logradouro: 'RUA DAS FLORES',
      numero: '100',
      bairro: 'CENTRO',
      municipio: 'CIDADE MODELO',
      uf: 'PR',
    },
    consumidor: { documento: '11122233344', nome: null },
    itens: [
      {
        numero: 1,
        codigo: '10',
        descricao: 'ARROZ BRANCO TIPO 1 PACOTE 5KG',
        quantidade: 2,
        unidade: 'UN',
        valorUnitario: 24.9,
        valorTotal: 49.8,
        desconto: 0,
      },
      {
        numero: 2,
        codigo: '245',
        descricao: 'BANANA PRATA',
        quantidade: 0.238,
        unidade: 'KG',
        valorUnitario: 6.99,
        valorTotal: 1.66,
        desconto: 0.16,
      },
    ],
    totais: {
      valorProdutos: 51.46,
      valorDesconto: 0.16,
      valorTotal: 51.3,
      valorAproximadoTributos: 9.87,
      valorAproximadoTributosFederal: 4.1,
      valorAproximadoTributosEstadual: 5.77,
      valorAproximadoTributosMunicipal: 0,
    },
    pagamentos: [
      { meio: '01', valor: 40 },
      { meio: '20', valor: 20 },
    ],
    troco: 8.7,
  },
  chaveAcesso: '41260899999999000199650010000001521876543210',
  qrCode: 'http://www.fazenda.pr.gov.br/nfce/qrcode?p=4126',
  urlChave: 'http://www.fazenda.pr.gov.br/nfce/consulta',
  protocolo: '141260000000001',
  autorizadoEm: new Date(2026, 7, 6, 14, 32, 11).toISOString(),
  contingencia: false,
  larguraColunas: 48,
  mensagemRodape: 'OBRIGADO PELA PREFERENCIA',
};

/**
 * Changes inside the document go in the second argument: it is merged last, so a `documento` in
 * the first would be lost.
 */
const danfe = (mudancas: Partial<DadosDanfe> = {}, documento: Partial<DadosDanfe['documento']> = {}) =>
  montarDanfe({ ...NOTA, ...mudancas, documento: { ...NOTA.documento, ...documento } }).split('\n');

test('lays out the whole coupon on an 80 mm roll', () => {
  // The text starts right after the backtick, as a line break there would add an empty first line.
  // Centring rounds down: the 29 letters of the name leave 19 columns, and 9 go before it. The key
  // breaks between its groups of four: nine groups take 44 columns, and a tenth would need 49.
  expect(danfe()).toEqual(
    `         MERCADO MODELO DO BAIRRO LTDA
            CNPJ 99.999.999/0001-99
          RUA DAS FLORES, 100 - CENTRO
               CIDADE MODELO - PR
------------------------------------------------
                  DANFE NFC-e
       Documento Auxiliar da Nota Fiscal
            de Consumidor Eletronica
------------------------------------------------
COD DESCRICAO
    QTD UN  X  UNITARIO        TOTAL
------------------------------------------------
001 10 ARROZ BRANCO TIPO 1 PACOTE 5KG
    2,000 UN x 24,90                       49,80
002 245 BANANA PRATA
    0,238 KG x 6,99                         1,66
    Desconto                               -0,16
------------------------------------------------
QTD. TOTAL DE ITENS                            2
Subtotal                                   51,46
Descontos                                  -0,16
VALOR TOTAL R$                             51,30
------------------------------------------------
FORMA DE PAGAMENTO
Dinheiro                                   40,00
PIX                                        20,00
Troco                                       8,70
------------------------------------------------
              Numero 152  Serie 1
          Emissao 06/08/2026 14:32:10
        Consulte pela chave de acesso em
   http://www.fazenda.pr.gov.br/nfce/consulta
                CHAVE DE ACESSO
  4126 0899 9999 9900 0199 6500 1000 0001 5218
                   7654 3210
------------------------------------------------
           CONSUMIDOR: 111.222.333-44
------------------------------------------------
            Protocolo de Autorizacao
                141260000000001
              06/08/2026 14:32:11
------------------------------------------------
<<QR>>http://www.fazenda.pr.gov.br/nfce/qrcode?p=4126
        Consulta pela leitura do QR Code
------------------------------------------------
Tributos Totais Incidentes (Lei Federal
12.741/2012)
Federal R$ 4,10   Estadual R$ 5,77
Valor aproximado R$ 9,87 - Fonte: IBPT
------------------------------------------------
           OBRIGADO PELA PREFERENCIA`.split('\n'),
  );
});

test('fits the same coupon on a 58 mm roll', () => {
  const linhas = danfe({ larguraColunas: 32 });
  // The QR line is exempt from the width: it carries the whole content of the code, which must not
  // be broken.
  expect(linhas.filter(linha => linha.length > 32 && !linha.startsWith('<<QR>>'))).toEqual([]);
  expect(linhas.join('\n')).toContain(`
   Documento Auxiliar da Nota
Fiscal de Consumidor Eletronica
--------------------------------
COD DESCRICAO
    QTD UN X UNITARIO      TOTAL
--------------------------------
001 10 ARROZ BRANCO TIPO 1
PACOTE 5KG
    2,000 UN x 24,90       49,80
`);
  // An address has no spaces to break at, so it is cut at exactly 32 characters and the rest is
  // centred below. The key still breaks between groups: six take 29 columns, seven would take 34.
  expect(linhas.join('\n')).toContain(`
http://www.fazenda.pr.gov.br/nfc
           e/consulta
        CHAVE DE ACESSO
 4126 0899 9999 9900 0199 6500
    1000 0001 5218 7654 3210
`);
  // The slice drops the last rule and the footer. The federal and state shares stand on lines of
  // their own here, because together they need 34 columns.
  expect(linhas.slice(-9, -2)).toEqual([
    '--------------------------------',
    'Tributos Totais Incidentes (Lei',
    'Federal 12.741/2012)',
    'Federal R$ 4,10',
    'Estadual R$ 5,77',
    'Valor aproximado R$ 9,87 -',
    'Fonte: IBPT',
  ]);
});

const semProtocolo = { protocolo: '', autorizadoEm: null };
// The first case keeps the protocol of the sample note, which shows that contingency comes before
// it.
test.each<[string, Partial<DadosDanfe>, string[]]>([
  ['in contingency', { contingencia: true }, ['EMITIDA EM CONTINGENCIA', 'Pendente de autorizacao']],
  ['without an answer', semProtocolo, ['Aguardando autorizacao da SEFAZ']],
  ['without its instant', { autorizadoEm: null }, ['Protocolo de Autorizacao', '141260000000001']],
])('tells above the code how a note %s stands', (_, mudancas, esperado) => {
  const linhas = danfe(mudancas).map(linha => linha.trim());
  const qr = linhas.findIndex(linha => linha.startsWith('<<QR>>'));
  // Takes the expected lines and the rule on either side of them, right up to the QR code: with
  // two lines, the four before it.
  expect(linhas.slice(qr - esperado.length - 2, qr)).toEqual(['-'.repeat(48), ...esperado, '-'.repeat(48)]);
});

test('says when the note has no fiscal value, and that it is a copy', () => {
  const linhas = danfe({ aviso: 'REIMPRESSAO' }, { ambiente: 'HOMOLOGACAO' });
  // Index 8 is where a real note has its plain rule, after four lines of issuer, a rule and three
  // of title; the warning starts in that place.
  expect(linhas.slice(8, 12)).toEqual([
    '='.repeat(48),
    `${' '.repeat(12)}AMBIENTE DE HOMOLOGACAO`,
    `${' '.repeat(16)}SEM VALOR FISCAL`,
    '='.repeat(48),
  ]);
  // The notice comes last of all, after the footer.
  expect(linhas.slice(-2)).toEqual(['-'.repeat(48), `${' '.repeat(18)}REIMPRESSAO`]);
});

test('leaves out what a note does not have', () => {
  const { valorProdutos, valorTotal } = NOTA.documento.totais;
  // The shares of the tax are left out altogether, not set to zero.
  const linhas = danfe(
    { qrCode: '' },
    {
      consumidor: null,
      totais: { valorProdutos, valorTotal, valorDesconto: 0, valorAproximadoTributos: 0 },
      pagamentos: [{ meio: '15', valor: 51.3 }],
      troco: 0,
    },
  ).map(linha => linha.trim());
  // The marker of the QR code and the approximate tax line stay even with nothing to show. Payment
  // code 15 comes out as 'Outros'.
  expect(linhas).toEqual(
    expect.arrayContaining([
      'CONSUMIDOR NAO IDENTIFICADO',
      '<<QR>>',
      'Valor aproximado R$ 0,00 - Fonte: IBPT',
      expect.stringMatching(/^Outros +51,30$/),
    ]),
  );
  // Discount and change are zero and the tax shares absent, so none of these lines may appear.
  expect(linhas.filter(linha => /^(Descontos|Troco|Federal)/.test(linha))).toEqual([]);
});

test('never breaks an amount, and cuts a long place', () => {
  // Three widths on 32 columns. The first line takes 24 and its total 9, which is 33 before any
  // space, so the total moves to a line of its own. The second fills all 32 by itself. The third
  // takes 23, a space and 8: it just fits. Item 1000 also shows that the number is padded to three
  // digits but not cut to them.
  const [item] = NOTA.documento.itens;
  const itens = [
    { ...item!, quantidade: 12, valorUnitario: 1234.5, valorTotal: 14814 },
    {
      ...item!,
      numero: 1000,
      quantidade: 12500,
      unidade: 'PACOTE',
      valorUnitario: 1234.56,
      valorTotal: 15432000,
    },
    { ...item!, quantidade: 2, valorUnitario: 1234.5, valorTotal: 2469 },
  ];
  const emitente = { ...NOTA.documento.emitente, municipio: 'SAO JOSE DO VALE DO RIO PRETO DA SERRA' };
  const linhas = danfe({ larguraColunas: 32 }, { itens, emitente });
  expect(linhas.join('\n')).toContain(`
PACOTE 5KG
    12,000 UN x 1.234,50
                       14.814,00
1000 10 ARROZ BRANCO TIPO 1
PACOTE 5KG
    12.500,000 PACOTE x 1.234,56
                   15.432.000,00
001 10 ARROZ BRANCO TIPO 1
PACOTE 5KG
    2,000 UN x 1.234,50 2.469,00
`);
  // The place is cut at 32 columns, not wrapped, and so loses the state as well.
  expect(linhas).toContain('SAO JOSE DO VALE DO RIO PRETO DA');
});
