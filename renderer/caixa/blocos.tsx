/*
 * Lays out labelled amounts as a description list, formatting the centavos and marking the
 * highlighted ones.
 */
import { formatarReais } from '../../compartilhado/dinheiro';
import { classes } from '../kit';
import './blocos.css';

export interface Bloco {
  /**
   * Also the React key, so two blocks of one list need different labels.
   */
  rotulo: string;
  centavos: number;
  detalhe: string;
  destaque?: boolean;
}

/** The figures of a shift side by side. */
export function Blocos({ blocos }: { blocos: Bloco[] }) {
  return (
    <dl className="blocos">
      {blocos.map(({ rotulo, centavos, detalhe, destaque }) => (
        <div key={rotulo} className={classes(destaque && 'destaque')}>
          <dt>{rotulo}</dt>
          <dd>{formatarReais(centavos)}</dd>
          <dd className="detalhe">{detalhe}</dd>
        </div>
      ))}
    </dl>
  );
}
