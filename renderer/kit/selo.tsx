/*
 * Draws a small label in the tone of a notice or in one of two further colours, with an optional
 * icon before its text.
 */
import { classes } from './botao';
import type { Tom } from './faixa';
import { Icone, type NomeIcone } from './icone';

export type TomDoSelo = Tom | 'amarelo' | 'laranja';

interface PropsSelo {
  tom: TomDoSelo;
  icone?: NomeIcone;
  title?: string;
  children: string;
}

/** A state in one or two words. */
export function Selo({ tom, icone, title, children }: PropsSelo) {
  return (
    <span className={classes('selo', tom)} title={title}>
      {icone && <Icone nome={icone} tamanho={16} />}
      {children}
    </span>
  );
}
