import { useRef } from 'react';
import { useTeclas } from '../kit';

export const MENOR_CODIGO_DE_BARRAS = 8;
const MAIOR_CODIGO_DE_BARRAS = 14;
const CODIGO_INTEIRO = 13;

/** No quantity is that long: somebody scanned while the cursor stood in a quantity field. */
export const pareceCodigo = (quantidade: string) => /^\s*[0-9]{8}/.test(quantidade);

/** A scanner's keys follow one another faster than any hand types; some wait a little before the Enter. */
export const PAUSA_DO_LEITOR_MS = 50;
const PAUSA_ANTES_DO_ENTER_MS = 300;

const ehDigito = (key: string) => /^[0-9]$/.test(key);

type Tecla = Pick<KeyboardEvent, 'key' | 'timeStamp' | 'ctrlKey' | 'altKey'>;

/** A function key pressed while the scanner sends comes between two digits, and is no part of the code. */
const ehDaOutraMao = ({ key, ctrlKey, altKey }: Tecla) =>
  ctrlKey || altKey || /^(F\d+|Escape|Shift|Control|Alt|Arrow.*|Page.*)$/.test(key);

interface Lido {
  digitos: string;
  em: number;
}

const NADA_LIDO: Lido = { digitos: '', em: 0 };

/** The digits that a scanner sent right before this key, and what is read after it. */
function ler({ digitos, em }: Lido, tecla: Tecla): { antes: string; lido: Lido } {
  const { key, timeStamp } = tecla;
  const noFimDoCodigo = (key === 'Enter' || ehDaOutraMao(tecla)) && digitos.length > 1;
  const pausa = noFimDoCodigo ? PAUSA_ANTES_DO_ENTER_MS : PAUSA_DO_LEITOR_MS;
  const antes = timeStamp - em < pausa ? digitos : '';
  if (ehDaOutraMao(tecla)) return { antes, lido: { digitos, em } };
  return { antes, lido: { digitos: ehDigito(key) ? antes + key : '', em: timeStamp } };
}

/** By its check digit; many a shop's own codes have none. */
const confere = (codigo: string) =>
  [8, 12, 13, 14].includes(codigo.length) &&
  [...codigo].reverse().reduce((soma, digito, i) => soma + Number(digito) * (i % 2 ? 3 : 1), 0) % 10 === 0;

const passadosDesde = (em: number) => new Event('agora').timeStamp - em;

/**
 * An Enter that the other hand presses while the scanner sends would end the code too early, and sell another product.
 * Only the keys after it tell: the start of a code may look like a shorter one. A number: so many milliseconds until
 * they have come.
 */
function cortaUmCodigo({ digitos, em }: Lido, enter: Tecla, seguintes: Tecla[] | null): boolean | number {
  if (digitos === '' || digitos.length >= CODIGO_INTEIRO) return false;
  if (enter.timeStamp - em >= PAUSA_DO_LEITOR_MS) return false;
  const falta = () => Math.max(0, PAUSA_DO_LEITOR_MS - passadosDesde(em));
  if (!seguintes) return falta();
  let resto = '';
  const juntos = () => {
    const codigo = digitos + resto;
    // A number typed right before a scan is no part of it.
    const semConferir = codigo.length >= CODIGO_INTEIRO && resto.length < CODIGO_INTEIRO;
    return resto !== '' && (semConferir || confere(codigo));
  };
  for (const tecla of seguintes) {
    const { key, timeStamp } = tecla;
    if (ehDaOutraMao(tecla) || (key === 'Enter' && !juntos())) continue;
    if (!ehDigito(key) || timeStamp - em >= PAUSA_DO_LEITOR_MS) return juntos();
    resto += key;
    em = timeStamp;
    // They are two, one right after the other.
    if (digitos.length + resto.length > MAIOR_CODIGO_DE_BARRAS) return false;
  }
  return (resto !== '' && falta()) || juntos();
}

/** For keys that answer a question: tells the digits that a scanner sent right before this key. */
export function useCodigoLido(): (tecla: Tecla) => string {
  const lido = useRef(NADA_LIDO);
  return tecla => {
    const leitura = ler(lido.current, tecla);
    lido.current = leitura.lido;
    return leitura.antes;
  };
}

/** Of the keys that did not have to wait: a code may have begun among them. */
let semEspera = NADA_LIDO;

/** The same for whoever sees every key of the window. */
export function lerCodigo(tecla: Tecla): string {
  const { antes, lido } = ler(semEspera, tecla);
  semEspera = lido;
  return antes;
}

/** For the same keys, before they are read. A number: the scanner may still go on for so many milliseconds. */
export const enterNoMeioDoCodigo = (tecla: Tecla, seguintes: Tecla[] | null): boolean | number =>
  tecla.key === 'Enter' && cortaUmCodigo(semEspera, tecla, seguintes);

/**
 * Of keys that nobody waits for any more, the products scanned among them. One that is still arriving, or began
 * before the wait, keeps what there is of it: the rest alone would be another product, an amount or a PIN.
 */
export function soCodigosLidos(guardadas: KeyboardEvent[]): KeyboardEvent[] {
  const teclas: KeyboardEvent[] = [];
  const lidos: KeyboardEvent[] = [];
  let lido = semEspera;
  for (const [i, tecla] of guardadas.entries()) {
    if (ehDaOutraMao(tecla)) continue;
    const fimDoCodigo = tecla.key === 'Enter';
    if (fimDoCodigo && cortaUmCodigo(lido, tecla, guardadas.slice(i + 1)) === true) continue;
    const leitura = ler(lido, tecla);
    lido = leitura.lido;
    teclas.push(tecla);
    const { length } = leitura.antes;
    if (fimDoCodigo && length >= MENOR_CODIGO_DE_BARRAS) lidos.push(...teclas.slice(-length - 1));
  }
  const chegando = lido.digitos.length;
  const doLeitor = chegando > 1 || (chegando === 1 && passadosDesde(lido.em) < PAUSA_DO_LEITOR_MS);
  return doLeitor ? [...lidos, ...teclas.slice(-chegando)] : lidos;
}

/**
 * For a quantity field: when a code was scanned into it, tells it from the quantity typed just before. Null: all of
 * it is the quantity.
 */
export function useCodigoNaQuantidade(): (texto: string) => { quantidade: string; codigo: string } | null {
  const codigoLido = useCodigoLido();
  const leitura = useRef('');
  useTeclas(tecla => {
    const antes = codigoLido(tecla);
    leitura.current = ehDigito(tecla.key) ? antes + tecla.key : '';
    return false;
  });
  return texto => {
    const lido = texto.endsWith(leitura.current) ? leitura.current : '';
    const quantidade = lido.length > 1 ? texto.slice(0, -lido.length) : '';
    const codigo = texto.slice(quantidade.length);
    return pareceCodigo(codigo) ? { quantidade, codigo } : null;
  };
}
