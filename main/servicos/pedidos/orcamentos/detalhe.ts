/*
 * Builds the full view of one quote from its stored row, its JSON content and any sale made from
 * it. The row gives the summary fields, the content gives the items and the agreed payment, and
 * the sale's payments stand in when nothing was agreed.
 */
import type { DetalheOrcamento } from '../../../../compartilhado/api';
import { nomeDaFormaComParcelas } from '../../../../compartilhado/parcelas';
import { type Banco, preparar } from '../../../dados/conexao';
import { descontoDoItem, somar, totalDoItem } from '../../venda/modelo';
import { clienteDaVenda, formaSugeridaDevolucao } from '../devolucao/formas';
import { lerConteudo } from '../modelo';
import type { NucleoPedidos } from '../nucleo';
import { lerLinha, paraOrcamento } from './linhas';

export function detalheOrcamento(nucleo: NucleoPedidos, id: string): DetalheOrcamento | null {
  const { banco } = nucleo;
  const linha = lerLinha(nucleo, id);
  if (!linha) return null;
  const conteudo = lerConteudo(linha.itensJson);
  // Unreadable content leaves an empty item list, so the quote can still be opened, with an item
  // total of zero.
  const itens = (conteudo?.itens ?? []).map(item => ({
    sequencia: item.sequencia,
    codigo: item.codigoProduto ?? null,
    descricao: item.descricao,
    unidade: item.unidadeSigla ?? '',
    quantidadeMilesimos: item.quantidadeMilesimos,
    precoUnitarioCentavos: item.precoUnitarioCentavos,
    descontoCentavos: descontoDoItem(item),
    totalCentavos: totalDoItem(item),
  }));
  const combinada = conteudo?.formaPagamento;
  // The item total leaves out the discount on the whole sale: items of 2000 may stand beside a
  // quote total of 1800.
  return {
    ...paraOrcamento(nucleo)(linha),
    itens,
    totalItensCentavos: somar(itens.map(item => item.totalCentavos)),
    observacao: linha.observacao,
    clienteEndereco: linha.clienteEndereco,
    formaPagamento: combinada
      ? { nome: nomeDaFormaComParcelas(combinada), limiteLiberadoPor: combinada.limiteLiberadoPor ?? null }
      : formaCobradaNaVenda(banco, id),
    formaDevolucaoId: formaSugeridaDevolucao(banco, id),
    clienteId: clienteDaVenda(banco, id),
  };
}

/** The sale rewrote the content without what was agreed: how it was paid says more. */
function formaCobradaNaVenda(banco: Banco, id: string): DetalheOrcamento['formaPagamento'] {
  // Grouping lists a repeated name once, at the place of its first payment: PIX, Dinheiro, PIX
  // become "PIX + Dinheiro".
  const nomes = preparar<{ nome: string }>(
    banco,
    `SELECT p.finalizadora_nome AS nome FROM venda_pagamento p JOIN venda v ON v.id = p.venda_id
     WHERE v.origem_pedido_id = ? GROUP BY p.finalizadora_nome ORDER BY min(p.rowid)`,
  ).all(id);
  // No payments found here gives null, not an empty name.
  return nomes.length > 0
    ? { nome: nomes.map(({ nome }) => nome).join(' + '), limiteLiberadoPor: null }
    : null;
}
