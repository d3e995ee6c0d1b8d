import { rootCertificates } from 'node:tls';
import forge from 'node-forge';
import { abrirArquivo, identificarArquivo } from './arquivo';
import { RAIZES_ICP_BRASIL } from './icp-brasil';

/** Shared by every connection that uses the same file: never changed after it was made. */
export interface CredenciaisTls {
  /** Unencrypted PEM. */
  key: string;
  /** The holder's certificate and its chain, PEM. */
  cert: string;
  ca: readonly string[];
}

/** Takes the place of the runtime's list, and so repeats it. */
const RAIZES: readonly string[] = Object.freeze([...rootCertificates, ...RAIZES_ICP_BRASIL]);

const LIMITE_DO_CACHE = 20;
const credenciaisTlsEmCache = new Map<string, CredenciaisTls>();

/** The certificate as the TLS layer takes it. */
export function credenciaisTls(pfx: Uint8Array, senha: string): CredenciaisTls {
  const identificacao = identificarArquivo(pfx, senha);
  const guardadas = credenciaisTlsEmCache.get(identificacao);
  if (guardadas) return guardadas;

  const { chave, certificados } = abrirArquivo(pfx, senha);
  if (!chave) throw new Error('O certificado não tem chave privada: não serve para o TLS.');
  const credenciais: CredenciaisTls = Object.freeze({
    key: forge.pki.privateKeyToPem(chave),
    cert: certificados.map(certificado => forge.pki.certificateToPem(certificado)).join(''),
    ca: RAIZES,
  });
  if (credenciaisTlsEmCache.size >= LIMITE_DO_CACHE) credenciaisTlsEmCache.clear();
  credenciaisTlsEmCache.set(identificacao, credenciais);
  return credenciais;
}
