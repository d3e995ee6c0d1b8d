/*
 * Pins the addresses found for a state and an environment. Some are compared with literal texts,
 * others between two states, and the last test goes through every state in both environments.
 */
import { expect, test } from 'vitest';
import { enderecosDaUf, UFS_COM_NFCE } from './webservices-nfce';

test('sends a state to its own authority or to the shared one, in the environment asked for', () => {
  expect(enderecosDaUf('rs', 'PRODUCAO')).toMatchObject({
    autorizacao: 'https://nfce.sefazrs.rs.gov.br/ws/NfeAutorizacao/NFeAutorizacao4.asmx',
    consultaQr: 'https://www.sefaz.rs.gov.br/NFCE/NFCE-COM.aspx',
  });
  // Any environment other than the exact text "PRODUCAO" leads to the homologation addresses. The
  // full comparison also fails if an address is added or dropped.
  expect(enderecosDaUf('MT', 'qualquer')).toEqual({
    autorizacao: 'https://homologacao.sefaz.mt.gov.br/nfcews/services/NfeAutorizacao4',
    retAutorizacao: 'https://homologacao.sefaz.mt.gov.br/nfcews/services/NfeRetAutorizacao4',
    inutilizacao: 'https://homologacao.sefaz.mt.gov.br/nfcews/services/NfeInutilizacao4',
    consultaProtocolo: 'https://homologacao.sefaz.mt.gov.br/nfcews/services/NfeConsulta4',
    statusServico: 'https://homologacao.sefaz.mt.gov.br/nfcews/services/NfeStatusServico4',
    recepcaoEvento: 'https://homologacao.sefaz.mt.gov.br/nfcews/services/RecepcaoEvento4',
    consultaQr: 'http://homologacao.sefaz.mt.gov.br/nfce/consultanfce',
    urlChave: 'http://homologacao.sefaz.mt.gov.br/nfce/consultanfce',
  });

  // The consultation pages are taken out first, since these two states share the services but not
  // those pages.
  const { consultaQr: qrBa, urlChave: chaveBa, ...servicosBa } = enderecosDaUf('BA', 'PRODUCAO');
  const { consultaQr: qrSc, urlChave: chaveSc, ...servicosSc } = enderecosDaUf('SC', 'PRODUCAO');
  expect(servicosBa).toEqual(servicosSc);
  expect([qrBa === qrSc, chaveBa === chaveSc]).toEqual([false, false]);
});

test('knows every state, and names the one it does not know', () => {
  const enderecos = UFS_COM_NFCE.flatMap(uf =>
    ['PRODUCAO', 'HOMOLOGACAO'].flatMap(ambiente => Object.values(enderecosDaUf(uf, ambiente))),
  );
  // Eight addresses are six operations plus two consultation pages, so 432 must parse as URLs.
  expect([UFS_COM_NFCE.length, enderecos.filter(endereco => URL.canParse(endereco)).length]).toEqual([
    27,
    27 * 2 * 8,
  ]);
  expect(() => enderecosDaUf('Xx', 'PRODUCAO')).toThrow('UF sem NFC-e configurada: Xx');
});
