/*
 * Asks what to do with a product that is already on the sale: add to its line or open another.
 * Buttons answer at once, while a digit typed on the keyboard answers only after the scanner's
 * pause has gone by without a further digit or Enter.
 */
import { useEffect, useRef } from 'react';
import { Botao, Overlay, useTeclas } from '../kit';
import { PAUSA_DO_LEITOR_MS, useCodigoLido } from '../programa/codigo-lido';
import './perguntas.css';

type Decisao = 'SOMAR' | 'NOVA';

/**
 * Keys missing here give undefined, which the handler below relies on.
 */
const DECISAO_DA_TECLA: Record<string, Decisao | undefined> = { '1': 'SOMAR', '2': 'NOVA' };

interface PropsOverlayProdutoRepetido {
  descricao: string;
  onEscolher: (decisao: Decisao) => void;
  onFechar: () => void;
}

/**
 * The next product is often scanned before anybody reads this question: the first digit of its code is no
 * answer.
 */
export function OverlayProdutoRepetido({ descricao, onEscolher, onFechar }: PropsOverlayProdutoRepetido) {
  const codigoLido = useCodigoLido();
  const resposta = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Closing the question drops an answer that still waits.
  useEffect(() => () => clearTimeout(resposta.current), []);

  useTeclas(evento => {
    const { key, repeat } = evento;
    if (key !== 'Enter' && !/^[0-9]$/.test(key)) return false;
    // A held key is consumed without renewing the wait.
    if (repeat) return true;
    const antes = codigoLido(evento);
    clearTimeout(resposta.current);
    if (key !== 'Enter') {
      // Only a digit with nothing read before it counts: 2 alone gives NOVA, 27 cancels it.
      const decisao = antes === '' && DECISAO_DA_TECLA[key];
      if (decisao) resposta.current = setTimeout(() => onEscolher(decisao), PAUSA_DO_LEITOR_MS);
    } else {
      // Enter does not wait: after 2 it gives NOVA, with nothing before it SOMAR.
      onEscolher(DECISAO_DA_TECLA[antes] ?? 'SOMAR');
    }
    return true;
  });

  return (
    <Overlay titulo="Produto já está na grade" aoFechar={onFechar} largura={460}>
      <p className="pergunta-produto">{descricao}</p>
      <div className="acoes pergunta-escolhas">
        <Botao tipo="primario" autoFocus onClick={() => onEscolher('SOMAR')}>
          1 - Somar a quantidade
        </Botao>
        <Botao onClick={() => onEscolher('NOVA')}>2 - Lançar em outra linha</Botao>
      </div>
    </Overlay>
  );
}
