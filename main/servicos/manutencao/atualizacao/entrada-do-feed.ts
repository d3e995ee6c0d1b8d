import { createPrivateKey, createPublicKey, sign, verify } from 'node:crypto';

/** The file of an update feed that tells of its newest release; the set-up lies beside it. */
export const ARQUIVO_DO_FEED = 'atualizacao.json';

export interface EntradaDoFeed {
  versao: string;
  /** A bare file name. */
  arquivo: string;
  tamanho: number;
  /** In lower-case hex. */
  sha512: string;
  /** Ed25519 over the four above, in Base64: whoever can write to the feed can't sign for its owner. */
  assinatura: string;
}

/** Of each program its own: they may share a feed's folder by mistake, and a key. */
export function nomeDoInstalador(programa: string, versao: string): string {
  return `${programa}-${versao}-setup.exe`;
}

type DadosAssinados = Omit<EntradaDoFeed, 'assinatura'>;

const texto = ({ versao, arquivo, tamanho, sha512 }: DadosAssinados) =>
  Buffer.from(JSON.stringify([versao, arquivo, tamanho, sha512]));

/** The key as the program's manifest carries it. */
export function chavePublicaDe(chavePrivada: string): string {
  const chave = createPublicKey(createPrivateKey(chavePrivada));
  return chave.export({ type: 'spki', format: 'der' }).toString('base64');
}

export function assinarEntrada(dados: DadosAssinados, chavePrivada: string): EntradaDoFeed {
  return { ...dados, assinatura: sign(null, texto(dados), chavePrivada).toString('base64') };
}

/** Null for anything that the owner of the key did not sign as it stands. */
export function conferirEntrada(lida: unknown, chavePublica: string): EntradaDoFeed | null {
  const { versao, arquivo, tamanho, sha512, assinatura } = Object(lida) as Partial<EntradaDoFeed>;
  const textos = [versao, arquivo, sha512, assinatura].every(valor => typeof valor === 'string');
  if (!chavePublica || !textos || !Number.isSafeInteger(tamanho)) return null;
  if (!/^[\w-][\w.-]*\.exe$/.test(arquivo!)) return null;
  const entrada = { versao, arquivo, tamanho, sha512, assinatura } as EntradaDoFeed;
  try {
    const chave = createPublicKey({ key: Buffer.from(chavePublica, 'base64'), type: 'spki', format: 'der' });
    return verify(null, texto(entrada), chave, Buffer.from(entrada.assinatura, 'base64')) ? entrada : null;
  } catch {
    return null;
  }
}
