// Node's own modules alone: this runs before anything is installed.
import { spawnSync } from 'node:child_process';
import { existsSync, readdirSync, readFileSync, rmSync, statSync, utimesSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { acharNavegador, noCaminho } from '../main/plataforma/achar-navegador.mjs';

export const RAIZ = dirname(dirname(fileURLToPath(import.meta.url)));
const PROGRAMA = join(RAIZ, 'dist/main/index.js');
const FONTES = ['compartilhado', 'main', 'renderer', 'vite.config.ts', 'package.json', 'package-lock.json'];

/** Debian's packages, each with a file that shows it is there. */
const PACOTES = [
  { pacote: 'chromium', pronto: () => acharNavegador() !== null },
  { pacote: 'fonts-liberation', pronto: () => existsSync('/usr/share/fonts/truetype') },
];
const PACOTES_DOS_TESTES = [
  { pacote: 'xvfb', pronto: () => noCaminho('Xvfb') !== null },
  { pacote: 'cups', pronto: () => existsSync('/usr/sbin/cupsd') },
  { pacote: 'printer-driver-cups-pdf', pronto: () => existsSync('/usr/lib/cups/backend/cups-pdf') },
  { pacote: 'poppler-utils', pronto: () => noCaminho('pdftotext') !== null },
  { pacote: 'libxml2-utils', pronto: () => noCaminho('xmllint') !== null },
  { pacote: 'xmlsec1', pronto: () => noCaminho('xmlsec1') !== null },
];

/**
 * Brings the tree to where the program, and with `testes` its tests, can run. Quick when all is in place.
 * @param {{ testes?: boolean }} [opcoes]
 */
export function preparar({ testes = false } = {}) {
  instalarDependencias();
  instalarPacotes(testes ? [...PACOTES, ...PACOTES_DOS_TESTES] : PACOTES);
  if (acharNavegador() === null) {
    encerrar(
      'Falta um navegador para a janela: instale o Chromium, o Chrome ou o Edge, ou informe o caminho em PDV_NAVEGADOR.',
    );
  }
  construir();
}

export function instalarDependencias() {
  if (!dependenciasEmDia()) {
    console.log('Instalando as dependências...');
    executar('npm', ['ci', '--no-audit', '--no-fund']);
  }
  if (!bancoCarrega()) executar('npm', ['rebuild', 'better-sqlite3']);
}

/** Compares what npm wrote down as installed with the lock file, whoever ran npm last. */
function dependenciasEmDia() {
  const instaladas = lerPacotes('node_modules/.package-lock.json');
  if (!instaladas) return false;
  return Object.entries(lerPacotes('package-lock.json') ?? {}).every(
    ([caminho, pacote]) =>
      caminho === '' ||
      instaladas[caminho]?.version === pacote.version ||
      (pacote.optional && !instaladas[caminho]),
  );
}

/**
 * @param {string} arquivo
 * @returns {Record<string, { version?: string, optional?: boolean }> | null}
 */
function lerPacotes(arquivo) {
  try {
    return JSON.parse(readFileSync(join(RAIZ, arquivo), 'utf8')).packages;
  } catch {
    return null;
  }
}

/** A native module built for another Node.js version doesn't load. */
function bancoCarrega() {
  try {
    createRequire(import.meta.url)('better-sqlite3/build/Release/better_sqlite3.node');
    return true;
  } catch {
    return false;
  }
}

/** @param {typeof PACOTES} pacotes */
function instalarPacotes(pacotes) {
  if (process.platform !== 'linux') return;
  const faltam = pacotes.filter(({ pronto }) => !pronto()).map(({ pacote }) => pacote);
  if (faltam.length === 0) return;
  if (!existsSync('/etc/debian_version') || process.getuid?.() !== 0) {
    console.log(
      `Falta instalar: ${faltam.join(', ')} (no Debian: sudo apt-get install ${faltam.join(' ')}).`,
    );
    return;
  }
  console.log(`Instalando ${faltam.join(', ')}...`);
  const ambiente = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  executar('apt-get', ['update', '-qq'], ambiente);
  executar('apt-get', ['install', '-y', '-qq', '-o', 'DPkg::Lock::Timeout=300', ...faltam], ambiente);
}

function construir() {
  const inicio = new Date();
  const feito = existsSync(PROGRAMA) ? statSync(PROGRAMA).mtimeMs : 0;
  if (FONTES.every(fonte => maisNovo(join(RAIZ, fonte)) < feito)) return;
  rmSync(PROGRAMA, { force: true });
  const vite = join(RAIZ, 'node_modules/vite/bin/vite.js');
  // Asked for by the tests, it would build the page with the checks that only developers need.
  executar(process.execPath, [vite, 'build', '--logLevel', 'warn'], {
    ...process.env,
    NODE_ENV: 'production',
  });
  // A source saved while the build ran has to count as newer.
  utimesSync(PROGRAMA, inicio, inicio);
}

/**
 * @param {string} caminho
 * @returns {number}
 */
function maisNovo(caminho) {
  const { mtimeMs } = statSync(caminho);
  if (!statSync(caminho).isDirectory()) return mtimeMs;
  const dentro = readdirSync(caminho).filter(nome => !/\.test\.tsx?$/.test(nome));
  return Math.max(mtimeMs, ...dentro.map(nome => maisNovo(join(caminho, nome))));
}

/**
 * @param {string} comando
 * @param {string[]} argumentos
 * @param {NodeJS.ProcessEnv} [env]
 */
function executar(comando, argumentos, env = process.env) {
  // npm is a command script on Windows, which only a shell starts; Node.js warns of arguments given beside that.
  const shell = process.platform === 'win32' && comando === 'npm';
  const [programa, resto] = shell ? [[comando, ...argumentos].join(' '), []] : [comando, argumentos];
  const { status, error } = spawnSync(programa, resto, { cwd: RAIZ, stdio: 'inherit', env, shell });
  if (status !== 0)
    encerrar(`Falhou: ${comando} ${argumentos.join(' ')}${error ? ` (${error.message})` : ''}`);
}

/**
 * @param {string} mensagem
 * @returns {never}
 */
function encerrar(mensagem) {
  console.error(mensagem);
  process.exit(1);
}
