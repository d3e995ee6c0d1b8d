import { esperarComTeto } from '../util/tempo-limite';
import type { Processo } from './estado';
import type { NomeDaParada } from './paradas';
import { esperarVendas } from './saida';

/** Whatever works by itself for the terminal as it is now. */
const PARADAS_DA_TROCA: NomeDaParada[] = [
  'relogioOrcamentos',
  'identidade',
  // No counter may write to a catalogue that goes.
  'servidorLoja',
  'fiscal',
  'impressao',
  'comandosAgente',
  'catalogoBalcao',
  'sync',
  'backup',
];
/** A device or a network that hangs. */
const TETO_DAS_PARADAS_MS = 15_000;
const TETO_DO_CICLO_MS = 15_000;

/** Comes before a new identity is written. After it the only way on is a fresh start of the program. */
export async function pararServicos(processo: Processo): Promise<void> {
  await esperarVendas(processo);
  await esperarComTeto(processo.paradas.parar(PARADAS_DA_TROCA), TETO_DAS_PARADAS_MS);
  // A thread may be in the middle of a page of the catalogue.
  await processo.ctx?.sync.esperarCiclo(TETO_DO_CICLO_MS);
}

/**
 * Comes after it. The services that still stand belong to who this terminal was: an answer that one of them waits
 * for must not get into the new one's data.
 */
export function encerrarGravacoes({ ctx }: Processo): void {
  ctx?.banco.pragma('query_only = ON');
}
