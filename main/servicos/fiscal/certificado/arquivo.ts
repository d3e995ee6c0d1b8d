import { createHash } from 'node:crypto';
import forge from 'node-forge';

export interface ArquivoCertificado {
  chave: forge.pki.rsa.PrivateKey | null;
  /** The holder's first, then the authorities' in the order of the file. */
  certificados: forge.pki.Certificate[];
}

const sha256 = (conteudo: Uint8Array | string) => createHash('sha256').update(conteudo).digest('hex');

/** Tells a file and its password from others, without holding either. */
export const identificarArquivo = (pfx: Uint8Array, senha: string) => sha256(pfx) + sha256(senha);

let ultimo: { identificacao: string; arquivo: ArquivoCertificado } | undefined;

/**
 * Opens an A1 certificate file. The runtime's own cryptography refuses the 40-bit RC2 of older ones, which stores
 * still hold. It takes from 20 ms to two seconds, in which the checkout stands still: a store has one certificate,
 * and it is opened once.
 */
export function abrirArquivo(pfx: Uint8Array, senha: string): ArquivoCertificado {
  const identificacao = identificarArquivo(pfx, senha);
  if (ultimo?.identificacao !== identificacao) {
    ultimo = { identificacao, arquivo: separar(decifrar(pfx, senha)) };
  }
  return ultimo.arquivo;
}

function decifrar(pfx: Uint8Array, senha: string): forge.pkcs12.Pkcs12Pfx {
  const asn1 = forge.asn1.fromDer(forge.util.createBuffer(Buffer.from(pfx).toString('binary')), false);
  try {
    return forge.pkcs12.pkcs12FromAsn1(asn1, false, senha);
  } catch (erro) {
    // The seal takes the password in UTF-16 and newer ciphers take it in UTF-8: with a "ç" they part ways.
    const emUtf8 = forge.util.encodeUtf8(senha);
    if (emUtf8 === senha || String(erro).includes('MAC')) throw erro;
    const jaConferido = { ...asn1, value: (asn1.value as forge.asn1.Asn1[]).slice(0, 2) };
    return forge.pkcs12.pkcs12FromAsn1(jaConferido, false, emUtf8);
  }
}

function separar(arquivo: forge.pkcs12.Pkcs12Pfx): ArquivoCertificado {
  const sacos = (tipo: string) => arquivo.getBags({ bagType: tipo })[tipo] ?? [];
  const chave = sacos(forge.pki.oids.pkcs8ShroudedKeyBag!).find(({ key }) => key)?.key ?? null;
  const certificados = sacos(forge.pki.oids.certBag!).flatMap(({ cert }) => cert ?? []);
  const doTitular = (certificado: forge.pki.Certificate) =>
    chave !== null && (certificado.publicKey as forge.pki.rsa.PublicKey).n.equals(chave.n);
  return {
    chave,
    certificados: [
      ...certificados.filter(doTitular),
      ...certificados.filter(certificado => !doTitular(certificado)),
    ],
  };
}
