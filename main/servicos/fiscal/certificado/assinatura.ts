import { createHash, createPrivateKey, type KeyObject, sign } from 'node:crypto';
import forge from 'node-forge';
import { NS_NFE } from '../../../../compartilhado/fiscal/xml';
import { abrirArquivo } from './arquivo';

export const NS_ASSINATURA = 'http://www.w3.org/2000/09/xmldsig#';
export const ALGORITMO_C14N = 'http://www.w3.org/TR/2001/REC-xml-c14n-20010315';
export const ALGORITMO_ENVELOPED = `${NS_ASSINATURA}enveloped-signature`;
export const ALGORITMO_ASSINATURA = `${NS_ASSINATURA}rsa-sha1`;
export const ALGORITMO_DIGEST = `${NS_ASSINATURA}sha1`;

export interface MaterialAssinatura {
  chavePrivada: KeyObject;
  /** The holder's, DER in Base64 without line breaks. */
  certificadoBase64: string;
}

export interface AssinaturaXml {
  /** The `Signature` element, to be placed after the signed one. */
  assinatura: string;
  digestValue: string;
  signatureValue: string;
}

/** Separates what signs from what goes into the XML, which is the holder's certificate alone. */
export function abrirMaterial(pfx: Uint8Array, senha: string): MaterialAssinatura {
  const { chave, certificados } = abrirArquivo(pfx, senha);
  if (!chave) throw new Error('O certificado não tem chave privada: não serve para assinar.');
  const [titular] = certificados;
  if (!titular) throw new Error('O certificado não tem nenhuma cadeia dentro.');
  return {
    chavePrivada: createPrivateKey(forge.pki.privateKeyToPem(chave)),
    certificadoBase64: forge.util.encode64(forge.asn1.toDer(forge.pki.certificateToAsn1(titular)).getBytes()),
  };
}

/**
 * Signs an element that this system wrote itself. Such text is its own canonical form but for the namespace
 * that it inherits, so nothing is parsed or written again; any other text gets a signature that is refused.
 */
export function assinarElemento(
  xmlDoElemento: string,
  identificador: string,
  material: MaterialAssinatura,
): AssinaturaXml {
  const digestValue = digestSha1Base64(comNamespaceHerdado(xmlDoElemento, NS_NFE));
  const signedInfo =
    `<SignedInfo>${algoritmo('CanonicalizationMethod', ALGORITMO_C14N)}` +
    algoritmo('SignatureMethod', ALGORITMO_ASSINATURA) +
    `<Reference URI="#${identificador}">` +
    `<Transforms>${algoritmo('Transform', ALGORITMO_ENVELOPED)}${algoritmo('Transform', ALGORITMO_C14N)}</Transforms>` +
    `${algoritmo('DigestMethod', ALGORITMO_DIGEST)}<DigestValue>${digestValue}</DigestValue>` +
    '</Reference></SignedInfo>';
  const assinado = Buffer.from(comNamespaceHerdado(signedInfo, NS_ASSINATURA), 'utf8');
  const signatureValue = sign('RSA-SHA1', assinado, material.chavePrivada).toString('base64');
  const assinatura =
    `<Signature xmlns="${NS_ASSINATURA}">${signedInfo}<SignatureValue>${signatureValue}</SignatureValue>` +
    `<KeyInfo><X509Data><X509Certificate>${material.certificadoBase64}</X509Certificate></X509Data></KeyInfo></Signature>`;
  return { assinatura, digestValue, signatureValue };
}

/** Canonical text holds no self-closed element. */
const algoritmo = (nome: string, valor: string) => `<${nome} Algorithm="${valor}"></${nome}>`;

/** Writes on an element the namespace that its parent declares, ahead of its attributes as canonical text has it. */
export function comNamespaceHerdado(xml: string, namespace: string): string {
  if (!xml.startsWith('<')) throw new Error('O trecho a assinar precisa começar com a tag.');
  const fimDoNome = xml.search(/[\s>]/);
  if (fimDoNome < 0) throw new Error('Elemento sem fechamento de tag.');
  return `${xml.slice(0, fimDoNome)} xmlns="${namespace}"${xml.slice(fimDoNome)}`;
}

export function digestSha1Base64(conteudo: string): string {
  return createHash('sha1').update(conteudo, 'utf8').digest('base64');
}
