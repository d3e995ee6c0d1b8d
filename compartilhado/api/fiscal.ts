/**
 * Gives the shapes for consumer notes in the fiscal calls of ApiPdv: the overall state, a note,
 * its history and the filter for the list. A note holds one current status, while its events are a
 * separate list that the detail call returns beside it. The names of statuses and events differ,
 * so one can't be compared with the other.
 */
export type StatusNfce =
  | 'EM_FILA'
  | 'ENVIADA_SEM_RESPOSTA'
  | 'CONTINGENCIA_PENDENTE'
  | 'AUTORIZADA'
  | 'REJEITADA'
  | 'DENEGADA'
  | 'CANCELADA';

/** An entry of a note's history. */
export type TipoEventoNfce =
  | 'EMISSAO'
  | 'TENTATIVA_ENVIO'
  | 'CONSULTA_PROTOCOLO'
  | 'REJEICAO'
  | 'AUTORIZACAO'
  | 'ENTRADA_CONTINGENCIA'
  | 'TRANSMISSAO_CONTINGENCIA'
  | 'CANCELAMENTO'
  | 'REIMPRESSAO'
  | 'PULO_IMPRESSAO';

export interface EstadoFiscal {
  configurado: boolean;
  ambiente: string | null;
  serie: number | null;
  emContingencia: boolean;
  pendentes: number;
  rejeitadas: number;
  emitidasHoje: number;
  contingenciaMaisAntiga: string | null;
  certificadoDiasParaVencer: number | null;
  numerosDisponiveis: number | null;
  motivoIndisponivel: string | null;
}

/** One consumer note as the window sees it; the stored row never leaves the back end. */
export interface NotaUi {
  id: string;
  vendaId: string;
  numeroVenda: number | null;
  serie: number | null;
  /**
   * Null is possible here and in serie; id is the field that always identifies the note in calls
   * such as reimprimir and cancelar.
   */
  numero: number | null;
  chaveAcesso: string | null;
  status: StatusNfce;
  tpEmis: number | null;
  valorCentavos: number;
  cpfCnpj: string | null;
  clienteNome: string | null;
  emitidaEm: string;
  autorizadaEm: string | null;
  atualizadaEm: string;
  protocolo: string | null;
  codigoRejeicao: number | null;
  motivoRejeicao: string | null;
  ultimoErro: string | null;
  tentativas: number;
  horasEmContingencia: number | null;
  sincronizada: boolean;
}

export interface EventoNota {
  tipo: TipoEventoNfce;
  codigoSefaz: number | null;
  mensagem: string | null;
  protocolo: string | null;
  criadoEm: string;
}

/**
 * Not statuses: these plural names never equal a StatusNfce, so they can't be matched against a
 * note's status directly.
 */
export type FiltroNotas = 'HOJE' | 'TODAS' | 'PENDENTES' | 'REJEITADAS';
