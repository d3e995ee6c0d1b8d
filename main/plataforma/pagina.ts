import type { CDPSession } from 'puppeteer-core';
import type { Navegador } from './navegador';
import { type MensagemDaPagina, RESPONDER, SAIDA } from './script-da-janela';

/** The one page of a window: what it may load, and what goes between it and the program. */
export interface PaginaControlada {
  cdp: CDPSession;
  chamar(funcao: string, ...argumentos: unknown[]): void;
  navegar(): Promise<void>;
}

export async function controlarPagina(
  { pagina, navegador }: Navegador,
  opcoes: {
    endereco: string;
    scripts: string[];
    atender(dados: unknown): Promise<unknown>;
    aoReceber(mensagem: MensagemDaPagina): void;
    aoPedirParaSair(): boolean;
  },
): Promise<PaginaControlada> {
  const cdp = await pagina.createCDPSession();
  const { frameTree } = await cdp.send('Page.getFrameTree');
  const quadroPrincipal = frameTree.frame.id;
  let contexto: number | null = null;

  const chamar = (funcao: string, ...argumentos: unknown[]) => {
    if (contexto === null) return;
    const expression = `${funcao}?.(${argumentos.map(a => JSON.stringify(a) ?? 'undefined').join()})`;
    // A page that is going away takes no more calls; the next one asks for the current state.
    cdp.send('Runtime.evaluate', { expression, contextId: contexto }).catch(() => {});
  };

  cdp.on('Runtime.executionContextCreated', ({ context }) => {
    const { isDefault, frameId } = context.auxData as { isDefault: boolean; frameId: string };
    if (isDefault && frameId === quadroPrincipal) contexto = context.id;
  });
  cdp.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
    if (executionContextId === contexto) contexto = null;
  });
  cdp.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
    // Every frame gets the binding; only the window's own page is heard.
    if (name !== SAIDA || executionContextId !== contexto) return;
    const mensagem = JSON.parse(payload) as MensagemDaPagina;
    if (mensagem[0] !== 'pedir') return opcoes.aoReceber(mensagem);
    const [, id, dados] = mensagem;
    void opcoes.atender(dados).then(resposta => {
      if (executionContextId === contexto) chamar(RESPONDER, id, resposta);
    });
  });
  cdp.on('Fetch.requestPaused', ({ requestId, request, frameId }) => {
    const permitido =
      frameId === quadroPrincipal &&
      documentoDoEndereco(request.url) === documentoDoEndereco(opcoes.endereco);
    const resposta = permitido
      ? cdp.send('Fetch.continueRequest', { requestId })
      : cdp.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    resposta.catch(() => {});
  });
  // Only a closing is asked about; where the page may go is decided above.
  let navegando = false;
  cdp.on('Page.frameRequestedNavigation', () => {
    navegando = true;
  });
  cdp.on('Page.frameStartedNavigating', ({ navigationType }) => {
    if (navigationType.startsWith('reload')) navegando = true;
  });
  cdp.on('Page.javascriptDialogOpening', ({ type }) => {
    const accept = type !== 'beforeunload' || navegando || opcoes.aoPedirParaSair();
    navegando = false;
    cdp.send('Page.handleJavaScriptDialog', { accept }).catch(() => {});
  });
  // Asked or not, it is over: the next question is about a closing again.
  cdp.on('Page.frameNavigated', () => {
    navegando = false;
  });
  const navegar = async () => {
    // The load of the blank page before it may still be on its way.
    const carregada = new Promise<void>(resolver =>
      cdp.once('Page.frameNavigated', () => cdp.once('Page.loadEventFired', () => resolver())),
    );
    const { errorText } = await cdp.send('Page.navigate', { url: opcoes.endereco });
    if (errorText) throw new Error(`A janela não abriu ${opcoes.endereco}: ${errorText}`);
    await carregada;
  };
  // Nothing to go back to: not the blank page that the window opened with.
  cdp.on('Page.loadEventFired', () => void cdp.send('Page.resetNavigationHistory').catch(() => {}));
  cdp.on('Inspector.targetCrashed', () => {
    // The new page has no keys until somebody clicks in it, or this.
    void navegar()
      .then(() => cdp.send('Page.bringToFront'))
      .catch(() => {});
  });
  navegador.on('targetcreated', alvo => {
    if (alvo.type() === 'page' && alvo !== pagina.target()) {
      void alvo
        .page()
        .then(outra => outra?.close())
        .catch(() => {});
    }
  });

  await Promise.all([
    cdp.send('Runtime.enable'),
    cdp.send('Page.enable'),
    cdp.send('Runtime.addBinding', { name: SAIDA }),
    ...opcoes.scripts.map(source => cdp.send('Page.addScriptToEvaluateOnNewDocument', { source })),
    cdp.send('Fetch.enable', { patterns: [{ resourceType: 'Document' }] }),
    cdp.send('Browser.setDownloadBehavior', { behavior: 'deny' }),
  ]);
  return { cdp, chamar, navegar };
}

/** Without the fragment, and the letter of a Windows disk always small: the browser makes it a capital. */
export function documentoDoEndereco(url: string): string {
  return url.replace(/#.*/, '').replace(/^file:\/\/\/[a-z]:/i, disco => disco.toLowerCase());
}
