/*
 * Puts a question about a return to the back office, adding the id of the sale and whether this
 * drawer pays, and turns the outcome into a Resposta.
 */
import type { Resposta } from '../../../../compartilhado/api';
import { ErroSemEfeito } from '../../ligacao-retaguarda/transporte';
import { type NucleoPedidos, recusar } from '../nucleo';
import { perguntarARetaguarda } from '../pergunta-retaguarda';
import { vendaDoOrcamento } from './formas';
import { sessaoCaixaAberta } from './registro';

const TEMPO_LIMITE_MS = 30_000;

/** Asked once: a return whose answer was lost may have been registered. */
export async function chamarDevolucao(
  nucleo: NucleoPedidos,
  acao: 'devolvidosDaVenda' | 'devolverVenda',
  devolucao: { orcamentoId: string },
): Promise<Resposta<Record<string, unknown>>> {
  const vendaId = vendaDoOrcamento(nucleo.banco, devolucao.orcamentoId) ?? undefined;
  // Without a drawer that pays, the office owes the customer the money.
  const pagoNoCaixa = (acao === 'devolverVenda' && sessaoCaixaAberta(nucleo) !== null) || undefined;
  // pagoNoCaixa is true or undefined, not false, and only for devolverVenda with an open cash
  // session.
  const pergunta = { acao, devolucao: { ...devolucao, vendaId, pagoNoCaixa } };
  try {
    const dados = await perguntarARetaguarda(nucleo, pergunta, TEMPO_LIMITE_MS);
    if (dados) return { ok: true, dados };
    return recusar('Este caixa precisa estar pareado com a retaguarda para a devolução.');
  } catch (erro) {
    const recusa = recusar((erro as Error).message || 'Não foi possível falar com a retaguarda.');
    // Only ErroSemEfeito means that nothing happened over there. After any other error talvezFeito
    // warns the caller that the return may exist.
    return erro instanceof ErroSemEfeito ? recusa : { ...recusa, talvezFeito: true };
  }
}
