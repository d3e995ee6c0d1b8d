// What the files of this folder share: the terminal's link to the back office between two moments. Each operation
// is a function over this record; `ServicoSincronizacao` owns it.

import type { StatusSincronizacao } from '../../../../compartilhado/api';
import type { Banco } from '../../../dados/conexao';
import type { AcessoRetaguarda } from '../../ligacao-retaguarda/acesso';
import type { ServicoFilaEnvio } from '../../ligacao-retaguarda/fila-envio';

export const INTERVALO_BASE_MS = 15_000;
export const INTERVALO_MAXIMO_MS = 600_000;
export const ATRASO_PRIMEIRO_CICLO_MS = 8_000;
export const ATRASO_APOS_EVENTO_MS = 1_500;
export const TEMPO_LIMITE_CICLO_MS = 180_000;
export const TEMPO_LIMITE_ENCERRAMENTO_MS = 3_000;
export const TEMPO_LIMITE_MS = 5_000;
export const INTERVALO_CONFERENCIA_VENDAS_MS = 3_600_000;
export const TEMPO_LIMITE_ETAPA_MS = 30_000;
export const TEMPO_LIMITE_APOS_CICLO_MS = 90_000;
export const SEM_SUCESSO_PREOCUPANTE_MS = 900_000;
export const LOTE_SUBIDA = 200;

/** Periodic work that needs the back office or the tax authority, and must not hold the sync. */
export interface EtapaAposCiclo {
  /** Follows the word "Etapa" in the warnings, so it begins with its article: "da carga da balança". */
  nome: string;
  rodar(): Promise<unknown>;
}

export interface OpcoesSincronizacao {
  /** The automatic cycle changes no price under an operator who sells. */
  vendaEmAndamento?: () => boolean;
  /** In the order in which they run after each successful cycle. */
  etapasAposCiclo?: EtapaAposCiclo[];
  /** One more stage, the last one. */
  aposCiclo?: () => Promise<unknown>;
  intervaloBaseMs?: number;
  intervaloMaximoMs?: number;
  atrasoPrimeiroCicloMs?: number;
  atrasoAposEventoMs?: number;
  tempoLimiteCicloMs?: number;
  /** Of one request. */
  tempoLimiteMs?: number;
  intervaloConferenciaVendasMs?: number;
  tempoLimiteEtapaMs?: number;
  tempoLimiteAposCicloMs?: number;
  semSucessoPreocupanteMs?: number;
}

export interface IdentidadeDaSincronizacao extends AcessoRetaguarda {
  /** The terminal blocks once the open sale is empty. */
  marcarRevogado(detalhe: string): void;
}

export type SituacaoIdentidadeSync = StatusSincronizacao['situacaoIdentidade'];

/** 'MANUAL' is the only one that somebody waits for; the others move the time until the next try. */
export type OrigemCiclo = 'MANUAL' | 'PERIODICO' | 'EVENTO';

export interface DependenciasSincronizacao {
  readonly banco: Banco;
  readonly organizacaoId: string;
  readonly dispositivoId: string;
  readonly fila: ServicoFilaEnvio;
  readonly identidade: IdentidadeDaSincronizacao;
}

export interface NucleoSincronizacao extends DependenciasSincronizacao {
  readonly opcoes: Required<Omit<OpcoesSincronizacao, 'aposCiclo'>>;
  /** The last cycle succeeded. */
  online: boolean;
  ultimoErro: string | null;
  ultimaSubidaEm: string | null;
  /** How many events go up at once: fewer for a while after an upload that took too long. */
  loteSubida: number;
  /** The place in the outbox up to which events went past those that the back office never takes. */
  subidaAte: number;
  ultimaDescidaEm: string | null;
  /** The lock: a cycle runs, or the last upload before the end. */
  emAndamento: boolean;
  /** Which cycle owns the sync. Only the owner writes, and only the owner gives the lock back. */
  geracao: number;
  cicloIniciadoEm: number;
  aposCicloEmAndamento: boolean;
  aposCicloIniciadoEm: number;
  aposCicloNumero: number;
  /** Stages whose work goes on, from this round or an earlier one. */
  readonly etapasPresas: Set<string>;
  avisosEtapas: string[];
  situacaoIdentidade: SituacaoIdentidadeSync;
  avisoIdentidade: string | null;
  desvioRelogioMs: number;
  /** The automatic cycle is switched on. */
  ligado: boolean;
  relogio: NodeJS.Timeout | null;
  gatilhoEvento: NodeJS.Timeout | null;
  /** Something entered the outbox while a cycle ran, which may have missed it. */
  eventoPendente: boolean;
  desinscreverFila: (() => void) | null;
  aoMudar: ((status: StatusSincronizacao) => void) | null;
  intervaloAtualMs: number;
  falhasSeguidas: number;
  proximaTentativaEm: string | null;
  ultimoSucessoEm: string | null;
  catalogoAdiado: boolean;
  /** On the way out: nothing is written any more. */
  encerrando: boolean;
  /** 0 until the first one. */
  ultimaConferenciaVendasMs: number;
  readonly nasceuEm: number;
}

export function criarNucleo(
  dependencias: DependenciasSincronizacao,
  { aposCiclo, ...opcoes }: OpcoesSincronizacao,
): NucleoSincronizacao {
  const etapas = opcoes.etapasAposCiclo ?? [];
  const completas = {
    vendaEmAndamento: () => false,
    intervaloBaseMs: INTERVALO_BASE_MS,
    intervaloMaximoMs: INTERVALO_MAXIMO_MS,
    atrasoPrimeiroCicloMs: ATRASO_PRIMEIRO_CICLO_MS,
    atrasoAposEventoMs: ATRASO_APOS_EVENTO_MS,
    tempoLimiteCicloMs: TEMPO_LIMITE_CICLO_MS,
    tempoLimiteMs: TEMPO_LIMITE_MS,
    intervaloConferenciaVendasMs: INTERVALO_CONFERENCIA_VENDAS_MS,
    tempoLimiteEtapaMs: TEMPO_LIMITE_ETAPA_MS,
    tempoLimiteAposCicloMs: TEMPO_LIMITE_APOS_CICLO_MS,
    semSucessoPreocupanteMs: SEM_SUCESSO_PREOCUPANTE_MS,
    ...opcoes,
    etapasAposCiclo: aposCiclo ? [...etapas, { nome: 'de pós-sincronização', rodar: aposCiclo }] : etapas,
  };
  return {
    ...dependencias,
    opcoes: completas,
    online: false,
    ultimoErro: null,
    ultimaSubidaEm: null,
    loteSubida: LOTE_SUBIDA,
    subidaAte: 0,
    ultimaDescidaEm: null,
    emAndamento: false,
    geracao: 0,
    cicloIniciadoEm: 0,
    aposCicloEmAndamento: false,
    aposCicloIniciadoEm: 0,
    aposCicloNumero: 0,
    etapasPresas: new Set(),
    avisosEtapas: [],
    situacaoIdentidade: 'OK',
    avisoIdentidade: null,
    desvioRelogioMs: 0,
    ligado: false,
    relogio: null,
    gatilhoEvento: null,
    eventoPendente: false,
    desinscreverFila: null,
    aoMudar: null,
    intervaloAtualMs: completas.intervaloBaseMs,
    falhasSeguidas: 0,
    proximaTentativaEm: null,
    ultimoSucessoEm: null,
    catalogoAdiado: false,
    encerrando: false,
    ultimaConferenciaVendasMs: 0,
    nasceuEm: Date.now(),
  };
}

/** Ask it after every wait: an answer that comes after its cycle was given up writes nothing. */
export function vigente({ encerrando, geracao }: NucleoSincronizacao, doCiclo?: number): boolean {
  return !encerrando && (doCiclo === undefined || doCiclo === geracao);
}

export class ErroCicloAbandonado extends Error {
  override readonly name = 'ErroCicloAbandonado';
  constructor() {
    super('Ciclo de sincronização abandonado pelo watchdog.');
  }
}

/** Between two steps of a cycle. */
export function exigirVigente({ geracao }: NucleoSincronizacao, doCiclo: number): void {
  if (doCiclo !== geracao) throw new ErroCicloAbandonado();
}
