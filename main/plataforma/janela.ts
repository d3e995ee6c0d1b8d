/*
 * Runs one browser process as an application window that can be shown, hidden, painted, captured
 * and questioned. Showing starts the browser, takes control of its page and navigates; hiding
 * kills it, so the next showing starts from nothing. The record of the open browser is the state
 * they share: it is set just before the navigation and released before anything is killed, and a
 * notice that finds it null is dropped. Messages from the page come back as changes of state,
 * closings or answers, and a page that vanishes by itself is opened again or taken as a closing.
 */
import { setTimeout } from 'node:timers/promises';
import type { Page } from 'puppeteer-core';
import type { DecisaoDeFechamento, Janela, OpcoesJanela, Pergunta } from './contrato';
import {
  abrirNavegador,
  ESPERA_FIM_MS,
  enquantoViver,
  type Navegador,
  NavegadorCaiu,
  PAGINA_VAZIA,
  temTela,
} from './navegador';
import { controlarPagina, type PaginaControlada } from './pagina';
import { type MensagemDaPagina, PERGUNTAR, PINTAR, scriptDaJanela } from './script-da-janela';

const LARGURA = 1366;
const ALTURA = 768;
/** Below this the screens have no room; a smaller display is all theirs. */
const LARGURA_MINIMA = 1100;
const ALTURA_MINIMA = 700;
/** Somebody is still drawing at the window's edge. */
const REPOUSO_MS = 300;
/** A browser that ends sooner than this is opened again only once. */
const VIDA_MINIMA_MS = 5000;

const ARGUMENTOS_DA_JANELA = [
  `--app=${PAGINA_VAZIA}`,
  `--window-size=${LARGURA},${ALTURA}`,
  // The whole screen, without the browser's notice about leaving it.
  // Edge would also begin anew, with the sale's page gone, once nobody has touched it for some minutes.
  ...(temTela() ? ['--kiosk', '--edge-kiosk-type=fullscreen', '--kiosk-idle-timeout-minutes=0'] : []),
];

interface Aberta extends PaginaControlada {
  navegador: Navegador;
  desde: number;
}

/** An application window of the installed browser. Hidden, it has no browser at all. */
export class JanelaDoNavegador implements Janela {
  /**
   * Null while hidden, and also while a browser is starting, until its page is under control. The
   * object's identity stands for one browser's life.
   */
  private aberta: Aberta | null = null;
  private abrindo: Promise<void> | null = null;
  /**
   * Resolver of the question on the screen. Dropping it uncalled would leave perguntar waiting
   * forever, so soltar answers 0 first.
   */
  private pergunta: ((botao: number) => void) | null = null;
  private cor: string;
  private telaCheia = temTela();
  private caiuCedo = false;
  private tamanhos = 0;

  constructor(
    private readonly opcoes: OpcoesJanela,
    private readonly alturaDaBarra: number,
    private readonly abrir: () => Promise<Navegador>,
  ) {
    this.cor = opcoes.corDaBarra;
  }

  /** For tests that press keys and read what stands on the screen. */
  get pagina(): Page | null {
    return this.aberta?.navegador.pagina ?? null;
  }

  async mostrar(): Promise<void> {
    if (!this.aberta) {
      // Calls that come during the start share its promise, so no second browser opens; clearing
      // it afterwards lets a failed start be tried again.
      this.abrindo ??= this.abrirPagina().finally(() => {
        this.abrindo = null;
      });
      return this.abrindo;
    }
    if ((await this.estado()) === 'minimized') {
      await this.mudarEstado(this.telaCheia ? 'fullscreen' : 'normal');
    }
    await this.aberta?.cdp.send('Page.bringToFront');
  }

  async esconder(): Promise<void> {
    // A browser that is still starting has to be awaited, or it would appear after the hiding. Its
    // error belongs to whoever called mostrar.
    await this.abrindo?.catch(() => {});
    // Released before the killing, so that aoSumir no longer recognises the record and doesn't
    // take this for a crash.
    const aberta = this.soltar();
    await aberta?.navegador.matar();
  }

  async fechar(): Promise<boolean> {
    const decisao = this.opcoes.aoPedirFechamento();
    if (decisao === 'MANTER') return false;
    await this.esconder();
    if (decisao === 'FECHAR') this.opcoes.aoFechar();
    return decisao === 'FECHAR';
  }

  avisar(funcao: string, ...argumentos: unknown[]): void {
    this.aberta?.chamar(funcao, ...argumentos);
  }

  pintarBarra(cor: string): void {
    this.cor = cor;
    this.avisar(PINTAR, cor);
  }

  async perguntar(pergunta: Pergunta): Promise<number> {
    await this.mostrar();
    // One question stands at a time: an earlier one still open is answered 0, as if dismissed.
    this.pergunta?.(0);
    return new Promise(resolver => {
      this.pergunta = resolver;
      this.avisar(PERGUNTAR, pergunta);
    });
  }

  async capturar(): Promise<Uint8Array> {
    if (!this.aberta) throw new Error('A janela está escondida.');
    const { data } = await this.aberta.cdp.send('Page.captureScreenshot', { format: 'png' });
    return Buffer.from(data, 'base64');
  }

  private async abrirPagina(): Promise<void> {
    try {
      await this.carregarPagina();
    } catch (erro) {
      // A browser that ended by itself earns one second try, and carregarPagina has cleared up
      // after the first. Other errors go straight to the caller.
      if (!(erro instanceof NavegadorCaiu)) throw erro;
      await this.carregarPagina();
    }
  }

  private async carregarPagina(): Promise<void> {
    const navegador = await this.abrir();
    try {
      await enquantoViver(navegador.fim, this.prepararPagina(navegador));
    } catch (erro) {
      this.soltar();
      await navegador.matar();
      throw erro;
    }
  }

  private async prepararPagina(navegador: Navegador): Promise<void> {
    const { titulo, endereco, pedir, script } = this.opcoes;
    // Keeps the answer given when the page asked to close until aoSumir reads it; null means that
    // the page went without asking.
    let decisao: DecisaoDeFechamento | null = null;
    const pagina = await controlarPagina(navegador, {
      endereco,
      scripts: [
        scriptDaJanela({ titulo, cor: this.cor, altura: this.alturaDaBarra, pedir: pedir.nome }),
        script,
      ],
      atender: pedir.atender,
      aoReceber: mensagem => void this.receber(mensagem).catch(() => {}),
      aoPedirParaSair: () => {
        decisao = this.opcoes.aoPedirFechamento();
        return decisao !== 'MANTER';
      },
    });
    const aberta = { ...pagina, navegador, desde: performance.now() };
    this.aberta = aberta;
    await pagina.navegar();
    const sumiu = () => void this.aoSumir(aberta, decisao).catch(erro => this.opcoes.aoNaoVoltar(erro));
    navegador.pagina.once('close', sumiu);
    // A browser that dies as a whole closes no page.
    void navegador.fim.then(sumiu);
  }

  /** The page is gone. Before the operator's first key or press the browser closes it without asking. */
  private async aoSumir(aberta: Aberta, pedida: DecisaoDeFechamento | null): Promise<void> {
    if (this.aberta !== aberta) return;
    this.soltar();
    const caiu = await terminouMal(aberta.navegador);
    const antes = this.caiuCedo;
    this.caiuCedo = performance.now() - aberta.desde < VIDA_MINIMA_MS;
    if (pedida !== 'FECHAR' && pedida !== 'ESCONDER') {
      // An early end, say after 3000 ms, leads to a new opening if the browser before it lasted; a
      // second early end in a row does not, and throws if the exit was bad. After 60000 ms a bad
      // exit opens the window again, while a clean one is decided below like a closing.
      if (this.caiuCedo ? !antes : caiu) return this.mostrar();
      if (caiu) throw new NavegadorCaiu();
    }
    const decisao = pedida ?? this.opcoes.aoPedirFechamento();
    if (decisao === 'MANTER') await this.mostrar();
    if (decisao === 'FECHAR') this.opcoes.aoFechar();
  }

  private soltar(): Aberta | null {
    const aberta = this.aberta;
    this.aberta = null;
    this.pergunta?.(0);
    this.pergunta = null;
    return aberta;
  }

  private async receber(mensagem: MensagemDaPagina): Promise<void> {
    switch (mensagem[0]) {
      case 'minimizar':
        return this.mudarEstado('minimized');
      case 'alternar':
        return this.mudarEstado((await this.estado()) === 'fullscreen' ? 'normal' : 'fullscreen');
      case 'mudouDeTamanho':
        // The system's own maximise button leads back to the whole screen.
        if ((await this.estado()) === 'maximized') return this.mudarEstado('fullscreen');
        return this.manterTamanhoMinimo();
      case 'apareceu':
        // A minimised window that the system restores may come back as normal. Minimising leaves
        // telaCheia alone, so it still tells whether the whole screen is due.
        if (this.telaCheia && (await this.estado()) === 'normal') await this.mudarEstado('fullscreen');
        return;
      case 'fechar':
        await this.fechar();
        return;
      case 'resposta':
        this.pergunta?.(mensagem[1]);
        this.pergunta = null;
    }
  }

  /** A browser's window can be made as small as its buttons. */
  private async manterTamanhoMinimo(): Promise<void> {
    // Each message takes a number and waits: of 1, 2 and 3 arriving within 300 ms, only 3 still
    // equals the counter and goes on.
    const este = ++this.tamanhos;
    await setTimeout(REPOUSO_MS, null, { ref: false });
    if (!this.aberta || este !== this.tamanhos) return;
    const { cdp, navegador } = this.aberta;
    const tela = await navegador.pagina.evaluate(() => ({
      width: screen.availWidth,
      height: screen.availHeight,
    }));
    const { windowId, bounds } = await cdp.send('Browser.getWindowForTarget');
    // A window 900 wide grows to 1100 on a display of 1366, but only to 1024 on one of 1024. A
    // wider window keeps its width.
    const width = Math.max(bounds.width ?? 0, Math.min(LARGURA_MINIMA, tela.width));
    const height = Math.max(bounds.height ?? 0, Math.min(ALTURA_MINIMA, tela.height));
    // Setting the bounds can bring another resize message; that one finds nothing left to change
    // and ends here.
    if (bounds.windowState !== 'normal' || (width === bounds.width && height === bounds.height)) return;
    await cdp.send('Browser.setWindowBounds', { windowId, bounds: { width, height } });
  }

  private async estado(): Promise<string | undefined> {
    return (await this.aberta?.cdp.send('Browser.getWindowForTarget'))?.bounds.windowState;
  }

  private async mudarEstado(windowState: 'normal' | 'minimized' | 'fullscreen'): Promise<void> {
    const cdp = this.aberta?.cdp;
    if (!cdp) return;
    if (windowState !== 'minimized') this.telaCheia = windowState === 'fullscreen';
    const { windowId } = await cdp.send('Browser.getWindowForTarget');
    // The browser changes between two special states only through the normal one.
    await cdp.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
    for (let vez = 0; vez < 40 && (await this.estado()) !== 'normal'; vez++) await setTimeout(25);
    if (windowState !== 'normal')
      await cdp.send('Browser.setWindowBounds', { windowId, bounds: { windowState } });
  }
}

/** The browser ends by itself once its last window has closed. */
async function terminouMal({ processo, fim, matar }: Navegador): Promise<boolean> {
  await Promise.race([fim, setTimeout(ESPERA_FIM_MS, null, { ref: false })]);
  // Read before matar, whose SIGKILL would make a browser that was merely slow to end look
  // crashed. If it still runs, both are null and the end counts as good.
  const { exitCode, signalCode } = processo;
  await matar();
  return (exitCode ?? 0) !== 0 || signalCode !== null;
}

export function abrirJanelaDoNavegador(perfil: string): Promise<Navegador> {
  return abrirNavegador({ perfil, argumentos: ARGUMENTOS_DA_JANELA, visivel: temTela() });
}
