import type { Resultado } from '../aplicacao/programa';

interface PropsTelaBloqueioInatividade {
  operadorNome: string;
  codigoOperador: number;
  minutos: number;
  temVendaAberta: boolean;
  onDestravar: (pin: string) => Resultado;
  onTrocarOperador: () => void;
}

export function TelaBloqueioInatividade(_props: PropsTelaBloqueioInatividade) {
  return null;
}
