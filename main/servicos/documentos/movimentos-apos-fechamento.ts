/*
 * Asks the back office which movements followed the closing of one till session and returns the
 * rows that hold up. The reply is handled as unknown data: every row is checked on its own, so a
 * bad one is dropped without losing the others.
 */
import type { MovimentoAposFechamento } from '../../../compartilhado/movimentos-apos-fechamento';
import type { Banco } from '../../dados/conexao';
import { comoRegistro } from '../../util/leitura';
import { lerIdentidade } from '../identidade/identidade';
import { type AcessoRetaguarda, temRetaguarda } from '../ligacao-retaguarda/acesso';
import { ligarRetaguarda } from '../ligacao-retaguarda/chamada-retaguarda';

/**
 * The longest a print is held up by this question.
 */
export const LIMITE_MOVIMENTOS_APOS_FECHAMENTO_MS = 2000;

/**
 * Asked anew for every print, so that a movement undone in the back office is gone from the next one.
 * Whatever goes wrong, the print goes on without them.
 */
export async function buscarMovimentosAposFechamento(
  { banco, retaguarda }: { banco: Banco; retaguarda?: AcessoRetaguarda },
  sessaoCaixaId: string,
): Promise<MovimentoAposFechamento[]> {
  try {
    // Answers at once without access, pairing or a valid identity, so such a till does not wait
    // for the time limit.
    if (!retaguarda || !temRetaguarda(retaguarda) || lerIdentidade(banco)?.revogadoEm) return [];
    const perguntar = ligarRetaguarda(retaguarda, LIMITE_MOVIMENTOS_APOS_FECHAMENTO_MS);
    const resposta = await perguntar('POST', '/api/pdv/pedidos/situacao', {
      acao: 'movimentosAposFechamento',
      sessaoCaixaId,
    });
    const { movimentos } = comoRegistro(resposta);
    // Filtering keeps the order of the reply; anything but an array counts as no movements.
    return Array.isArray(movimentos) ? movimentos.filter(item => ehMovimento(item, sessaoCaixaId)) : [];
  } catch {
    return [];
  }
}

/**
 * The amount must be a whole number of cents above zero, so 0, 12.5 and '100' all fail; the
 * direction is told by sentido, not by a sign.
 */
function ehMovimento(valor: unknown, sessaoCaixaId: string): valor is MovimentoAposFechamento {
  const movimento = comoRegistro(valor);
  const textos = ['id', 'dataHora', 'descricao', 'contaOrigem', 'contaDestino'];
  return (
    movimento.sessaoCaixaId === sessaoCaixaId &&
    textos.every(campo => typeof movimento[campo] === 'string') &&
    !Number.isNaN(Date.parse(movimento.dataHora as string)) &&
    Number.isSafeInteger(movimento.valorCentavos) &&
    (movimento.valorCentavos as number) > 0 &&
    ['ENTRADA', 'SAIDA'].includes(movimento.sentido as string) &&
    ['PENDENTE', 'CONFIRMADA'].includes(movimento.situacao as string)
  );
}
