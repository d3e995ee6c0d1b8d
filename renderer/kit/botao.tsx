import {
  type ComponentProps,
  type ReactNode,
  type Ref,
  type RefObject,
  useLayoutEffect,
  useRef,
} from 'react';
import { Icone } from './icone';

export function Tecla({ children }: { children: ReactNode }) {
  return <kbd className="tecla">{children}</kbd>;
}

interface PropsBotao extends Omit<ComponentProps<'button'>, 'type'> {
  tipo?: 'primario' | 'perigo';
  /** Written after the label, as in "Confirmar (F8)". */
  tecla?: string;
  largo?: boolean;
  baixo?: boolean;
  /** Out of the Tab order, and a click leaves the focus where it is. */
  semFoco?: boolean;
}

/** One primary button per screen. */
export function Botao(props: PropsBotao) {
  const { tipo, tecla, largo, baixo, semFoco, className, children, onKeyDown, ref, ...resto } = props;
  const botao = useRef<HTMLButtonElement>(null);
  useFocoDeVolta(botao, Boolean(resto.disabled));
  return (
    <button
      ref={juntar(botao, ref)}
      type="button"
      className={classes('botao', tipo, largo && 'largo', baixo && 'baixo', className)}
      {...(semFoco && { tabIndex: -1, onMouseDown: manterFoco })}
      onKeyDown={evento => {
        // A held Enter would press again and again, also the button that took the focus meanwhile.
        if (evento.key === 'Enter' && evento.repeat) evento.preventDefault();
        onKeyDown?.(evento);
      }}
      {...resto}
    >
      {tecla ? (
        <span>
          {children} <span className="nome-tecla">({tecla})</span>
        </span>
      ) : (
        children
      )}
    </button>
  );
}

const juntar =
  <T,>(...refs: (Ref<T> | undefined)[]) =>
  (elemento: T | null) => {
    for (const ref of refs) {
      if (typeof ref === 'function') ref(elemento);
      else if (ref) ref.current = elemento;
    }
  };

/** A button that was pressed and disabled meanwhile is where the keyboard goes on, unless a field took it. */
export function useFocoDeVolta(botao: RefObject<HTMLElement | null>, parado: boolean): void {
  const perdeu = useRef(false);
  useLayoutEffect(() => {
    if (parado) perdeu.current = document.activeElement === botao.current;
    else if (perdeu.current) {
      perdeu.current = false;
      if (document.activeElement === document.body) botao.current?.focus();
    }
  }, [botao, parado]);
}

/** Undoes something for good: outline and sign, never solid. */
export function BotaoDePerigo({ children, ...resto }: Omit<PropsBotao, 'tipo' | 'tecla'>) {
  return (
    <Botao tipo="perigo" {...resto}>
      <Icone nome="alerta" />
      {children}
    </Botao>
  );
}

export function manterFoco(evento: { preventDefault(): void }): void {
  evento.preventDefault();
}

export function classes(...nomes: (string | false | null | undefined)[]): string {
  return nomes.filter(Boolean).join(' ');
}
