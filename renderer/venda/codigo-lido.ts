import { useRef } from 'react';

export const MENOR_CODIGO_DE_BARRAS = 8;

/** No quantity is that long: somebody scanned while the cursor stood in a quantity field. */
export const pareceCodigo = (quantidade: string) => /^\s*[0-9]{8}/.test(quantidade);

/** A scanner's keys follow one another faster than any hand types; some wait a little before the Enter. */
export const PAUSA_DO_LEITOR_MS = 50;
const PAUSA_ANTES_DO_ENTER_MS = 300;

/** For keys that answer a question: tells the digits that a scanner sent right before this key. */
export function useCodigoLido(): (evento: KeyboardEvent) => string {
  const lido = useRef({ digitos: '', em: 0 });
  return ({ key, timeStamp }) => {
    const { digitos, em } = lido.current;
    const fimDoCodigo = key === 'Enter' && digitos.length > 1;
    const pausa = fimDoCodigo ? PAUSA_ANTES_DO_ENTER_MS : PAUSA_DO_LEITOR_MS;
    const antes = timeStamp - em < pausa ? digitos : '';
    lido.current = { digitos: /^[0-9]$/.test(key) ? antes + key : '', em: timeStamp };
    return antes;
  };
}
