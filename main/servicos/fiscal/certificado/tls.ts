import forge from 'node-forge';
import { autoridades } from '../../../util/autoridades';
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

const LIMITE_DO_CACHE = 20;
const credenciaisTlsEmCache = new Map<string, CredenciaisTls>();

/** The certificate as the TLS layer takes it. */
export function credenciaisTls(pfx: Uint8Array, senha: string): CredenciaisTls {
  // Takes the place of the usual list, and so repeats it. That grows soon after the start.
  const ca = [...autoridades(), ...RAIZES_ICP_BRASIL];
  const identificacao = `${identificarArquivo(pfx, senha)} ${ca.length}`;
  const guardadas = credenciaisTlsEmCache.get(identificacao);
  if (guardadas) return guardadas;

  const { chave, certificados } = abrirArquivo(pfx, senha);
  if (!chave) throw new Error('O certificado não tem chave privada: não serve para o TLS.');
  const credenciais: CredenciaisTls = Object.freeze({
    key: forge.pki.privateKeyToPem(chave),
    cert: certificados.map(certificado => forge.pki.certificateToPem(certificado)).join(''),
    ca,
  });
  if (credenciaisTlsEmCache.size >= LIMITE_DO_CACHE) credenciaisTlsEmCache.clear();
  credenciaisTlsEmCache.set(identificacao, credenciais);
  return credenciais;
}
