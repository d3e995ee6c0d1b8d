import { formatarCentavos } from '../../compartilhado/dinheiro';
import { classes } from './botao';

/** A loud amount; its size comes from the class of the screen. Quiet amounts are plain `formatarReais`. */
export function Dinheiro({ centavos, className }: { centavos: number; className?: string }) {
  return (
    <span className={classes('dinheiro', className)}>
      <span className="sinal">R$ </span>
      {formatarCentavos(centavos)}
    </span>
  );
}
