import { execFileSync, spawn } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { variantes } from '../../ferramentas/instalador/edicoes';
import { empacotar } from '../../ferramentas/instalador/empacotar';
import { montarPrograma } from '../../ferramentas/instalador/montar';
import { abrirBanco } from '../../main/dados/conexao';
import { garantirIdentidade } from '../../main/servicos/identidade/identidade';
import { iniciarPonte } from './ponte';

const pasta = mkdtempSync(path.join(tmpdir(), 'pdv-instalador-'));
const discoC = path.join(pasta, 'wine/drive_c');
const usuario = path.join(discoC, 'users', process.env.USER ?? 'root');
const instalados = path.join(usuario, 'AppData/Local/Programs');
const menu = path.join(usuario, 'AppData/Roaming/Microsoft/Windows/Start Menu/Programs');
let ponte: Awaited<ReturnType<typeof iniciarPonte>>;
let ambiente: NodeJS.ProcessEnv;

const wine = (...argumentos: string[]) =>
  new Promise<number | null>(resolver => {
    spawn('wine', argumentos, { env: ambiente, stdio: 'ignore' }).once('exit', resolver);
  });
const compilar = (fonte: string, destino: string, ...opcoes: string[]) =>
  execFileSync('x86_64-w64-mingw32-gcc', [
    '-O2',
    '-s',
    '-o',
    destino,
    path.join(import.meta.dirname, fonte),
    ...opcoes,
  ]);

async function fazerInstalador(arquivo: string, versao: string): Promise<string> {
  const variante = variantes('trelvo-mercado').find(uma => uma.arquivo === arquivo)!;
  return empacotar(variante, {
    versao,
    enderecoRetaguarda: '',
    programa: path.join(pasta, 'programa'),
    saida: pasta,
    feed: '',
    chave: '',
    assinador: '',
    compressao: 'zlib',
  });
}

beforeAll(async () => {
  ambiente = {
    ...process.env,
    WINEPREFIX: path.join(pasta, 'wine'),
    WINEDEBUG: '-all',
    WINEDLLOVERRIDES: 'bcryptprimitives=n;mscoree,mshtml,winemenubuilder.exe=',
  };
  await wine('wineboot', '-i');
  await wine('winecfg', '-v', 'win10');
  // The desktop of a new disk is the one of this computer.
  rmSync(path.join(usuario, 'Desktop'), { recursive: true });
  mkdirSync(path.join(usuario, 'Desktop'));
  compilar(
    'bcryptprimitives.c',
    path.join(discoC, 'windows/system32/bcryptprimitives.dll'),
    '-shared',
    '-ladvapi32',
  );
  const edge = path.join(discoC, 'Program Files (x86)/Microsoft/Edge/Application');
  mkdirSync(edge, { recursive: true });
  compilar('navegador.c', path.join(edge, 'msedge.exe'), '-lws2_32');
  ponte = await iniciarPonte(discoC);
  ambiente.PONTE = String(ponte.porta);
  await montarPrograma(path.join(pasta, 'programa'));
});
afterAll(async () => {
  ponte?.fechar();
  await new Promise(resolver =>
    spawn('wineserver', ['-k'], { env: ambiente }).once('exit', resolver).once('error', resolver),
  );
  rmSync(pasta, { recursive: true, force: true, maxRetries: 5 });
});

test('installs, opens from the menu, updates during use, and finds the data of the shop again after a removal', async () => {
  const caixa = path.join(instalados, 'Trelvo Mercado');
  expect(await wine(await fazerInstalador('trelvo-mercado', '1.0.0'), '/S')).toBe(0);
  await wine('start', '/unix', path.join(menu, 'Trelvo Mercado.lnk'));
  await expect.poll(() => ponte.vistas(), { timeout: 60_000 }).toEqual(['PDV TRELVO 1.0.0: PAREAMENTO']);

  // Another edition stands beside it.
  expect(await wine(await fazerInstalador('trelvo-balcao', '1.0.0'), '/S')).toBe(0);
  await wine('start', '/unix', path.join(menu, 'Trelvo Balcao.lnk'));
  const balcao = 'PDV TRELVO Balcão 1.0.0: LIGAR_BALCAO';
  await expect.poll(() => ponte.vistas(), { timeout: 60_000 }).toContain(balcao);

  const novo = await fazerInstalador('trelvo-mercado', '1.0.1');
  expect(await wine(novo, '/S')).toBe(0);
  await expect
    .poll(() => ponte.vistas(), { timeout: 60_000 })
    .toEqual(['PDV TRELVO 1.0.1: PAREAMENTO', balcao]);

  const dados = path.join(usuario, 'AppData/Roaming/trelvo-mercado/dados/pdv.sqlite');
  expect(await wine(path.join(caixa, 'desinstalar.exe'), '/S')).toBe(0);
  await expect.poll(() => existsSync(caixa), { timeout: 60_000 }).toBe(false);
  expect(ponte.vistas()).toEqual([balcao]);

  // A register that was paired goes on as itself, with all of its services.
  const banco = abrirBanco(dados);
  garantirIdentidade(banco, true);
  banco.close();
  expect(await wine(novo, '/S')).toBe(0);
  await wine('start', '/unix', path.join(menu, 'Trelvo Mercado.lnk'));
  await expect.poll(() => ponte.vistas(), { timeout: 60_000 }).toEqual(['PDV TRELVO 1.0.1: PRONTO', balcao]);
});

test('tells which printer Windows does not have', async () => {
  const ajudante = path.join(pasta, 'programa/recursos/impressora.exe');
  const documento = path.join(pasta, 'documento.prn');
  writeFileSync(documento, 'oi');
  const env = { ...ambiente, PDV_IMPRESSORA: 'Térmica "1"', PDV_ARQUIVO: `Z:${documento}` };
  const processo = spawn('wine', [ajudante, 'PDV'], { env });
  let erros = '';
  processo.stderr.on('data', dados => {
    erros += dados;
  });
  expect(await new Promise(resolver => processo.once('close', resolver))).toBe(1);
  expect(erros).toContain('Impressora nao encontrada no Windows: Térmica "1"');
  expect(readFileSync(documento, 'utf8')).toBe('oi');
});
