/*
 * Turns a note into what the screen says about it: seal, customer, times, status line and an
 * explanation of its state. The functions are pure and read only the note they get, and several
 * accept null for the case that none is chosen. Labels, tones and icons come from tables keyed by
 * status. The explanation goes from the most specific source to the most general: a rejection,
 * then the last error, then the status.
 */
import type { NotaUi, StatusNfce } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import {
  formatarNumeroNfce,
  formatarSerieNfce,
  HORAS_LIMITE_CONTINGENCIA,
} from '../../compartilhado/fiscal/apresentacao';
import { traduzirRejeicao } from '../../compartilhado/fiscal/rejeicoes';
import { dataHoraCurta, horaCurta } from '../../compartilhado/tempo';
import type { NomeIcone, Tom } from '../kit';

type TomDaNota = 'sucesso' | 'contingencia' | 'alerta' | 'erro' | 'neutro';

/**
 * A Record over StatusNfce must have an entry for each status, so a status added to the type
 * doesn't compile until it is given a label here. The tables below work the same way.
 */
export const ROTULO_STATUS_NFCE_TELA: Record<StatusNfce, string> = {
  EM_FILA: 'Em Fila',
  ENVIADA_SEM_RESPOSTA: 'Aguardando Retorno',
  AUTORIZADA: 'Transmitida',
  CONTINGENCIA_PENDENTE: 'Em Contingência',
  REJEITADA: 'Falha na Transmissão',
  CANCELADA: 'Cancelada',
  DENEGADA: 'Denegada',
};

const DESCRICAO_STATUS_NFCE: Record<StatusNfce, string> = {
  EM_FILA: 'Aguardando envio na fila local',
  ENVIADA_SEM_RESPOSTA: 'Enviada, aguardando retorno da SEFAZ',
  AUTORIZADA: 'Autorizada pela SEFAZ',
  CONTINGENCIA_PENDENTE: 'Pendente de transmissão (Contingência Off-line)',
  REJEITADA: 'Rejeitada',
  CANCELADA: 'Cancelada na SEFAZ',
  DENEGADA: 'Uso Denegado pela SEFAZ',
};

const TOM_STATUS_NFCE_TELA: Record<StatusNfce, TomDaNota> = {
  EM_FILA: 'neutro',
  ENVIADA_SEM_RESPOSTA: 'alerta',
  AUTORIZADA: 'sucesso',
  CONTINGENCIA_PENDENTE: 'contingencia',
  REJEITADA: 'erro',
  CANCELADA: 'neutro',
  DENEGADA: 'erro',
};

/** Among the states of notes amber is contingency, and what waits for an answer is blue. */
const COR_DO_TOM: Record<TomDaNota, Tom> = {
  sucesso: 'sucesso',
  contingencia: 'alerta',
  alerta: 'informacao',
  erro: 'erro',
  neutro: 'neutro',
};

const ICONE_DO_STATUS: Record<StatusNfce, NomeIcone> = {
  EM_FILA: 'subir',
  ENVIADA_SEM_RESPOSTA: 'sincronizar',
  AUTORIZADA: 'sucesso',
  CONTINGENCIA_PENDENTE: 'relogio',
  REJEITADA: 'erro',
  CANCELADA: 'cancelar-venda',
  DENEGADA: 'erro',
};

/**
 * The tone takes two steps: ENVIADA_SEM_RESPOSTA is 'alerta' among notes and so becomes
 * 'informacao', while CONTINGENCIA_PENDENTE goes through 'contingencia' to 'alerta'.
 */
export const seloDaNota = ({ status }: NotaUi) => ({
  tom: COR_DO_TOM[TOM_STATUS_NFCE_TELA[status]],
  icone: ICONE_DO_STATUS[status],
  children: ROTULO_STATUS_NFCE_TELA[status],
});

/** Bands keep the tones' own colours. */
export function tomDaFaixa({ status }: NotaUi): Tom {
  const tom = TOM_STATUS_NFCE_TELA[status];
  // Only 'contingencia' has no namesake among the kit's tones. ENVIADA_SEM_RESPOSTA therefore
  // stays 'alerta' in a band, though its seal is 'informacao'.
  return tom === 'contingencia' ? 'alerta' : tom;
}

export function rotuloClienteNfceTela(nota: NotaUi | null): string {
  if (!nota) return '-';
  const { clienteNome, cpfCnpj } = nota;
  if (clienteNome && cpfCnpj) return `${clienteNome} (${cpfCnpj})`;
  // With || an empty name or document is passed over like a missing one.
  return clienteNome || cpfCnpj || 'Consumidor Não Identificado';
}

export const ehOffline = ({ tpEmis }: NotaUi): boolean => tpEmis === 9;
export const tipoDeContingencia = (nota: NotaUi | null): string =>
  nota && ehOffline(nota) ? 'Off-line' : '-';

/**
 * The time of authorisation comes first. Otherwise the last update counts as contact only if an
 * attempt was made; with 0 attempts it may be a purely local change, so there is none.
 */
const ultimoContato = ({ autorizadaEm, tentativas, atualizadaEm }: NotaUi) =>
  autorizadaEm ?? (tentativas > 0 ? atualizadaEm : null);
export const envioDaNota = (nota: NotaUi): string => dataHoraCurta(ultimoContato(nota));
/**
 * The newest event, if given, goes before the note's own times, and '-' remains when neither
 * yields an hour.
 */
export const ultimaVerificacao = (nota: NotaUi | null, ultimoEventoEm?: string): string =>
  horaCurta(ultimoEventoEm) ?? horaCurta(nota && ultimoContato(nota)) ?? '-';

export function statusNaSefaz(nota: NotaUi | null): string {
  if (!nota) return '-';
  const { status, protocolo, codigoRejeicao } = nota;
  // The protocol wins when a note has both, so a rejection code shows only without one.
  const complemento = protocolo
    ? ` (Protocolo ${protocolo})`
    : codigoRejeicao
      ? ` (Código ${codigoRejeicao})`
      : '';
  return DESCRICAO_STATUS_NFCE[status] + complemento;
}

/** What a rejection means and asks for, then the tax authority's own words. */
export interface Explicacao {
  texto: string;
  oQueFazer?: string;
  oficial?: string;
}

export function explicarRejeicao({ codigoRejeicao, motivoRejeicao }: NotaUi): Explicacao | null {
  // Null tells the caller that there is no rejection to explain, so it can go on to other sources.
  if (!motivoRejeicao) return null;
  if (!codigoRejeicao) return { texto: motivoRejeicao };
  const oficial = `Rejeição ${codigoRejeicao}: ${motivoRejeicao}`;
  const { catalogada, mensagemOperador, acaoSugerida } = traduzirRejeicao(codigoRejeicao, motivoRejeicao);
  // A catalogued code gives the operator's wording with the official one beside it. For others the
  // official one is the text, and `oficial` stays out so that it isn't shown twice.
  return catalogada ? { texto: mensagemOperador, oQueFazer: acaoSugerida, oficial } : { texto: oficial };
}

export function validacaoNaSefaz(nota: NotaUi | null): Explicacao & { tom: Tom } {
  if (!nota) {
    return {
      tom: 'neutro',
      texto: 'Selecione uma NFC-e na lista ao lado para visualizar a validação na SEFAZ.',
    };
  }
  // These two checks come before the status, so a note still in contingency that has an error
  // shows the error and not its waiting time.
  const rejeicao = explicarRejeicao(nota);
  if (rejeicao) return { tom: 'erro', ...rejeicao };
  if (nota.ultimoErro) return { tom: 'erro', texto: nota.ultimoErro };
  switch (nota.status) {
    case 'CONTINGENCIA_PENDENTE': {
      const horas = nota.horasEmContingencia;
      // Only null leaves the sentence out; 0 hours still reads "0.0h".
      const prazo =
        horas === null
          ? ''
          : ` Emitida há ${horas.toFixed(1)}h (prazo legal de ${HORAS_LIMITE_CONTINGENCIA}h).`;
      return { tom: 'alerta', texto: `Aguardando transmissão para a SEFAZ.${prazo}` };
    }
    case 'AUTORIZADA':
      return {
        tom: 'sucesso',
        texto: nota.protocolo
          ? `NFC-e autorizada com protocolo ${nota.protocolo}.`
          : 'NFC-e autorizada e validada na SEFAZ.',
      };
    case 'ENVIADA_SEM_RESPOSTA':
    case 'EM_FILA':
      return { tom: 'alerta', texto: 'Aguardando processamento e retorno da SEFAZ.' };
    case 'CANCELADA':
      return { tom: 'neutro', texto: 'Documento fiscal cancelado na SEFAZ.' };
    default:
      return { tom: 'erro', texto: 'Uso denegado pela SEFAZ.' };
  }
}

export const descreverNota = ({ numero, serie, valorCentavos, emitidaEm }: NotaUi): string =>
  `Nota ${formatarNumeroNfce(numero)}/${formatarSerieNfce(serie)}, ${formatarReais(valorCentavos)}, emitida às ${horaCurta(emitidaEm) ?? '-'}.`;
