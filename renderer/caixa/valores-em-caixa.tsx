/*
 * Shows the cash before, in, out and now as four lines. The earlier balance isn't received: it is
 * worked out backwards from the current one and the movements given.
 */
import type { LancamentoCaixa } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import { classes } from '../kit';

interface PropsValoresEmCaixa {
  saldoCentavos: number;
  movimentos: LancamentoCaixa[];
}

export function ValoresEmCaixa({ saldoCentavos, movimentos }: PropsValoresEmCaixa) {
  // A movement of another type adds 0.
  const somar = (tipo: string) =>
    movimentos.reduce((soma, movimento) => soma + (movimento.tipo === tipo ? movimento.valorCentavos : 0), 0);
  const saidas = somar('SANGRIA');
  const entradas = somar('SUPRIMENTO');
  // With a balance of 15000, entries of 5000 and withdrawals of 2000, the first line is 15000 -
  // 5000 + 2000 = 12000 cents.
  const linhas: [rotulo: string, centavos: number, classe?: string][] = [
    ['Saldo anterior', saldoCentavos - entradas + saidas],
    ['Entradas (suprimentos)', entradas],
    ['Saídas (retiradas)', saidas, 'negativo'],
    ['Saldo atual em dinheiro', saldoCentavos, 'saldo'],
  ];
  return (
    <section className="movimento-valores">
      <h3>Valores em caixa</h3>
      <dl>
        {linhas.map(([rotulo, centavos, classe]) => (
          <div key={rotulo} className={classes(classe)}>
            <dt>{rotulo}</dt>
            <dd>{formatarReais(centavos)}</dd>
          </div>
        ))}
      </dl>
    </section>
  );
}
