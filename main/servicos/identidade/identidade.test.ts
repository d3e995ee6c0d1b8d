/*
 * Runs the register's identity against a test database and checks both what reads back and what
 * lies in the tables and the file. Writing an identity also fills counters, the terminal row and
 * settings, so the tests query those directly. The token has a stored form that differs from the
 * one read back, and it depends on a key file beside the database. The last tests cover the
 * development identity and the form of back office addresses.
 */
import { readFileSync, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../testes/apoio/banco';
import { abrirConexao, type Banco } from '../../dados/conexao';
import { gravarConfiguracao, lerConfiguracao } from '../../dados/configuracao';
import { normalizarUrl, URL_RETAGUARDA_PADRAO, urlSugerida } from '../ligacao-retaguarda/identidade-ambiente';
import {
  garantirIdentidade,
  gravarIdentidade,
  type IdentidadeTerminal,
  lerIdentidade,
  paraUi,
} from './identidade';

/**
 * Tests spread this and change single fields, so whatever differs from it is what the case is
 * about.
 */
const PAREADA: IdentidadeTerminal = {
  terminalId: 't1',
  numeroCaixa: 3,
  nomeTerminal: 'CAIXA 3',
  serieNfce: 3,
  tetoSangriaCentavos: 50_000,
  lojaId: 'l1',
  nomeLoja: 'Centro',
  organizacaoId: 'o1',
  nomeOrganizacao: 'Mercado',
  cnpjOrganizacao: '11222333000181',
  dispositivoId: 'd1',
  token: 'segredo-do-caixa',
  urlRetaguarda: 'https://loja.example',
  origem: 'PAREAMENTO',
  pareadoEm: '2026-03-01T12:00:00.000Z',
  revogadoEm: null,
  ultimaConferenciaEm: '2026-03-01T12:00:00.000Z',
};

let teste: BancoDeTeste;
let banco: Banco;

beforeEach(() => {
  teste = abrirBancoDeTeste();
  banco = teste.banco;
});
afterEach(() => {
  // Without this, an address stubbed by one test would still be in the environment for the next.
  vi.unstubAllEnvs();
  teste.fechar();
});

/**
 * Reads the column as stored, since lerIdentidade would give the plain token whether or not it was
 * enciphered.
 */
const tokenGuardado = () => banco.prepare('SELECT token FROM identidade_terminal').pluck().get();

describe('stored identity', () => {
  test('reads the identity back whole, with its mirrors, and shows the window no secret', () => {
    // The two highest numbers travel with the identity but are no part of it: they become
    // counters, and the identity reads back equal to PAREADA without them.
    gravarIdentidade(banco, { ...PAREADA, maiorNumeroVenda: 120, maiorNumeroPedido: 40 });
    expect(lerIdentidade(banco)).toEqual(PAREADA);
    expect(banco.prepare('SELECT chave, valor FROM contador_local ORDER BY chave').raw().all()).toEqual([
      ['numero_pedido', 40],
      ['numero_venda', 120],
      ['sequencia_envio', 0],
    ]);
    expect(banco.prepare('SELECT nome, serie_nfce FROM terminal WHERE id = ?').raw().get('t1')).toEqual([
      'CAIXA 3',
      3,
    ]);
    expect(['terminalId', 'organizacaoId', 'urlRetaguarda'].map(c => lerConfiguracao(banco, c, ''))).toEqual([
      't1',
      'o1',
      'https://loja.example',
    ]);
    // Takes out the three fields that the window must not get; the comparison fails if paraUi lets
    // one of them through.
    const { token, tetoSangriaCentavos, cnpjOrganizacao, ...visivel } = PAREADA;
    expect(paraUi(PAREADA)).toEqual(visivel);
  });

  test('keeps the restored history only while terminal and device stay the same', () => {
    const depoisDe = (identidade: IdentidadeTerminal) => {
      gravarConfiguracao(banco, 'historicoRestauradoEm', 'ontem');
      gravarIdentidade(banco, identidade);
      return lerConfiguracao(banco, 'historicoRestauradoEm', null);
    };
    // The calls build on each other, so their order matters. The first finds no identity and
    // clears the mark, the second changes nothing and keeps it. The third changes only the device,
    // and the fourth repeats d2 so that only the terminal differs from the row before.
    expect([
      depoisDe(PAREADA),
      depoisDe(PAREADA),
      depoisDe({ ...PAREADA, dispositivoId: 'd2' }),
      depoisDe({ ...PAREADA, dispositivoId: 'd2', terminalId: 't2' }),
    ]).toEqual([null, 'ontem', null, null]);
  });

  test('leaves the CNPJ alone unless it is told, and writes nothing when a number is impossible', () => {
    gravarIdentidade(banco, PAREADA);
    const { cnpjOrganizacao, ...semCnpj } = PAREADA;
    // A field left out keeps the stored value, while an explicit null, as in the next write,
    // erases it.
    gravarIdentidade(banco, semCnpj);
    expect(lerIdentidade(banco)?.cnpjOrganizacao).toBe('11222333000181');
    gravarIdentidade(banco, { ...PAREADA, cnpjOrganizacao: null });
    expect(lerIdentidade(banco)?.cnpjOrganizacao).toBeNull();
    expect(() => gravarIdentidade(banco, { ...PAREADA, terminalId: 't2', maiorNumeroVenda: -1 })).toThrow(
      'Número do histórico inválido.',
    );
    // The refused write also carried t2, so finding t1 shows that the identity was not replaced
    // before the number was rejected.
    expect(lerIdentidade(banco)?.terminalId).toBe('t1');
  });
});

describe('device token at rest', () => {
  test('hides the token in the file, opens it after a restart, and reads it as absent without its key', () => {
    gravarIdentidade(banco, PAREADA);
    // Moves the write-ahead log into the main file. Otherwise the token could still be in the log
    // alone, and the search below would pass without proving anything.
    banco.pragma('wal_checkpoint(TRUNCATE)');
    expect(readFileSync(teste.caminho).includes(PAREADA.token)).toBe(false);
    const outra = abrirConexao(teste.caminho);
    expect(lerIdentidade(outra)?.token).toBe(PAREADA.token);
    outra.close();

    // With the key file gone, even the connection already open reads the token as empty, and the
    // other fields stay intact instead of the read failing.
    rmSync(join(dirname(teste.caminho), '.chave-fiscal'));
    expect(lerIdentidade(banco)).toEqual({ ...PAREADA, token: '' });
  });

  test('still reads a plain token of an earlier version, and enciphers it at the next write', () => {
    gravarIdentidade(banco, PAREADA);
    // Goes around gravarIdentidade to put an unenciphered token in the row.
    banco.prepare('UPDATE identidade_terminal SET token = ?').run('token-antigo');
    const lida = lerIdentidade(banco)!;
    expect(lida.token).toBe('token-antigo');
    gravarIdentidade(banco, lida);
    expect(tokenGuardado()).not.toContain('token-antigo');
    expect(lerIdentidade(banco)?.token).toBe('token-antigo');
  });
});

test('gives a development identity only where it is allowed, and keeps it', () => {
  expect(garantirIdentidade(banco, false)).toBeNull();
  expect(garantirIdentidade(banco, true)).toMatchObject({ numeroCaixa: 99, origem: 'DESENVOLVIMENTO' });
  // Refused on an empty database, the same call now returns the stored identity: the flag governs
  // creation, not reading.
  expect(garantirIdentidade(banco, false)).toMatchObject({
    terminalId: 'terminal-desenvolvimento',
    token: '',
  });
});

test('completes addresses and suggests one', () => {
  // Keys are inputs and values the expected results. Blank stays blank, a missing scheme becomes
  // https, trailing slashes go, and a scheme already there keeps its letters as typed.
  const casos = {
    '  ': '',
    ' loja.example/pdv// ': 'https://loja.example/pdv',
    'HTTP://Loja.example/': 'HTTP://Loja.example',
  };
  expect(Object.fromEntries(Object.keys(casos).map(url => [url, normalizarUrl(url)]))).toEqual(casos);
  vi.stubEnv('PDV_URL_RETAGUARDA', ' loja.example/ ');
  expect(urlSugerida()).toBe('https://loja.example');
  // A variable holding only spaces counts as unset, so the default address is suggested.
  vi.stubEnv('PDV_URL_RETAGUARDA', '  ');
  expect(urlSugerida()).toBe(URL_RETAGUARDA_PADRAO);
});
