/*
 * Issues throwaway RSA certificates for a TLS test: a root, a server certificate and a store
 * certificate, the last two signed by the root. Everything goes through one issuing function,
 * where the absence of an issuer makes a certificate self-signed and the use selects its
 * extensions. The store's key and chain are then packed into a password-protected PKCS#12 file,
 * while the server's stay as PEM. The root's private key isn't handed out, so a caller who wants
 * the same trust later has to keep the whole result.
 */
import { generateKeyPairSync } from 'node:crypto';
import forge from 'node-forge';

export interface CertificadoDeTeste {
  chave: forge.pki.rsa.PrivateKey;
  certificado: forge.pki.Certificate;
  chavePem: string;
  pem: string;
}

interface Emissao {
  nome: string;
  /** Signs with its own key when absent. */
  emissor?: CertificadoDeTeste;
  uso?: 'autoridade' | 'servidor' | 'cliente';
}

/**
 * Shared by the whole module, so that no two certificates of one issuer get the same serial number
 * in a run.
 */
let serie = 0;

export function emitirCertificado({ nome, emissor, uso = 'cliente' }: Emissao): CertificadoDeTeste {
  const { privateKey } = generateKeyPairSync('rsa', { modulusLength: 2048 });
  // Node generates the pair and forge reads it back from this PEM, which the HTTPS server later
  // uses as its key.
  const chavePem = privateKey.export({ type: 'pkcs1', format: 'pem' }) as string;
  const chave = forge.pki.privateKeyFromPem(chavePem);

  const certificado = forge.pki.createCertificate();
  const titular = [
    { shortName: 'C', value: 'BR' },
    { shortName: 'O', value: 'ICP-Brasil' },
    { shortName: 'CN', value: nome, valueTagClass: forge.asn1.Type.UTF8 as unknown as forge.asn1.Class },
  ];
  certificado.publicKey = forge.pki.setRsaPublicKey(chave.n, chave.e);
  // The first is 01000001 and the sixteenth 01000010. The leading 01 keeps the hexadecimal number
  // positive.
  certificado.serialNumber = `01${(++serie).toString(16).padStart(6, '0')}`;
  certificado.validity.notBefore = new Date('2020-01-01T00:00:00Z');
  certificado.validity.notAfter = new Date('2049-01-01T00:00:00Z');
  certificado.setSubject(titular);
  // Has to equal the issuer's subject, or the chain can't be followed up to the root.
  certificado.setIssuer(emissor ? emissor.certificado.subject.attributes : titular);
  certificado.setExtensions(
    {
      autoridade: [
        { name: 'basicConstraints', cA: true, critical: true },
        { name: 'keyUsage', keyCertSign: true, critical: true },
      ],
      servidor: [
        { name: 'extKeyUsage', serverAuth: true },
        {
          name: 'subjectAltName',
          altNames: [
            { type: 2, value: 'localhost' },
            { type: 7, ip: '127.0.0.1' },
          ],
        },
      ],
      cliente: [{ name: 'extKeyUsage', clientAuth: true }],
    }[uso],
  );
  // Comes last because the signature covers all the fields set above.
  certificado.sign(emissor?.chave ?? chave, forge.md.sha256.create());
  return { chave, certificado, chavePem, pem: forge.pki.certificateToPem(certificado) };
}

/** An A1 certificate file; without a password its key stays unprotected. */
export function arquivoA1(
  chave: CertificadoDeTeste | null,
  certificados: CertificadoDeTeste[],
  senha: string | null,
): Buffer {
  // A null key gives a file with certificates alone. Without a password there is also no MAC, as
  // nothing could key it.
  const arquivo = forge.pkcs12.toPkcs12Asn1(
    (chave?.chave ?? null) as forge.pki.rsa.PrivateKey,
    certificados.map(({ certificado }) => certificado),
    senha,
    { algorithm: '3des', useMac: senha !== null, generateLocalKeyId: false },
  );
  // Forge returns a string with one character per byte; UTF-8 would turn every byte above 127 into
  // two.
  return Buffer.from(forge.asn1.toDer(arquivo).getBytes(), 'binary');
}

export interface CertificadosDeTeste {
  /** PEM of the authority that both sides have to trust. */
  raiz: string;
  servidor: { key: string; cert: string };
  /** The store's A1 file and its password. */
  pfx: Buffer;
  senha: string;
}

export function criarCertificados(cnpj = '98765432000100'): CertificadosDeTeste {
  const raiz = emitirCertificado({ nome: 'Autoridade de teste', uso: 'autoridade' });
  const servidor = emitirCertificado({ nome: 'localhost', emissor: raiz, uso: 'servidor' });
  const loja = emitirCertificado({ nome: `LOJA DE TESTE LTDA:${cnpj}`, emissor: raiz });
  const senha = 'senha-de-teste';
  return {
    raiz: raiz.pem,
    servidor: { key: servidor.chavePem, cert: servidor.pem },
    pfx: arquivoA1(loja, [loja, raiz], senha),
    senha,
  };
}
