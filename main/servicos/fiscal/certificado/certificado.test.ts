/*
 * Checks the path from a certificate file to an XML signature and to TLS credentials. One test
 * authority issues the certificates of both stores, so what `loja` signs can be verified against
 * `autoridade.pem`. Two stored files cover the formats that need special opening; the other files
 * are built in the tests, with certificates reordered or left out. Signatures are judged by
 * outside checks of schema and signature, not by comparison with stored text.
 */
import { readFileSync } from 'node:fs';
import path from 'node:path';
import { expect, test } from 'vitest';
import {
  montarCancelamento,
  montarEventoCompleto,
  montarInutilizacao,
  montarInutilizacaoCompleta,
} from '../../../../compartilhado/fiscal/eventos';
import { errosNaAssinatura, errosNoEsquema } from '../../../../testes/fiscal/esquema';
import { arquivoA1, emitirCertificado } from '../../../../testes/sefaz/certificados';
import { abrirMaterial, assinarElemento, comNamespaceHerdado, type MaterialAssinatura } from './assinatura';
import { RAIZES_ICP_BRASIL } from './icp-brasil';
import { credenciaisTls } from './tls';

const CNPJ = '98765432000100';
const autoridade = emitirCertificado({ nome: 'Autoridade de teste', uso: 'autoridade' });
const loja = emitirCertificado({ nome: `AÇOUGUE SÃO JOÃO:${CNPJ}`, emissor: autoridade });
const outra = emitirCertificado({ nome: 'OUTRA LOJA', emissor: autoridade });

/**
 * Leaves the bare Base64 of a PEM block, the form in which `certificadoBase64` holds a
 * certificate.
 */
const miolo = (pem: string) => pem.replace(/-----[^-]+-----|\s/g, '');
/**
 * The lookahead splits ahead of each header without consuming it, so the result shows how many
 * certificates there are and in which order.
 */
const titulares = (pem: string) => pem.split(/(?=-----BEGIN)/).map(miolo);

/**
 * The justification holds accents, "&" and angle brackets on purpose: the signature only verifies
 * if the signed text and the sent text escape and encode them alike.
 */
function eventoAssinado(material: MaterialAssinatura): string {
  const { xmlInfEvento, identificador } = montarCancelamento({
    chaveAcesso: '35260898765432000100650010000001231876543217',
    protocolo: '135260000000001',
    cnpjEmitente: CNPJ,
    ambiente: 'HOMOLOGACAO',
    justificativa: 'Preço do 2º item trocado & cliente <desistiu>',
    ocorridoEm: new Date('2026-08-15T15:00:00Z'),
  });
  return montarEventoCompleto(
    xmlInfEvento,
    assinarElemento(xmlInfEvento, identificador, material).assinatura,
  );
}

test('signs what the official schema accepts and another tool verifies', () => {
  const material = abrirMaterial(arquivoA1(loja, [loja, autoridade], 'senha'), 'senha');
  const evento = eventoAssinado(material);
  const { xmlInfInut, identificador } = montarInutilizacao({
    numeroInicial: 10,
    numeroFinal: 12,
    justificativa: 'Números pulados pelo caixa',
    cnpjEmitente: CNPJ,
    ano: 2026,
    codigoUf: 35,
    modelo: 65,
    serie: 1,
    ambiente: 'HOMOLOGACAO',
  });
  const inutilizacao = montarInutilizacaoCompleta(
    xmlInfInut,
    assinarElemento(xmlInfInut, identificador, material).assinatura,
  );
  expect(errosNoEsquema([evento], 'eventoCancNFe_v1.00.xsd')).toBe('');
  expect(errosNoEsquema([inutilizacao], 'inutNFe_v4.00.xsd')).toBe('');

  expect(errosNaAssinatura([evento], 'infEvento', autoridade.pem)).toBe('');
  expect(errosNaAssinatura([inutilizacao], 'infInut', autoridade.pem)).toBe('');
  // One letter changed after signing alters the digest of `infEvento`. The altered event stands
  // between two intact ones, so a check that looked only at the first or the last would miss it.
  const adulterado = evento.replace('trocado', 'trocada');
  expect(errosNaAssinatura([evento, adulterado, evento], 'infEvento', autoridade.pem)).toContain(
    'digest do not match',
  );
});

test('opens the old files that the runtime refuses', () => {
  const antigo = readFileSync(path.join(import.meta.dirname, '../../../../testes/sefaz/a1-antigo.pfx'));
  const material = abrirMaterial(antigo, 'loja123');
  // The file's own certificate, put back into PEM, serves as the trusted one, since the test
  // authority did not issue it.
  const pem = `-----BEGIN CERTIFICATE-----\n${material.certificadoBase64}\n-----END CERTIFICATE-----\n`;
  expect(errosNaAssinatura([eventoAssinado(material)], 'infEvento', pem)).toBe('');
  expect(() => abrirMaterial(antigo, 'outra')).toThrow();
});

test('opens a new file whose password has an accent', () => {
  const novo = readFileSync(path.join(import.meta.dirname, '../../../../testes/sefaz/a1-novo.pfx'));
  // The file's seal takes the password in UTF-16 and its cipher in UTF-8, so this passes only
  // through the second try in `decifrar`.
  expect(abrirMaterial(novo, 'açaí do João').chavePrivada.type).toBe('private');
  // Without the accents the seal itself fails, and that first error must come out unchanged.
  expect(() => abrirMaterial(novo, 'acai do Joao')).toThrow('MAC could not be verified');
});

test('finds the holder by its key, wherever its certificate stands in the file', () => {
  // The authority comes first in the file. The expected order moves `loja` to the front and keeps
  // the other two as they stood.
  const foraDeOrdem = arquivoA1(loja, [autoridade, loja, outra], 's');
  expect(abrirMaterial(foraDeOrdem, 's').certificadoBase64).toBe(miolo(loja.pem));
  expect(titulares(credenciaisTls(foraDeOrdem, 's').cert)).toEqual(
    [loja, autoridade, outra].map(({ pem }) => miolo(pem)),
  );

  // No certificate here belongs to the key, so the file's order stands and its first certificate
  // is taken as the holder's.
  const semPar = arquivoA1(loja, [outra, autoridade], 's');
  expect(abrirMaterial(semPar, 's').certificadoBase64).toBe(miolo(outra.pem));
  expect(titulares(credenciaisTls(semPar, 's').cert)).toEqual(
    [outra, autoridade].map(({ pem }) => miolo(pem)),
  );
});

test('says what a file lacks', () => {
  // A key without certificates stops the signing, which must embed one, while the TLS credentials
  // still come out with an empty list.
  const semCertificado = arquivoA1(loja, [], 's');
  expect(() => abrirMaterial(semCertificado, 's')).toThrow('O certificado não tem nenhuma cadeia dentro.');
  expect(credenciaisTls(semCertificado, 's').cert).toBe('');

  for (const semChave of [arquivoA1(null, [loja], 's'), arquivoA1(loja, [loja], null)]) {
    expect(() => abrirMaterial(semChave, 's')).toThrow(
      'O certificado não tem chave privada: não serve para assinar.',
    );
    expect(() => credenciaisTls(semChave, 's')).toThrow(
      'O certificado não tem chave privada: não serve para o TLS.',
    );
  }
});

test('trusts the Brazilian root beside those of the runtime', () => {
  const { ca } = credenciaisTls(arquivoA1(loja, [loja], 's'), 's');
  // A list given as `ca` replaces the runtime's own roots, so those must be in it too; the
  // Brazilian one comes last.
  expect(ca.length).toBeGreaterThan(50);
  expect(ca.at(-1)).toBe(RAIZES_ICP_BRASIL[0]);
});

test('opens a file once for its connections, and starts over when it keeps twenty', () => {
  const arquivo = arquivoA1(loja, [loja], 's');
  const primeiras = credenciaisTls(arquivo, 's');
  // A copy of the bytes must give the very same object: the file is recognised by its content, not
  // by its buffer.
  expect(credenciaisTls(Buffer.from(arquivo), 's')).toBe(primeiras);
  // Each call has to build a file with different bytes, although the arguments are equal;
  // otherwise these would not count as twenty others.
  for (let outros = 0; outros < 20; outros++) credenciaisTls(arquivoA1(loja, [loja], 's'), 's');
  expect(credenciaisTls(arquivo, 's')).not.toBe(primeiras);
});

test('declares the inherited namespace ahead of the attributes', () => {
  expect(comNamespaceHerdado('<infNFe Id="NFe1" versao="4.00"><a></a></infNFe>', 'n')).toBe(
    '<infNFe xmlns="n" Id="NFe1" versao="4.00"><a></a></infNFe>',
  );
  // Without attributes the name ends at ">", and the attribute of the child stays untouched.
  expect(comNamespaceHerdado('<SignedInfo><A B="c"></A></SignedInfo>', 'n')).toBe(
    '<SignedInfo xmlns="n"><A B="c"></A></SignedInfo>',
  );
  expect(() => comNamespaceHerdado(' <a>', 'n')).toThrow('O trecho a assinar precisa começar com a tag.');
  expect(() => comNamespaceHerdado('<a', 'n')).toThrow('Elemento sem fechamento de tag.');
});
