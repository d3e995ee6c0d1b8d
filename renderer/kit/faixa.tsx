/*
 * Draws strips that carry a message in a tone, and a button in the same tones. `Aviso` and
 * `FaixaDeErro` both go through `Faixa`, which picks the icon and the classes; they add the role
 * by which assistive technology announces the text. The type of a notice serves as its tone and as
 * the name of its icon, so a new one needs a drawing of that name and an entry in `ROTULO_AVISO`.
 */
import type { ComponentProps, ReactNode } from 'react';
import { classes } from './botao';
import { Icone, type NomeIcone } from './icone';

export type TipoAviso = 'erro' | 'alerta' | 'sucesso' | 'informacao';
export type Tom = TipoAviso | 'neutro';

export interface AvisoNaTela {
  texto: string;
  tipo: TipoAviso;
}

export const ROTULO_AVISO: Record<TipoAviso, string> = {
  erro: 'Erro',
  alerta: 'Atenção',
  sucesso: 'Pronto',
  informacao: 'Informação',
};

interface PropsFaixa extends ComponentProps<'div'> {
  tom?: Tom;
  /** A state of the whole window, from edge to edge under the title bar. */
  estado?: boolean;
  icone?: NomeIcone;
}

export function Faixa({ tom = 'neutro', estado, icone, className, children, ...resto }: PropsFaixa) {
  // The caller's icon wins; otherwise the tone names the drawing: "erro" shows the icon "erro",
  // and "neutro" shows none.
  const desenho = icone ?? (tom === 'neutro' ? null : tom);
  return (
    <div className={classes('faixa', tom, estado && 'estado', className)} {...resto}>
      {desenho && <Icone nome={desenho} />}
      <div className="texto">{children}</div>
    </div>
  );
}

export function Aviso({ aviso, className }: { aviso: AvisoNaTela; className?: string }) {
  return (
    <Faixa tom={aviso.tipo} className={className} role="status" aria-live="polite">
      <strong className="marcador">{ROTULO_AVISO[aviso.tipo]}</strong> {aviso.texto}
    </Faixa>
  );
}

/** What a screen shows for its own refusal; nothing without a text. */
export function FaixaDeErro({ children }: { children: string | null }) {
  // An empty string ends here like null, so no empty alert is put on the page.
  if (!children) return null;
  return (
    <Faixa tom="erro" role="alert">
      {children}
    </Faixa>
  );
}

interface PropsEtiqueta extends Omit<ComponentProps<'button'>, 'type'> {
  tom: Tom;
  icone: NomeIcone;
  titulo: string;
  detalhe: ReactNode;
}

/** A badge that can be pressed. */
export function Etiqueta({ tom, icone, titulo, detalhe, className, ...resto }: PropsEtiqueta) {
  return (
    <button type="button" className={classes('etiqueta', tom, className)} {...resto}>
      <Icone nome={icone} />
      <span>
        <strong>{titulo}</strong>
        <small>{detalhe}</small>
      </span>
    </button>
  );
}
