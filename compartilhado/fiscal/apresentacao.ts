import type { StatusNfce, TipoEventoNfce } from '../api/fiscal';
import { documentoFormatado } from './documento';

/** By law, counted from the moment at which the note entered contingency. */
export const HORAS_LIMITE_CONTINGENCIA = 24;
export const HORAS_ALERTA_CONTINGENCIA = 20;

export const STATUS_REENVIAR_NFCE: readonly StatusNfce[] = [
  'CONTINGENCIA_PENDENTE',
  'REJEITADA',
  'EM_FILA',
  'ENVIADA_SEM_RESPOSTA',
];

const comZeros = (valor: number | null | undefined, largura: number) =>
  valor == null ? '-' : String(valor).padStart(largura, '0');

/** As wide as in the access key. */
export const formatarNumeroNfce = (numero: number | null | undefined): string => comZeros(numero, 9);
export const formatarSerieNfce = (serie: number | null | undefined): string => comZeros(serie, 3);

// Nothing below decides what a screen shows: those of the notes have words, filters and colours of their own.

/** Cards of a notes monitor; choosing one narrows the list to its states. */
export const GRUPOS_NFCE = {
  pendentes: ['CONTINGENCIA_PENDENTE', 'EM_FILA', 'ENVIADA_SEM_RESPOSTA'],
  autorizadas: ['AUTORIZADA'],
  rejeitadas: ['REJEITADA', 'DENEGADA'],
  canceladas: ['CANCELADA'],
} as const satisfies Record<string, readonly StatusNfce[]>;

const ROTULO_STATUS: Readonly<Record<StatusNfce, string>> = {
  EM_FILA: 'Aguardando envio',
  ENVIADA_SEM_RESPOSTA: 'Sem resposta da SEFAZ',
  AUTORIZADA: 'Autorizada',
  CONTINGENCIA_PENDENTE: 'Pendente de contingência',
  REJEITADA: 'Rejeitada',
  CANCELADA: 'Cancelada',
  DENEGADA: 'Denegada',
};

/** As the status filter offers them. */
export const STATUS_NFCE_TELA: readonly StatusNfce[] = [
  'EM_FILA',
  'ENVIADA_SEM_RESPOSTA',
  'CONTINGENCIA_PENDENTE',
  'AUTORIZADA',
  'REJEITADA',
  'DENEGADA',
  'CANCELADA',
];

export const FILTROS_TIPO_EMISSAO = [
  { valor: '9', rotulo: 'Off-line' },
  { valor: '1', rotulo: 'Emissão normal' },
] as const;

export const ROTULO_EVENTO_NFCE: Readonly<Record<TipoEventoNfce, string>> = {
  EMISSAO: 'Entrou na fila',
  TENTATIVA_ENVIO: 'Tentativa de envio',
  CONSULTA_PROTOCOLO: 'Consulta de protocolo',
  REJEICAO: 'Rejeitada pela SEFAZ',
  AUTORIZACAO: 'Autorizada',
  ENTRADA_CONTINGENCIA: 'Entrou em contingência',
  TRANSMISSAO_CONTINGENCIA: 'Contingência transmitida',
  CANCELAMENTO: 'Cancelamento',
  REIMPRESSAO: 'Reimpressão',
  PULO_IMPRESSAO: 'Impressão pulada',
};

/** Each tone names a colour style of the screen. */
export const TOM_DO_STATUS_NFCE: Readonly<Record<StatusNfce, 'venda' | 'neutro' | 'alerta' | 'erro'>> = {
  AUTORIZADA: 'venda',
  EM_FILA: 'neutro',
  ENVIADA_SEM_RESPOSTA: 'alerta',
  CONTINGENCIA_PENDENTE: 'alerta',
  REJEITADA: 'erro',
  DENEGADA: 'erro',
  CANCELADA: 'neutro',
};

export const rotuloDoStatus = (status: StatusNfce): string => ROTULO_STATUS[status];

export function statusNfceDoFiltro(valor: string): StatusNfce | null {
  return STATUS_NFCE_TELA.find(status => status === valor) ?? null;
}

export function tpEmisDoFiltro(valor: string): 1 | 9 | null {
  if (valor === '1') return 1;
  return valor === '9' ? 9 : null;
}

export function rotuloTipoEmissao(tpEmis: number | null | undefined): string {
  if (tpEmis == null) return '-';
  return FILTROS_TIPO_EMISSAO.find(({ valor }) => valor === String(tpEmis))?.rotulo ?? `Tipo ${tpEmis}`;
}

/** The stored default of zero is no attempt. */
export function textoTentativas(tentativas: number, enviadaEm: string | null | undefined): string {
  return tentativas > 0 || enviadaEm ? String(tentativas) : '-';
}

export function rotuloClienteNfce(
  nome: string | null | undefined,
  documento: string | null | undefined,
): string {
  const quem = nome?.trim() ?? '';
  const numero = documentoFormatado(documento);
  if (quem && numero) return `${quem} (${numero})`;
  return quem || numero || 'Consumidor final (CPF não informado)';
}
