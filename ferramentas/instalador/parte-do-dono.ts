import { createPrivateKey } from 'node:crypto';

/** What no source tree can hold. Without any of it the set-ups come out all the same. */
export interface ParteDoDono {
  enderecoRetaguarda: string;
  /** Of the cashier's releases. */
  feed: string;
  /** Signs the feed's entries, and stays with its owner. */
  chave: string;
  /** Program that signs the Windows program given to it. */
  assinador: string;
}

export function lerParteDoDono(env: NodeJS.ProcessEnv, manifesto: Record<string, unknown>): ParteDoDono {
  const {
    PDV_CHAVE_ATUALIZACAO: chave = '',
    PDV_FEED_PADRAO: feed = '',
    PDV_ASSINADOR: assinador = '',
  } = env;
  if (feed && !/^https:\/\/.+\/canal\/estavel\/$/.test(feed)) {
    throw new Error('PDV_FEED_PADRAO precisa começar com https:// e terminar com /canal/estavel/.');
  }
  if (chave && !ehChavePrivada(chave)) {
    throw new Error(
      'PDV_CHAVE_ATUALIZACAO precisa do texto da chave, não do caminho dela: PDV_CHAVE_ATUALIZACAO="$(cat chave.pem)".',
    );
  }
  return { enderecoRetaguarda: String(manifesto.enderecoRetaguarda ?? ''), feed, chave, assinador };
}

export function oQueFalta({ enderecoRetaguarda, feed, chave, assinador }: ParteDoDono): string[] {
  const avisos: [string, string][] = [
    [
      enderecoRetaguarda,
      'Sem enderecoRetaguarda no package.json: o pareamento oferece um endereço que não existe.',
    ],
    [chave, 'Sem PDV_CHAVE_ATUALIZACAO: estes programas não se atualizam sozinhos.'],
    [feed, 'Sem PDV_FEED_PADRAO: estes programas não sabem onde procurar atualizações.'],
    [assinador, 'Sem PDV_ASSINADOR: o Windows vai avisar que o programa não é conhecido.'],
  ];
  return avisos.filter(([dado]) => !dado).map(([, aviso]) => aviso);
}

function ehChavePrivada(texto: string): boolean {
  try {
    return createPrivateKey(texto).asymmetricKeyType === 'ed25519';
  } catch {
    return false;
  }
}
