/*
 * Tells the operator, in a small dialog, which version the till now runs, naming the previous one
 * when estado carries it.
 */
import type { EstadoAtualizacao } from '../../compartilhado/api';
import { Acoes, Botao, Faixa, Overlay } from '../kit';

interface PropsAvisoNovidade {
  estado: EstadoAtualizacao;
  /**
   * Both ways out end here: the overlay's own close and the button. The component keeps no record
   * of having been shown, so the caller must stop rendering it.
   */
  onDispensar: () => void;
}

/** Shown once after the program came back on another version. */
export function AvisoNovidade({ estado, onDispensar }: PropsAvisoNovidade) {
  return (
    <Overlay titulo="PDV atualizado" aoFechar={onDispensar} largura={560} classeFundo="por-cima">
      <Faixa tom="sucesso">
        Este caixa foi atualizado para a <strong>versão {estado.versaoInstalada}</strong>.
        {estado.versaoAnterior && ` Antes ele estava na versão ${estado.versaoAnterior}.`}
      </Faixa>
      <p>
        A atualização já está valendo. Se notar algo diferente na tela, é por causa dela. Em caso de dúvida,
        chame o suporte informando o número da versão.
      </p>
      <Acoes>
        <Botao tipo="primario" largo onClick={onDispensar}>
          Entendi, continuar
        </Botao>
      </Acoes>
    </Overlay>
  );
}
