import type { Preparados } from './preparados';

export interface ContextoDescida {
  organizacaoId: string;
  /** Taken once when the pass starts: every fill-in of the pass uses it. */
  agora: string;
}

export interface ResultadoLoteEntidade {
  /** As the back office calls it, such as "codigoBarras". */
  entidade: string;
  /** Those that brought nothing new count too. */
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

export type ItemRecebido = Record<string, unknown>;

export type ValorSql = string | number | null;

/** By column, in the order in which they are written. */
export type Valores = Record<string, ValorSql>;

/** How the items of one entity become rows of one table. */
export interface EspecificacaoEntidade {
  /** Its name in what comes down. */
  readonly entidade: string;
  readonly tabela: string;
  /** From the item's field to the column. Other fields are left out. */
  readonly colunas: ReadonlyMap<string, string>;
  /** What a new row can't do without. */
  readonly obrigatorias: readonly string[];
  /** Unique values that may pass from one row to another; whoever held them goes. */
  readonly unicasReaproveitaveis: readonly (readonly string[])[];
  readonly remocao:
    | { modo: 'APAGAR'; dependentes: readonly (readonly [tabela: string, coluna: string])[] }
    | { modo: 'DESATIVAR'; coluna: string };
  /** What outlives a row, as the beginning of a statement that goes on with "WHERE". */
  readonly guardarAoApagar?: string;
  /** Fills in columns that didn't come. */
  preencher?(valores: Valores, contexto: ContextoDescida): void;
  /** Makes room for the row. `vemJunto` tells whether the same batch brings another id. */
  antesDeGravar?(
    preparados: Preparados,
    id: string,
    valores: Valores,
    vemJunto: (id: string) => boolean,
  ): void;
  aposGravar?(preparados: Preparados, id: string, item: ItemRecebido): void;
}
