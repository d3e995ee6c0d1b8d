/*
 * Starts whole contexts on real SQLite files and checks what the start leaves behind: catalogue,
 * identity, settings and releases. A test that needs a certain past writes it through its own
 * connection, closes that, and then lets the context open the same file. Every test has a
 * temporary folder to itself.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { OrigemIdentidade } from '../compartilhado/api';
import { cadastrarFiscal } from '../testes/apoio/liberacao';
import { iniciarRetaguarda } from '../testes/retaguarda';
import { type Contexto, criarContexto } from './contexto';
import { abrirBanco } from './dados/conexao';
import { gravarConfiguracao, lerConfiguracao } from './dados/configuracao';
import { aplicarSeed, catalogoVazio } from './dados/seed';
import {
  gravarIdentidade,
  identidadeDeDesenvolvimento,
  TerminalNaoPareado,
} from './servicos/identidade/identidade';
import { gerarHashPin } from './util/senha';

let pasta: string;
let ctx: Contexto | undefined;
beforeEach(() => {
  pasta = mkdtempSync(path.join(tmpdir(), 'pdv-contexto-'));
});
// The database is closed before its folder goes, as Windows does not delete open files. Clearing
// ctx keeps a test that creates none from closing the previous one again.
afterEach(() => {
  vi.unstubAllEnvs();
  ctx?.banco.close();
  ctx = undefined;
  rmSync(pasta, { recursive: true, force: true });
});

const caminhoBanco = () => path.join(pasta, 'pdv.sqlite');
/**
 * When the start throws, ctx stays unset and there is nothing to close afterwards.
 */
const criar = (identidadeDesenvolvimento: boolean) => {
  ctx = criarContexto({ caminhoBanco: caminhoBanco(), versao: '1.0.0', identidadeDesenvolvimento });
  return ctx;
};

test.each<[OrigemIdentidade, comDemonstracao: boolean, temCatalogo: boolean]>([
  ['DESENVOLVIMENTO', false, true],
  ['PAREAMENTO', false, false],
  ['PAREAMENTO', true, false],
  ['BALCAO_LOJA', false, false],
])('starts as %s, demo before: %s, catalogue after: %s', (origem, comDemonstracao, temCatalogo) => {
  const banco = abrirBanco(caminhoBanco());
  gravarIdentidade(banco, { ...identidadeDeDesenvolvimento(), origem });
  if (comDemonstracao) aplicarSeed(banco);
  banco.close();
  expect(criar(false).temCatalogoLocal()).toBe(temCatalogo);
});

test('refuses to start without an identity, and leaves the database free', () => {
  expect(() => criar(false)).toThrow(TerminalNaoPareado);
  const banco = abrirBanco(caminhoBanco());
  // SQLite leaves WAL mode only when no other connection has the file open, so this shows that the
  // refused start closed its own.
  banco.pragma('journal_mode = DELETE');
  expect(banco.pragma('journal_mode', { simple: true })).toBe('delete');
  // The demo catalogue is filled in before the identity is checked, so it outlasts the refusal.
  expect(catalogoVazio(banco)).toBe(false);
  banco.close();
  expect(criar(true).identidade.atual().origem).toBe('DESENVOLVIMENTO');
});

test('reports the order of an interrupted sale until somebody has read of it, and uses the address given at the start', () => {
  // Must come before criar, which stores the address while it builds the services.
  vi.stubEnv('PDV_URL_RETAGUARDA', 'http://127.0.0.1:9');
  const { banco, lerVendaInterrompida, esquecerVendaInterrompida } = criar(true);
  gravarConfiguracao(banco, 'vendaInterrompida', '42');
  // Read twice, because reading alone must not clear the order.
  expect([lerVendaInterrompida(), lerVendaInterrompida()]).toEqual([42, 42]);
  esquecerVendaInterrompida();
  expect(lerVendaInterrompida()).toBeNull();
  expect(lerConfiguracao(banco, 'urlRetaguarda', '')).toBe('http://127.0.0.1:9');
});

test('tells the back office what a supervisor released while it was away, without another request', async () => {
  const retaguarda = await iniciarRetaguarda();
  const banco = abrirBanco(caminhoBanco());
  const { url: urlRetaguarda, token } = retaguarda;
  const daLoja = { origem: 'PAREAMENTO', organizacaoId: 'org-1', urlRetaguarda, token } as const;
  gravarIdentidade(banco, { ...identidadeDeDesenvolvimento(), ...daLoja });
  banco.close();
  const contexto = criar(false);
  const { liberacao, sync } = contexto;
  cadastrarFiscal(contexto, { nome: 'Marta', pin_hash: gerarHashPin('9517') });
  // Refusing starts before the request, so neither it nor the approval gets through.
  retaguarda.falhar({ recusar: { status: 503 } });
  await liberacao.pedir({ acao: 'ABRIR_GAVETA', valorCentavos: 0, motivo: 'Trocar dinheiro' });
  await liberacao.liberarComPin(liberacao.estado().pedidos[0]!.id, 'Marta', '9517');

  retaguarda.semFalhas();
  // Nothing is asked again here: the steps after the cycle include liberacao.reenviar, which
  // delivers the approval.
  expect(await sync.sincronizarAgora()).toMatchObject({ ok: true });
  // Polled, so the test does not depend on those steps being over when the cycle answers.
  await expect.poll(() => retaguarda.liberacoes.todas()).toMatchObject([{ status: 'APROVADO' }]);
  await retaguarda.fechar();
});
