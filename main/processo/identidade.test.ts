/*
 * Runs whole terminal processes against a back office and a store server started for the test, and
 * checks how a terminal gets, changes or fails to get its identity. Requests go in through the
 * window's own handler, as the page sends them, and the results are read from the answers, the
 * notices to the window and the state of the process. The process, the platform and the folder are
 * shared variables: abrir() replaces the first two and keeps the folder, so the database file
 * outlives each simulated restart.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout as esperar } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Edicao } from '../../compartilhado/edicao';
import { iniciarRetaguarda, type Retaguarda } from '../../testes/retaguarda';
import { CODIGO_DA_OUTRA_EMPRESA, CODIGO_DE_PAREAMENTO } from '../../testes/retaguarda/terminais';
import { CHAVE_DA_LOJA, iniciarServidorDaLoja } from '../../testes/servidor-loja';
import { aplicarSeed } from '../dados/seed';
import { CANAIS } from '../ipc';
import { PlataformaEmMemoria } from '../plataforma/em-memoria';
import { lerIdentidade } from '../servicos/identidade/identidade';
import { lerAmbiente } from './ambiente';
import { criarProcesso, type Processo } from './estado';
import { iniciar } from './partida';

let pasta: string;
let retaguarda: Retaguarda;
let plataforma: PlataformaEmMemoria;
let processo: Processo;

beforeEach(async () => {
  // A pairing that can't be written is logged as an error, which would clutter the test output.
  vi.spyOn(console, 'error').mockReturnValue();
  pasta = mkdtempSync(path.join(tmpdir(), 'pdv-identidade-'));
  retaguarda = await iniciarRetaguarda();
  await abrir();
});
// The process stops before the back office closes and the folder goes, because its services may
// still be using both.
afterEach(async () => {
  await processo.paradas.parar();
  vi.restoreAllMocks();
  await retaguarda.fechar();
  rmSync(pasta, { recursive: true, force: true });
});

/**
 * Acts as a restart: the old process runs its stops, then a new one opens the same database file.
 * Before the first test there is no process yet, hence the optional call. Later tests still find
 * the one before, whose stops have already run and are not repeated. With
 * identidadeDesenvolvimento off, an unpaired file leads to the pairing phase.
 */
async function abrir(edicao: Edicao = 'CAIXA'): Promise<void> {
  await processo?.paradas.parar();
  plataforma = new PlataformaEmMemoria();
  const caminhoBanco = path.join(pasta, 'pdv.sqlite');
  processo = criarProcesso(
    { ...lerAmbiente({}, []), edicao, caminhoBanco, identidadeDesenvolvimento: false },
    plataforma,
  );
  await iniciar(processo);
}

/**
 * Each argument travels in an array of its own, after the channel name, which is the shape the
 * bridge takes.
 */
const pedir = (canal: string | undefined, ...argumentos: string[]) =>
  plataforma.janela!.opcoes.pedir.atender([canal, argumentos.map(valor => [valor])]);
const parear = (codigo: string) => pedir(CANAIS.identidadeParear, retaguarda.url, codigo);
/**
 * Pairing answers without waiting for the reopening, so the counter is polled for up to ten
 * seconds. It belongs to the current platform, so this must run before the next abrir().
 */
const reabriu = () => vi.waitFor(() => expect(plataforma.reaberturas).toBe(1), { timeout: 10_000 });

test('pairs a new terminal, which opens again as the register that the back office named', async () => {
  expect(await parear('ERRADO')).toMatchObject({ dados: { ok: false } });
  // The refusal is kept as the last result and also pushed to the window, so the newest notice has
  // to carry the same text.
  const estado = { fase: 'PAREAMENTO', ultimoRetorno: 'Código de pareamento não encontrado ou já usado.' };
  expect(plataforma.janela!.avisos.at(-1)).toMatchObject([expect.anything(), CANAIS.identidadeMudou, estado]);
  const resposta = await parear(CODIGO_DE_PAREAMENTO);
  expect(resposta).toMatchObject({ dados: { ok: true, dados: { nomeTerminal: 'CAIXA 01' } } });
  // The page gets only what paraUi leaves of the identity, and the terminal's token must not be
  // part of it.
  expect(JSON.stringify(resposta)).not.toContain('token');
  await reabriu();
  await abrir();
  expect(await pedir(CANAIS.identidadeEstado)).toMatchObject({ dados: { fase: 'PRONTO' } });
});

test('takes a running terminal to another company, with no answer of the first one getting in', async () => {
  await parear(CODIGO_DE_PAREAMENTO);
  await abrir();
  const { sync, banco } = processo.ctx!;
  let soltar = () => {};
  const preso = new Promise<void>(resolver => {
    soltar = resolver;
  });
  // Holds back the answer to one download until soltar() runs, so that a request of the first
  // company is still on its way during the pairing.
  retaguarda.falhar({ rota: 'POST /api/pdv/sync/descida', antesDeResponder: () => preso, vezes: 1 });
  const ciclo = sync.sincronizarAgora();
  // The pairing may start only once the download has reached the back office, or there would be
  // nothing in flight to wait for.
  await vi.waitFor(() => expect(retaguarda.chamadas.at(-1)?.rota).toContain('descida'));

  // Not awaited: it can't finish before the held answer is let go.
  const pareamento = parear(CODIGO_DA_OUTRA_EMPRESA);
  await vi.waitFor(() => expect(sync.status().automatica).toBe(false));
  // Half a second is enough for a pairing that doesn't wait for the cycle to write its identity
  // and be caught by the next check.
  await esperar(500);
  expect(lerIdentidade(banco)?.organizacaoId).toBe('org-1');
  soltar();
  expect(await pareamento).toMatchObject({ dados: { ok: true } });
  await ciclo;
  // This is the connection of the old services. It stays open for reading but refuses writes, so a
  // late answer can't reach the new company's data.
  expect(() => banco.exec('DELETE FROM produto')).toThrow('readonly');
  await abrir();
  expect(processo.ctx!.organizacaoId).toBe('org-2');
  expect(processo.ctx!.temCatalogoLocal()).toBe(false);
});

test('keeps the sale that was open when the terminal was paired anew', async () => {
  await parear(CODIGO_DE_PAREAMENTO);
  await abrir();
  const { banco, sessao, caixa, venda } = processo.ctx!;
  // Brings the operator who logs in and the product that is sold.
  aplicarSeed(banco);
  sessao.entrar(1, '7351');
  await caixa.abrir(0);
  expect(await venda.lancarEntrada('1')).toMatchObject({ ok: true });

  // The open sale is stored before the new identity is written, so after the restart it appears as
  // a saved order with its one item.
  expect(await parear(retaguarda.terminais.novoCodigo())).toMatchObject({ dados: { ok: true } });
  await reabriu();
  await abrir();
  expect(processo.ctx!.pedidos.listar()).toMatchObject([{ status: 'SALVO', quantidadeItens: 1 }]);
});

test('opens again also when the new identity could not be written', async () => {
  await parear(CODIGO_DE_PAREAMENTO);
  await abrir();
  // Makes the write fail at the latest point: the back office has accepted the code and the
  // services are already stopped. Only a reopening gets the terminal working again.
  processo.ctx!.banco.exec('DROP TABLE terminal');
  const erro = expect.stringContaining('não pôde ser gravado');
  expect(await parear(retaguarda.terminais.novoCodigo())).toMatchObject({ dados: { ok: false, erro } });
  await reabriu();
});

test('links a counter from its first screen, and lets it choose no company of its own', async () => {
  const loja = await iniciarServidorDaLoja();
  // The 20 products and 3 operators in the linking message below are counted from this seed.
  aplicarSeed(loja.banco);
  await abrir('BALCAO');
  expect(await pedir(CANAIS.identidadeEstado)).toMatchObject({ dados: { fase: 'LIGAR_BALCAO' } });
  // Without services the channel itself fails, so the answer has "falha" instead of "dados".
  expect(await pedir(CANAIS.conexaoLer)).toEqual({
    falha: 'Este programa ainda não está ligado a uma loja.',
  });
  expect(await pedir(CANAIS.balcaoTestarLigacao, loja.url, CHAVE_DA_LOJA)).toMatchObject({
    dados: { dados: { mensagem: 'Caixa do balcão encontrado: Caixa do balcão.' } },
  });
  expect(await pedir(CANAIS.balcaoLigar, loja.url, CHAVE_DA_LOJA, 'Frente')).toMatchObject({
    dados: { dados: { mensagem: 'Ligado ao Caixa do balcão: 20 produto(s) e 3 operador(es). Reabrindo...' } },
  });

  await abrir('BALCAO');
  const estado = { conectado: true, nome: 'FRENTE', servidor: 'Caixa do balcão' };
  const avisos = () => plataforma.janela!.avisos.map(aviso => aviso.slice(1));
  // Matching arrays also compares their length, so exactly one notice may have arrived by then.
  await vi.waitFor(() => expect(avisos()).toMatchObject([[CANAIS.balcaoLojaMudou, estado]]), 10_000);
  expect(await pedir(CANAIS.conexaoLer)).toMatchObject({
    dados: { status: 'CONECTADO', terminal: 'FRENTE' },
  });
  expect(await pedir(CANAIS.conexaoTrocarDeLoja)).toMatchObject({
    dados: { erro: 'O balcão não tem empresa própria: escolha outro caixa do balcão.' },
  });
  // The counter has to stop before its store server closes. The stops in afterEach then find
  // nothing left to do.
  await processo.paradas.parar();
  await loja.fechar();
});
