/*
 * Asks at the end of a sale whether to issue the fiscal receipt, and reports the answer through
 * onEscolher. The store's default decides which answer starts out marked. Letters and clicks
 * answer directly, arrows only move the mark, and Enter gives the marked one. Closing without an
 * answer is left to the overlay and onFechar.
 */
import { useState } from 'react';
import { Botao, classes, Overlay, Tecla, useTeclas } from '../kit';
import './perguntar-faturar.css';

interface PropsPerguntaFaturar {
  padraoSim: boolean;
  onEscolher: (emitirFiscal: boolean) => void;
  onFechar: () => void;
}

export function PerguntaFaturar({ padraoSim, onEscolher, onFechar }: PropsPerguntaFaturar) {
  const [sim, setSim] = useState(padraoSim);
  useTeclas(evento => {
    const acao = acaoDaTecla(evento.key);
    // False leaves a key that means nothing here to others.
    if (!acao) return false;
    // The key that finished the sale may still be down.
    if (!evento.repeat) acao();
    // A repeated key is also reported as handled, although it did nothing, so that it doesn't
    // count as unused.
    return true;
  });
  const acaoDaTecla = (tecla: string): (() => void) | null => {
    if (/^s$/i.test(tecla)) return () => onEscolher(true);
    if (/^n$/i.test(tecla)) return () => onEscolher(false);
    // At once: every sale ends here, and the store has marked what its cashiers' Enter means.
    if (tecla === 'Enter') return () => onEscolher(sim);
    // With just two answers, any arrow simply switches to the other one.
    return tecla.startsWith('Arrow') ? () => setSim(!sim) : null;
  };
  return (
    <Overlay titulo="Faturar esta venda?" largura={640} aoFechar={onFechar}>
      <p>Sim emite o cupom fiscal (NFC-e). Não emite só o comprovante não fiscal.</p>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: both answers are one stop of the keyboard */}
      <div className="faturar" tabIndex={0}>
        <Resposta tecla="S" marcada={sim} onClick={() => onEscolher(true)}>
          Sim, faturar
        </Resposta>
        <Resposta tecla="N" marcada={!sim} onClick={() => onEscolher(false)}>
          Não faturar
        </Resposta>
      </div>
      <p className="faturar-dica">Enter confirma a marcada, S ou N escolhe, Esc volta para a venda.</p>
    </Overlay>
  );
}

interface PropsResposta {
  tecla: string;
  marcada: boolean;
  onClick: () => void;
  children: string;
}

/**
 * Takes no focus itself, since the surrounding box is the single tab stop. The mark is shown by
 * style alone.
 */
function Resposta({ tecla, marcada, onClick, children }: PropsResposta) {
  return (
    <Botao
      largo
      semFoco
      tipo={marcada ? 'primario' : undefined}
      className={classes(marcada && 'marcada')}
      onClick={onClick}
    >
      <Tecla>{tecla}</Tecla> {children}
    </Botao>
  );
}
