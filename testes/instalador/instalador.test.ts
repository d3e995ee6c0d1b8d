/*
 * Builds real Windows set-ups, runs them under wine on a temporary disk, and drives the installed
 * program as an operator would. The first three tests depend on their order: the first leaves a
 * paired register open, the second updates it to 2.0.2, and the third sells on it. They share the
 * disk, the shop's devices, the bridge that shows the windows, and `ambiente`, from which each
 * wine process gets its variables. Building a set-up also renews the folder that the update feed
 * serves.
 */
import { execFileSync, spawn } from 'node:child_process';
import { generateKeyPairSync } from 'node:crypto';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import { variantes } from '../../ferramentas/instalador/edicoes';
import { empacotar } from '../../ferramentas/instalador/empacotar';
import { montarPrograma } from '../../ferramentas/instalador/montar';
import { abrirBanco } from '../../main/dados/conexao';
import { acharFormulario } from '../../main/hardware/formularios';
import { ARQUIVO_DO_FEED } from '../../main/servicos/manutencao/atualizacao/entrada-do-feed';
import { iniciarImpressoraDoSistema } from '../apoio/impressora-do-sistema';
import { criarTeclado } from '../apoio/teclado';
import { abrirLoja } from './loja';
import { iniciarPonte } from './ponte';

/**
 * The wine disk, the built program and the set-ups all live in here, so removing this folder at
 * the end clears them away.
 */
const pasta = mkdtempSync(path.join(tmpdir(), 'pdv-instalador-'));
const discoC = path.join(pasta, 'wine/drive_c');
const usuario = path.join(discoC, 'users', process.env.USER ?? 'root');
const instalados = path.join(usuario, 'AppData/Local/Programs');
const menu = path.join(usuario, 'AppData/Roaming/Microsoft/Windows/Start Menu/Programs');
/**
 * The paths asked of the feed, in order; the update test counts them to know how often a program
 * has looked for updates.
 */
const pedidos: string[] = [];
/** The folder that the set-ups are built into, as it stands. */
const feed = createServer((pedido, resposta) => {
  pedidos.push(pedido.url!);
  // Read anew at each request, so a set-up built during a test is on offer without a restart of
  // the server.
  resposta.end(readFileSync(path.join(pasta, 'canal/estavel', pedido.url!)));
});
let ponte: Awaited<ReturnType<typeof iniciarPonte>>;
let loja: Awaited<ReturnType<typeof abrirLoja>>;
let ambiente: NodeJS.ProcessEnv;

/**
 * Gives the exit code, or null if a signal ended the process. `ambiente` is read at each call, so
 * a variable set later reaches only the programs started after it.
 */
const wine = (...argumentos: string[]) =>
  new Promise<number | null>(resolver => {
    spawn('wine', argumentos, { env: ambiente, stdio: 'ignore' }).once('exit', resolver);
  });
/**
 * The sources lie beside this test. The options come after the source because the linker looks for
 * symbols in libraries in the order given.
 */
const compilar = (fonte: string, destino: string, ...opcoes: string[]) =>
  execFileSync('x86_64-w64-mingw32-gcc', [
    '-O2',
    '-s',
    '-o',
    destino,
    path.join(import.meta.dirname, fonte),
    ...opcoes,
  ]);

/**
 * One key for the whole run, so that all set-ups built here, old and new, share it.
 */
const chave = generateKeyPairSync('ed25519').privateKey.export({ type: 'pkcs8', format: 'pem' }).toString();
async function fazerInstalador(arquivo: string, versao: string): Promise<string> {
  const variante = variantes('trelvo-mercado').find(uma => uma.arquivo === arquivo)!;
  return empacotar(variante, {
    versao,
    enderecoRetaguarda: '',
    programa: path.join(pasta, 'programa'),
    saida: pasta,
    feed: '',
    chave,
    assinador: '',
    compressao: 'zlib',
  });
}

beforeAll(async () => {
  // `n` makes wine load the DLL compiled below in place of its own. The empty entry turns the
  // others off: without it wine may ask to install Mono and Gecko, and would write shortcuts into
  // the menus of this computer.
  ambiente = {
    ...process.env,
    WINEPREFIX: path.join(pasta, 'wine'),
    WINEDEBUG: '-all',
    WINEDLLOVERRIDES: 'bcryptprimitives=n;mscoree,mshtml,winemenubuilder.exe=',
  };
  // Creates the disk, so it must end before anything is put into its folders.
  await wine('wineboot', '-i');
  await wine('winecfg', '-v', 'win10');
  // The desktop of a new disk is the one of this computer.
  rmSync(path.join(usuario, 'Desktop'), { recursive: true });
  // The removal above takes away the link, not what it points to. A real folder in its place keeps
  // shortcuts inside the temporary disk.
  mkdirSync(path.join(usuario, 'Desktop'));
  compilar(
    'bcryptprimitives.c',
    path.join(discoC, 'windows/system32/bcryptprimitives.dll'),
    '-shared',
    '-ladvapi32',
  );
  compilar('mode.c', path.join(discoC, 'windows/system32/mode.com'));
  const edge = path.join(discoC, 'Program Files (x86)/Microsoft/Edge/Application');
  mkdirSync(edge, { recursive: true });
  // Stands at the usual path of Edge.
  compilar('navegador.c', path.join(edge, 'msedge.exe'), '-lws2_32');
  // The bridge comes before any installed program starts, since its port has to be in their
  // environment as PONTE.
  ponte = await iniciarPonte(discoC);
  ambiente.PONTE = String(ponte.porta);
  // Needs the finished disk: it links serial ports into it and writes certificates to its
  // registry.
  loja = await abrirLoja(path.join(pasta, 'wine'), wine);
  // Wine refuses a connection that is to be kept alive before it stands, as those of `fetch` are.
  const remendo = path.join(pasta, 'remendo.cjs');
  writeFileSync(remendo, "require('net').Socket.prototype.setKeepAlive = function () { return this; };");
  // wine shows the root of this computer as drive Z:, so a path from here only needs that prefix
  // to be found from inside.
  ambiente.NODE_OPTIONS = `--require=Z:${remendo}`;
  await new Promise<void>(pronto => feed.listen(0, '127.0.0.1', pronto));
  // Each set-up is packed from this folder, so it has to be complete before the first test.
  await montarPrograma(path.join(pasta, 'programa'));
});
afterAll(async () => {
  // Both may be unset if the preparation failed early; the rest of the clean-up must still run.
  ponte?.fechar();
  await loja?.fechar();
  feed.close();
  // Ends the processes still running on this disk, which could otherwise write to the folder while
  // it is removed. An error counts as done too, so a missing wineserver does not hang the
  // clean-up.
  await new Promise(resolver =>
    spawn('wineserver', ['-k'], { env: ambiente }).once('exit', resolver).once('error', resolver),
  );
  rmSync(pasta, { recursive: true, force: true, maxRetries: 5 });
});

test('installs, opens from the menu, updates during use, and finds the data of the shop again after a removal', async () => {
  const caixa = path.join(instalados, 'Trelvo Mercado');
  expect(await wine(await fazerInstalador('trelvo-mercado', '1.0.0'), '/S')).toBe(0);
  await wine('start', '/unix', path.join(menu, 'Trelvo Mercado.lnk'));
  // `start` returns before the window has said who it is, so the windows are polled.
  await expect.poll(() => ponte.vistas(), { timeout: 60_000 }).toEqual(['PDV TRELVO 1.0.0: PAREAMENTO']);

  // Another edition stands beside it.
  expect(await wine(await fazerInstalador('trelvo-balcao', '1.0.0'), '/S')).toBe(0);
  await wine('start', '/unix', path.join(menu, 'Trelvo Balcao.lnk'));
  const balcao = 'PDV TRELVO Balcão 1.0.0: LIGAR_BALCAO';
  await expect.poll(() => ponte.vistas(), { timeout: 60_000 }).toContain(balcao);

  const novo = await fazerInstalador('trelvo-mercado', '1.0.1');
  // The update that a closed program left behind finds it open again, perhaps with a sale.
  const deixada = wine(novo, '/S', '/SEMABRIR');
  // The folder `novo` shows that the first set-up is at work, so the second one really meets it
  // halfway.
  await expect.poll(() => existsSync(path.join(caixa, 'novo')), { timeout: 60_000 }).toBe(true);
  const pedida = wine(novo, '/S');
  // Both run side by side and differ in their end: the one with /SEMABRIR gives up on the open
  // program with code 2, the plain one replaces it and returns 0.
  expect([await deixada, await pedida]).toEqual([2, 0]);
  // The whole list is compared, which also proves that the other edition stayed open at its
  // version.
  await expect
    .poll(() => ponte.vistas(), { timeout: 60_000 })
    .toEqual(['PDV TRELVO 1.0.1: PAREAMENTO', balcao]);

  // Lies outside the folder of the program, which is why it can outlive the removal.
  const dados = path.join(usuario, 'AppData/Roaming/trelvo-mercado/dados/pdv.sqlite');
  expect(await wine(path.join(caixa, 'desinstalar.exe'), '/S')).toBe(0);
  // The uninstaller may return before the folder is gone, so its end is polled.
  await expect.poll(() => existsSync(caixa), { timeout: 60_000 }).toBe(false);
  expect(ponte.vistas()).toEqual([balcao]);

  // A register that was paired goes on as itself, with all of its services.
  const banco = abrirBanco(dados);
  loja.ligarCaixa(banco);
  // Closed before the program is installed and opened again, so that this process no longer holds
  // the file.
  banco.close();
  expect(await wine(novo, '/S')).toBe(0);
  await wine('start', '/unix', path.join(menu, 'Trelvo Mercado.lnk'));
  await expect.poll(() => ponte.vistas(), { timeout: 60_000 }).toEqual(['PDV TRELVO 1.0.1: PRONTO', balcao]);
});

test('updates itself from its feed, and goes on with the program it has where that fails', async () => {
  const caixa = path.join(instalados, 'Trelvo Mercado');
  // Joined into one string, so `toContain` can look for one window whatever else is open.
  const vistas = () => ponte.vistas().join();
  // Counts requests for the feed file alone; downloads of a set-up are in `pedidos` too.
  const procuras = () => pedidos.filter(nome => nome === `/${ARQUIVO_DO_FEED}`).length;
  ambiente.PDV_FEED_ATUALIZACAO = `http://127.0.0.1:${(feed.address() as AddressInfo).port}/`;
  const atual = await fazerInstalador('trelvo-mercado', '2.0.0');
  // Built after 2.0.0, so the feed already offers this one when the older set-up is run.
  await fazerInstalador('trelvo-mercado', '2.0.1');
  // The register of the test before goes on in this one.
  expect(await wine(atual, '/S')).toBe(0);
  // In the way of the old program, which has to make room for the new one.
  writeFileSync(path.join(caixa, 'antigo'), '');
  // No shortcut is started here: the set-up itself has to open the program again.
  await expect.poll(vistas, { timeout: 60_000 }).toContain('PDV TRELVO 2.0.0: PRONTO');
  // A program asks soon after its start, and then not for hours: the second time it has opened again.
  await expect.poll(procuras, { timeout: 180_000 }).toBe(2);
  expect(vistas()).toContain('PDV TRELVO 2.0.0: PRONTO');
  // The sales need the room.
  expect(existsSync(path.join(caixa, 'novo'))).toBe(false);

  // With the obstacle gone the same update path can succeed, now towards 2.0.2.
  rmSync(path.join(caixa, 'antigo'));
  await fazerInstalador('trelvo-mercado', '2.0.2');
  const programa = path.join(caixa, 'programa');
  // Closes the running program through its own command line. The new start from the menu then
  // makes it ask the feed at once instead of hours later.
  await wine(path.join(programa, 'pdv.exe'), `Z:${path.join(programa, 'dist/main/index.js')}`, '--fechar');
  await wine('start', '/unix', path.join(menu, 'Trelvo Mercado.lnk'));
  await expect.poll(vistas, { timeout: 180_000 }).toContain('PDV TRELVO 2.0.2: PRONTO');
});

test('sells what the scale on a serial port weighs, and prints the receipt on another', async () => {
  // The register of the tests before, whose operators came through the antivirus.
  const pagina = await ponte.pagina('PDV TRELVO 2.0.2: PRONTO');
  const { apertar, digitar, ver, abrirCaixa } = await criarTeclado({ pagina });
  await ver('PDV atualizado');
  await apertar('Enter');
  // Keys go to whatever has the focus; typed before a field has it, they would be lost.
  await pagina.waitForFunction(() => document.activeElement?.tagName === 'INPUT');
  await abrirCaixa();
  await ver('Venda vazia');
  await digitar('13');
  await ver('Peso: Banana Prata');
  // Asks the scale on COM8 for the weight, which then has to appear on the receipt as well.
  await apertar('F8');
  await ver('Peso lido: 1,250 kg');
  await apertar('F5');
  await ver('Formas de pagamento');
  await digitar('1');
  await digitar('50');
  await ver('Finalização da venda');
  await apertar('Enter');
  const { impressora } = loja;
  // A receipt counts as a document only after its cut has come through the serial line, hence the
  // wait. The pattern allows any number of spaces between the columns.
  await expect
    .poll(() => impressora.documentos().join(), { timeout: 60_000 })
    .toMatch(/Banana Prata +1,250 KG/);
});

test('tells which printer Windows does not have', async () => {
  const ajudante = path.join(pasta, 'programa/recursos/impressora.exe');
  const documento = path.join(pasta, 'documento.prn');
  writeFileSync(documento, 'oi');
  // The accent and the quotes in the name have to survive the way through the environment and back
  // in the message.
  const env = { ...ambiente, PDV_IMPRESSORA: 'Térmica "1"', PDV_ARQUIVO: `Z:${documento}` };
  const processo = spawn('wine', [ajudante, 'PDV'], { env });
  let erros = '';
  processo.stderr.on('data', dados => {
    erros += dados;
  });
  // `close` comes after the error stream has ended, unlike `exit`, so `erros` is complete when it
  // is checked.
  expect(await new Promise(resolver => processo.once('close', resolver))).toBe(1);
  expect(erros).toContain('Impressora nao encontrada no Windows: Térmica "1"');
  // A failed print must leave the document as it was.
  expect(readFileSync(documento, 'utf8')).toBe('oi');
});

test('finds the form of a size among those of a printer', async () => {
  const ajudante = path.join(pasta, 'ajudante');
  const programa = path.join(pasta, 'programa/recursos/impressora.exe');
  // Through a file: wine's own services hold on to a pipe for seconds.
  const lista = path.join(pasta, 'formularios');
  const roteiro = `WINEPREFIX='${ambiente.WINEPREFIX}' WINEDEBUG=-all wine '${programa}' "$@" > ${lista} 2>&1`;
  // Takes the place of the helper program: it passes its arguments on to wine and prints the list
  // only if that run succeeded. It needs the execute bit to be started directly.
  writeFileSync(ajudante, `#!/bin/sh\n${roteiro} && cat ${lista}`, { mode: 0o755 });
  const impressora = await iniciarImpressoraDoSistema('Matricial', '680 397');
  // Registered before the expectations, so the printer is stopped even when one of them fails.
  onTestFinished(impressora.parar);
  // 240 by 140 mm, the same sheet as the printer's 680 by 397 when read as points of 1/72 inch:
  // 680 / 72 × 25.4 is about 240.
  const folha = { larguraMicrometros: 240_000, alturaMicrometros: 140_000 };
  const outra = { ...folha, alturaMicrometros: 150_000 };
  // The first program waits until wine has started, which may outlast the helper's limit.
  await wine(programa);
  // By this number Windows knows the A5 whose place it takes.
  expect(await acharFormulario(impressora.nome, folha, ajudante)).toBe(11);
  // Three results are told apart: a number for a form that exists, 'FALTA' for a printer without
  // that size, and null for a printer that is not there.
  expect(await acharFormulario(impressora.nome, outra, ajudante)).toBe('FALTA');
  expect(await acharFormulario('Térmica "1"', folha, ajudante)).toBeNull();
});
