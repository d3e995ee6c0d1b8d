import { alcancaveis, naFrente } from './alcance';

/** What Esc does to each wait that it may end; null for the others. It answers whether that was all the key is for. */
const esperas = new Set<{ aoDesistir: (() => boolean) | null }>();
let guardadas: KeyboardEvent[] = [];
let entregando = false;
let repetida: KeyboardEvent | null = null;
let adiada: KeyboardEvent | null = null;
/** Of the last key that had its turn, when it was pressed. */
let ultimaEm = 0;

/** Nobody reads and answers what has just opened so fast: it is the same key pressed twice. */
export const TECLA_DOBRADA_MS = 300;

/** The last two, also one that only ended a wait. */
let escs = [Number.NEGATIVE_INFINITY, Number.NEGATIVE_INFINITY] as [number, number];

/** True: the key waits. It is pressed again on the screen that it was meant for. */
export function guardarTecla(evento: KeyboardEvent): boolean {
  if (evento.key === 'Escape' && evento !== repetida) escs = [escs[1], evento.timeStamp];
  if (evento === repetida || (esperas.size === 0 && !entregando)) {
    ultimaEm = evento.timeStamp;
    return false;
  }
  if (evento.key === 'Escape' && saiDaEspera() && soCarrega()) {
    return [...esperas].map(({ aoDesistir }) => aoDesistir!()).includes(true);
  }
  guardar(evento);
  return true;
}

function guardar(tecla: KeyboardEvent): void {
  guardadas.push(tecla);
  for (const ouvinte of [...aoGuardar]) ouvinte(tecla);
}

const soCarrega = () => esperas.size > 0 && [...esperas].every(({ aoDesistir }) => aoDesistir);

const cliques = new WeakMap<KeyboardEvent, HTMLElement>();

/** A click comes after the keys that were pressed before it; a panel that loads can be left with the mouse too. */
export function guardarClique({ target, detail }: MouseEvent): boolean {
  const botao = (target as Element).closest('button');
  if (!botao || detail === 0 || guardadas.length === 0) return false;
  if (soCarrega() && botao.closest('[data-moldura]')) return false;
  const vez = new KeyboardEvent('keydown', { key: 'Clique' });
  cliques.set(vez, botao);
  guardar(vez);
  return true;
}

const ehTexto = ({ key }: KeyboardEvent) => key.length === 1;

/** What was asked for before it comes first, unless it is pressed again. */
const saiDaEspera = () => {
  const pedida = guardadas.findIndex(({ key }) => key !== 'Enter');
  return pedida < 0 || guardadas.slice(pedida).every(ehTexto) || guardadas.at(-1)?.key === 'Escape';
};

/** Between two keys of one word. */
const PAUSA_NA_PALAVRA_MS = 700;
const aoGuardar = new Set<(tecla: KeyboardEvent) => void>();

/** Of "12" the "2" alone would be another product. Answers the first key that is no part of the word under way. */
function fimDaPalavra(): Promise<KeyboardEvent | null> {
  return new Promise(acabou => {
    const acabar = (outra: KeyboardEvent | null) => {
      clearTimeout(pausa);
      aoGuardar.delete(seguir);
      acabou(outra);
    };
    const seguir = (tecla: KeyboardEvent) => {
      if (tecla.repeat) return;
      if (!ehTexto(tecla)) return acabar(tecla.key === 'Enter' ? null : tecla);
      clearTimeout(pausa);
      pausa = setTimeout(acabar, PAUSA_NA_PALAVRA_MS, null);
    };
    let pausa = setTimeout(acabar, PAUSA_NA_PALAVRA_MS, null);
    aoGuardar.add(seguir);
  });
}

export type EscolhaDeTeclas = (teclas: KeyboardEvent[]) => KeyboardEvent[];

/**
 * People type faster than programs answer: until the answered function is called, all keys wait. It may be
 * given a choice of those that still have a place.
 */
export function segurarTeclas(
  aoDesistir: (() => boolean) | null = null,
): (escolher?: EscolhaDeTeclas, jaAcabou?: boolean) => unknown {
  const espera: { aoDesistir: (() => boolean) | null } = { aoDesistir };
  esperas.add(espera);
  let solta = false;
  return async (escolher, jaAcabou = false) => {
    if (solta) return;
    solta = true;
    let outra: KeyboardEvent | null = null;
    const ultima = guardadas.at(-1);
    if (!jaAcabou && escolher && ultima && ehTexto(ultima) && !escolher(guardadas).includes(ultima)) {
      espera.aoDesistir = null;
      outra = await fimDaPalavra();
    }
    esperas.delete(espera);
    const em = outra ? guardadas.indexOf(outra) : -1;
    const fim = em < 0 ? guardadas.length : em;
    if (escolher) guardadas = [...escolher(guardadas.slice(0, fim)), ...guardadas.slice(fim)];
    void entregar();
  };
}

/** Pressed once, and for what is there now. */
export const ehEscNovo = (esc: KeyboardEvent, ms: number): boolean =>
  esc !== repetida && escs[1] - escs[0] >= ms;

/** It comes again after so long, before those that came after it. */
export function adiarTecla(evento: KeyboardEvent, ms: number): void {
  adiada = evento;
  guardadas.unshift(evento);
  const soltar = segurarTeclas();
  setTimeout(() => soltar(), ms);
}

/** What has been pressed since the key was put off. Null: it wasn't yet. */
export const seguintesDe = (evento: KeyboardEvent): KeyboardEvent[] | null =>
  evento === adiada ? guardadas : null;

/**
 * The key that began the wait, pressed again, is for nothing on the screen that follows: many press it until something
 * happens. `ms`: after so long it was meant.
 */
export const semDobrada =
  (dobradas: string[], ms = Number.POSITIVE_INFINITY): EscolhaDeTeclas =>
  teclas => {
    let em = ultimaEm;
    const outra = teclas.findIndex(({ key, timeStamp, repeat }) => {
      const dobrada = repeat || (dobradas.includes(key) && timeStamp - em < ms);
      em = timeStamp;
      return !dobrada;
    });
    return outra < 0 ? [] : teclas.slice(outra);
  };

const depoisDeDesenhar = () => new Promise(pronto => setTimeout(pronto));

async function entregar(): Promise<void> {
  if (entregando) return;
  entregando = true;
  // What the answer has changed is drawn a little later than what a key does.
  if (guardadas.length > 0) await depoisDeDesenhar();
  while (guardadas.length > 0) {
    // Between two keys the screen is drawn, and the first one may make the others wait again.
    await depoisDeDesenhar();
    if (esperas.size > 0) break;
    const tecla = guardadas.shift();
    // Another wait may have begun and ended meanwhile, and dropped it.
    if (tecla) apertar(tecla);
  }
  entregando = false;
}

/** The scripted key does nothing by itself, so what the browser would have done with it is done here. */
function apertar(tecla: KeyboardEvent): void {
  const botao = cliques.get(tecla);
  if (botao) {
    if (!botao.matches(':disabled') && naFrente().contains(botao)) botao.click();
    return;
  }
  const { key, ctrlKey, altKey, metaKey, timeStamp } = tecla;
  repetida = new KeyboardEvent('keydown', tecla);
  // A scanner is told by the pace of its keys.
  Object.defineProperty(repetida, 'timeStamp', { value: timeStamp });
  if (tecla === adiada) adiada = repetida;
  const livre = (document.activeElement ?? document.body).dispatchEvent(repetida);
  repetida = null;
  if (!livre || ctrlKey || altKey || metaKey) return;
  // Where the key has led by now.
  const alvo = document.activeElement ?? document.body;
  if (key === 'Tab') passarFoco(alvo, tecla.shiftKey ? -1 : 1);
  else if (alvo instanceof HTMLButtonElement) {
    if (key === 'Enter' || key === ' ') alvo.click();
  } else if (
    alvo instanceof HTMLSelectElement ||
    (alvo instanceof HTMLInputElement && alvo.type === 'radio')
  ) {
    if (SETAS[key]) escolherVizinho(alvo, SETAS[key]);
  } else if (alvo instanceof HTMLInputElement || alvo instanceof HTMLTextAreaElement) {
    const { selectionStart: inicio, selectionEnd: fim } = alvo;
    if (inicio === null || fim === null || alvo.readOnly) return;
    if (key.length === 1) escrever(alvo, key, inicio, fim);
    else if (key === 'Backspace') escrever(alvo, '', inicio === fim ? Math.max(0, inicio - 1) : inicio, fim);
  }
}

const SETAS: Record<string, number> = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 };

function passarFoco(de: Element, passo: number): void {
  const elementos = alcancaveis(naFrente());
  const em = elementos.indexOf(de as HTMLElement);
  const proximo = elementos[(em + passo + elementos.length) % elementos.length];
  proximo?.focus();
  // What is typed next replaces what stands there.
  if (proximo instanceof HTMLInputElement) proximo.select();
}

function escolherVizinho(alvo: HTMLSelectElement | HTMLInputElement, passo: number): void {
  if (alvo instanceof HTMLSelectElement) {
    const opcao = alvo.options[alvo.selectedIndex + passo];
    if (!opcao) return;
    alvo.value = opcao.value;
    alvo.dispatchEvent(new Event('change', { bubbles: true }));
    return;
  }
  const grupo = [...document.querySelectorAll<HTMLInputElement>('[type="radio"]:enabled')].filter(
    ({ name }) => name === alvo.name,
  );
  const vizinho = grupo[(grupo.indexOf(alvo) + passo + grupo.length) % grupo.length];
  vizinho?.focus();
  vizinho?.click();
}

/** As if typed, so that whoever holds the field's text hears of it. */
export function escrever(
  campo: HTMLInputElement | HTMLTextAreaElement,
  texto: string,
  inicio = 0,
  fim = campo.value.length,
): void {
  campo.setRangeText(texto, inicio, fim, 'end');
  campo.dispatchEvent(new Event('input', { bubbles: true }));
}
