/*
 * Asks for a supervisor and a PIN to approve one request that already exists. The PIN goes to
 * `onConfirmar`, whose answer is the text of an error or null, and that text is shown here. While
 * the answer is awaited, while the till is locked or while the PIN is empty, nothing can be sent.
 */
import { useRef, useState } from 'react';
import type { FiscalLiberacao, PedidoLiberacao } from '../../compartilhado/api';
import { teclaDa } from '../../compartilhado/atalhos';
import { formatarReais } from '../../compartilhado/dinheiro';
import { Acoes, Botao, Campo, Faixa, FaixaDeErro, Overlay, Selecao } from '../kit';
import type { Resultado } from '../programa/programa';
import { soDigitosDoPin } from './textos-liberacao';
import './liberacao.css';

interface PropsOverlayLiberarComPin {
  pedido: PedidoLiberacao;
  fiscais: FiscalLiberacao[];
  /**
   * Compared with null only, not with the clock: the lock ends here when a newer state brings
   * null.
   */
  bloqueadoAte: string | null;
  onConfirmar: (fiscal: string, pin: string) => Resultado;
  onFechar: () => void;
}

function descreverFiscal({ nome, alcadaCentavos }: FiscalLiberacao): string {
  return alcadaCentavos === null ? nome : `${nome} (libera até ${formatarReais(alcadaCentavos)})`;
}

export function OverlayLiberarComPin(props: PropsOverlayLiberarComPin) {
  const { pedido, fiscais, onFechar } = props;
  const [escolhido, setEscolhido] = useState<string | null>(null);
  const [pin, setPin] = useState('');
  const [erro, setErro] = useState<string | null>(null);
  const [conferindo, setConferindo] = useState(false);
  const campoPin = useRef<HTMLInputElement>(null);
  // Worked out at each render, so a list that arrives after the opening selects its first
  // supervisor by itself, and a choice made by hand still wins. It is the name, not the id, that
  // is sent.
  const fiscal = escolhido ?? fiscais[0]?.nome ?? '';
  const impedido = conferindo || props.bloqueadoAte !== null || pin === '';

  const liberar = async () => {
    // Enter in the PIN field gets here even with the button disabled; without this check a second
    // Enter would send the PIN again.
    if (impedido) return;
    setConferindo(true);
    setErro(await props.onConfirmar(fiscal, pin));
    setConferindo(false);
    // Emptied whatever the answer, so another attempt needs the PIN typed anew.
    setPin('');
  };

  return (
    <Overlay titulo="Liberação com o PIN do fiscal" aoFechar={onFechar} largura={520}>
      <Faixa>
        {pedido.motivo} - <strong>{formatarReais(pedido.valorCentavos)}</strong>
      </Faixa>
      {fiscais.length === 0 ? (
        <FaixaDeErro>
          {`Nenhum fiscal com PIN cadastrado chegou neste caixa ainda. Sincronize (${teclaDa('sincronizar')}) ou peça para cadastrarem o PIN na retaguarda.`}
        </FaixaDeErro>
      ) : (
        <div className="liberacao-pin">
          <Selecao
            rotulo="Fiscal"
            valor={fiscal}
            aoMudar={setEscolhido}
            onKeyDown={evento => {
              // Enter in the list leads on to the PIN and sends nothing yet.
              if (evento.key !== 'Enter') return;
              evento.preventDefault();
              campoPin.current?.focus();
            }}
            opcoes={fiscais.map(opcao => ({ valor: opcao.nome, texto: descreverFiscal(opcao) }))}
          />
          <Campo
            ref={campoPin}
            rotulo="PIN do fiscal"
            type="password"
            inputMode="numeric"
            autoFocus={fiscais.length === 1}
            valor={pin}
            aoMudar={texto => setPin(soDigitosDoPin(texto))}
            aoEnter={liberar}
          />
        </div>
      )}
      {props.bloqueadoAte && (
        <FaixaDeErro>
          PIN errado três vezes seguidas. A liberação neste caixa está travada por alguns minutos.
        </FaixaDeErro>
      )}
      <FaixaDeErro>{erro}</FaixaDeErro>
      <Acoes>
        <Botao
          tipo="primario"
          tecla={conferindo ? undefined : 'Enter'}
          largo
          disabled={impedido}
          onClick={liberar}
        >
          {conferindo ? 'Conferindo...' : 'Liberar'}
        </Botao>
        <Botao tecla="Esc" onClick={onFechar}>
          Voltar
        </Botao>
      </Acoes>
    </Overlay>
  );
}
