import type { ComponentProps } from 'react';
import { classes, manterFoco, Tecla } from '../kit';

interface PropsApertavel extends Omit<ComponentProps<'button'>, 'type'> {
  rotulo: string;
  tecla: string;
}

/** A value that is changed elsewhere: stands among the fields, and opens the panel that changes it. */
export function Apertavel({ rotulo, tecla, className, children, ...resto }: PropsApertavel) {
  return (
    <button
      type="button"
      className={classes('campo apertavel', className)}
      onMouseDown={manterFoco}
      {...resto}
    >
      <span className="rotulo">{rotulo}</span>
      <span className="controle">
        <span>{children}</span>
      </span>
      <span className="fim">
        <Tecla>{tecla}</Tecla>
      </span>
    </button>
  );
}
