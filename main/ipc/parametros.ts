import type { Banco } from '../dados/conexao';
import { lerConfiguracao, lerNumero } from '../dados/configuracao';
import type { Tratadores } from './contrato';

export function tratadoresDosParametros(banco: Banco): Tratadores<'parametros'> {
  return {
    // The same numbers that the sale counts with when the payment goes in.
    ler: () => ({
      prazoPrimeiroVencimentoDias: lerNumero(banco, 'prazoPrimeiroVencimentoDias', 30),
      prazoIntervaloDias: lerNumero(banco, 'prazoIntervaloDias', 30),
      // Never covers the screen when it can't be read, rather than at a moment nobody chose.
      bloqueioInatividadeMinutos: Number(lerConfiguracao(banco, 'bloqueioInatividadeMinutos', '5')) || 0,
    }),
  };
}
