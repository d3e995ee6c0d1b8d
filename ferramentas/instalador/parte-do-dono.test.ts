/*
 * Covers three cases: nothing set gives one warning per missing value, in a fixed order; a path in
 * place of the key's text throws; complete data comes back with its key unchanged and no warnings.
 */
import { generateKeyPairSync } from 'node:crypto';
import { expect, test } from 'vitest';
import { lerParteDoDono, oQueFalta } from './parte-do-dono';

test('tells the owner what is missing, and takes no path for a key', () => {
  expect(oQueFalta(lerParteDoDono({}, { enderecoRetaguarda: '' }))).toEqual([
    expect.stringMatching(/^Sem enderecoRetaguarda no package.json: /),
    expect.stringMatching(/^Sem PDV_CHAVE_ATUALIZACAO: /),
    expect.stringMatching(/^Sem PDV_FEED_PADRAO: /),
    expect.stringMatching(/^Sem PDV_ASSINADOR: /),
  ]);
  expect(() => lerParteDoDono({ PDV_CHAVE_ATUALIZACAO: '/home/dono/chave.pem' }, {})).toThrow(
    'precisa do texto da chave, não do caminho dela',
  );

  // Made anew for each run, since lerParteDoDono parses the text and takes only an ed25519 private
  // key.
  const chave = generateKeyPairSync('ed25519').privateKey.export({ type: 'pkcs8', format: 'pem' }).toString();
  const env = {
    PDV_CHAVE_ATUALIZACAO: chave,
    PDV_FEED_PADRAO: 'https://loja.invalid/canal/estavel/',
    PDV_ASSINADOR: 'assinar',
  };
  const parte = lerParteDoDono(env, { enderecoRetaguarda: 'https://retaguarda.invalid' });
  expect([parte.chave, oQueFalta(parte)]).toEqual([chave, []]);
});
