/*
 * Checks how this computer's role on the store network is stored and read back, each test on a
 * fresh database. Entries go in through `gravarConfigRede`, which answers null or a refusal, and
 * `lerConfigRede` shows what was really kept. Some tests write single settings directly, to reach
 * states that the entry form can't produce.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../testes/apoio/banco';
import { gravarConfiguracao } from '../../dados/configuracao';
import { fixarServidorDaLoja, gravarConfigRede, lerConfigRede, normalizarEndereco } from './configuracao';

let teste: BancoDeTeste;
beforeEach(() => {
  teste = abrirBancoDeTeste();
});
afterEach(() => teste.fechar());

const CAIXA = { modo: 'CAIXA', servidorAtivo: false, enderecoServidor: '', chaveServidor: '' } as const;
/**
 * Key and address are deliberately untidy, so that the stored values show the normalising.
 */
const BALCAO = {
  ...CAIXA,
  modo: 'BALCAO',
  enderecoServidor: 'CAIXA-LOJA',
  chaveServidor: ' a1b2c3 ',
} as const;
const gravar = (entrada: Parameters<typeof gravarConfigRede>[1]) => gravarConfigRede(teste.banco, entrada);
const ler = () => lerConfigRede(teste.banco);

test.each([
  ['CAIXA-LOJA', 'http://caixa-loja:7410'],
  ['\\\\CAIXA-LOJA', 'http://caixa-loja:7410'],
  [' CAIXA-LOJA/ ', 'http://caixa-loja:7410'],
  ['CAIXA-LOJA:8080', 'http://caixa-loja:8080'],
  ['http://CAIXA-LOJA:80/davs?x=1', 'http://caixa-loja:7410'],
  ['HTTPS://caixa-loja', 'https://caixa-loja:7410'],
  ['http://caixa-loja:7410', 'http://caixa-loja:7410'],
  ['CAIXA LOJA', ''],
  ['http://[', ''],
  ['', ''],
])('reads the address "%s" as "%s"', (digitado, endereco) => {
  expect(normalizarEndereco(digitado)).toBe(endereco);
});

// Accepted are whole numbers from 1024 to 65535. 'porta' becomes NaN and falls back to 7410 like
// the rest.
test.each([
  ['1023', 7410],
  ['1024', 1024],
  ['65535', 65_535],
  ['65536', 7410],
  ['8080.5', 7410],
  ['porta', 7410],
])('reads the stored port %s as %i', (guardada, porta) => {
  gravarConfiguracao(teste.banco, 'lojaPorta', guardada);
  expect(ler().porta).toBe(porta);
});

test('turns a register into the store server, a counter and a server again, with the same key', () => {
  expect(ler()).toMatchObject({ modo: 'CAIXA', servidorAtivo: false, chave: '' });
  // A server points to nobody: 'OUTRO' and 'X' are dropped, and three random bytes give its own
  // key of six hex digits.
  gravar({ ...CAIXA, servidorAtivo: true, enderecoServidor: 'OUTRO', chaveServidor: 'X' });
  const servidor = { servidorAtivo: true, enderecoServidor: '', chaveServidor: '' };
  const { chave } = ler();
  expect([chave, ler()]).toEqual([expect.stringMatching(/^[0-9A-F]{6}$/), expect.objectContaining(servidor)]);

  expect(gravar(BALCAO)).toBeNull();
  expect(ler()).toMatchObject({
    modo: 'BALCAO',
    servidorAtivo: false,
    enderecoServidor: 'http://caixa-loja:7410',
    chaveServidor: 'A1B2C3',
  });
  // The key survived the time as a counter, and a new one is made only when none is stored.
  gravar({ ...CAIXA, servidorAtivo: true });
  expect(ler()).toMatchObject({ ...servidor, modo: 'CAIXA', chave });
});

test('refuses an impossible role, and changes nothing', () => {
  expect(gravar({ ...BALCAO, servidorAtivo: true })).toContain('O servidor da loja roda num caixa.');
  expect(gravar({ ...BALCAO, enderecoServidor: ' ' })).toContain('Informe o nome ou o endereço do caixa');
  // A stored counter terminal id fixes the role: from here on being a register or a server is
  // refused.
  gravarConfiguracao(teste.banco, 'balcaoTerminalId', 'balcao-1');
  const soBalcao = 'Este programa é o balcão da loja: ele só aponta para o caixa do balcão.';
  expect([gravar(CAIXA), gravar({ ...BALCAO, servidorAtivo: true })]).toEqual([soBalcao, soBalcao]);
  expect(ler()).toMatchObject({ modo: 'CAIXA', enderecoServidor: '' });
  // Its catalogue and identity come from the server that it is linked to.
  expect([gravar(BALCAO), ler().enderecoServidor]).toEqual([null, '']);
});

test('leaves the fixed store server what it is, whatever is sent', () => {
  gravar(BALCAO);
  fixarServidorDaLoja(teste.banco);
  // Spreading runs the `enderecosLocais` getter, so plain values are compared.
  const antes = { ...ler() };
  expect(antes).toMatchObject({
    modo: 'CAIXA',
    servidorAtivo: true,
    servidorFixo: true,
    enderecoServidor: '',
  });
  // No refusal, but the fixed role's own values are written instead of the entry.
  expect(gravar(BALCAO)).toBeNull();
  expect({ ...ler() }).toEqual(antes);
});
