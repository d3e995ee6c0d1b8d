/** The page's way out, as the browser offers it: one text at a time, no answer. */
export const SAIDA = '__janelaEnviar';
/** Global functions that this script leaves in the page for the window. */
export const RESPONDER = '__janelaResponder';
/**
 * Takes a CSS background and paints only the strip behind the window's buttons; the page's own bar
 * is left to the page. The script calls the same function once itself, with the colour from its
 * options.
 */
export const PINTAR = '__janelaPintar';
/**
 * Shows a modal dialog and answers with a 'resposta' message that carries the button's position:
 * with two buttons, the second sends 1. Escape sends 0, so the first button must be one that can
 * stand for a dismissal. At least one button is needed, because the first gets the focus. A new
 * question removes the old dialog without a message; JanelaDoNavegador has by then answered the
 * old one itself.
 */
export const PERGUNTAR = '__janelaPerguntar';

/**
 * Travels as JSON text, with the first element choosing the kind. 'pedir' is answered in
 * controlarPagina and doesn't reach aoReceber. The names of the three button actions also stand in
 * the data-acao attributes of the script, which are sent as they are, so both places must change
 * together.
 */
export type MensagemDaPagina =
  | ['pedir', id: number, dados: unknown]
  | ['minimizar' | 'alternar' | 'fechar' | 'mudouDeTamanho' | 'apareceu']
  | ['resposta', botao: number];

/**
 * Three buttons of 46px each, as ESTILO sets them: 3 × 46 = 138. The page reads it from
 * --botoes-da-janela to keep that corner free, and gets 0px while the buttons are hidden.
 */
const LARGURA_DOS_BOTOES = 138;

/**
 * Runs before the page's own scripts: carries its requests, keeps the window's title, stops what the keys
 * and the mouse would do in a browser, draws the window's buttons when the system draws none, and asks
 * questions. Plain text, because a serialised function would carry whatever the build tools add to it.
 */
export function scriptDaJanela(opcoes: {
  /**
   * Put back whenever the page's head changes. Setting it is itself a change, and the comparison
   * in fixarTitulo is what keeps the observer from going round forever.
   */
  titulo: string;
  cor: string;
  /**
   * Height of the buttons in pixels; 0 keeps them hidden even without a system frame. Otherwise
   * they show when the page fills the screen to within 5 pixels: on 1366 by 768, a page 768 high
   * has them and one 730 high does not.
   */
  altura: number;
  /**
   * Name of the global function through which the page makes its requests. Each call gets the next
   * number and a promise that waits in a map: the second sends ['pedir', 2, dados], and RESPONDER
   * called with 2 resolves it.
   */
  pedir: string;
}): string {
  // The placeholders are filled in here, the rest runs in the page, so backslashes and backticks
  // meant for the page need escaping. Frames inside the page leave at the first line. The key
  // listeners capture on window and are registered before the page's own: Ctrl+C passes, Ctrl+P
  // and Ctrl+Shift+C lose their effect. While a dialog is open, keys are also kept from the page,
  // yet Tab and Enter still work in the dialog because their default action remains. The buttons
  // are attached only at DOMContentLoaded, when the document has its elements.
  return `(() => {
  if (window.top !== window) return;
  const { titulo, cor, altura, pedir } = ${JSON.stringify(opcoes)};
  const enviar = window.${SAIDA};
  const dizer = (...mensagem) => enviar(JSON.stringify(mensagem));
  const definir = (nome, value) => Object.defineProperty(window, nome, { value });

  const esperando = new Map();
  let ultimo = 0;
  definir(pedir, dados => new Promise(resolver => {
    esperando.set(++ultimo, resolver);
    dizer('pedir', ultimo, dados);
  }));
  definir('${RESPONDER}', (id, dados) => {
    esperando.get(id)?.(dados);
    esperando.delete(id);
  });
  window.open = () => null;

  const SELECAO = /^(Arrow.*|Home|End|Control|Shift)$/;
  const EDICAO = /^([acvxyz]|Backspace|Delete|Insert)$/i;
  const doNavegador = e =>
    /^(F\\d+|Browser.*|Launch.*|ContextMenu)$/.test(e.key) ||
    // The browser's list of its processes, with a button that ends the page.
    (e.shiftKey && e.key === 'Escape') ||
    // AltGr, which types characters, counts as Ctrl+Alt.
    ((e.ctrlKey || e.metaKey) && !e.altKey && !SELECAO.test(e.key) && (e.shiftKey || !EDICAO.test(e.key))) ||
    (e.altKey && !e.ctrlKey && /^(Arrow.*|Home)$/.test(e.key));
  let dialogo = null;
  for (const tipo of ['keydown', 'keyup', 'keypress']) {
    window.addEventListener(tipo, e => {
      if (doNavegador(e)) e.preventDefault();
      if (dialogo) e.stopImmediatePropagation();
    }, true);
  }
  const impedir = e => e.preventDefault();
  for (const tipo of ['contextmenu', 'dragover', 'drop', 'auxclick']) window.addEventListener(tipo, impedir, true);
  window.addEventListener('wheel', e => { if (e.ctrlKey) e.preventDefault(); }, { capture: true, passive: false });
  // Makes the browser ask before the window closes; the question goes to the back end.
  window.addEventListener('beforeunload', impedir);

  const raiz = document.createElement('div');
  const sombra = raiz.attachShadow({ mode: 'closed' });
  sombra.innerHTML = \`<nav>
    <button title="Minimizar" data-acao="minimizar"><svg viewBox="0 0 12 12"><path d="M1 6h10"/></svg></button>
    <button title="Restaurar" data-acao="alternar"><svg viewBox="0 0 12 12"><path d="M1.5 1.5h9v9h-9z"/></svg></button>
    <button title="Fechar" data-acao="fechar"><svg viewBox="0 0 12 12"><path d="M1 1l10 10M11 1L1 11"/></svg></button>
  </nav>\`;
  const estilo = new CSSStyleSheet();
  estilo.replaceSync(${JSON.stringify(ESTILO)});
  sombra.adoptedStyleSheets = [estilo];
  const botoes = sombra.querySelector('nav');
  // As in any window, Tab stays in its contents: here the next digits would be lost, and Enter would close it.
  for (const botao of botoes.children) botao.tabIndex = -1;
  botoes.style.height = altura + 'px';
  botoes.addEventListener('mousedown', impedir);
  botoes.addEventListener('click', e => {
    const botao = e.target.closest('button');
    if (botao) dizer(botao.dataset.acao);
  });
  const pintar = novaCor => { botoes.style.background = novaCor; };
  pintar(cor);
  definir('${PINTAR}', pintar);

  const medir = () => {
    // A system's frame takes more than these few pixels.
    const semMoldura = altura > 0 && innerWidth > screen.width - 5 && innerHeight > screen.height - 5;
    botoes.hidden = !semMoldura;
    document.documentElement.style.setProperty('--botoes-da-janela', semMoldura ? '${LARGURA_DOS_BOTOES}px' : '0px');
  };
  const fixarTitulo = () => { if (document.title !== titulo) document.title = titulo; };
  document.addEventListener('DOMContentLoaded', () => {
    document.documentElement.append(raiz);
    medir();
    fixarTitulo();
    new MutationObserver(fixarTitulo)
      .observe(document.head, { childList: true, subtree: true, characterData: true });
  });
  window.addEventListener('resize', () => {
    medir();
    dizer('mudouDeTamanho');
  });

  document.addEventListener('visibilitychange', () => { if (!document.hidden) dizer('apareceu'); });

  definir('${PERGUNTAR}', pergunta => {
    const anterior = document.activeElement;
    dialogo?.remove();
    dialogo = document.createElement('dialog');
    const texto = (marca, conteudo) => {
      const elemento = document.createElement(marca);
      elemento.textContent = conteudo;
      return elemento;
    };
    const responder = botao => {
      dialogo?.remove();
      dialogo = null;
      anterior?.focus?.();
      dizer('resposta', botao);
    };
    const rodape = document.createElement('footer');
    pergunta.botoes.forEach((rotulo, posicao) => {
      const botao = texto('button', rotulo);
      botao.onclick = () => responder(posicao);
      rodape.append(botao);
    });
    dialogo.append(texto('h1', pergunta.titulo), texto('strong', pergunta.mensagem), texto('p', pergunta.detalhe), rodape);
    dialogo.oncancel = e => { e.preventDefault(); responder(0); };
    sombra.append(dialogo);
    dialogo.showModal();
    rodape.firstChild.focus();
  });
})();`;
}

/**
 * Applied inside a shadow root, so the page's selectors don't reach the buttons or the dialog. The
 * rule for nav[hidden] is needed because display: flex would otherwise win over the hidden
 * attribute, and pre-line keeps the line breaks of a question's detail.
 */
const ESTILO = `
:host { font-family: "Segoe UI", "Open Sans", "Noto Sans", "Liberation Sans", sans-serif; }
nav { position: fixed; top: 0; right: 0; z-index: 2147483647; display: flex; }
nav[hidden] { display: none; }
nav button { width: 46px; border: 0; padding: 0; background: transparent; color: #fff; }
nav button:hover { background: rgb(0 0 0 / 20%); }
nav button:last-child:hover { background: #b3261e; }
svg { width: 12px; height: 12px; fill: none; stroke: currentColor; }
dialog { width: 560px; box-sizing: border-box; padding: 24px; border: 0; border-radius: 10px; color: #14171c;
  font-size: 18px; line-height: 1.4; box-shadow: 0 24px 64px rgb(20 23 28 / 45%); }
dialog::backdrop { background: rgb(18 21 26 / 72%); }
h1 { margin: 0 0 16px; font-size: 22px; }
p { margin: 8px 0 24px; font-size: 16px; color: #434a55; white-space: pre-line; overflow-wrap: anywhere; }
footer { display: flex; flex-wrap: wrap; gap: 16px; justify-content: flex-end; }
footer button { min-height: 52px; padding: 0 20px; border: 1px solid #b4bac4; border-bottom: 2px solid #828a96;
  border-radius: 6px; background: #fff; color: inherit; font-family: inherit; font-size: 18px;
  font-weight: 600; }
footer button:focus { outline: 3px solid #14171c; outline-offset: 2px; box-shadow: 0 0 0 2px #fff, 0 0 0 9px #ffcf33; }
`;
