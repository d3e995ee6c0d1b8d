import { expect, test } from 'vitest';
import { montarInfNfe, montarNfeCompleta } from '../../compartilhado/fiscal/nfce';
import { criarSorteio } from '../apoio/sorteio';
import { errosNoEsquema } from './esquema';
import { notaSorteada } from './notas';

const ASSINATURA = (id: string) =>
  '<Signature xmlns="http://www.w3.org/2000/09/xmldsig#"><SignedInfo>' +
  '<CanonicalizationMethod Algorithm="http://www.w3.org/TR/2001/REC-xml-c14n-20010315"></CanonicalizationMethod>' +
  '<SignatureMethod Algorithm="http://www.w3.org/2000/09/xmldsig#rsa-sha1"></SignatureMethod>' +
  `<Reference URI="#${id}"><Transforms>` +
  '<Transform Algorithm="http://www.w3.org/2000/09/xmldsig#enveloped-signature"></Transform>' +
  '<Transform Algorithm="http://www.w3.org/TR/2001/REC-xml-c14n-20010315"></Transform></Transforms>' +
  '<DigestMethod Algorithm="http://www.w3.org/2000/09/xmldsig#sha1"></DigestMethod>' +
  '<DigestValue>2jmj7l5rSw0yVb/vlWAYkK/YBwk=</DigestValue></Reference></SignedInfo>' +
  '<SignatureValue>AAAA</SignatureValue><KeyInfo><X509Data><X509Certificate>AAAA</X509Certificate>' +
  '</X509Data></KeyInfo></Signature>';

test('writes notes that the official schema accepts', () => {
  const sortear = criarSorteio(16);
  const xmls = Array.from({ length: 1000 }, (_, i) => {
    const { chaveAcesso, identificador, xmlInfNfe } = montarInfNfe(notaSorteada(sortear, i + 1));
    const contingencia = chaveAcesso[34] === '9' ? `06|10.00|${'A'.repeat(56)}|` : '';
    const qr = `https://www.exemplo.sp.gov.br/qrcode?p=${chaveAcesso}|2|1|${contingencia}1|${'a'.repeat(40)}`;
    return montarNfeCompleta(
      xmlInfNfe,
      qr,
      'https://www.exemplo.sp.gov.br/consulta',
      ASSINATURA(identificador),
    );
  });
  expect(errosNoEsquema(xmls)).toBe('');
});
