import { createCipheriv, createDecipheriv, randomBytes, scryptSync } from 'node:crypto';
import { chmodSync, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

const ARQUIVO_SEGREDO = '.chave-fiscal';
const TAMANHO_SEGREDO = 32;
const TAMANHO_VETOR = 12;
const TAMANHO_SELO = 16;
/** Never change it: whatever is enciphered on the terminals would stop opening. */
const SAL = 'trelvo-mercado.cofre-local';

const segredosEmMemoria = new Map<string, Buffer>();
const chaves = new Map<string, Buffer>();

/**
 * Enciphers secrets that rest in the local database, under a key of this installation and this device:
 * the database file alone, taken elsewhere, opens nothing.
 */
export class CifraLocal {
  private readonly chave: Buffer;

  constructor(caminhoBanco: string, dispositivoId: string) {
    this.chave = derivarChave(obterSegredo(caminhoBanco), dispositivoId);
  }

  cifrar(valor: Buffer): string {
    const vetor = randomBytes(TAMANHO_VETOR);
    const cifra = createCipheriv('aes-256-gcm', this.chave, vetor);
    const cifrado = Buffer.concat([cifra.update(valor), cifra.final()]);
    return Buffer.concat([vetor, cifra.getAuthTag(), cifrado]).toString('base64');
  }

  /** Throws when the text is damaged or was enciphered under another key. */
  decifrar(texto: string): Buffer {
    const bytes = Buffer.from(texto, 'base64');
    const inicio = TAMANHO_VETOR + TAMANHO_SELO;
    if (bytes.length < inicio) throw new Error('Credencial fiscal local corrompida.');
    const cifra = createDecipheriv('aes-256-gcm', this.chave, bytes.subarray(0, TAMANHO_VETOR), {
      authTagLength: TAMANHO_SELO,
    });
    cifra.setAuthTag(bytes.subarray(TAMANHO_VETOR, inicio));
    return Buffer.concat([cifra.update(bytes.subarray(inicio)), cifra.final()]);
  }

  cifrarTexto(valor: string): string {
    return this.cifrar(Buffer.from(valor, 'utf8'));
  }

  decifrarTexto(texto: string): string {
    return this.decifrar(texto).toString('utf8');
  }
}

function obterSegredo(caminhoBanco: string): Buffer {
  if (caminhoBanco === ':memory:') {
    const segredo = segredosEmMemoria.get(caminhoBanco) ?? randomBytes(TAMANHO_SEGREDO);
    segredosEmMemoria.set(caminhoBanco, segredo);
    return segredo;
  }
  const pasta = dirname(caminhoBanco);
  const arquivo = join(pasta, ARQUIVO_SEGREDO);
  if (existsSync(arquivo)) {
    const guardado = readFileSync(arquivo);
    if (guardado.length >= TAMANHO_SEGREDO) return guardado;
  }
  const novo = randomBytes(TAMANHO_SEGREDO);
  mkdirSync(pasta, { recursive: true });
  // On the disk before anything is enciphered with it: a power cut would lose the pairing.
  writeFileSync(arquivo, novo, { mode: 0o600, flush: true });
  try {
    // The mode above only counts for a file that did not exist.
    chmodSync(arquivo, 0o600);
  } catch {
    // File systems without modes: the file stays inside the user's profile.
  }
  return novo;
}

/** Start-up opens several ciphers with the same key, and each derivation costs some 50 ms. */
function derivarChave(segredo: Buffer, dispositivoId: string): Buffer {
  const senha = Buffer.concat([segredo, Buffer.from(dispositivoId, 'utf8')]);
  const nome = senha.toString('base64');
  const chave = chaves.get(nome) ?? scryptSync(senha, SAL, 32, { N: 16384, r: 8, p: 1 });
  chaves.set(nome, chave);
  return chave;
}
