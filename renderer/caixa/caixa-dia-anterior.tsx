/*
 * Tells the operator that a drawer from an earlier day is still open, and offers to close it now
 * or later. It keeps no state: the date and message come in the notice, and both choices go to the
 * parent. Closing the overlay itself counts as "Agora não", since both call onDepois.
 */
import { Acoes, Botao, Faixa, Overlay, useSemEnterDobrado } from '../kit';
import type { AvisoDiaAnterior } from '../programa/overlays';

interface PropsOverlayCaixaDiaAnterior {
  aviso: AvisoDiaAnterior;
  onFecharCaixa: () => void;
  onDepois: () => void;
}

export function OverlayCaixaDiaAnterior({ aviso, onFecharCaixa, onDepois }: PropsOverlayCaixaDiaAnterior) {
  const { dataAbertura, mensagem } = aviso;
  useSemEnterDobrado();
  return (
    <Overlay titulo="Caixa de dia anterior" largura={560} aoFechar={onDepois}>
      <Faixa tom="alerta">
        <strong>{mensagem}</strong>
      </Faixa>
      <p>
        Enquanto o caixa de {dataAbertura} estiver aberto, este terminal não vende nem abre o caixa de hoje. O
        fechamento mostra o resumo daquele turno e depois pede a conferência de sempre.
      </p>
      <Acoes>
        <Botao tipo="primario" largo onClick={onFecharCaixa}>
          Fechar o caixa de {dataAbertura}
        </Botao>
        <Botao tecla="Esc" onClick={onDepois}>
          Agora não
        </Botao>
      </Acoes>
    </Overlay>
  );
}
