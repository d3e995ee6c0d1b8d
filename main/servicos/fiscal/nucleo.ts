import type { StatusNfce } from '../../../compartilhado/api';
import type { GrupoRejeicao } from '../../../compartilhado/fiscal/rejeicoes';
import type { Banco } from '../../dados/conexao';
import type { ServicoImpressao } from '../documentos/impressao';
import type { EnviosDasNotas } from './envios';
import type { CredenciaisFiscais, PacoteFiscal } from './pacote';
import type { RepositorioFiscal } from './repositorio-fiscal';
import type { NotaNfce, RepositorioNotas } from './repositorio-notas';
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

export const ENTRE_PERGUNTAS_MS = 13 * 60_000;
/**
 * By the tries without an answer so far; nought is the next pass of the queue. Asked at this pace, SEFAZ shuts no
 * store out, and that it doesn't know a note counts after ten minutes.
 */
const ESPERAS_MS = [0, 0, 2 * 60_000, ENTRE_PERGUNTAS_MS];

export function proximaTentativa({ agora }: NucleoFiscal, tentativas: number): string {
  return new Date(agora().getTime() + ESPERAS_MS[Math.min(tentativas, ESPERAS_MS.length - 1)]!).toISOString();
}

export const adiar = (nucleo: NucleoFiscal, { tentativas }: NotaNfce) => ({
  tentativas: tentativas + 1,
  proximaTentativaEm: proximaTentativa(nucleo, tentativas),
});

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
