import { type ComponentProps, type KeyboardEvent, type ReactNode, useRef } from 'react';
import { classes } from './botao';

export interface Comum {
  rotulo: string;
  valor: string;
  aoMudar?: (texto: string) => void;
  medida?: 'denso' | 'grande';
  className?: string;
}

export type Nativo<T extends 'input' | 'select' | 'textarea'> = Omit<
  ComponentProps<T>,
  'value' | 'onChange' | 'className'
>;

interface PropsCampo extends Comum, Nativo<'input'> {
  /** A held key confirms once. */
  aoEnter?: () => void;
  /** The first key replaces what stands there. */
  substituir?: boolean;
  /** Money and quantities stand at the right. */
  direita?: boolean;
  prefixo?: ReactNode;
  /** At the right end: the keys that lead on from here. */
  fim?: ReactNode;
}

export function Campo(props: PropsCampo) {
  const { rotulo, valor, aoMudar, medida, className, aoEnter, direita, prefixo, fim, ...nativo } = props;
  const { substituir, onKeyDown, onFocus, onBlur, ...resto } = nativo;
  const janelaSaiu = useRef(false);
  const tecla = (evento: KeyboardEvent<HTMLInputElement>) => {
    onKeyDown?.(evento);
    if (!aoEnter || evento.key !== 'Enter' || evento.defaultPrevented) return;
    evento.preventDefault();
    if (evento.repeat) return;
    // What is refused stays to be read, and the next key replaces it.
    evento.currentTarget.select();
    aoEnter();
  };
  return (
    <label className={classes('campo', medida, direita && 'direita', className)}>
      <span className="rotulo">{rotulo}</span>
      {prefixo && <span className="prefixo">{prefixo}</span>}
      <input
        className="controle"
        autoComplete="off"
        spellCheck={false}
        value={valor}
        onChange={evento => aoMudar?.(evento.target.value)}
        onKeyDown={tecla}
        onFocus={evento => {
          // A number half typed when another window came up goes on when this one is back.
          if (substituir && !janelaSaiu.current) evento.target.select();
          onFocus?.(evento);
        }}
        onBlur={evento => {
          janelaSaiu.current = document.activeElement === evento.target;
          onBlur?.(evento);
        }}
        {...resto}
      />
      {fim && <span className="fim">{fim}</span>}
    </label>
  );
}

export function AreaDeTexto({
  rotulo,
  valor,
  aoMudar,
  medida,
  className,
  ...resto
}: Comum & Nativo<'textarea'>) {
  return (
    <label className={classes('campo', medida, className)}>
      <span className="rotulo">{rotulo}</span>
      <textarea className="controle" value={valor} onChange={e => aoMudar?.(e.target.value)} {...resto} />
    </label>
  );
}

/** Read-only data beside fields. */
export function Dado(props: Pick<PropsCampo, 'rotulo' | 'medida' | 'direita' | 'className' | 'children'>) {
  return (
    <div className={classes('dado', props.medida, props.direita && 'direita', props.className)}>
      <span className="rotulo">{props.rotulo}</span>
      <span className="valor">{props.children}</span>
    </div>
  );
}

interface PropsMarcar extends Omit<ComponentProps<'input'>, 'type' | 'checked' | 'onChange'> {
  marcado: boolean;
  aoMudar: (marcado: boolean) => void;
}

export function Marcar({ marcado, aoMudar, children, ...resto }: PropsMarcar) {
  return (
    <label className="marcar">
      <input type="checkbox" checked={marcado} onChange={e => aoMudar(e.target.checked)} {...resto} />
      <span>{children}</span>
    </label>
  );
}
