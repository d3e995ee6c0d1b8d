/**
 * Declares the data shapes for approval requests: what is sent to ask for one, the request as it
 * is then listed, and the person who may decide on it. Amounts are counted in cents and moments
 * are carried as strings.
 */
export type StatusLiberacao = 'PENDENTE' | 'APROVADO' | 'NEGADO' | 'EXPIRADO' | 'CANCELADO';

export interface PedidoLiberacao {
  id: string;
  acao: string;
  alvoItemId: string | null;
  valorCentavos: number;
  motivo: string;
  status: StatusLiberacao;
  criadoEm: string;
  expiraEm: string | null;
  segundosRestantes: number;
  decididoPor: string | null;
  justificativa: string | null;
  canal: string | null;
  consumido: boolean;
  enviado: boolean;
}

export interface EstadoLiberacao {
  pedidos: PedidoLiberacao[];
  bloqueioPinAte: string | null;
  temFiscalComPin: boolean;
}

/**
 * The three optional fields may be left out or sent as null, except `contexto`, which may only be
 * left out.
 */
export interface EntradaPedidoLiberacao {
  acao: string;
  alvoItemId?: string | null;
  clienteId?: string | null;
  valorCentavos: number;
  motivo: string;
  contexto?: Record<string, unknown>;
}

export interface FiscalLiberacao {
  id: string;
  nome: string;
  codigoOperador: number | null;
  alcadaCentavos: number | null;
}
