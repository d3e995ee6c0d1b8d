/*
 * Signs release entries with fresh Ed25519 keys and checks that conferirEntrada gives one back
 * unchanged under the matching key, and null otherwise.
 */
import { generateKeyPairSync } from 'node:crypto';
import { expect, test } from 'vitest';
import { assinarEntrada, chavePublicaDe, conferirEntrada } from './entrada-do-feed';

const novaChave = () =>
  generateKeyPairSync('ed25519').privateKey.export({ type: 'pkcs8', format: 'pem' }).toString();

test('takes a release only as the owner of the key signed it', () => {
  const chave = novaChave();
  const publica = chavePublicaDe(chave);
  const dados = { versao: '1.2.0', arquivo: 'trelvo-1.2.0-setup.exe', tamanho: 9, sha512: 'ab' };
  const entrada = assinarEntrada(dados, chave);
  expect(conferirEntrada(JSON.parse(JSON.stringify(entrada)), publica)).toEqual(entrada);

  // The signature is genuine here; the file name, which leads out of the folder, is what gets the
  // entry refused.
  const fora = assinarEntrada({ ...dados, arquivo: '..\\setup.exe' }, chave);
  const adulteradas = [
    { ...entrada, versao: '1.3.0' },
    { ...entrada, arquivo: 'outro-setup.exe' },
    { ...entrada, tamanho: 10 },
    { ...entrada, sha512: 'cd' },
    { ...dados },
    fora,
    null,
  ];
  expect(adulteradas.map(uma => conferirEntrada(uma, publica))).toEqual(adulteradas.map(() => null));
  expect(conferirEntrada(entrada, chavePublicaDe(novaChave()))).toBeNull();
  // An empty key is turned down before the signature is looked at.
  expect(conferirEntrada(entrada, '')).toBeNull();
});
