import type { AmbienteFiscal } from '../../../../compartilhado/fiscal/documento-nfce';

export type { AmbienteFiscal };

/** The exchange gave no answer. A refusal by the tax authority is an answer. */
export interface FalhaSefaz {
  ok: false;
  /**
   * CONEXAO: the request never left whole, so that the note can't exist there. RESPOSTA: it did, and the note may
   * be authorised, whatever came back.
   */
  fase: 'CONEXAO' | 'RESPOSTA';
  erro: string;
}

interface Resposta {
  ok: true;
  /** The tax authority's status code. */
  codigo: number;
  mensagem: string;
}

export interface RespostaAutorizacao extends Resposta {
  chaveAcesso: string | null;
  protocolo: string | null;
  /** As received, with its offset. */
  autorizadoEm: string | null;
  /** Byte for byte as received. */
  xmlProtocolo: string | null;
  xmlBruto: string;
}

export interface RespostaStatusServico extends Resposta {
  emOperacao: boolean;
  /** In seconds. */
  tempoMedioEspera: number | null;
}

export interface RespostaConsultaProtocolo extends Resposta {
  protocolo: string | null;
  autorizadoEm: string | null;
  xmlProtocolo: string | null;
  xmlBruto: string;
}

export interface RespostaEvento extends Resposta {
  protocolo: string | null;
  registradoEm: string | null;
  xmlBruto: string;
}

/** What the emission needs of the tax authority. No call is retried, and none throws because of the link. */
export interface ProvedorSefaz {
  readonly nome: string;
  transmitir(xmlNfeAssinada: string, idLote: string): Promise<RespostaAutorizacao | FalhaSefaz>;
  consultarStatus(): Promise<RespostaStatusServico | FalhaSefaz>;
  consultarProtocolo(chaveAcesso: string): Promise<RespostaConsultaProtocolo | FalhaSefaz>;
  enviarEvento(xmlEventoAssinado: string, idLote: string): Promise<RespostaEvento | FalhaSefaz>;
  inutilizar(xmlInutilizacaoAssinada: string): Promise<RespostaEvento | FalhaSefaz>;
}
