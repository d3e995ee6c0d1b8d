import { useRef } from 'react';
import { useTeclas } from '../kit';

export const MENOR_CODIGO_DE_BARRAS = 8;

/** No quantity is that long: somebody scanned while the cursor stood in a quantity field. */
const pareceCodigo = (quantidade: string) => /^\s*[0-9]{8}/.test(quantidade);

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
  const fimDoCodigo = key === 'Enter' && digitos.length > 1;
  const pausa = fimDoCodigo ? PAUSA_ANTES_DO_ENTER_MS : PAUSA_DO_LEITOR_MS;
  const antes = timeStamp - em < pausa ? digitos : '';
  if (ehDaOutraMao(tecla)) return { antes, lido: { digitos, em } };
  return { antes, lido: { digitos: ehDigito(key) ? antes + key : '', em: timeStamp } };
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

/**
 * Of keys that nobody waits for any more, the products scanned among them. One that is still arriving, or began
 * before the wait, keeps what there is of it: the rest alone would be another product, an amount or a PIN.
 */
export function soCodigosLidos(guardadas: KeyboardEvent[]): KeyboardEvent[] {
  const teclas = guardadas.filter(tecla => !ehDaOutraMao(tecla));
  let lido = semEspera;
  let chegando = 0;
  const lidos = teclas.flatMap((tecla, i) => {
    const leitura = ler(lido, tecla);
    lido = leitura.lido;
    const { length } = leitura.antes;
    chegando = lido.digitos.length;
    return tecla.key === 'Enter' && length >= MENOR_CODIGO_DE_BARRAS
      ? teclas.slice(Math.max(0, i - length), i + 1)
      : [];
  });
  const agora = new Event('agora').timeStamp;
  const doLeitor = chegando > 1 || (chegando === 1 && agora - lido.em < PAUSA_DO_LEITOR_MS);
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
