import { useRef } from 'react';

/** No quantity is that long: somebody scanned while the cursor stood in a quantity field. */
export const pareceCodigo = (quantidade: string) => /^\s*[0-9]{8}/.test(quantidade);

/** A scanner's keys follow one another faster than any hand types. */
export const PAUSA_DO_LEITOR_MS = 50;

/** For keys that answer a question: tells the digits that came right before this key without a pause. */
export function useCodigoLido(): (evento: KeyboardEvent) => string {
  const lido = useRef({ digitos: '', em: 0 });
  return ({ key, timeStamp }) => {
    const { digitos, em } = lido.current;
    const antes = timeStamp - em < PAUSA_DO_LEITOR_MS ? digitos : '';
    lido.current = { digitos: /^[0-9]$/.test(key) ? antes + key : '', em: timeStamp };
    return antes;
  };
}
