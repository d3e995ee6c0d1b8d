import { useRef } from 'react';
import { Acoes, Botao, Faixa, Overlay, useRolagem, useTeclas } from '../kit';
import './paineis.css';

/** The print markup as text; markers count at the start of a line alone. */
export function textoDaImpressao(conteudo: string): string {
  return conteudo
    .replace(/^<<FONTE_B>>\n?/gm, '')
    .replace(/^<<(?:NEGRITO|GRANDE)>>/gm, '')
    .replace(/^<<BARRAS>>/gm, '[código de barras] ')
    .replace(/^<<QR>>.*$/gm, '[QR Code]');
}

interface PropsCopiaDocumento {
  titulo: string;
  conteudo: string;
  /** Answers whether the key belongs to the screen below, which has used it then. */
  onTecla?: (evento: KeyboardEvent) => boolean;
  onFechar: () => void;
}

export function CopiaDocumento({ titulo, conteudo, onTecla, onFechar }: PropsCopiaDocumento) {
  const copia = useRef<HTMLPreElement>(null);
  const fechar = useRef<HTMLButtonElement>(null);
  useRolagem(copia);
  useTeclas(evento => onTecla?.(evento) ?? false);
  return (
    <Overlay titulo={titulo} aoFechar={onFechar} largura={620}>
      <Faixa>Cópia do que foi enviado para a impressora.</Faixa>
      {/* The text can be marked with the mouse; Enter goes on closing the copy. */}
      <pre ref={copia} className="painel-copia" onMouseUp={() => fechar.current?.focus()}>
        {textoDaImpressao(conteudo)}
      </pre>
      <Acoes>
        <Botao ref={fechar} tipo="primario" tecla="Enter ou Esc" largo autoFocus onClick={onFechar}>
          Fechar
        </Botao>
      </Acoes>
    </Overlay>
  );
}
