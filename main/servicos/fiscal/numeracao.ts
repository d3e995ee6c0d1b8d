import { emTransacao, preparar } from '../../dados/conexao';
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
 * Takes the next number of the ranges that the back office gave to this terminal, in one step with what stores
 * it. Voided numbers, and those that a note already holds, stay taken.
 */
export function reservarNumero(
  nucleo: NucleoFiscal,
  ambiente: AmbienteFiscal,
  serie: number,
  guardar: (numero: number) => void,
): number {
  const reservado = emTransacao(nucleo.banco, () => {
    const numero = proximoLivre(nucleo, ambiente, serie);
    if (typeof numero === 'number') guardar(numero);
    return numero;
  });
  // Thrown in there, it would give back the numbers that were passed over, and no new range would ever be asked for.
  if (reservado instanceof Error) throw reservado;
  return reservado;
}

function proximoLivre(
  { banco, repositorio }: NucleoFiscal,
  ambiente: AmbienteFiscal,
  serie: number,
): number | Error {
  const inutilizadas = repositorio.faixasInutilizadas(ambiente, serie);
  const usado = preparar(
    banco,
    'SELECT 1 FROM nota_fiscal_consumidor WHERE ambiente = ? AND serie = ? AND numero = ?',
  );
  for (let pulados = 0; pulados < MAXIMO_PULADOS; pulados++) {
    const numero = repositorio.consumirNumero(ambiente, serie);
    if (numero === null) return new SemNumeracao();
    const inutilizado = inutilizadas.some(
      ({ numero_inicial, numero_final }) => numero_inicial <= numero && numero <= numero_final,
    );
    if (!inutilizado && !usado.get(ambiente, serie, numero)) return numero;
  }
  return new Error('Não foi possível reservar número de NFC-e: faixas inutilizadas demais.');
}
