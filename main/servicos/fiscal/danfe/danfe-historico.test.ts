/*
 * Builds a note's XML with the same functions that issue one, then reprints it from that text and
 * a few stored columns. The copy is compared with what the ordinary layout gives for the same
 * sale, which ties the reader to the builder. The remaining tests vary the stored columns through
 * `copia`, to see how the status shows and when a text has to be refused.
 */
import { expect, test } from 'vitest';
import { montarInfNfe, montarNfeCompleta } from '../../../../compartilhado/fiscal/nfce';
import { itemDeTeste, notaDeTeste } from '../../../../testes/fiscal/notas';
import { montarDanfe } from './danfe';
import { montarDanfeHistorico, type NotaDoHistorico } from './danfe-historico';

const documento = notaDeTeste(
  {
    ambiente: 'HOMOLOGACAO',
    consumidor: { documento: '012.345.678-90' },
    troco: 10,
    pagamentos: [{ meio: '01', valor: 108.5 }],
  },
  [itemDeTeste({ codigo: '0010', desconto: 1.5 })],
);
const { chaveAcesso, xmlInfNfe } = montarInfNfe(documento);
/**
 * The ampersand and the bar must come back from the XML unchanged, however they were written
 * there.
 */
const QR = 'https://www.exemplo.pr.gov.br/qrcode?p=1|2&x=3';
const URL_CHAVE = 'http://www.exemplo.pr.gov.br/consulta';
const xml = montarNfeCompleta(xmlInfNfe, QR, URL_CHAVE, '');

const NOTA: NotaDoHistorico = {
  xmlAssinado: xml,
  xmlProtocolo: null,
  chaveAcesso,
  protocolo: '135260000000001',
  dhAutorizacao: '2026-08-06T17:32:11.000Z',
  tpEmis: 1,
  status: 'AUTORIZADA',
};
const copia = (mudancas: Partial<NotaDoHistorico> = {}) => montarDanfeHistorico({ ...NOTA, ...mudancas }, 48);

test('prints the stored note as the till printed it, without what the XML does not hold', () => {
  // The expected print starts from the original document and changes what the XML holds
  // differently: the customer's document as bare digits, the fixed texts of the test environment,
  // and totals without the tax split.
  const { emitente, itens, totais } = documento;
  const { valorProdutos, valorDesconto, valorTotal, valorAproximadoTributos } = totais;
  const original = montarDanfe({
    documento: {
      ...documento,
      emitente: { ...emitente, municipio: 'Sao Paulo' },
      consumidor: {
        documento: '01234567890',
        nome: 'NF-E EMITIDA EM AMBIENTE DE HOMOLOGACAO - SEM VALOR FISCAL',
      },
      itens: [
        { ...itens[0]!, descricao: 'NOTA FISCAL EMITIDA EM AMBIENTE DE HOMOLOGACAO - SEM VALOR FISCAL' },
      ],
      totais: { valorProdutos, valorDesconto, valorTotal, valorAproximadoTributos },
    },
    chaveAcesso,
    qrCode: QR,
    urlChave: URL_CHAVE,
    protocolo: NOTA.protocolo,
    autorizadoEm: NOTA.dhAutorizacao,
    contingencia: false,
    larguraColunas: 48,
    aviso: 'REIMPRESSÃO',
  });
  expect(copia()?.split('\n')).toEqual(original.split('\n'));
});

test('finds the note inside the text that also holds its protocol', () => {
  // The XML declaration has to go, since one in the middle of a text is not well-formed and the
  // validator would refuse the whole.
  const processada = `<nfeProc xmlns="http://www.portalfiscal.inf.br/nfe">${xml.replace(/^<\?.*?\?>/, '')}<protNFe></protNFe></nfeProc>`;
  expect(copia({ xmlAssinado: '', xmlProtocolo: processada })).toBe(copia());
});

// Both notes were issued with type 9; the cancelled one shows its protocol all the same, because
// the status outweighs the type.
test.each([
  [{ status: 'CANCELADA', tpEmis: 9 }, 'Protocolo de Autorizacao', 'CANCELADA - REIMPRESSÃO'],
  [{ status: 'CONTINGENCIA_PENDENTE', tpEmis: 9 }, 'EMITIDA EM CONTINGENCIA', 'REIMPRESSÃO'],
] as const)('tells how a note with %o stands', (mudancas, bloco, aviso) => {
  const linhas = copia(mudancas)
    ?.split('\n')
    .map(linha => linha.trim());
  expect(linhas).toContain(bloco);
  expect(linhas?.at(-1)).toBe(aviso);
});

// The first two stop before any parsing. The protocol alone is valid XML without a note, the
// changed key no longer matches the one asked for, and the last two fail validation.
test.each<[string, Partial<NotaDoHistorico>]>([
  ['no text', { xmlAssinado: null }],
  ['no key', { chaveAcesso: null }],
  ['the protocol alone', { xmlAssinado: null, xmlProtocolo: '<protNFe><infProt></infProt></protNFe>' }],
  ['the text of another note', { xmlAssinado: xml.replace(chaveAcesso, chaveAcesso.replace('9', '8')) }],
  ['a text cut short', { xmlAssinado: xml.slice(0, -20) }],
  ['what is no XML', { xmlAssinado: 'indisponível' }],
])('prints nothing from %s', (_, mudancas) => {
  expect(copia(mudancas)).toBeNull();
});
