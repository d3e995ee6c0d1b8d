/*
 * Books a return that the back office has confirmed against the open cash session of this
 * terminal. The amounts arrive in reais and untyped, are turned into cents, and are split into
 * payment forms with the help of the sale that this terminal made of the quote. The return, its
 * forms and, where the caller wants it, an event for the office are then written in one
 * transaction. Marking the quote is a separate step, which the caller takes by itself.
 */
import { ID_CREDITO_DEVOLUCAO } from '../../../../compartilhado/tipos';
import { type Banco, emTransacao, preparar } from '../../../dados/conexao';
import { uuidV7 } from '../../../util/identificadores';
import { centavos } from '../../../util/leitura';
import type { NucleoPedidos } from '../nucleo';
import { type FormaEscolhida, formasDaDevolucao, pagamentosDaVenda, vendaDoOrcamento } from './formas';

/** A return as the back office confirmed it, in reais. */
export interface DevolucaoDaRetaguarda {
  numero?: unknown;
  valor?: unknown;
  /** Written off the sale's instalments. */
  abatido?: unknown;
  /** Handed back to the customer. */
  devolver?: unknown;
  /** Nothing of the sale is left to return. */
  total?: unknown;
}

/**
 * The opening time also tells the office from when on the returns of the shift are wanted.
 */
interface SessaoAberta {
  id: string;
  aberto_em: string;
}

export function sessaoCaixaAberta({ banco, terminalId }: NucleoPedidos): SessaoAberta | null {
  const sessao = preparar<SessaoAberta>(
    banco,
    `SELECT id, aberto_em FROM sessao_caixa WHERE terminal_id = ? AND status = 'ABERTA' LIMIT 1`,
  ).get(terminalId);
  return sessao ?? null;
}

/**
 * The last call wins: PARCIAL after TOTAL replaces it. An id without a saved quote changes no row.
 */
export function marcarDevolucao(banco: Banco, pedidoId: string, total: boolean): void {
  preparar(banco, 'UPDATE pedido_salvo SET devolucao = ? WHERE id = ?').run(
    total ? 'TOTAL' : 'PARCIAL',
    pedidoId,
  );
}

/**
 * Takes the money out of this drawer's shift, once the back office has the return. Without an open session it is
 * the office that pays.
 */
export function registrarDevolucaoNoCaixa(
  nucleo: NucleoPedidos,
  pedidoId: string,
  devolucao: DevolucaoDaRetaguarda,
  escolhida: FormaEscolhida,
  em = nucleo.agora().toISOString(),
  enviarARetaguarda = true,
): void {
  const { banco, fila } = nucleo;
  const sessao = sessaoCaixaAberta(nucleo);
  const valor = centavos(devolucao.valor);
  if (!sessao || valor <= 0) return;
  // Keeps the write-off between zero and the value: 60.00 written off a return of 50.10 counts as
  // 5010 cents.
  const abatido = Math.min(Math.max(0, centavos(devolucao.abatido)), valor);
  const devolver = Math.max(0, centavos(devolucao.devolver));
  // Null when this terminal didn't sell the quote. No payments are found then, so a write-off gets
  // no form of its own.
  const vendaId = vendaDoOrcamento(banco, pedidoId);
  const formas = formasDaDevolucao(pagamentosDaVenda(banco, vendaId), abatido, devolver, escolhida);
  const numero = Number.isInteger(devolucao.numero) ? devolucao.numero : null;
  const id = uuidV7();
  emTransacao(banco, () => {
    preparar(
      banco,
      `INSERT INTO devolucao_caixa (id, sessao_id, pedido_id, venda_id, numero_devolucao, valor_centavos, criado_em)
       VALUES (?, ?, ?, ?, ?, ?, ?)`,
    ).run(id, sessao.id, pedidoId, vendaId, numero, valor, em);
    const inserirForma = preparar(
      banco,
      `INSERT INTO devolucao_caixa_forma (devolucao_id, finalizadora_id, finalizadora_nome, tipo, valor_centavos)
       VALUES (?, ?, ?, ?, ?)`,
    );
    for (const { finalizadoraId, finalizadoraNome, tipo, valorCentavos } of formas) {
      inserirForma.run(id, finalizadoraId, finalizadoraNome, tipo, valorCentavos);
    }
    // Instalments and store credit move no money out of the drawer. Of PIX 2010 and PRAZO 3000,
    // the event would carry the PIX part alone.
    const daGaveta = formas
      .filter(({ tipo, finalizadoraId }) => tipo !== 'PRAZO' && finalizadoraId !== ID_CREDITO_DEVOLUCAO)
      .map(({ finalizadoraId, tipo, valorCentavos }) => ({ finalizadoraId, tipo, valorCentavos }));
    if (enviarARetaguarda && daGaveta.length > 0) {
      const evento = { id, numero, pedidoId, sessaoId: sessao.id, em, formas: daGaveta };
      fila.enfileirar('DEVOLUCAO_CAIXA', evento);
    }
  });
}
