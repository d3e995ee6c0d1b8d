/*
 * Draws the notice shown while an update is about to be applied: the seconds left, the coming
 * version and what the cashier does afterwards. It keeps no timer or state, so the number moves
 * only when a new estado comes in.
 */
import type { EstadoAtualizacao } from '../../compartilhado/api';
import './atualizacao.css';

/** The back end counts the seconds and closes the program at 0. */
export function TelaAplicandoAtualizacao({ estado }: { estado: EstadoAtualizacao }) {
  // A missing count is shown as 0, in the big number and in the sentence alike.
  const segundos = estado.segundosParaReiniciar ?? 0;
  return (
    <section className="atualizacao-aplicando" role="alert">
      <h1>Atualizando o PDV</h1>
      <strong className="atualizacao-segundos">{segundos}</strong>
      <p>
        O programa vai <strong>fechar e abrir sozinho</strong> na versão {estado.versaoDisponivel ?? 'nova'}{' '}
        em {segundos} segundo(s). Não desligue o computador.
      </p>
      <p>
        Nenhuma venda está aberta e o caixa está fechado: nada será perdido. Assim que o PDV voltar, é só
        entrar de novo com o código do operador e o PIN.
      </p>
    </section>
  );
}
