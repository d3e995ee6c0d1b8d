import type { SessaoOperador } from '../../compartilhado/api';
import type { Resultado } from '../aplicacao/programa';

interface PropsTelaAberturaCaixa {
  operador: SessaoOperador;
  terminalNome: string;
  onAbrir: (fundoCentavos: number, observacao: string) => Resultado;
  onSair: () => void;
}

export function TelaAberturaCaixa(_props: PropsTelaAberturaCaixa) {
  return null;
}
