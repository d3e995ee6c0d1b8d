import { preparar } from '../../dados/conexao';
import type { NucleoFiscal } from './nucleo';
import type { AmbienteFiscal } from './pacote';

const MAXIMO_PULADOS = 1000;

export class SemNumeracao extends Error {
  override readonly name = 'SemNumeracao';
  constructor() {
    super('Sem numeração disponível para NFC-e. Conecte à rede para receber numeração nova.');
  }
}

/**
 * Takes the next number of the ranges that the back office gave to this terminal. Voided numbers, and those
 * that a note already holds, stay taken. Run it in one transaction with what stores the number.
 */
export function reservarNumero(
  { banco, repositorio }: NucleoFiscal,
  ambiente: AmbienteFiscal,
  serie: number,
): number {
  const inutilizadas = repositorio.faixasInutilizadas(ambiente, serie);
  const usado = preparar(
    banco,
    'SELECT 1 FROM nota_fiscal_consumidor WHERE ambiente = ? AND serie = ? AND numero = ?',
  );
  for (let pulados = 0; pulados < MAXIMO_PULADOS; pulados++) {
    const numero = repositorio.consumirNumero(ambiente, serie);
    if (numero === null) throw new SemNumeracao();
    const inutilizado = inutilizadas.some(
      ({ numero_inicial, numero_final }) => numero_inicial <= numero && numero <= numero_final,
    );
    if (!inutilizado && !usado.get(ambiente, serie, numero)) return numero;
  }
  throw new Error('Não foi possível reservar número de NFC-e: faixas inutilizadas demais.');
}
