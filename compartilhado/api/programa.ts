/**
 * Declares the data shapes that describe the running terminal: its identity and pairing phase, its
 * appearance, and the state of backup, synchronisation and updates. They are snapshots made of
 * plain values, with null where something has not happened or is not known. Durations name their
 * unit in the field, while moments are strings.
 */
export type FaseIdentidade = 'PAREAMENTO' | 'LIGAR_BALCAO' | 'PRONTO' | 'BLOQUEADO';
export type OrigemIdentidade = 'PAREAMENTO' | 'BALCAO_LOJA' | 'DESENVOLVIMENTO';

/** The terminal's identity without its device token, which never reaches the window. */
export interface IdentidadeUi {
  terminalId: string;
  numeroCaixa: number;
  nomeTerminal: string;
  serieNfce: number;
  lojaId: string | null;
  nomeLoja: string | null;
  organizacaoId: string;
  nomeOrganizacao: string | null;
  dispositivoId: string;
  urlRetaguarda: string;
  origem: OrigemIdentidade;
  pareadoEm: string;
  revogadoEm: string | null;
  ultimaConferenciaEm: string | null;
}

/**
 * The type does not tie `fase` to `identidade`: the compiler asks for a null check even after the
 * phase has been compared with PRONTO.
 */
export interface EstadoIdentidade {
  fase: FaseIdentidade;
  identidade: IdentidadeUi | null;
  urlRetaguardaSugerida: string;
  apelidoDispositivo: string;
  sistema: string;
  motivoBloqueio: string | null;
  ultimoRetorno: string | null;
  versao: string;
}

/**
 * Unlike `EstadoIdentidade`, this has no null identity: `terminalId`, `numeroCaixa` and
 * `organizacaoId` are required, so it can only be built once they are known.
 */
export interface InfoPrograma {
  versao: string;
  terminalId: string;
  terminalNome: string;
  numeroCaixa: number;
  serieNfce: number;
  organizacaoId: string;
  nomeOrganizacao: string | null;
  nomeLoja: string | null;
  nomeLojaCabecalho: string | null;
  origemIdentidade: OrigemIdentidade;
  bancoCaminho: string;
  temCatalogoLocal: boolean;
  /** Number of the order saved from a sale that the last close interrupted, until an operator has read of it. */
  vendaInterrompida: number | null;
}

export interface Aparencia {
  corFaixaTotal: string;
  corTema: string;
  corRetaguarda: string | null;
}

export interface EstadoBackup {
  ultimaCopiaEm: string | null;
  pasta: string;
  erro: string | null;
  emAndamento: boolean;
}

export interface LinhaLogSincronizacao {
  direcao: string;
  entidade: string;
  quantidade: number;
  sucesso: boolean;
  detalheErro: string | null;
  executadaEm: string;
}

export interface StatusSincronizacao {
  online: boolean;
  urlRetaguarda: string;
  /**
   * One entry for a kind of record with its own quantity, beside the overall figure in
   * `totalPendentes`. The type does not keep the two in step; whoever fills them must.
   */
  pendentes: { tipo: string; quantidade: number }[];
  totalPendentes: number;
  ultimaSubidaEm: string | null;
  ultimaDescidaEm: string | null;
  ultimoErro: string | null;
  situacaoIdentidade: 'OK' | 'SEM_TOKEN' | 'TOKEN_RECUSADO' | 'REVOGADO';
  avisoIdentidade: string | null;
  automatica: boolean;
  emAndamento: boolean;
  ultimoSucessoEm: string | null;
  falhasSeguidas: number;
  /**
   * In milliseconds, like `desvioRelogioMs`: 30000 is half a minute.
   */
  intervaloAtualMs: number;
  proximaTentativaEm: string | null;
  catalogoAdiado: boolean;
  atrasoPreocupante: boolean;
  desvioRelogioMs: number;
  avisoRelogio: string | null;
  avisosEtapas: string[];
  log: LinhaLogSincronizacao[];
}

export interface ResultadoSincronizacao {
  enviados: number;
  recebidos: number;
  mensagem: string;
}

export type SituacaoAtualizacao =
  'OCIOSA' | 'DESLIGADA' | 'VERIFICANDO' | 'EM_DIA' | 'BAIXANDO' | 'PRONTA' | 'INDISPONIVEL' | 'APLICANDO';

export interface LogAtualizacao {
  versaoInstalada: string;
  versaoEncontrada: string | null;
  resultado: string;
  detalhe: string | null;
  registradoEm: string;
}

export interface EstadoAtualizacao {
  versaoInstalada: string;
  canal: 'estavel' | 'teste';
  feed: string;
  ligada: boolean;
  situacao: SituacaoAtualizacao;
  versaoDisponivel: string | null;
  progressoPct: number;
  ultimaVerificacaoEm: string | null;
  ultimoResultado: string | null;
  ultimoErro: string | null;
  prontaParaAplicar: boolean;
  motivoAdiamento: string | null;
  /**
   * Null and 0 differ: null means there is no countdown, 0 that it has run out. Test against null,
   * because a truthiness check would merge the two.
   */
  segundosParaReiniciar: number | null;
  versaoAnterior: string | null;
  log: LogAtualizacao[];
}
