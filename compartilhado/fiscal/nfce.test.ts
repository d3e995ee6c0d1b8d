/*
 * Checks the XML of a consumer note, from the access key to the final document that joins note, QR
 * code and signature. A sample note, changed in one or two points per test, goes through the whole
 * assembly, and single elements are then picked out of the text and compared. The tax groups are
 * also called directly where the exact order of their elements matters. Expected values depend on
 * the defaults of the sample note and item, so a change there shows up in many tests.
 */
import { expect, test } from 'vitest';
import { itemDeTeste, notaDeTeste } from '../../testes/fiscal/notas';
import type { DocumentoNfce, TributosItemNfce } from './documento-nfce';
import { montarInfNfe, montarNfeCompleta } from './nfce';
import { grupoContribuicao, grupoIcmsRegimeNormal, grupoIcmsSimples } from './nfce-tributos';

const xmlDe = (documento: DocumentoNfce) => montarInfNfe(documento).xmlInfNfe;
/**
 * Returns the inner text of each element with this name, in document order, with or without
 * attributes. The name must be followed by a blank or the closing bracket, so IBSCBS doesn't also
 * find IBSCBSTot. The shortest match is taken, so an element nested in another of the same name
 * would be cut short.
 */
const elementos = (xml: string, nome: string) =>
  [...xml.matchAll(new RegExp(`<${nome}(?: [^>]*)?>(.*?)</${nome}>`, 'gs'))].map(([, conteudo]) => conteudo);

test('writes a sale in cash, and the same key again from its numeric code', () => {
  const { chaveAcesso, identificador, xmlInfNfe } = montarInfNfe(notaDeTeste());
  // The pattern leaves two digits open: the last of the numeric code and the check digit. The
  // check digit is compared with its own element further down.
  expect(chaveAcesso).toMatch(/^352608987654320001986500100000012318765432\d\d$/);
  expect(xmlInfNfe.startsWith(`<infNFe Id="${identificador}" versao="4.00"><ide><cUF>35</cUF>`)).toBe(true);
  expect(elementos(xmlInfNfe, 'cDV')).toEqual([chaveAcesso.at(-1)]);
  expect(elementos(xmlInfNfe, 'pag')).toEqual([
    '<detPag><indPag>0</indPag><tPag>01</tPag><vPag>100.00</vPag></detPag>',
  ]);
});

test('keeps the numeric code of the key that it drew', () => {
  // A drawn code differs from run to run, so it is compared with its place in the key: the eight
  // digits from index 35, just before the check digit.
  const { chaveAcesso, xmlInfNfe } = montarInfNfe(notaDeTeste({ codigoNumerico: null }));
  expect(elementos(xmlInfNfe, 'cNF')).toEqual([chaveAcesso.slice(35, 43)]);
});

test('marks a note of the test environment in its first item and its consumer', () => {
  // Two items show that the notice replaces the first description and leaves the second alone.
  const itens = [1, 2].map(numero => itemDeTeste({ numero, descricao: `Item ${numero}` }));
  const consumidor = { documento: '529.982.247-25' };
  const xml = xmlDe(notaDeTeste({ ambiente: 'HOMOLOGACAO', consumidor }, itens));
  expect(elementos(xml, 'tpAmb')).toEqual(['2']);
  expect(elementos(xml, 'xProd')).toEqual([
    'NOTA FISCAL EMITIDA EM AMBIENTE DE HOMOLOGACAO - SEM VALOR FISCAL',
    'Item 2',
  ]);
  expect(elementos(xml, 'dest')).toEqual([
    '<CPF>52998224725</CPF><xNome>NF-E EMITIDA EM AMBIENTE DE HOMOLOGACAO - SEM VALOR FISCAL</xNome>' +
      '<indIEDest>9</indIEDest>',
  ]);
});

test('names a product by its code when nothing of its description may stand in a note', () => {
  // None of these characters survives the cleaning of the text, which leaves the description
  // empty.
  const xml = xmlDe(notaDeTeste({}, [itemDeTeste({ codigo: '42', descricao: '辣椒酱 🌶' })]));
  expect(elementos(xml, 'xProd')).toEqual(['Produto 42']);
});

// A document with ten digits is neither a CPF nor a CNPJ, so the consumer is left out although
// there is a name. A name with nothing usable costs only the name, and accents are removed from
// the one that stays.
test.each([
  [null, []],
  [{ documento: '1234567890', nome: 'José' }, []],
  [{ documento: '529.982.247-25', nome: '.' }, ['<CPF>52998224725</CPF><indIEDest>9</indIEDest>']],
  [
    { documento: '11222333000181', nome: 'Padaria São João' },
    ['<CNPJ>11222333000181</CNPJ><xNome>Padaria Sao Joao</xNome><indIEDest>9</indIEDest>'],
  ],
])('identifies the consumer %o', (consumidor, dest) => {
  expect(elementos(xmlDe(notaDeTeste({ consumidor })), 'dest')).toEqual(dest);
});

// Each row changes the item, names one element and gives its expected text. Both barcode elements
// and both unit elements take part, since the same value is written to each pair.
test.each([
  [{ gtin: '1234567' }, 'cEAN', 'SEM GTIN'],
  [{ gtin: '123456789' }, 'cEANTrib', 'SEM GTIN'],
  [{ gtin: null }, 'cEAN', 'SEM GTIN'],
  [{ ncm: '1006.30.21' }, 'NCM', '10063021'],
  [{ ncm: '' }, 'NCM', '00000000'],
  [{ ncm: '100630219' }, 'NCM', '10063021'],
  [{ cest: '1700' }, 'CEST', '0001700'],
  [{ cest: '17.001.00' }, 'CEST', '1700100'],
  [{ quantidade: 0.5, valorUnitario: 39.9 }, 'qTrib', '0.500'],
  // Cut right after a blank.
  [{ unidade: 'CAIXA GRANDE' }, 'uCom', 'CAIXA'],
  [{ unidade: ' ' }, 'uTrib', 'UN'],
])('writes the item %o with %s %s', (item, elemento, valor) => {
  expect(elementos(xmlDe(notaDeTeste({}, [itemDeTeste(item)])), elemento)).toEqual([valor]);
});

test('writes card, other payments and change', () => {
  // Covers a method given without its leading zero, a missing payment indicator, which is written
  // as 0, and a description of a single letter, which gives way to "Outros".
  const pagamentos = [
    { meio: '3', valor: 50, indicadorPagamento: 1, bandeira: '01', autorizacao: '123456' },
    { meio: '99', valor: 30, descricao: 'Vale-compra' },
    { meio: '99', valor: 25.5, descricao: 'V' },
  ];
  // The payments add up to 105.50, and the change of 5.50 brings them back to 100.00.
  expect(elementos(xmlDe(notaDeTeste({ pagamentos, troco: 5.5 })), 'pag')).toEqual([
    '<detPag><indPag>1</indPag><tPag>03</tPag><vPag>50.00</vPag>' +
      '<card><tpIntegra>2</tpIntegra><tBand>01</tBand><cAut>123456</cAut></card></detPag>' +
      '<detPag><indPag>0</indPag><tPag>99</tPag><xPag>Vale-compra</xPag><vPag>30.00</vPag></detPag>' +
      '<detPag><indPag>0</indPag><tPag>99</tPag><xPag>Outros</xPag><vPag>25.50</vPag></detPag>' +
      '<vTroco>5.50</vTroco>',
  ]);
});

test('ends the identification of a contingency note with when and why', () => {
  const ide = (mudancas: Partial<DocumentoNfce>) =>
    elementos(xmlDe(notaDeTeste({ tipoEmissao: 9, ...mudancas })), 'ide')[0];
  // The end anchor matters here: the two contingency elements must close the identification, with
  // nothing after them.
  expect(ide({})).toMatch(
    /<dhCont>2026-08-06T14:32:10-03:00<\/dhCont><xJust>Falha de comunicacao com a SEFAZ<\/xJust>$/,
  );
  // 17:00 in UTC is written as 14:00 at the offset -03:00. An empty reason leaves its element out,
  // so the time comes last.
  expect(
    ide({ entrouEmContingenciaEm: new Date('2026-08-06T17:00:00Z'), justificativaContingencia: '' }),
  ).toMatch(/<dhCont>2026-08-06T14:00:00-03:00<\/dhCont>$/);
});

test('has a card group also for a card or a charged PIX of which nothing more is known', () => {
  const pagamentos = ['01', '03', '4', '17', '20'].map(meio => ({ meio, valor: 20 }));
  // Keeps the payments that end in a card group with nothing but the integration type, then lists
  // their methods. Methods 01 and 20 must not be among them, and "4" comes back as "04".
  const comGrupo = elementos(xmlDe(notaDeTeste({ pagamentos })), 'detPag').filter(pagamento =>
    pagamento!.endsWith('<card><tpIntegra>2</tpIntegra></card>'),
  );
  expect(comGrupo.map(pagamento => elementos(pagamento!, 'tPag')[0])).toEqual(['03', '04', '17']);
});

test('informs the new taxes for the regime normal alone', () => {
  // Counts the item groups and the total group together, because one without the other would make
  // an inconsistent note.
  const grupos = (codigoRegime: number) => {
    const { emitente } = notaDeTeste();
    const xml = xmlDe(notaDeTeste({ emitente: { ...emitente, codigoRegime } }));
    return [elementos(xml, 'IBSCBS').length, elementos(xml, 'IBSCBSTot').length];
  };
  expect([grupos(1), grupos(3)]).toEqual([
    [0, 0],
    [1, 1],
  ]);
});

/**
 * Takes the taxes of the sample item with some fields replaced, for the tests that call a group
 * directly.
 */
const tributos = (mudancas: Partial<TributosItemNfce>) => itemDeTeste({}, mudancas).tributos;
const FCP = { valorFcp: 2, aliquotaFcp: 2 };
/**
 * These pieces hold what the sample item's own values produce. Each expected group below is put
 * together from them, which leaves its order easy to read.
 */
const BASE = '<vBC>100.00</vBC>';
const ICMS = '<pICMS>18.0000</pICMS><vICMS>18.00</vICMS>';
const VFCP = '<pFCP>2.0000</pFCP><vFCP>2.00</vFCP>';
const VBCFCP = '<vBCFCP>100.00</vBCFCP>';
/**
 * Base, rate and amount of the substitution appear even as zeros, while the margin and the
 * reduction of its base are absent.
 */
const SEM_ST = '<modBCST>4</modBCST><vBCST>0.00</vBCST><pICMSST>0.0000</pICMSST><vICMSST>0.00</vICMSST>';

// CST 00 and 10 ignore a reduction that is in the data, 20 and 70 state it even as zero, and 90
// puts it after the base. The FCP of 00 comes without its own base, which 20 does write.
test.each<[string, Partial<TributosItemNfce>, string]>([
  ['00', { ...FCP, reducaoBaseIcms: 10 }, `<modBC>3</modBC>${BASE}${ICMS}${VFCP}`],
  ['10', { reducaoBaseIcms: 10 }, `<modBC>3</modBC>${BASE}${ICMS}${SEM_ST}`],
  ['20', FCP, `<modBC>3</modBC><pRedBC>0.0000</pRedBC>${BASE}${ICMS}${VBCFCP}${VFCP}`],
  ['70', { modalidadeBc: 0 }, `<modBC>0</modBC><pRedBC>0.0000</pRedBC>${BASE}${ICMS}${SEM_ST}`],
  ['90', { reducaoBaseIcms: 10 }, `<modBC>3</modBC>${BASE}<pRedBC>10.0000</pRedBC>${ICMS}`],
])('writes the ICMS of CST %s with %o', (cst, mudancas, conteudo) => {
  expect(grupoIcmsRegimeNormal(tributos({ cst, ...mudancas }))).toBe(
    `<ICMS${cst}><orig>0</orig><CST>${cst}</CST>${conteudo}</ICMS${cst}>`,
  );
});

test('chooses the group by the code of the item, of the Simples where there is one', () => {
  expect(grupoIcmsRegimeNormal(tributos({ cst: '41' }))).toBe('<ICMS40><orig>0</orig><CST>41</CST></ICMS40>');
  // The ICMS code isn't padded, so "0" isn't read as "00" and falls to the group for unknown
  // codes.
  expect(grupoIcmsRegimeNormal(tributos({ cst: '0' }))).toMatch(/^<ICMS90><orig>0<\/orig><CST>0<\/CST>/);
  expect(grupoIcmsSimples(tributos({ csosn: '103' }))).toBe(
    '<ICMSSN102><orig>0</orig><CSOSN>103</CSOSN></ICMSSN102>',
  );
  // With both codes present, the one of the Simples decides, whatever the regime of the issuer.
  const dois = itemDeTeste({}, { cst: '00', csosn: '102' });
  expect(elementos(xmlDe(notaDeTeste({}, [dois])), 'ICMS')).toEqual([
    '<ICMSSN102><orig>0</orig><CSOSN>102</CSOSN></ICMSSN102>',
  ]);
});

// Code "1" is padded to two digits, 03 writes zeros in place of the values it receives, 06 drops
// them, and 49 goes to the group for other operations.
test.each([
  ['1', '<PISAliq><CST>01</CST><vBC>10.00</vBC><pPIS>1.6500</pPIS><vPIS>0.17</vPIS></PISAliq>'],
  [
    '03',
    '<PISQtde><CST>03</CST><qBCProd>0.0000</qBCProd><vAliqProd>0.0000</vAliqProd><vPIS>0.00</vPIS></PISQtde>',
  ],
  ['06', '<PISNT><CST>06</CST></PISNT>'],
  ['49', '<PISOutr><CST>49</CST><vBC>10.00</vBC><pPIS>1.6500</pPIS><vPIS>0.17</vPIS></PISOutr>'],
])('writes the PIS of CST %s', (cst, grupo) => {
  // 1.65% of 10 is 0.165, which is written with two decimals as 0.17.
  expect(grupoContribuicao('PIS', cst, 10, 1.65, 0.165)).toBe(`<PIS>${grupo}</PIS>`);
});

test('refuses a note that has nothing to tell, or lacks what it must tell', () => {
  const { totais } = notaDeTeste();
  // The cast gets a null past the type, which promises a string, because the check under test is
  // there for data that breaks this promise at run time.
  const semNome = { ...notaDeTeste().emitente, razaoSocial: null as unknown as string };
  const erros: [DocumentoNfce, string][] = [
    [notaDeTeste({ itens: [] }), 'NFC-e sem item não existe.'],
    [notaDeTeste({ totais: { ...totais, valorTotal: 0 } }), 'NFC-e com total zerado não é emitida (RN29).'],
    [notaDeTeste({ emitente: semNome }), 'A nota não pode ser montada sem a razão social da loja.'],
  ];
  // A string given to toThrow needs to be only a part of the message, so the last case leaves out
  // its closing advice.
  for (const [documento, mensagem] of erros) expect(() => montarInfNfe(documento)).toThrow(mensagem);
});

test('joins note, code and signature in the order of the layout', () => {
  // The ampersand in the QR code's address must be escaped to keep the XML well-formed, while note
  // and signature go in exactly as they are. The empty third argument adds no element.
  expect(montarNfeCompleta('<infNFe></infNFe>', 'https://x?p=1&q=2', '', '<Signature></Signature>')).toBe(
    '<?xml version="1.0" encoding="UTF-8"?><NFe xmlns="http://www.portalfiscal.inf.br/nfe">' +
      '<infNFe></infNFe><infNFeSupl><qrCode>https://x?p=1&amp;q=2</qrCode></infNFeSupl>' +
      '<Signature></Signature></NFe>',
  );
});
