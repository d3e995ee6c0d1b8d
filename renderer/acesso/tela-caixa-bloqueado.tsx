/*
 * Tells the operator that this till may not sell, and offers two ways on: asking again whether it
 * was released, or entering a new pairing code. The check brings no answer of its own to this
 * screen. What it finds can show here through `estado`, while a check that fails is reported in a
 * second band, below the reason for the block.
 */
import { useState } from 'react';
import type { EstadoIdentidade } from '../../compartilhado/api';
import { Botao, FaixaDeErro } from '../kit';
import { textoDaFalha } from '../programa/tentar';
import { CartaoLargo } from './cartao-largo';

interface PropsTelaCaixaBloqueado {
  estado: EstadoIdentidade;
  onConferirDeNovo: () => Promise<void>;
  onNovoCodigo: () => void;
}

export function TelaCaixaBloqueado({ estado, onConferirDeNovo, onNovoCodigo }: PropsTelaCaixaBloqueado) {
  const [conferindo, setConferindo] = useState(false);
  // Kept apart from the reason for the block, so a failed check doesn't hide why the till is
  // stopped.
  const [falha, setFalha] = useState<string | null>(null);

  const conferir = async () => {
    setConferindo(true);
    setFalha(null);
    // The failure is caught here so that the next line still runs. Without that, `conferindo`
    // would stay true and both buttons would remain disabled.
    await onConferirDeNovo().catch(erro => setFalha(textoDaFalha(erro)));
    setConferindo(false);
  };

  // The identity can be null, and the footer then reads "Terminal". Otherwise a terminal named
  // Caixa Frente with number 1 reads "Caixa Frente (caixa 1)". The standard text stands in for the
  // reason just when that is null or undefined.
  const { identidade, motivoBloqueio, versao } = estado;
  return (
    <CartaoLargo
      titulo="Este caixa foi bloqueado"
      rodape={[
        identidade ? `${identidade.nomeTerminal} (caixa ${identidade.numeroCaixa})` : 'Terminal',
        `versão ${versao}`,
      ]}
    >
      <div className="inteiro bloqueado">
        <FaixaDeErro>
          {motivoBloqueio ?? 'Este caixa foi revogado na retaguarda e não pode mais registrar vendas.'}
        </FaixaDeErro>
        <p>
          <strong>Procure o responsável pela loja.</strong> Ele consegue liberar este caixa de novo na tela de
          caixas da retaguarda, ou gerar um código de pareamento para ligar este computador a outro cadastro
          (Cadastros &gt; Caixas, Gerar código). Enquanto isso não acontecer, nenhuma venda pode ser
          registrada neste computador.
        </p>
        <p>
          Nada foi perdido: as vendas já registradas continuam gravadas aqui e sobem para o escritório assim
          que o caixa for liberado.
        </p>
        <FaixaDeErro>{falha}</FaixaDeErro>
        <div className="bloqueado-botoes">
          <Botao autoFocus tipo="primario" largo disabled={conferindo} onClick={conferir}>
            {conferindo ? 'Conferindo...' : 'Já liberaram, conferir de novo'}
          </Botao>
          <Botao disabled={conferindo} onClick={onNovoCodigo}>
            Tenho um código de pareamento novo
          </Botao>
        </div>
      </div>
    </CartaoLargo>
  );
}
