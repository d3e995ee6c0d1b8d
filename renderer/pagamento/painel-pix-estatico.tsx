import type { Finalizadora } from '../../compartilhado/api';

interface PropsPainelPixEstatico {
  conta: NonNullable<Finalizadora['pix']>;
  valorCentavos: number;
}

export function PainelPixEstatico(_props: PropsPainelPixEstatico) {
  return null;
}
