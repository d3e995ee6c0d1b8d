import { Component, type ReactNode } from 'react';
import { Botao } from '../kit';

const NOVA_FALHA_MS = 3000;

interface PropsProtecao {
  children: ReactNode;
  /** Takes away what may have caused it, before the screen is drawn again. */
  aoFalhar: () => void;
}

/**
 * A fault while drawing would leave an empty window in front of a customer. The sale lives in the back end,
 * so the screen simply starts again; only a fault that comes back at once asks for a key first.
 */
export class Protecao extends Component<PropsProtecao, { parada: boolean }> {
  override state = { parada: false };
  private ultimaFalha = Number.NEGATIVE_INFINITY;

  static getDerivedStateFromError() {
    return { parada: true };
  }

  override componentDidCatch(): void {
    const agora = performance.now();
    const repetida = agora - this.ultimaFalha < NOVA_FALHA_MS;
    this.ultimaFalha = agora;
    this.props.aoFalhar();
    if (!repetida) this.setState({ parada: false });
  }

  override render(): ReactNode {
    if (!this.state.parada) return this.props.children;
    return (
      <section className="moldura-parada" role="alert">
        <h1>Esta tela parou</h1>
        <p>Nada do que foi registrado se perdeu.</p>
        <Botao tipo="primario" tecla="Enter" autoFocus onClick={() => this.setState({ parada: false })}>
          Abrir de novo
        </Botao>
      </section>
    );
  }
}
