/*
 * Holds the colours, icons and short texts by which quotes are shown. The tables are typed as
 * complete records over the shared types, so a new status fails to compile until it has an entry
 * here.
 */
import type { Orcamento, SituacaoEntrega, SituacaoOrcamento } from '../../compartilhado/api';
import { decomporChave } from '../../compartilhado/fiscal/chave-acesso';
import { apenasDigitos } from '../../compartilhado/fiscal/documento';
import type { OpcaoSituacao } from '../../compartilhado/orcamentos';
import type { NomeIcone, TomDoSelo } from '../kit';

export const CLASSE_SITUACAO_ORCAMENTO: Record<SituacaoOrcamento, TomDoSelo> = {
  ABERTO: 'amarelo',
  NO_CAIXA: 'laranja',
  FATURADO: 'sucesso',
  CANCELADO: 'erro',
};

export const ICONE_SITUACAO_ORCAMENTO: Record<SituacaoOrcamento, NomeIcone> = {
  ABERTO: 'pagina',
  NO_CAIXA: 'gaveta',
  FATURADO: 'pagina-faturada',
  CANCELADO: 'cruz',
};

export const CLASSE_SITUACAO_ENTREGA: Record<SituacaoEntrega, TomDoSelo> = {
  SEM_ENTREGA: 'neutro',
  PENDENTE: 'amarelo',
  EM_ROTA: 'laranja',
  ENTREGUE: 'sucesso',
  NAO_ENTREGUE: 'erro',
};

export const ICONE_SITUACAO_ENTREGA: Record<SituacaoEntrega, NomeIcone> = {
  SEM_ENTREGA: 'pino',
  PENDENTE: 'pino-pendente',
  EM_ROTA: 'pino-em-rota',
  ENTREGUE: 'pino-entregue',
  NAO_ENTREGUE: 'pino-nao-entregue',
};

/**
 * Keyed by filter option, which mixes the status of the quote, that of the delivery and the kind
 * of fiscal document.
 */
export const ICONES_FILTRO_ORCAMENTO: Record<OpcaoSituacao['chave'], NomeIcone> = {
  ABERTO: 'pagina',
  FATURADO: 'pagina-faturada',
  CANCELADO: 'cruz',
  PENDENTE: 'caminhao',
  EM_ROTA: 'caminhao',
  ENTREGUE: 'caminhao-entregue',
  NFCE: 'documento',
  NFE: 'documento',
};

/**
 * 42 becomes 000042; a number longer than six digits is not cut.
 */
export const numeroDoOrcamento = (numero: number): string => String(numero).padStart(6, '0');

/**
 * An empty name falls through just as a missing one does, first to `apelido` and then to the
 * general label.
 */
export const rotuloClienteOrcamento = ({
  clienteNome,
  apelido,
}: Pick<Orcamento, 'clienteNome' | 'apelido'>): string => clienteNome || apelido || 'Consumidor';

/** Nothing for a key that isn't whole. */
export function numeroSerieDaChave(chave: string): string {
  // Only digits are counted, so spaces between the groups don't spoil a whole key.
  if (apenasDigitos(chave).length !== 44) return '';
  const { numero, serie } = decomporChave(chave);
  return `Nº ${numero}, série ${serie}`;
}
