/*
 * Shows a tray icon through a separate program from the systray2 package and talks to it in lines
 * of JSON. criarBandeja picks the program for the platform and refuses where no icon would show.
 * abrirBandeja starts it, waits for its ready line, sends the menu and only then resolves; from
 * then on clicks arrive on the same stream.
 */
import { spawn } from 'node:child_process';
import { chmodSync, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import path from 'node:path';
import { createInterface } from 'node:readline';
import { executar, TEMPO_LIMITE_OPERACAO_MS } from '../hardware/executar';
import type { Bandeja, OpcoesBandeja } from './contrato';

const PROGRAMAS: Partial<Record<NodeJS.Platform, string>> = {
  win32: 'tray_windows_release.exe',
  darwin: 'tray_darwin_release',
  linux: 'tray_linux_release',
};

export async function criarBandeja(opcoes: OpcoesBandeja): Promise<Bandeja> {
  const programa = PROGRAMAS[process.platform];
  if (!programa || (process.platform === 'linux' && !(await areaDeTrabalhoTemBandeja())))
    throw new Error('Esta área de trabalho não mostra ícones de programas.');
  const pacote = path.dirname(createRequire(import.meta.url).resolve('systray2'));
  return abrirBandeja(path.join(pacote, 'traybin', programa), opcoes);
}

/** Without this service the icon's program runs all the same, and shows nothing. */
async function areaDeTrabalhoTemBandeja(): Promise<boolean> {
  const pergunta = ['org.freedesktop.DBus.NameHasOwner', 'string:org.kde.StatusNotifierWatcher'];
  const argumentos = ['--session', '--print-reply', '--dest=org.freedesktop.DBus', '/', ...pergunta];
  // A call that fails gives an empty text, so it counts as a desktop without the service.
  return (await executar('dbus-send', argumentos).catch(() => '')).includes('true');
}

/** The icon's program ends when its input does: however this process ends, no icon stays behind. */
export function abrirBandeja(programa: string, opcoes: OpcoesBandeja): Promise<Bandeja> {
  // Each __id is the position in opcoes.menu: a click on the second entry comes back as 1 and
  // finds opcoes.menu[1].
  const menu = {
    icon: readFileSync(opcoes.icone).toString('base64'),
    title: '',
    tooltip: opcoes.dica,
    items: opcoes.menu.map(({ texto }, posicao) => ({ title: texto, enabled: true, __id: posicao })),
  };
  try {
    // Its package carries it without the right to run.
    chmodSync(programa, 0o755);
  } catch {
    // Installed by somebody else; the start below tells whether it runs.
  }
  const filho = spawn(programa, { stdio: ['pipe', 'pipe', 'ignore'], windowsHide: true });
  return new Promise((resolver, recusar) => {
    // Tells what the end of the process means: ABRINDO rejects the promise, ABERTA calls aoSumir,
    // and in REMOVIDA the rejection reaches a promise already settled, so nothing happens.
    let situacao: 'ABRINDO' | 'ABERTA' | 'REMOVIDA' = 'ABRINDO';
    // A program that never gets ready is killed, and its close then rejects.
    const relogio = setTimeout(() => filho.kill(), TEMPO_LIMITE_OPERACAO_MS);
    // Without a listener, a write to a program that has just ended would throw and bring this
    // process down.
    filho.stdin.on('error', () => {});
    filho.once('error', recusar);
    filho.once('close', codigo => {
      clearTimeout(relogio);
      if (situacao === 'ABERTA') opcoes.aoSumir();
      else recusar(new Error(`O programa do ícone terminou com código ${codigo}.`));
    });
    createInterface(filho.stdout).on('line', linha => {
      const evento: { type: string; __id: number } = JSON.parse(linha);
      if (evento.type === 'clicked') opcoes.menu[evento.__id]?.aoEscolher();
      if (evento.type !== 'ready') return;
      clearTimeout(relogio);
      filho.stdin.write(`${JSON.stringify(menu)}\n`);
      situacao = 'ABERTA';
      resolver({
        remover() {
          // Set before the input ends, or the close that follows would be told as a vanished icon.
          situacao = 'REMOVIDA';
          filho.stdin.end();
        },
      });
    });
  });
}
