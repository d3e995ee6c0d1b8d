/*
 * Feeds hand-written SOAP answers to the four readers of `leitura` and compares what they return,
 * with no network in between. `soap` puts the envelope around a fragment, `lote` builds an
 * authorisation answer inside it, and `NOTA` is the protocol that goes into both. The earlier
 * tests settle which status counts when one answer carries several, and the later ones what is
 * taken for no answer.
 */
import { expect, test } from 'vitest';
import { lerAutorizacao, lerConsulta, lerEvento, lerStatus } from './leitura';

const soap = (conteudo: string) =>
  `<?xml version="1.0" encoding="utf-8"?><s:Envelope xmlns:s="http://www.w3.org/2003/05/soap-envelope"><s:Body>` +
  `<nfeResultMsg xmlns="http://x/wsdl">${conteudo}</nfeResultMsg></s:Body></s:Envelope>`;
/**
 * The oddities are there to be checked: the line break must survive in `xmlProtocolo`, the spaces
 * around 100 must be trimmed, and the decimal, hexadecimal and named entities must come out as
 * "ção &".
 */
const NOTA =
  '<protNFe versao="4.00"><infProt Id="ID1"><tpAmb>2</tpAmb><chNFe>352608</chNFe>\n<dhRecbto>2026-08-15T12:00:00-03:00' +
  '</dhRecbto><nProt>135260000000001</nProt><cStat> 100 </cStat><xMotivo>Autoriza&#231;&#xE3;o &amp; uso</xMotivo></infProt></protNFe>';
const lote = (codigo: number, motivo: string, resto = '') =>
  soap(`<retEnviNFe versao="4.00"><cStat>${codigo}</cStat><xMotivo>${motivo}</xMotivo>${resto}</retEnviNFe>`);
/**
 * What the readers get has come back from outside, so the phase is RESPOSTA even when the text is
 * useless: the note may have been taken.
 */
const falha = (erro: string) => ({ ok: false, fase: 'RESPOSTA', erro });

test('takes the status of the note itself, and keeps its protocol as it came', () => {
  // The batch says 104 and the note 100. Getting 100 shows that the reader went down to `protNFe`
  // before it looked for a code.
  const xml = lote(104, 'Lote processado', NOTA);
  expect(lerAutorizacao(xml)).toEqual({
    ok: true,
    codigo: 100,
    mensagem: 'Autorização & uso',
    chaveAcesso: '352608',
    protocolo: '135260000000001',
    autorizadoEm: '2026-08-15T12:00:00-03:00',
    xmlProtocolo: NOTA,
    xmlBruto: xml,
  });
  // The parser drops prefixes and still finds the code, but the cut searches the raw text for
  // `<protNFe`. It then gives null rather than a wrong piece.
  const comPrefixo = NOTA.replace('<protNFe', '<n:protNFe').replace('</protNFe', '</n:protNFe');
  expect(lerAutorizacao(lote(104, '', comPrefixo))).toMatchObject({ codigo: 100, xmlProtocolo: null });
});

test('takes the status of the batch when nothing is said about the note', () => {
  expect(lerAutorizacao(lote(108, 'Serviço Paralisado'))).toMatchObject({
    codigo: 108,
    mensagem: 'Serviço Paralisado',
    protocolo: null,
    xmlProtocolo: null,
  });
});

test('lets the status of a cancelled note win over that of the query', () => {
  const consulta = soap(
    `<retConsSitNFe><cStat>101</cStat><xMotivo>Cancelada</xMotivo>${NOTA}</retConsSitNFe>`,
  );
  expect(lerConsulta(consulta)).toMatchObject({
    codigo: 100,
    mensagem: 'Autorização & uso',
    protocolo: '135260000000001',
  });
  const semCodigo = consulta.replace('<cStat> 100 </cStat>', '');
  expect(lerConsulta(semCodigo)).toMatchObject({ codigo: 101 });
});

test.each([
  ['107', '<tMed>2</tMed>', { codigo: 107, emOperacao: true, tempoMedioEspera: 2 }],
  ['108', '', { codigo: 108, emOperacao: false, tempoMedioEspera: null }],
])('reads the service status %s', (codigo, resto, esperado) => {
  expect(lerStatus(soap(`<retConsStatServ><cStat>${codigo}</cStat>${resto}</retConsStatServ>`))).toEqual({
    ok: true,
    mensagem: '',
    ...esperado,
  });
});

test('takes the status of the event, of the voiding, or else of the batch', () => {
  const evento = (cStat: number, data: string) =>
    `<cStat>${cStat}</cStat><nProt>9</nProt><${data}>agora</${data}>`;
  // The outer 128 must lose to the 135 of the event. The voiding has its date in `dhRecbto`, the
  // second choice. The third answer has neither inner group, so its own code counts, and a date
  // under an unknown name gives null.
  const respostas = [
    `<retEnvEvento><cStat>128</cStat><retEvento><infEvento>${evento(135, 'dhRegEvento')}</infEvento></retEvento></retEnvEvento>`,
    `<retInutNFe><infInut>${evento(102, 'dhRecbto')}</infInut></retInutNFe>`,
    `<retEnvEvento>${evento(215, 'outra')}</retEnvEvento>`,
  ];
  expect(respostas.map(resposta => lerEvento(soap(resposta)))).toMatchObject([
    { codigo: 135, protocolo: '9', registradoEm: 'agora' },
    { codigo: 102, protocolo: '9', registradoEm: 'agora' },
    { codigo: 215, protocolo: '9', registradoEm: null },
  ]);
});

// The first four fail before anything is looked up: plain text, nothing, tags left open by the
// cut, and a document type. The other three parse, but give no usable code: none at all, an empty
// one, and two side by side, which the parser turns into a list instead of a text.
test.each([
  ['Gateway em manutenção', 'A SEFAZ respondeu algo que não é XML.'],
  ['', 'A SEFAZ respondeu algo que não é XML.'],
  [lote(104, 'x', NOTA).slice(0, -60), 'A SEFAZ respondeu algo que não é XML.'],
  [`<!DOCTYPE a [<!ENTITY c "100">]><a><cStat>&c;</cStat></a>`, 'A SEFAZ respondeu algo que não é XML.'],
  ['<html><body>Manutenção</body></html>', 'Resposta da SEFAZ sem código de status.'],
  [soap('<retEnviNFe><cStat></cStat></retEnviNFe>'), 'Resposta da SEFAZ sem código de status.'],
  [soap('<a><cStat>1</cStat><cStat>2</cStat></a>'), 'Resposta da SEFAZ sem código de status.'],
])('takes %j for no answer', (xml, erro) => {
  expect([lerAutorizacao(xml), lerConsulta(xml), lerEvento(xml), lerStatus(xml)]).toEqual(
    Array(4).fill(falha(erro)),
  );
});

test('tells the reason of the batch when the note has no status', () => {
  // The 104 of the batch must not pass for the status of the note, so the result is a failure that
  // carries the reason of the batch.
  const semCodigo = NOTA.replace('<cStat> 100 </cStat>', '');
  expect(lerAutorizacao(lote(104, 'Lote processado', semCodigo))).toEqual(falha('Lote processado'));
});
