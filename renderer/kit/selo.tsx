import { classes } from './botao';
import type { Tom } from './faixa';
import { Icone, type NomeIcone } from './icone';

/** A state in one or two words. */
export function Selo({ tom, icone, children }: { tom: Tom; icone?: NomeIcone; children: string }) {
  return (
    <span className={classes('selo', tom)}>
      {icone && <Icone nome={icone} tamanho={16} />}
      {children}
    </span>
  );
}
