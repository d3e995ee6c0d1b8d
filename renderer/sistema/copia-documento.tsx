import { useRef } from 'react';
import { Acoes, Botao, Faixa, Overlay, useTeclas } from '../kit';
import './paineis.css';

/** The print markup as text; markers count at the start of a line alone. */
export function textoDaImpressao(conteudo: string): string {
  return conteudo
    .replace(/^<<FONTE_B>>\n?/gm, '')
    .replace(/^<<(?:NEGRITO|GRANDE)>>/gm, '')
    .replace(/^<<BARRAS>>/gm, '[código de barras] ')
    .replace(/^<<QR>>.*$/gm, '[QR Code]');
}

/** How far each key moves the text, in screens of it; the focus stays on the button. */
const ROLAGEM: Record<string, number> = {
  ArrowUp: -0.15,
  ArrowDown: 0.15,
  PageUp: -0.9,
  PageDown: 0.9,
  Home: Number.NEGATIVE_INFINITY,
  End: Number.POSITIVE_INFINITY,
};

interface PropsCopiaDocumento {
  titulo: string;
  conteudo: string;
  /** A digit starts the next sale: it belongs to the entry line below. */
  onDigito?: (digito: string) => void;
  onFechar: () => void;
}

export function CopiaDocumento({ titulo, conteudo, onDigito, onFechar }: PropsCopiaDocumento) {
  const copia = useRef<HTMLPreElement>(null);
  const fechar = useRef<HTMLButtonElement>(null);
  useTeclas(evento => {
    if (evento.ctrlKey || evento.altKey) return false;
    const telas = ROLAGEM[evento.key];
    if (telas !== undefined) {
      const texto = copia.current!;
      texto.scrollTop = Math.min(
        Math.max(texto.scrollTop + telas * texto.clientHeight, 0),
        texto.scrollHeight,
      );
      return true;
    }
    if (!onDigito || !/^[0-9]$/.test(evento.key)) return false;
    onDigito(evento.key);
    return true;
  });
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
