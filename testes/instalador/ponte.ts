/*
 * Carries the messages of programs under wine to a real browser outside it, and the answers back.
 * Each connection becomes a `Janela`, which first collects the browser's arguments, then starts it
 * and relays messages that end in a zero byte, changing file addresses between drive C: and the
 * folder behind it. On the way it notes the title and phase by which tests recognise a window.
 * When the connection closes, its browser is killed and its profile removed.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { type AddressInfo, createServer, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Writable } from 'node:stream';
import puppeteer from 'puppeteer-core';
import { acharNavegador } from '../../main/plataforma/achar-navegador.mjs';

/** Shows the windows of programs under wine, whose disk C is this folder, in the browser of this computer. */
export async function iniciarPonte(discoC: string) {
  const janelas = new Set<Janela>();
  const servidor = createServer(conexao => {
    const janela = new Janela(conexao, discoC);
    janelas.add(janela);
    conexao.on('error', () => {});
    conexao.on('close', () => {
      janelas.delete(janela);
      janela.fechar();
    });
  }).listen(0, '127.0.0.1');
  await new Promise(resolver => servidor.once('listening', resolver));
  return {
    porta: (servidor.address() as AddressInfo).port,
    /** Title and first answer about the terminal's identity of each window that is open. */
    vistas: () => [...janelas].map(janela => janela.vista).sort(),
    /** The page of the window that is seen so, to work it as the program's operator does. */
    pagina: (vista: string) => [...janelas].find(janela => janela.vista === vista)!.pagina(),
    fechar() {
      servidor.close();
      for (const janela of janelas) janela.fechar();
    },
  };
}

class Janela {
  private titulo = '';
  private fase = '';
  /**
   * Null while arguments are still coming in; from then on messages are relayed.
   */
  private navegador: ChildProcess | null = null;
  private readonly argumentos: string[] = [];
  private readonly perfil = mkdtempSync(path.join(tmpdir(), 'pdv-navegador-'));

  constructor(
    private readonly programa: Socket,
    private readonly discoC: string,
  ) {
    // An empty message ends the arguments and opens the browser. For example `--a`, `--b` and an
    // empty one start it with two arguments, and the fourth message is the first to be relayed.
    porMensagem(programa, mensagem => {
      if (this.navegador) this.levar(mensagem);
      else if (mensagem) this.argumentos.push(mensagem);
      else this.abrir();
    });
  }

  get vista(): string {
    return `${this.titulo}: ${this.fase}`;
  }

  async pagina() {
    // The browser writes this file into its profile because it was started with debugging port 0:
    // the port it chose on the first line, the path of its socket on the second.
    const [porta, caminho] = readFileSync(path.join(this.perfil, 'DevToolsActivePort'), 'utf8').split('\n');
    const browserWSEndpoint = `ws://127.0.0.1:${porta}${caminho}`;
    const navegador = await puppeteer.connect({ browserWSEndpoint, defaultViewport: null });
    return (await navegador.pages())[0]!;
  }

  /**
   * May run twice, once when the bridge closes and again when the connection does, so neither a
   * dead process nor a missing folder is an error.
   */
  fechar(): void {
    try {
      // The minus sign addresses the whole process group, which exists because of `detached`, so
      // the browser's child processes end too.
      if (this.navegador?.pid) process.kill(-this.navegador.pid, 'SIGKILL');
    } catch {
      // It has ended by itself.
    }
    rmSync(this.perfil, { recursive: true, force: true, maxRetries: 5 });
  }

  private abrir(): void {
    // The program names a folder by its Windows path, which means nothing to a browser out here.
    // With its own profile, `pagina` and `fechar` also know where to look.
    const argumentos = this.argumentos.map(argumento =>
      argumento.startsWith('--user-data-dir=') ? `--user-data-dir=${this.perfil}` : argumento,
    );
    // Descriptors 3 and 4 are the message pipes: `levar` writes to 3, and the answers are read
    // from 4.
    const opcoes = { stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'], detached: true } as const;
    const proprios = ['--no-sandbox', '--test-type', '--remote-debugging-port=0'];
    this.navegador = spawn(acharNavegador()!, [...proprios, ...argumentos], {
      ...opcoes,
      stdio: [...opcoes.stdio],
    });
    porMensagem(this.navegador.stdio[4] as Socket, mensagem => {
      this.programa.write(`${mensagem.replaceAll(`file://${this.discoC}/`, 'file:///C:/')}\0`);
    });
    // The browser may end while a message is being written; without a listener that error would
    // end the test process.
    this.navegador.stdio[3]!.on('error', () => {});
    // Ending the connection tells the program that its window is gone and leads to the clean-up on
    // `close`.
    this.navegador.on('exit', () => this.programa.end());
  }

  private levar(mensagem: string): void {
    // The first match stays, so a later change of title or phase does not show in `vista`.
    this.titulo ||= /PDV TRELVO[^"\\]*/.exec(mensagem)?.[0] ?? '';
    // The pattern takes quotes behind any number of backslashes, as JSON inside JSON has them:
    // both `fase":"PRONTO"` and `fase\":\"PRONTO\"` give PRONTO.
    this.fase ||= /fase\\*":\\*"(\w+)/.exec(mensagem)?.[1] ?? '';
    const entrada = this.navegador!.stdio[3] as Writable;
    entrada.write(`${mensagem.replaceAll('file:///C:/', `file://${this.discoC}/`)}\0`);
  }
}

/**
 * Splits the stream at zero bytes, since a chunk may hold several messages or part of one. If `a`,
 * zero, `b` arrives, `a` is handed on and `b` waits in `resto`. Text is decoded only once whole,
 * so a character cut between two chunks is not spoiled.
 */
function porMensagem(origem: Socket, receber: (mensagem: string) => void): void {
  let resto = Buffer.alloc(0);
  origem.on('data', (dados: Buffer) => {
    resto = Buffer.concat([resto, dados]);
    for (let fim = resto.indexOf(0); fim >= 0; fim = resto.indexOf(0)) {
      receber(resto.subarray(0, fim).toString());
      resto = resto.subarray(fim + 1);
    }
  });
}
