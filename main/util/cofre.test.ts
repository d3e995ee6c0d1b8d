/*
 * Runs CifraLocal against a real key file in a temporary folder that is made before each test and
 * removed after it. A second instance on the same path plays the restarted program: it reads the
 * secret from the disk again. The tests change that file or the enciphered text in between and
 * look at what still opens.
 */
import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { CifraLocal } from './cofre';

let pasta: string;
let banco: string;
let segredo: string;

beforeEach(() => {
  pasta = mkdtempSync(join(tmpdir(), 'cofre-'));
  // The folder `dados` does not exist yet: the first cipher has to create it.
  banco = join(pasta, 'dados', 'pdv.sqlite');
  segredo = join(pasta, 'dados', '.chave-fiscal');
});
afterEach(() => rmSync(pasta, { recursive: true, force: true }));

describe('CifraLocal', () => {
  test('opens after a restart what it enciphered, each time to another text', () => {
    const cifra = new CifraLocal(banco, 'caixa-1');
    const textos = [cifra.cifrarTexto('Açúcar'), cifra.cifrarTexto('Açúcar')];
    expect(textos[0]).not.toBe(textos[1]);
    expect(textos.map(texto => new CifraLocal(banco, 'caixa-1').decifrarTexto(texto))).toEqual([
      'Açúcar',
      'Açúcar',
    ]);
    expect(readFileSync(segredo)).toHaveLength(32);
    if (process.platform !== 'win32') expect(statSync(segredo).mode & 0o777).toBe(0o600);
  });

  test('refuses another device, an altered byte and a text too short', () => {
    const cifra = new CifraLocal(banco, 'caixa-1');
    const texto = cifra.cifrarTexto('segredo');
    expect(() => new CifraLocal(banco, 'caixa-2').decifrar(texto)).toThrow();
    // One byte from each part: 0 is in the vector, 12 begins the seal and 28 (12 + 16) begins the
    // enciphered text.
    for (const posicao of [0, 12, 28]) {
      const bytes = Buffer.from(texto, 'base64');
      bytes[posicao]! ^= 1;
      expect(() => cifra.decifrar(bytes.toString('base64'))).toThrow();
    }
    // Four base64 characters give 3 bytes, fewer than the 28 of vector and seal.
    expect(() => cifra.decifrar('AAAA')).toThrow('Credencial fiscal local corrompida.');
  });

  test('replaces a truncated key file and uses every byte of a longer one', () => {
    const antes = new CifraLocal(banco, 'caixa-1').cifrarTexto('segredo');
    writeFileSync(segredo, readFileSync(segredo).subarray(0, 31));
    expect(() => new CifraLocal(banco, 'caixa-1').decifrar(antes)).toThrow();
    expect(readFileSync(segredo)).toHaveLength(32);

    writeFileSync(segredo, Buffer.alloc(40, 1));
    const longo = new CifraLocal(banco, 'caixa-1').cifrarTexto('segredo');
    // Differs from the file above in its 40th byte alone, so a key made from the first 32 would
    // still open the text.
    writeFileSync(segredo, Buffer.concat([Buffer.alloc(39, 1), Buffer.alloc(1, 2)]));
    expect(() => new CifraLocal(banco, 'caixa-1').decifrar(longo)).toThrow();
  });
});
