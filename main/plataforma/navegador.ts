import { type ChildProcess, spawn } from 'node:child_process';
import { rmSync } from 'node:fs';
import path from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { setTimeout } from 'node:timers/promises';
import type { Browser, Page } from 'puppeteer-core';
import { limitarTempo } from '../util/tempo-limite';
import { acharNavegador } from './achar-navegador.mjs';
import { transportePorPipes } from './transporte';

/** What keeps an installed browser silent: no first screens, no updates, no calls to its maker's hosts. */
const CALADO = [
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--disable-extensions',
  '--disable-default-apps',
  '--disable-breakpad',
  '--disable-client-side-phishing-detection',
  '--disable-features=Translate,MediaRouter,OptimizationHints,AcceptCHFrame,msForceBrowserSignIn',
  '--disable-search-engine-choice-screen',
  '--hide-crash-restore-bubble',
  '--noerrdialogs',
  '--metrics-recording-only',
  '--password-store=basic',
  '--disable-pinch',
  '--overscroll-history-navigation=0',
  '--lang=pt-BR',
  // On Windows it may start itself anew, without the pipes: when an administrator runs it, and Edge when the
  // system runs it in a compatibility mode.
  '--do-not-de-elevate',
  '--edge-skip-compat-layer-relaunch',
];
/** What a window opens with. No key does there what it would do in a browser. */
export const PAGINA_VAZIA =
  'data:text/html,<title>PDV</title><script>onkeydown=e=>e.preventDefault()</script>';
/** The page must go on while another window covers it: a sale's answer or a notice may arrive then. */
const SEM_PAUSA = [
  '--disable-background-timer-throttling',
  '--disable-backgrounding-occluded-windows',
  '--disable-renderer-backgrounding',
];

/** Also those that are still starting: none may outlive the program. */
const abertos = new Set<ChildProcess>();

/** Generous: an old disk takes long right after the computer started. */
const LIMITE_PARA_ABRIR_MS = 60_000;
export const ESPERA_FIM_MS = 2000;

export interface Navegador {
  processo: ChildProcess;
  navegador: Browser;
  pagina: Page;
  fim: Promise<void>;
  /** Ends it without asking the page, and waits until it is gone. */
  matar(): Promise<void>;
}

/** It ended by itself, as it also does right after an update of its own. */
export class NavegadorCaiu extends Error {
  override message = 'O navegador que mostra o PDV fechou sozinho.';
}

export function temTela(): boolean {
  return process.platform !== 'linux' || !!process.env.DISPLAY || !!process.env.WAYLAND_DISPLAY;
}

/** An installed browser under the program's control, with one page. */
export async function abrirNavegador(opcoes: {
  perfil: string;
  argumentos: string[];
  visivel: boolean;
}): Promise<Navegador> {
  const executavel = acharNavegador();
  if (!executavel) {
    throw new Error('Este computador não tem o navegador que mostra o PDV. Instale o Microsoft Edge.');
  }
  // Left by a browser that was ended at once. After the computer is renamed, the next one would take it for
  // another computer's and ask instead of opening; the program's own lock already keeps the folder to itself.
  rmSync(path.join(opcoes.perfil, 'SingletonLock'), { force: true });
  const processo = spawn(
    executavel,
    [
      '--remote-debugging-pipe',
      `--user-data-dir=${opcoes.perfil}`,
      ...CALADO,
      ...SEM_PAUSA,
      // Its own protection does not work for root; the second one silences the warning about that.
      ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
      ...(opcoes.visivel ? [] : ['--headless=new', '--hide-scrollbars', '--mute-audio']),
      ...opcoes.argumentos,
    ],
    // Of its own group, so that a Ctrl+C in the terminal leaves the closing to the program.
    {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
      detached: process.platform !== 'win32',
      windowsHide: !opcoes.visivel,
    },
  );
  abertos.add(processo);
  const fim = new Promise<void>(resolver => {
    processo.once('exit', () => resolver());
    processo.once('error', () => resolver());
  }).then(() => void abertos.delete(processo));
  const matar = () => {
    matarNavegador(processo);
    return fim;
  };
  const transporte = transportePorPipes(processo.stdio[3] as Writable, processo.stdio[4] as Readable);
  try {
    // Loaded only now: the browser starts meanwhile.
    const { default: puppeteer } = await import('puppeteer-core');
    const aberto = (async () => {
      const navegador = await puppeteer.connect({ transport: transporte, defaultViewport: null });
      const alvo = await navegador.waitForTarget(alvo => alvo.type() === 'page', { timeout: 0 });
      const pagina = await alvo.page();
      if (!pagina) throw new Error('O navegador abriu sem página.');
      return { processo, navegador, pagina, fim, matar };
    })();
    return await enquantoViver(fim, aberto);
  } catch (erro) {
    await matar();
    throw erro;
  }
}

/** The work that needs a browser, which may end or hang meanwhile. */
export async function enquantoViver<T>(fim: Promise<void>, trabalho: Promise<T>): Promise<T> {
  const caiu = fim.then(() => {
    throw new NavegadorCaiu();
  });
  caiu.catch(() => {});
  // Its pipes close a moment before it ends, and fail the work with a reason that tells nobody anything.
  const terminado = trabalho.catch(async erro => {
    await Promise.race([caiu, setTimeout(ESPERA_FIM_MS, null, { ref: false })]);
    throw erro;
  });
  const limite = 'O navegador que mostra o PDV não respondeu. Reinicie o computador.';
  return limitarTempo(Promise.race([terminado, caiu]), LIMITE_PARA_ABRIR_MS, limite);
}

export function matarNavegadores(): void {
  for (const processo of abertos) matarNavegador(processo);
}

/** With its helper processes, which would go on writing into the profile for a moment. */
function matarNavegador(processo: ChildProcess): void {
  try {
    if (process.platform === 'win32' || !processo.pid) processo.kill('SIGKILL');
    else process.kill(-processo.pid, 'SIGKILL');
  } catch {
    // All of them have ended already.
  }
}
