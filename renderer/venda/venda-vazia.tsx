/*
 * Fills the place of the items while the sale is empty, with a drawn bar code and a hint on how to
 * begin.
 */
import { teclaDa } from '../../compartilhado/atalhos';
import { Tecla } from '../kit';

/**
 * Widths of the bars, from left to right.
 */
const BARRAS = [6, 3, 10, 3, 6, 3, 10, 6, 3, 8, 3, 10, 3, 6, 3, 10, 6, 3, 6, 3, 8, 3, 5];

/** The only drawing of the program: it says what to do. */
export function DesenhoDeBarras() {
  // Starts again at each render. The bars end at 237.8, inside the width of 248.
  let x = 14;
  return (
    <svg width="248" height="92" aria-hidden="true">
      {BARRAS.map((largura, i) => {
        // Built before x moves on: the first bar stands at 14, the second at 14 + 6 + 4.4 = 24.4.
        const barra = <rect key={i} x={x} width={largura} height="92" fill="#c3c8d1" />;
        x += largura + 4.4;
        return barra;
      })}
      <rect y="44" width="248" height="4" fill="var(--pdv-tema-forte)" />
    </svg>
  );
}

export function VendaVazia() {
  return (
    <div className="venda-vazia">
      <DesenhoDeBarras />
      <h2>Venda vazia: passe o primeiro produto</h2>
      <p>
        Bipe o código de barras, digite o código interno e tecle Enter, ou aperte{' '}
        <Tecla>{teclaDa('pesquisa-produto')}</Tecla> para procurar pela descrição.
      </p>
    </div>
  );
}
