import type { EstadoVenda } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import { classes, Dinheiro, Icone } from '../kit';

export function TotaisDoPagamento({ estado }: { estado: EstadoVenda }) {
  const recebido = estado.pagamentos.reduce(
    (soma, { valorRecebidoCentavos, valorCentavos }) => soma + (valorRecebidoCentavos ?? valorCentavos),
    0,
  );
  const restante = Math.max(0, estado.restanteCentavos);
  return (
    <div className="pagamento-totais">
      <Total rotulo="Total a pagar" centavos={estado.totalCentavos} />
      <Total rotulo="Valor recebido" centavos={recebido} />
      {estado.trocoCentavos > 0 && <Total rotulo="Troco" centavos={estado.trocoCentavos} />}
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
