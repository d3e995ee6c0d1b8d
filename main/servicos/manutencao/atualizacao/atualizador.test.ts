/*
 * Runs the real updater against a test feed and a temporary folder. Each test publishes a release,
 * asks for a check, and then looks at the events, the files on disk and the requests the feed
 * received. A check answers while the download is still going on, so the outcome of a download is
 * polled for, whereas a refused entry rejects the check itself.
 */
import { generateKeyPairSync } from 'node:crypto';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type FeedDeTeste, iniciarFeed } from '../../../../testes/atualizacao/feed';
import { sistema } from '../../../plataforma/sistema';
import { Atualizador } from './atualizador';
import { ehMaisNova } from './versoes';

const INSTALADOR = 'trelvo-mercado-1.10.0-setup.exe';

let feed: FeedDeTeste;
let pasta: string;
let eventos: unknown[][];
beforeEach(async () => {
  feed = await iniciarFeed();
  // The last folder is not created here, so its absence later proves that nothing was written. Its
  // parent exists and is what the clean-up removes.
  pasta = path.join(mkdtempSync(path.join(tmpdir(), 'pdv-atualizador-')), 'baixadas');
  eventos = [];
});
afterEach(async () => {
  await feed.fechar();
  rmSync(path.dirname(pasta), { recursive: true, force: true });
});

function criar(chavePublica = feed.chavePublica): Atualizador {
  const atualizador = new Atualizador({
    programa: 'trelvo-mercado',
    versaoInstalada: '1.9.2',
    chavePublica,
    pasta,
    executar: sistema.instalar,
  });
  atualizador.definirFeed(feed.url);
  const anotar =
    (nome: string) =>
    (...dados: unknown[]) =>
      void eventos.push([nome, ...dados]);
  atualizador.ouvir({
    disponivel: anotar('disponivel'),
    emDia: anotar('emDia'),
    progresso: anotar('progresso'),
    baixada: anotar('baixada'),
    erro: erro => void eventos.push(['erro', (erro as Error).message]),
  });
  return atualizador;
}
const ultimo = () => eventos.at(-1);

test.skipIf(process.platform === 'win32')('brings a newer release once, and runs its set-up', async () => {
  const rastro = path.join(path.dirname(pasta), 'rastro');
  // The script writes its arguments to a second name and then renames it, so that once rastro
  // exists it is complete and can be read.
  feed.publicar('1.10.0', `#!/bin/sh\necho "$@" > ${rastro}.novo && mv ${rastro}.novo ${rastro}\n`);
  const atualizador = criar();
  expect(await atualizador.verificar()).toEqual({ versao: '1.10.0' });
  await expect.poll(ultimo).toEqual(['baixada', '1.10.0']);
  expect(eventos).toEqual([
    ['disponivel', '1.10.0'],
    ['progresso', 100],
    ['baixada', '1.10.0'],
  ]);
  await atualizador.instalar(false);
  await expect.poll(() => existsSync(rastro)).toBe(true);
  expect(readFileSync(rastro, 'utf8')).toBe('/S /SEMABRIR\n');

  // The program opened again, as after a power cut: the set-up is still there.
  eventos = [];
  // A new updater remembers no download, but finds the file on disk with the signed size and hash.
  // It therefore tells baixada alone, and the set-up has still been requested just once.
  await criar().verificar();
  await expect.poll(ultimo).toEqual(['baixada', '1.10.0']);
  expect([eventos.length, feed.pedidos.filter(nome => nome === INSTALADOR).length]).toEqual([1, 1]);
});

test('runs nothing that changed since it was signed', async () => {
  feed.publicar('1.10.0', 'instalador');
  const atualizador = criar();
  await atualizador.verificar();
  await expect.poll(ultimo).toEqual(['baixada', '1.10.0']);
  writeFileSync(path.join(pasta, INSTALADOR), 'outra coisa');
  await expect(atualizador.instalar(true)).rejects.toThrow('O instalador baixado não está mais como veio.');
  await atualizador.verificar();
  // The last event is already a baixada from the first download, so polling for that would pass
  // too early; the content of the file shows that the second one is done.
  await expect.poll(() => readFileSync(path.join(pasta, INSTALADOR), 'utf8')).toBe('instalador');
});

// The signed content, instalador, has 10 bytes. The first case also has 10 and fails by its hash,
// the second has 5 and fails by its size, and the third has 15 and is cut off while it arrives.
test.each([
  ['trocado!!!', 'O instalador recebido não é o que foi assinado.'],
  ['curto', 'O instalador recebido não é o que foi assinado.'],
  ['comprido demais', 'O instalador recebido é maior do que o anunciado.'],
])('keeps nothing of a set-up that arrives as %j', async (conteudo, erro) => {
  feed.publicar('1.10.0', 'instalador');
  feed.arquivos.set(INSTALADOR, conteudo);
  await criar().verificar();
  await expect.poll(ultimo).toEqual(['erro', erro]);
  expect(readdirSync(pasta)).toEqual([]);
});

test('refuses a release of anybody else, and every one without a key', async () => {
  const { privateKey } = generateKeyPairSync('ed25519');
  feed.publicar('1.10.0', 'x', privateKey.export({ type: 'pkcs8', format: 'pem' }).toString());
  await expect(criar().verificar()).rejects.toThrow('não está assinada por quem faz este programa');
  // The counters' program, put into the registers' folder.
  feed.publicar('1.10.0', 'x', undefined, 'trelvo-balcao');
  await expect(criar().verificar()).rejects.toThrow('é de outro programa: trelvo-balcao-1.10.0-setup.exe.');
  feed.publicar('1.10.0', 'x');
  await expect(criar('').verificar()).rejects.toThrow('feito sem a chave');
  feed.arquivos.clear();
  await expect(criar().verificar()).rejects.toThrow('O servidor de atualizações respondeu 404.');
  await feed.fechar();
  await expect(criar().verificar()).rejects.toThrow('Sem conexão com o servidor de atualizações.');
  expect(() => criar().definirFeed('canal/estavel/')).toThrow('não é válido');
  // All these refusals happen before a download could begin: they reach the caller as errors, with
  // no event and no folder.
  expect([eventos, existsSync(pasta)]).toEqual([[], false]);
});

test.each([
  ['1.9.2', { versao: '1.9.2' }],
  ['1.9.1', null],
])('never goes back: %s', async (versao, resposta) => {
  feed.publicar(versao, 'instalador');
  expect(await criar().verificar()).toEqual(resposta);
  // One request means that the entry was read and the set-up left alone. An equal version is still
  // answered; an older one gives null.
  expect([eventos, feed.pedidos.length]).toEqual([[['emDia', versao]], 1]);
});

test('orders versions by their numbers, and a trial before its release', () => {
  const ordem = ['1.9.2', '1.10.0-beta.2', '1.10.0-beta.10', '1.10.0', '1.10.1', '2.0.0'];
  for (const [posicao, versao] of ordem.entries()) {
    // Each version must be newer than exactly those before it, and not than itself. For
    // 1.10.0-beta.10 these are 1.9.2 and 1.10.0-beta.2, which comparing as text would get wrong.
    expect(ordem.filter(outra => ehMaisNova(versao, outra))).toEqual(ordem.slice(0, posicao));
  }
});
