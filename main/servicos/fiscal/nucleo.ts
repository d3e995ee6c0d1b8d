import type { StatusNfce } from '../../../compartilhado/api';
import type { GrupoRejeicao } from '../../../compartilhado/fiscal/rejeicoes';
import type { Banco } from '../../dados/conexao';
import type { ServicoImpressao } from '../documentos/impressao';
import type { EnviosDasNotas } from './envios';
import type { CredenciaisFiscais, PacoteFiscal } from './pacote';
import type { RepositorioFiscal } from './repositorio-fiscal';
import { MAIOR_ESPERA_MS, type NotaNfce, type RepositorioNotas } from './repositorio-notas';
import type { ProvedorSefaz } from './sefaz';

/** How a pass over a note ended, in words for the operator. */
export interface ResultadoNota {
  status: StatusNfce;
  chaveAcesso: string | null;
  protocolo: string | null;
  numero: number | null;
  serie: number | null;
  mensagem: string;
  acaoSugerida: string | null;
  codigoSefaz: number | null;
  grupoRejeicao: GrupoRejeicao | null;
}

/** What the steps of the emission share. */
export interface NucleoFiscal {
  readonly banco: Banco;
  readonly repositorio: RepositorioFiscal;
  readonly notas: RepositorioNotas;
  readonly envios: EnviosDasNotas;
  readonly impressao: Pick<ServicoImpressao, 'guardar'>;
  readonly terminalId: string;
  readonly agora: () => Date;
  criarProvedor(pacote: PacoteFiscal, credenciais: CredenciaisFiscais): ProvedorSefaz;
}

/** By the tries without an answer so far. Nought is the next pass of the queue. */
const ESPERAS_MS = [0, 0, 0, 4 * 60_000, 16 * 60_000, MAIOR_ESPERA_MS];

export function proximaTentativa({ agora }: NucleoFiscal, tentativas: number): string {
  return new Date(agora().getTime() + ESPERAS_MS[Math.min(tentativas, ESPERAS_MS.length - 1)]!).toISOString();
}

/**
 * Ever more rarely, or SEFAZ shuts the store out. While it is away nothing troubles it, and what a person asks for in
 * between puts nothing off.
 */
export function adiar(
  nucleo: NucleoFiscal,
  { tentativas, proximaTentativaEm }: Pick<NotaNfce, 'tentativas' | 'proximaTentativaEm'>,
) {
  const faltam = Date.parse(proximaTentativaEm ?? '') - nucleo.agora().getTime();
  if (faltam > 0 && faltam <= MAIOR_ESPERA_MS) return { tentativas, proximaTentativaEm };
  const { emContingencia } = nucleo.repositorio.estadoContingencia();
  return {
    tentativas: emContingencia ? tentativas : tentativas + 1,
    proximaTentativaEm: proximaTentativa(nucleo, tentativas),
  };
}

/** The stored note as an answer. */
export function resultadoDaNota(
  { status, chaveAcesso, protocolo, numero, serie }: NotaNfce,
  mensagem: string,
  resto: Partial<ResultadoNota> = {},
): ResultadoNota {
  return {
    status,
    chaveAcesso,
    protocolo,
    numero,
    serie,
    mensagem,
    acaoSugerida: null,
    codigoSefaz: null,
    grupoRejeicao: null,
    ...resto,
  };
}
