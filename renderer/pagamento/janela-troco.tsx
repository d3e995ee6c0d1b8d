/*
 * Asks how much cash was handed over, shows the change and closes the sale. The typed text is the
 * source of everything: each render reads it into cents, and contaTrocoEmDinheiro derives the
 * change, the error and whether closing is possible. Keys and buttons share finalizar and voltar,
 * and both do nothing while a closing is under way.
 */
import { useState } from 'react';
import { formatarCentavos, lerValorEmCentavos, paraCampoDecimal } from '../../compartilhado/dinheiro';
import { contaTrocoEmDinheiro } from '../../compartilhado/troco-finalizacao';
import { Acoes, Botao, Campo, Dinheiro, FaixaDeErro, Overlay, useTeclas } from '../kit';
import './janela-troco.css';

interface PropsJanelaTroco {
  devidoCentavos: number;
  descontoCentavos: number;
  pagoInicialCentavos: number;
  onFinalizar: (pagoCentavos: number) => Promise<void>;
  onVoltar: () => void;
}

export function JanelaTroco(props: PropsJanelaTroco) {
  // The initial amount is read only at mount, so a later change of the prop doesn't overwrite what
  // was typed.
  const [texto, setTexto] = useState(paraCampoDecimal(props.pagoInicialCentavos));
  const [finalizando, setFinalizando] = useState(false);
  const pago = lerValorEmCentavos(texto);
  const { valido, trocoCentavos, erro } = contaTrocoEmDinheiro(props.devidoCentavos, pago);

  const finalizar = async () => {
    // The button's disabled state isn't enough, because Enter arrives through useTeclas and calls
    // this directly. The null test also narrows pago to a number for onFinalizar.
    if (!valido || pago === null || finalizando) return;
    setFinalizando(true);
    // The finally releases the window even when onFinalizar rejects, so the operator can correct
    // the amount or go back. The rejection still reaches the caller.
    try {
      await props.onFinalizar(pago);
    } finally {
      setFinalizando(false);
    }
  };
  const voltar = () => {
    if (!finalizando) props.onVoltar();
  };
  useTeclas(evento => {
    const acao = { Enter: finalizar, Escape: voltar }[evento.key];
    if (!acao) return false;
    // A key held down repeats its event. The repeats are swallowed without acting, so an Enter
    // still held from the step before doesn't close the sale.
    if (!evento.repeat) void acao();
    return true;
  });

  return (
    <Overlay titulo="Finalização da venda" largura={600} aoFechar={voltar} className="troco">
      <dl className="troco-contas">
        <Conta rotulo="Valor total" centavos={props.devidoCentavos} />
        <Conta rotulo="Desconto" centavos={props.descontoCentavos} />
      </dl>
      <Campo
        rotulo="Valor pago"
        prefixo="R$"
        medida="grande"
        direita
        className="troco-pago"
        inputMode="decimal"
        autoFocus
        disabled={finalizando}
        valor={texto}
        aoMudar={setTexto}
        substituir
      />
      <div className="troco-troco">
        <span>Troco</span>
        {erro ? <FaixaDeErro>{erro}</FaixaDeErro> : <Dinheiro centavos={trocoCentavos} />}
      </div>
      <Acoes>
        <Botao largo tecla="Esc" semFoco disabled={finalizando} onClick={voltar}>
          Voltar
        </Botao>
        <Botao
          largo
          tipo="primario"
          tecla="Enter"
          semFoco
          disabled={!valido || finalizando}
          onClick={finalizar}
        >
          Finalizar venda
        </Botao>
      </Acoes>
    </Overlay>
  );
}

function Conta({ rotulo, centavos }: { rotulo: string; centavos: number }) {
  return (
    <div>
      <dt>{rotulo}</dt>
      <dd>R$ {formatarCentavos(centavos)}</dd>
    </div>
  );
}
