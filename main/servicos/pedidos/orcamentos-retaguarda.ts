// The back office knows the counters' quotes too, the open ones included. Triggers mark what changed; the sweep
// here puts it into the outbox, whole.

import { situacaoEntregaDoBanco } from '../../../compartilhado/entrega';
import { documentoFormatado } from '../../../compartilhado/fiscal/documento';
import type { StatusPedido } from '../../../compartilhado/orcamentos';
import { nomeDaFormaComParcelas } from '../../../compartilhado/parcelas';
import { type Banco, emTransacao, preparar } from '../../dados/conexao';
import { nomeOperador, nomeTerminal } from '../../dados/consultas';
import { clientePorId } from '../../dados/consultas/clientes';
import type { ServicoFilaEnvio } from '../ligacao-retaguarda/fila-envio';
import { lerConfigRede } from '../loja-rede';
import { descontoDoItem, totaisDaVenda, totalDoItem } from '../venda/modelo';
import { lerConteudo } from './modelo';

/**
 * Upper limit of one call. What is left over keeps its mark and is picked up by a later call: 250
 * waiting quotes go as 200, then 50.
 */
const LOTE = 200;

/**
 * Column names as SELECT * returns them, so a renamed column in pedido_salvo has to be renamed
 * here too; the query is not checked against this type.
 */
interface LinhaOrcamento {
  id: string;
  numero: number;
  terminal_origem_id: string;
  terminal_origem_nome: string | null;
  operador_id: string;
  operador_nome: string | null;
  cliente_id: string | null;
  apelido: string | null;
  observacao: string | null;
  itens_json: string;
  total_centavos: number;
  status: StatusPedido;
  criado_em: string;
  alterado_em: string | null;
  encerrado_em: string | null;
  entrega_situacao: string;
  entrega_entregador: string | null;
  entrega_observacao: string | null;
  entrega_endereco: string | null;
  entrega_alterada_em: string | null;
}

/**
 * Some of the quotes that changed; answers how many. Only one computer tells of a quote: the store server of all,
 * and one without a server of its own.
 */
export function enfileirarOrcamentosNaRetaguarda(
  banco: Banco,
  fila: Pick<ServicoFilaEnvio, 'enfileirar'>,
  terminalId: string,
  balcaoLigadoAoServidor: boolean,
): number {
  // Read anew on each call, so a change of role takes effect at the next sweep.
  const servidor = ehServidorDaLoja(banco);
  // The marks stay set here. Should this computer later become the server or lose its link, the
  // quotes are still waiting.
  if (!servidor && balcaoLigadoAoServidor) return 0;
  // Damaged contents would stay in front for good, and hold back every newer quote.
  const linhas = preparar<LinhaOrcamento>(
    banco,
    `SELECT * FROM pedido_salvo
     WHERE retaguarda_pendente = 1 AND origem = 'BALCAO' AND json_valid(itens_json)
       AND (? OR terminal_origem_id = ?)
     ORDER BY criado_em LIMIT ?`,
  ).all(servidor ? 1 : 0, terminalId, LOTE);
  // One transaction per quote: the event and the cleared mark stand or fall together, and a
  // failure later in the batch does not undo the quotes already queued.
  for (const linha of linhas) {
    // The update compares alterado_em with IS because the column may be null: a quote never
    // altered must match its own null, which = would not do, and it would then be queued again at
    // every sweep.
    emTransacao(banco, () => {
      fila.enfileirar('ORCAMENTO_BALCAO', retratoDoOrcamento(banco, linha));
      // A change since it was read keeps its mark.
      preparar(
        banco,
        'UPDATE pedido_salvo SET retaguarda_pendente = 0 WHERE id = ? AND alterado_em IS ?',
      ).run(linha.id, linha.alterado_em);
    });
  }
  // Counts the rows read, including one whose mark stayed because it changed meanwhile.
  return linhas.length;
}

/**
 * A fixed server counts whatever its mode; otherwise the computer must be in CAIXA mode with its
 * server switched on.
 */
function ehServidorDaLoja(banco: Banco): boolean {
  const { servidorFixo, modo, servidorAtivo } = lerConfigRede(banco);
  return servidorFixo || (modo === 'CAIXA' && servidorAtivo);
}

/**
 * Builds the whole state rather than a difference, so the receiver needs no earlier event to
 * understand it. Names stored on the row win over a lookup by id, and an empty terminal name or
 * document is sent as null.
 */
function retratoDoOrcamento(banco: Banco, linha: LinhaOrcamento) {
  const conteudo = lerConteudo(linha.itens_json);
  // Valid JSON may still yield no usable content; the quote then goes out without items but with
  // its header.
  const lancados = conteudo?.itens ?? [];
  // Subtotal and discount are worked out from the items, while the total sent is the one stored on
  // the row. For 2 units at 1000 with 200 off, that is 2000, 200 and the stored 1800.
  const totais = totaisDaVenda({ itens: lancados, descontoVendaPctMil: conteudo?.descontoVendaPctMil ?? 0 });
  const formaPrevista = conteudo?.formaPagamento ?? null;
  // Looked up for finished quotes only. Where it is undefined, the payment form falls back to the
  // agreed one and the closing time to the row's own.
  const venda = linha.status === 'FINALIZADO' ? vendaDaqui(banco, linha.id) : undefined;
  const cliente = linha.cliente_id ? clientePorId(banco, linha.cliente_id) : null;
  return {
    id: linha.id,
    numero: linha.numero,
    origem: 'BALCAO',
    terminalOrigemId: linha.terminal_origem_id,
    terminalOrigemNome: (linha.terminal_origem_nome ?? nomeTerminal(banco, linha.terminal_origem_id)) || null,
    operadorId: linha.operador_id,
    operadorNome: linha.operador_nome ?? nomeOperador(banco, linha.operador_id),
    clienteId: linha.cliente_id,
    clienteNome: cliente?.nome ?? null,
    clienteDocumento: documentoFormatado(cliente?.cpfCnpj) || null,
    apelido: linha.apelido,
    observacao: linha.observacao,
    formaPagamento: venda?.formas ?? (formaPrevista && nomeDaFormaComParcelas(formaPrevista)),
    itens: lancados.map(item => ({
      sequencia: item.sequencia,
      produtoId: item.produtoId ?? null,
      codigo: item.codigoProduto ?? null,
      descricao: item.descricao,
      unidade: item.unidadeSigla ?? '',
      quantidadeMilesimos: item.quantidadeMilesimos,
      precoUnitarioCentavos: item.precoUnitarioCentavos,
      descontoCentavos: descontoDoItem(item),
      totalCentavos: totalDoItem(item),
    })),
    subtotalCentavos: totais.subtotalCentavos,
    descontoCentavos: totais.descontoTotalCentavos,
    totalCentavos: linha.total_centavos,
    status: linha.status,
    vendaId: venda?.id ?? null,
    criadoEm: linha.criado_em,
    alteradoEm: linha.alterado_em ?? linha.criado_em,
    encerradoEm: venda?.criadaEm ?? linha.encerrado_em,
    entregaSituacao: situacaoEntregaDoBanco(linha.entrega_situacao),
    entregador: linha.entrega_entregador,
    entregaObservacao: linha.entrega_observacao,
    entregaEndereco: linha.entrega_endereco,
    entregaAlteradaEm: linha.entrega_alterada_em,
  };
}

/** Absent when another register sold it. */
function vendaDaqui(banco: Banco, pedidoId: string) {
  // Takes the newest finished sale that came from the quote. The inner SELECT DISTINCT drops
  // repeated names, so payments PIX, Dinheiro, PIX give "Dinheiro, PIX". A sale without payments
  // gives null, and the caller then uses the agreed form.
  return preparar<{ id: string; criadaEm: string; formas: string | null }>(
    banco,
    `SELECT id, criada_em AS criadaEm,
       (SELECT group_concat(nome, ', ') FROM (
          SELECT DISTINCT finalizadora_nome AS nome FROM venda_pagamento WHERE venda_id = venda.id ORDER BY nome)
       ) AS formas
     FROM venda WHERE origem_pedido_id = ? AND status = 'FINALIZADA' ORDER BY criada_em DESC LIMIT 1`,
  ).get(pedidoId);
}
