/*
 * Lays out the amounts of a payment, which arrive in centavos as props, with no state and no sums
 * of its own. Total, received and change share one plain row; the remainder has its own markup,
 * because it alone changes look at zero.
 */
import { formatarReais } from '../../compartilhado/dinheiro';
import { classes, Dinheiro, Icone } from '../kit';

interface PropsTotais {
  totalCentavos: number;
  recebidoCentavos: number;
  restanteCentavos: number;
  trocoCentavos?: number;
}

export function TotaisDoPagamento(props: PropsTotais) {
  // Without trocoCentavos the default 0 hides its row. Only a remainder of exactly 0 gets the paid
  // look.
  const { totalCentavos, recebidoCentavos, restanteCentavos: restante, trocoCentavos = 0 } = props;
  return (
    <div className="pagamento-totais">
      <Total rotulo="Total a pagar" centavos={totalCentavos} />
      <Total rotulo="Valor recebido" centavos={recebidoCentavos} />
      {trocoCentavos > 0 && <Total rotulo="Troco" centavos={trocoCentavos} />}
      <p className={classes('pagamento-restante', restante === 0 && 'pago')}>
        <span>Total restante</span>
        <span className="pagamento-valor-restante">
          {restante === 0 && <Icone nome="sucesso" tamanho={44} />}
          <Dinheiro centavos={restante} />
        </span>
      </p>
    </div>
  );
}

function Total({ rotulo, centavos }: { rotulo: string; centavos: number }) {
  return (
    <p>
      <span>{rotulo}</span>
      <strong>{formatarReais(centavos)}</strong>
    </p>
  );
}
