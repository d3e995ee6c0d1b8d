import type { Resposta } from '../../../../compartilhado/api';
import { type Banco, preparar } from '../../../dados/conexao';
import { finalizadoraPorId } from '../../../dados/consultas';
import { recusar } from '../nucleo';

export interface FormaEscolhida {
  id: string;
  nome: string;
  tipo: string;
}

/** A part of a return, in the payment form that it goes back to. */
export interface FormaDaDevolucao {
  finalizadoraId: string;
  finalizadoraNome: string;
  tipo: string;
  valorCentavos: number;
}

/** The newest sale of the quote that this terminal made. */
export function vendaDoOrcamento(banco: Banco, pedidoId: string): string | null {
  const venda = preparar<{ id: string }>(
    banco,
    `SELECT id FROM venda WHERE origem_pedido_id = ? AND status = 'FINALIZADA' ORDER BY rowid DESC LIMIT 1`,
  ).get(pedidoId);
  return venda?.id ?? null;
}

/** Who bought it: a sale may have got a customer that the quote never had. */
export function clienteDaVenda(banco: Banco, pedidoId: string): string | null {
  const cliente = preparar<{ id: string | null }>(
    banco,
    `SELECT coalesce(
       (SELECT v.cliente_id FROM venda v
        WHERE v.origem_pedido_id = p.id AND v.status = 'FINALIZADA' AND v.cliente_id <> ''
        ORDER BY v.criada_em DESC LIMIT 1),
       p.cliente_id) AS id
     FROM pedido_salvo p WHERE p.id = ?`,
  ).get(pedidoId);
  return cliente?.id || null;
}

/** In the order in which they were taken. */
export function pagamentosDaVenda(banco: Banco, vendaId: string | null): FormaDaDevolucao[] {
  return preparar<FormaDaDevolucao>(
    banco,
    `SELECT finalizadora_id AS finalizadoraId, finalizadora_nome AS finalizadoraNome, tipo,
       valor_centavos AS valorCentavos
     FROM venda_pagamento WHERE venda_id = ? AND valor_centavos > 0 ORDER BY rowid`,
  ).all(vendaId);
}

/** How the customer paid most of it, store credit aside; null when this terminal didn't sell it. */
export function formaSugeridaDevolucao(banco: Banco, pedidoId: string): string | null {
  const pagamentos = preparar<{ id: string }>(
    banco,
    `SELECT p.finalizadora_id AS id FROM venda_pagamento p JOIN venda v ON v.id = p.venda_id
     WHERE v.origem_pedido_id = ? AND v.status = 'FINALIZADA' AND p.tipo <> 'PRAZO' AND p.valor_centavos > 0
     ORDER BY p.valor_centavos DESC, p.rowid LIMIT 1`,
  ).get(pedidoId);
  return pagamentos?.id ?? null;
}

/** The form in which the customer gets the money: the one asked for, else how it was paid, else cash. */
export function resolverFormaDaDevolucao(
  banco: Banco,
  pedidoId: string,
  finalizadoraId: string,
): Resposta<FormaEscolhida> {
  const id = finalizadoraId.trim() || formaSugeridaDevolucao(banco, pedidoId) || idDinheiroAtivo(banco);
  if (!id) return recusar('Escolha em qual forma devolver ao cliente.');
  const forma = finalizadoraPorId(banco, id);
  if (!forma) return recusar('Forma de pagamento não encontrada.');
  if (forma.tipo === 'PRAZO') return recusar('A devolução ao cliente não pode ser a prazo.');
  return { ok: true, dados: { id: forma.id, nome: forma.nome, tipo: forma.tipo } };
}

function idDinheiroAtivo(banco: Banco): string | null {
  const forma = preparar<{ id: string }>(
    banco,
    `SELECT id FROM finalizadora WHERE tipo = 'DINHEIRO' AND ativa = 1 ORDER BY ordem, nome LIMIT 1`,
  ).get();
  return forma?.id ?? null;
}

/** What is written off the sale's instalments goes back to that payment, and never leaves the drawer. */
export function formasDaDevolucao(
  pagamentos: FormaDaDevolucao[],
  abatidoCentavos: number,
  devolverCentavos: number,
  escolhida: FormaEscolhida,
): FormaDaDevolucao[] {
  const { id: finalizadoraId, nome: finalizadoraNome, tipo } = escolhida;
  const formas: FormaDaDevolucao[] = [];
  if (devolverCentavos > 0) {
    formas.push({ finalizadoraId, finalizadoraNome, tipo, valorCentavos: devolverCentavos });
  }
  const [prazo] = pagamentos
    .filter(pagamento => pagamento.tipo === 'PRAZO')
    .sort((a, b) => b.valorCentavos - a.valorCentavos);
  if (abatidoCentavos > 0 && prazo) formas.push({ ...prazo, valorCentavos: abatidoCentavos });
  return formas;
}
