import { useEffect, useRef } from 'react';
import {
  assinaturaTecla,
  CONTEXTOS_DA_TELA,
  type ContextoAtalho,
  resolverAcao,
} from '../../compartilhado/atalhos';
import { ehEscNovo, guardarClique, segurarFoco, useTeclas } from '../kit';
import {
  caixaBalcao,
  type EstadoDaTela,
  estaCoberta,
  identidadePronta,
  listaOrcamentosVisivel,
  modoBalcao,
  telaAtual,
} from '../programa/estado';
import { usePrograma } from '../programa/programa';

export function contextosAtivos(estado: EstadoDaTela): readonly ContextoAtalho[] {
  if (telaAtual(estado) !== 'venda') return CONTEXTOS_DA_TELA.login;
  if (listaOrcamentosVisivel(estado)) return CONTEXTOS_DA_TELA.orcamentos;
  if (modoBalcao(estado)) return CONTEXTOS_DA_TELA[caixaBalcao(estado) ? 'edicao-orcamento' : 'balcao'];
  return CONTEXTOS_DA_TELA[caixaBalcao(estado) ? 'venda-caixa-balcao' : 'venda'];
}

const SETAS_E_PAGINAS = ['ArrowUp', 'ArrowDown', 'PageUp', 'PageDown'];
const TECLAS_DO_FILTRO = ['ArrowUp', 'ArrowDown', 'Enter', ' ', 'Escape'];
const TECLAS_DA_LISTA = [...SETAS_E_PAGINAS, 'Escape'];

function temTexto(alvo: HTMLElement): boolean {
  return alvo.matches('input, textarea') && (alvo as HTMLInputElement).value !== '';
}

/** Keys that belong to where the focus is, whatever the map says. */
export function teclaEhDoCampo({ key, target }: Pick<KeyboardEvent, 'key' | 'target'>): boolean {
  if (!(target instanceof HTMLElement)) return false;
  if (target.closest('[data-filtro-situacao]') && TECLAS_DO_FILTRO.includes(key)) return true;
  if (target.closest('[data-lista-produtos="aberta"]') && TECLAS_DA_LISTA.includes(key)) return true;
  // A button with the focus is pressed by Enter.
  if (key === 'Enter') return target.matches('input, textarea, select, button');
  if (key === 'Backspace') return target.matches('input, textarea, select');
  return key === 'Delete' && temTexto(target) && target.matches(':enabled:not(:read-only)');
}

function ouvindo(estado: EstadoDaTela): boolean {
  if (estaCoberta(estado) || estado.bloqueadoPorInatividade || !identidadePronta(estado)) return false;
  if (estado.atualizacao?.situacao === 'APLICANDO') return false;
  return !estado.entregaAberta;
}

/** Nothing lies over the quotes list, nor is about to. */
const soALista = (estado: EstadoDaTela) =>
  ouvindo(estado) && telaAtual(estado) === 'venda' && listaOrcamentosVisivel(estado) && !estado.reimprimindo;

const ESC_DE_ANTES_MS = 400;

/**
 * On the quotes list Esc logs the operator out. Pressed twice, or as a panel closes by itself, it was for what lay
 * over the list a moment ago.
 */
function useEscDaLista(): (esc: KeyboardEvent) => boolean {
  const p = usePrograma();
  const desde = useRef(Number.NEGATIVE_INFINITY);
  useEffect(() => {
    let antes = soALista(p.ler());
    return p.assinar(() => {
      const agora = soALista(p.ler());
      if (agora && !antes) desde.current = new Event('agora').timeStamp;
      antes = agora;
    });
  }, [p]);
  return esc =>
    soALista(p.ler()) && esc.timeStamp - desde.current >= ESC_DE_ANTES_MS && ehEscNovo(esc, ESC_DE_ANTES_MS);
}

/** Turns the window's keys into actions. It reads the state at the moment of the key. */
export function GerenciadorTeclado(): null {
  const programa = usePrograma();
  const escDaLista = useEscDaLista();
  useTeclas(evento => {
    const estado = programa.ler();
    if (!ouvindo(estado)) return false;
    const assinatura = assinaturaTecla(evento);
    const fase = telaAtual(estado);
    if (fase === 'abertura' || fase === 'finalizacao') {
      if (assinatura !== 'Ctrl+I' || estado.finalizando) return false;
      programa.abrirOverlay({ tipo: 'impressoras' });
      return true;
    }
    if ((fase !== 'venda' && fase !== 'login') || teclaEhDoCampo(evento)) return false;
    const acao = resolverAcao(assinatura, contextosAtivos(estado));
    if (!acao) return false;
    if (acao === 'sair-operador' && evento.key === 'Escape' && !escDaLista(evento)) return true;
    // A key held down must not cancel one item after the other; only moving goes on.
    if (!evento.repeat || SETAS_E_PAGINAS.includes(evento.key)) {
      programa.executar(() => programa.executarAcao(acao, evento));
    }
    return true;
  });
  return null;
}

const DO_CLIQUE = ['mousedown', 'click', 'dblclick'] as const;

/** Here a second press would take out one more, go one step too far, or close the menu again. */
const SO_UMA_VEZ =
  ':is(.regua, .pagamento, .dav, .troco, .devolucao) button, .movimento-sinal, button[aria-haspopup]';

/** The browser's own measure lets the hand move by hardly a pixel or two. */
const CLIQUE_DOBRADO_MS = 500;
const CLIQUE_DOBRADO_PX = 12;

const ehSegundo = (aperto: MouseEvent, anterior: MouseEvent) =>
  aperto.timeStamp - anterior.timeStamp < CLIQUE_DOBRADO_MS &&
  Math.hypot(aperto.clientX - anterior.clientX, aperto.clientY - anterior.clientY) <= CLIQUE_DOBRADO_PX;

/**
 * Many people click everything twice. The second press counts only on what the first one was for: what has come up
 * in its place was not read by anybody yet.
 */
function criarCliqueUnico(): (evento: MouseEvent) => void {
  let primeiro: [alvo: Element, texto: string | null] | null = null;
  let anterior: MouseEvent | null = null;
  let segundo = false;
  return evento => {
    // A key pressed this button.
    if (evento.detail === 0) return;
    const clicado = evento.target as Element;
    // A press on a tick box's words is followed by one on the box.
    const alvo = clicado.closest('button, label.marcar') ?? clicado;
    if (evento.type === 'mousedown') {
      segundo = evento.detail > 1 || (anterior !== null && ehSegundo(evento, anterior));
      anterior = evento;
      if (!segundo) primeiro = [alvo, alvo.textContent];
    }
    if (!segundo) return;
    // The page may draw another button with the element of the one before.
    const mesmo = alvo === primeiro?.[0] && alvo.textContent === primeiro[1];
    if (mesmo && !alvo.matches(SO_UMA_VEZ)) return;
    evento.preventDefault();
    evento.stopImmediatePropagation();
  };
}

function guardarNaVez(evento: MouseEvent): void {
  if (!guardarClique(evento)) return;
  evento.preventDefault();
  evento.stopImmediatePropagation();
}

const DO_TEXTO = ['A', 'C', 'V', 'X', 'Y', 'Z'];

/** The browser's own ways would reload, print or zoom the page, or leave the keys without a field. */
export function calarNavegador(): () => void {
  const calar = (evento: KeyboardEvent) => {
    const { key, target } = evento;
    const naListaFechada = target instanceof HTMLSelectElement && target.size === 0;
    // Nobody used the key to lead on: the browser would open its own list, which takes every key from then on.
    if (naListaFechada && (key === 'Enter' || key === ' ') && !evento.defaultPrevented) {
      evento.preventDefault();
      if (!evento.repeat) target.click();
    }
    const deFuncao = /^F\d+$/.test(evento.key) && !evento.altKey;
    const deComando =
      evento.ctrlKey && evento.key.length === 1 && !DO_TEXTO.includes(evento.key.toUpperCase());
    const deHistorico = evento.altKey && /^Arrow(Left|Right)$/.test(evento.key);
    if (deFuncao || deComando || deHistorico) evento.preventDefault();
  };
  const naoAmpliar = (evento: WheelEvent) => {
    if (evento.ctrlKey) evento.preventDefault();
  };
  const cliqueUnico = criarCliqueUnico();
  for (const tipo of DO_CLIQUE) window.addEventListener(tipo, cliqueUnico, true);
  window.addEventListener('click', guardarNaVez, true);
  window.addEventListener('keydown', calar);
  window.addEventListener('wheel', naoAmpliar, { passive: false });
  window.addEventListener('mousedown', segurarFoco);
  return () => {
    for (const tipo of DO_CLIQUE) window.removeEventListener(tipo, cliqueUnico, true);
    window.removeEventListener('click', guardarNaVez, true);
    window.removeEventListener('keydown', calar);
    window.removeEventListener('wheel', naoAmpliar);
    window.removeEventListener('mousedown', segurarFoco);
  };
}
