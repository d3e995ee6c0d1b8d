export interface ContextoDescida {
  organizacaoId: string;
  /** Taken once when the pass starts: every fill-in of the pass uses it. */
  agora: string;
}

export interface ResultadoLoteEntidade {
  /** As the back office calls it, such as "codigoBarras". */
  entidade: string;
  gravados: number;
  removidos: number;
  ignorados: number;
}

export interface ResultadoDescida {
  /** In the order of application, only for entities that received something. */
  porEntidade: ResultadoLoteEntidade[];
  recebidos: number;
  /** Written plus removed. */
  aplicados: number;
  /** Those stored in this pass. */
  cursores: { entidade: string; cursor: string }[];
}
