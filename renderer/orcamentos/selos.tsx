/*
 * Draws the badges for the situation of a quote and of its delivery. Text, tone and icon are
 * looked up by situation in shared tables, so a new situation needs an entry in each.
 */
import type { DadosEntrega, Orcamento } from '../../compartilhado/api';
import { ROTULO_SITUACAO_ENTREGA } from '../../compartilhado/entrega';
import { ROTULO_SITUACAO_ORCAMENTO } from '../../compartilhado/orcamentos';
import { Selo } from '../kit';
import {
  CLASSE_SITUACAO_ENTREGA,
  CLASSE_SITUACAO_ORCAMENTO,
  ICONE_SITUACAO_ENTREGA,
  ICONE_SITUACAO_ORCAMENTO,
} from './textos';

/**
 * Expiry is added to the label and is no situation of its own, so tone and icon stay the same.
 */
export const rotuloDaSituacao = ({ situacao, vencido }: Pick<Orcamento, 'situacao' | 'vencido'>): string =>
  `${ROTULO_SITUACAO_ORCAMENTO[situacao]}${vencido ? ' (vencido)' : ''}`;

interface PropsSeloOrcamento {
  orcamento: Pick<Orcamento, 'situacao' | 'vencido' | 'devolucao'>;
  comDevolucao?: boolean;
}

/**
 * The second badge needs both the request for it and a return on the quote. A value other than
 * TOTAL is shown as partial.
 */
export function SeloOrcamento({ orcamento, comDevolucao }: PropsSeloOrcamento) {
  const { situacao, devolucao } = orcamento;
  return (
    <>
      <Selo tom={CLASSE_SITUACAO_ORCAMENTO[situacao]} icone={ICONE_SITUACAO_ORCAMENTO[situacao]}>
        {rotuloDaSituacao(orcamento)}
      </Selo>
      {comDevolucao && devolucao && (
        <Selo tom={CLASSE_SITUACAO_ORCAMENTO.CANCELADO} icone="devolver">
          {devolucao === 'TOTAL' ? 'Devolvido total' : 'Devolvido parcial'}
        </Selo>
      )}
    </>
  );
}

/**
 * The person who delivers appears only as a tooltip, and without a name there is none.
 */
export function SeloEntrega({ entrega }: { entrega: Pick<DadosEntrega, 'situacao' | 'entregador'> }) {
  const { situacao, entregador } = entrega;
  return (
    <Selo
      tom={CLASSE_SITUACAO_ENTREGA[situacao]}
      icone={ICONE_SITUACAO_ENTREGA[situacao]}
      title={entregador ? `Entregador: ${entregador}` : undefined}
    >
      {ROTULO_SITUACAO_ENTREGA[situacao]}
    </Selo>
  );
}
