/*
 * Builds the modal panels: a general frame, one that asks for a text and one that asks for a yes
 * or no. The frame takes the focus when it is mounted and gives it back when it goes; its element
 * is shared by the focus hook and the Escape handler. No panel knows whether it is open: the
 * parent mounts it, and has to unmount it when `aoFechar` is called.
 */
import { type ReactNode, useRef, useState } from 'react';
import { Botao, BotaoDePerigo, classes } from './botao';
import { Campo } from './campo';
import { Faixa } from './faixa';
import { estaInerte, useFocoDaMoldura } from './foco';
import { Icone, type NomeIcone } from './icone';
import { useTeclas } from './teclas';

interface PropsOverlay {
  titulo: string;
  aoFechar: () => void;
  largura?: number;
  /**
   * False while another panel lies over this one, so that Escape closes only the upper one.
   */
  escFecha?: boolean;
  /** "por-cima" puts the frame above other overlays. */
  classeFundo?: string;
  subtitulo?: string;
  icone?: NomeIcone;
  complemento?: string;
  acaoCabecalho?: ReactNode;
  /** Contents from edge to edge, under a line: they bring their own spacing. */
  inteiro?: boolean;
  className?: string;
  children: ReactNode;
}

export function Overlay(props: PropsOverlay) {
  const { titulo, aoFechar, largura, escFecha = true, subtitulo, complemento, acaoCabecalho } = props;
  const fundo = useRef<HTMLDivElement>(null);
  useFocoDaMoldura(fundo);
  useTeclas(evento => {
    if (evento.key !== 'Escape' || estaInerte(fundo)) return false;
    // A held Escape is claimed but closes nothing, or it would run through the panels below one
    // after another.
    if (!evento.repeat) aoFechar();
    return true;
  }, escFecha);
  // `largura` is an upper limit: 480 in a window 400 pixels wide leaves 400 - 32 = 368. Without it
  // the style sheet decides.
  return (
    <div ref={fundo} data-moldura className={classes('fundo-overlay', props.classeFundo)}>
      <div
        className={classes('painel', props.inteiro && 'inteiro', props.className)}
        role="dialog"
        aria-modal="true"
        aria-label={titulo}
        style={largura ? { maxWidth: `min(${largura}px, calc(100vw - 32px))` } : undefined}
      >
        <header>
          <hgroup>
            <h2>
              {props.icone && <Icone nome={props.icone} />}
              {titulo}
            </h2>
            {subtitulo && <p>{subtitulo}</p>}
          </hgroup>
          {complemento && <strong>{complemento}</strong>}
          {acaoCabecalho}
        </header>
        <div className="corpo">{props.children}</div>
      </div>
    </div>
  );
}

/** The buttons of a panel; they stay in view while the contents scroll. */
export function Acoes({ children }: { children: ReactNode }) {
  return <div className="acoes">{children}</div>;
}

interface PropsOverlayValor {
  titulo: string;
  rotulo: string;
  valorInicial: string;
  dica?: string;
  /** Money stands at the right. */
  direita?: boolean;
  onConfirmar: (texto: string) => void;
  onFechar: () => void;
}

export function OverlayValor(props: PropsOverlayValor) {
  // Read at mounting only: a `valorInicial` that changes later doesn't reach the field.
  const [texto, setTexto] = useState(props.valorInicial);
  // Shared by Enter in the field and the button. The text goes out as typed, spaces included, and
  // the panel stays open until the parent removes it, so a refused value can be corrected.
  const confirmar = () => props.onConfirmar(texto);
  return (
    <Overlay titulo={props.titulo} aoFechar={props.onFechar} largura={480}>
      <Campo
        rotulo={props.rotulo}
        valor={texto}
        aoMudar={setTexto}
        aoEnter={confirmar}
        medida="grande"
        direita={props.direita}
        autoFocus
        data-sem-codigo
        substituir
      />
      {props.dica && <Faixa>{props.dica}</Faixa>}
      <Acoes>
        <Botao tipo="primario" tecla="Enter" largo onClick={confirmar}>
          Confirmar
        </Botao>
        <Botao tecla="Esc" onClick={props.onFechar}>
          Cancelar
        </Botao>
      </Acoes>
    </Overlay>
  );
}

interface PropsOverlayConfirmacao {
  titulo: string;
  mensagem: string;
  rotuloConfirmar: string;
  onConfirmar: () => void;
  onFechar: () => void;
}

export function OverlayConfirmacao(props: PropsOverlayConfirmacao) {
  // Escape and the second button both end in `onFechar`, so leaving is the same as saying no.
  // Confirming calls `onConfirmar` alone; closing afterwards is up to the parent.
  return (
    <Overlay titulo={props.titulo} aoFechar={props.onFechar} largura={480}>
      <Faixa tom="alerta">{props.mensagem}</Faixa>
      <Acoes>
        <BotaoDePerigo largo onClick={props.onConfirmar}>
          {props.rotuloConfirmar}
        </BotaoDePerigo>
        <Botao tecla="Esc" largo onClick={props.onFechar}>
          Não, voltar
        </Botao>
      </Acoes>
    </Overlay>
  );
}
