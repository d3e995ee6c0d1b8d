/** What a supervisor has to approve before the same operation may run again. */
export interface SugestaoLiberacao {
  acao: string;
  titulo: string;
  alvoItemId: string | null;
  clienteId: string | null;
  valorCentavos: number;
  contexto: Record<string, string | number | boolean | null>;
}

export interface Recusa {
  ok: false;
  erro: string;
  liberacao?: SugestaoLiberacao;
  produtoRepetido?: { descricao: string };
  precadastroPesavel?: { codigoBalanca: number };
  caixaDiaAnterior?: { dataAbertura: string };
  /** Nobody is logged in: the same call may come again with an operator's code and PIN. */
  pedeOperador?: true;
  /** What was asked may have been done all the same, or in part: look before asking again. */
  talvezFeito?: true;
}

export interface Aceite<T> {
  ok: true;
  dados: T;
}

/** Answer of every operation that can be refused; `erro` is written for the operator. */
export type Resposta<T = null> = Aceite<T> | Recusa;
