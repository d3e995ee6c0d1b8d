import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';

const TAMANHO_CHAVE = 32;
const TAMANHO_SAL = 16;
/** The back office writes hashes with these same values, which the text does not carry. */
const PARAMETROS = { N: 16384, r: 8, p: 1 };

// A shorter key would match by luck, and an empty one every PIN.
const FORMA = /^scrypt\$((?:[0-9a-fA-F]{2})+)\$((?:[0-9a-fA-F]{2}){32,})$/;

export function gerarHashPin(pin: string): string {
  const sal = randomBytes(TAMANHO_SAL);
  const chave = scryptSync(pin, sal, TAMANHO_CHAVE, PARAMETROS);
  return `scrypt$${sal.toString('hex')}$${chave.toString('hex')}`;
}

/** A stored text of any other form matches no PIN. */
export function conferirPin(pin: string, hashGuardado: string): boolean {
  const partes = FORMA.exec(hashGuardado);
  if (!partes) return false;
  const esperada = Buffer.from(partes[2]!, 'hex');
  const chave = scryptSync(pin, Buffer.from(partes[1]!, 'hex'), esperada.length, PARAMETROS);
  return timingSafeEqual(chave, esperada);
}
