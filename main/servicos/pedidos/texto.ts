// An order as marked text for a thermal printer, and what its other layouts are made from.

import type { Cliente, FormaPagamentoOrcamento, QuantidadeDevolvida } from '../../../compartilhado/api';
import { formatarReais, multiplicarEDividir, valorBruto } from '../../../compartilhado/dinheiro';
import { situacaoEntregaDoBanco } from '../../../compartilhado/entrega';
import { separarObservacaoPedido } from '../../../compartilhado/observacao-pedido';
import { codigoDoPedido } from '../../../compartilhado/pedido-codigo';
import { preparar } from '../../dados/conexao';
import { clientePorId, nomeOperador } from '../../dados/consultas';
import { MARCADOR_BARRAS, MARCADOR_FONTE_B, MARCADOR_GRANDE, MARCADOR_NEGRITO } from '../../hardware/escpos';
import { formatarDocumento } from '../../util/documento';
import { lerConfigDav } from '../documentos/config-dav';
import { lerLojaDoDav } from '../documentos/loja-impressa';
import { formatarIdentificacaoCliente } from '../documentos/pagina/documento-dav';
import { COLUNAS_TERMICA_WINDOWS } from '../documentos/pagina/pagina-texto';
import { cabecalhoDaLoja } from '../documentos/termico/cupom-termico';
import { tabelaDeItens } from '../documentos/termico/tabela-itens';
import * as termico from '../documentos/termico/texto-termico';
import type { ItemLancado } from '../venda';
import { lerConteudo } from './modelo';
import type { NucleoPedidos } from './nucleo';

/**
 * One row of pedido_salvo under the aliases of the SELECT in lerPedidoParaImpressao. A field added
 * here needs its alias there, or it reads as undefined without any error.
 */
interface PedidoGuardado {
  numero: number;
  origem: string | null;
  /**
   * Holds the payment form besides the items; lerConteudo takes both out of it.
   */
  itensJson: string;
  totalCentavos: number;
  clienteId: string | null;
  clienteNome: string | null;
  clienteDocumento: string | null;
  apelido: string | null;
  operadorId: string;
  operadorNome: string | null;
  terminalNome: string | null;
  criadoEm: string;
  observacao: string | null;
  entregaSituacao: string;
  entregaEndereco: string | null;
  entregaObservacao: string | null;
}

/**
 * What the layouts print from. Missing texts are empty strings and not null, and textoDoPedido
 * relies on that to leave out lines that have nothing to say.
 */
export interface PedidoParaImpressao {
  numero: number;
  /**
   * True for an order whose origin is BALCAO; it decides between the words DAV and PEDIDO, and
   * VENDEDOR and OPERADOR.
   */
  dav: boolean;
  itens: ItemLancado[];
  /**
   * What is to be paid, after the discount, and already reduced when returned goods were taken
   * off.
   */
  totalCentavos: number;
  forma: FormaPagamentoOrcamento | null;
  cliente: Cliente | null;
  /**
   * Never empty: without any name it is 'Consumidor'.
   */
  clienteNome: string;
  clienteDocumento: string;
  apelido: string;
  vendedor: string;
  terminal: string;
  criadoEm: string;
  /** As it was stored, which may hold an address. */
  observacao: string;
  entregaEndereco: string;
  /** Empty without a delivery. */
  entregaObservacao: string;
}

/**
 * Null, undefined and mere spaces all become an empty string, which is falsy, so that a chain of
 * || moves on to the next source.
 */
const limpo = (texto: string | null | undefined) => texto?.trim() ?? '';

/** Less what came back of it, when that is given. Null when there is no such order. */
export function lerPedidoParaImpressao(
  { banco }: NucleoPedidos,
  id: string,
  devolvidos: readonly QuantidadeDevolvida[] = [],
): PedidoParaImpressao | null {
  const pedido = preparar<PedidoGuardado>(
    banco,
    `SELECT numero, origem, itens_json AS itensJson, total_centavos AS totalCentavos, cliente_id AS clienteId,
       cliente_nome AS clienteNome, cliente_documento AS clienteDocumento, apelido, operador_id AS operadorId,
       operador_nome AS operadorNome, terminal_origem_nome AS terminalNome, criado_em AS criadoEm, observacao,
       entrega_situacao AS entregaSituacao, entrega_endereco AS entregaEndereco,
       entrega_observacao AS entregaObservacao
     FROM pedido_salvo WHERE id = ?`,
  ).get(id);
  // An unknown id is an ordinary answer, but items that can't be read throw just below: a slip
  // without goods must not pass for the order.
  if (!pedido) return null;
  const conteudo = lerConteudo(pedido.itensJson);
  if (!conteudo) throw new Error('Não foi possível ler os itens deste pedido');
  // The customer as registered today. The name and document stored with the order go before it, so
  // a later change of the register doesn't alter them on a reprint; the register only fills what
  // the order lacks.
  const cliente = pedido.clienteId ? clientePorId(banco, pedido.clienteId) : null;
  // Governs only the delivery note; the delivery address is passed on either way.
  const temEntrega = situacaoEntregaDoBanco(pedido.entregaSituacao) !== 'SEM_ENTREGA';
  return {
    numero: pedido.numero,
    dav: pedido.origem === 'BALCAO',
    ...semDevolvidos(conteudo.itens, pedido.totalCentavos, devolvidos),
    forma: conteudo.formaPagamento,
    cliente,
    clienteNome: limpo(pedido.clienteNome) || limpo(cliente?.nome) || limpo(pedido.apelido) || 'Consumidor',
    clienteDocumento: formatarDocumento(pedido.clienteDocumento || cliente?.cpfCnpj || ''),
    apelido: limpo(cliente?.apelido) || limpo(pedido.apelido),
    vendedor: pedido.operadorNome || nomeOperador(banco, pedido.operadorId),
    terminal: pedido.terminalNome ?? '',
    criadoEm: pedido.criadoEm,
    observacao: limpo(pedido.observacao),
    entregaEndereco: limpo(pedido.entregaEndereco),
    entregaObservacao: temEntrega ? limpo(pedido.entregaObservacao) : '',
  };
}

/**
 * Gross value from thousandths of a unit and cents, before any discount. An empty list gives 0.
 */
function somar(itens: readonly ItemLancado[]): number {
  return itens.reduce(
    (soma, item) => soma + valorBruto(item.quantidadeMilesimos, item.precoUnitarioCentavos),
    0,
  );
}

/** The discount falls in the same proportion as the goods. */
function semDevolvidos(
  itens: ItemLancado[],
  totalCentavos: number,
  devolvidos: readonly QuantidadeDevolvida[],
): Pick<PedidoParaImpressao, 'itens' | 'totalCentavos'> {
  // Keeps the stored total to the cent, with no proportion worked out.
  if (devolvidos.length === 0) return { itens, totalCentavos };
  // Keyed by the item's sequence, so a sequence given twice would count only with its last
  // quantity: the caller must pass one summed entry for each.
  const quantidades = new Map(devolvidos.map(item => [item.sequencia, item.quantidadeMilesimos]));
  // Copies the items instead of changing them, as the full list is still needed for the sum below.
  // Of 3000 thousandths with 1000 returned, 2000 remain; an item that came back whole drops out.
  const restantes = itens
    .map(item => ({
      ...item,
      quantidadeMilesimos: item.quantidadeMilesimos - (quantidades.get(item.sequencia) ?? 0),
    }))
    .filter(item => item.quantidadeMilesimos > 0);
  const antes = somar(itens);
  // Goods of 1000 sold for 900, with 500 of them left, give 900 × 500 / 1000 = 450. If all came
  // back the total is 0, and goods without a price take the other branch, which avoids a division
  // by zero.
  const total = antes > 0 ? multiplicarEDividir(totalCentavos, somar(restantes), antes) : 0;
  return { itens: restantes, totalCentavos: total };
}

export function textoDoPedido({ banco }: NucleoPedidos, pedido: PedidoParaImpressao): string {
  const noWindows = lerConfigDav(banco).impressao === 'TERMICA_WINDOWS';
  // Every line must be laid out with this same width, or the rules, the table and the values would
  // not line up.
  const colunas = noWindows ? COLUNAS_TERMICA_WINDOWS : termico.LARGURA_CONDENSADA;
  const regua = termico.linha('-', colunas);
  // The marker goes before each line, as one call may bring several. It is added after the text
  // was broken to the width, so it takes no column away from it.
  const negrito = (...linhas: string[]) => linhas.map(linha => MARCADOR_NEGRITO + linha);
  const valor = (nome: string, centavos: number) =>
    termico.nomeEValor(nome, formatarReais(centavos), colunas);
  // An empty text gives no lines at all, so no label is printed alone.
  const rotulado = (rotulo: string, texto: string) =>
    texto ? negrito(...termico.quebrarComRotulo(rotulo, texto, colunas)) : [];
  // Takes null and undefined too, because an order may have no payment form.
  const lados = (rotulo: string, texto: string | null | undefined) =>
    texto ? negrito(...termico.rotuloETexto(rotulo, texto, colunas)) : [];

  const { forma, numero, dav, totalCentavos } = pedido;
  // The total of a line is gross, so the printed lines add up to SUBTOTAL and not to TOTAL.
  const itens = pedido.itens.map(item => ({
    ...item,
    totalCentavos: valorBruto(item.quantidadeMilesimos, item.precoUnitarioCentavos),
  }));
  // The discount is not stored apart but worked out from this: 1000 less a total of 900 prints
  // 100. A total above the subtotal prints 0, not a negative discount.
  const subtotal = somar(pedido.itens);
  const tabela = tabelaDeItens(itens, colunas, { quantidade: 3, valor: 5, total: 5 });
  // The stored note may carry an address inside it. It is split off here and serves only when the
  // order has no delivery address of its own, so that no two addresses are printed.
  const { observacao, endereco } = separarObservacaoPedido(pedido.observacao);
  // Built ahead of the slip because the rule that closes this block is printed only if there is
  // something in it.
  const notas = [
    ...rotulado('Obs.: ', observacao),
    ...rotulado('Entrega em: ', pedido.entregaEndereco || endereco),
    ...rotulado('Obs. entrega: ', pedido.entregaObservacao),
  ];
  const cliente = formatarIdentificacaoCliente({
    nome: pedido.clienteNome,
    codigo: pedido.cliente?.codigo,
    apelido: pedido.apelido,
  });

  // The font marker comes first, ahead of all the text. The number is filled up to ten digits, so
  // 57 prints as 0000000057, while the barcode at the end gets its content from codigoDoPedido.
  return [
    MARCADOR_FONTE_B,
    ...cabecalhoDaLoja(lerLojaDoDav(banco), colunas),
    ...rotulado('Cliente: ', cliente),
    regua,
    ...negrito(...tabela.cabecalho),
    regua,
    ...negrito(...tabela.linhas),
    regua,
    ...negrito(
      termico.esquerdaDireita('TOTAL DE ITENS', String(itens.length), colunas),
      ...valor('SUBTOTAL', subtotal),
      ...valor('DESCONTO', Math.max(0, subtotal - totalCentavos)),
    ),
    ...valor('TOTAL', totalCentavos).map(linha => MARCADOR_GRANDE + linha),
    ...lados('Pagamento', forma?.nome),
    ...lados('Limite liberado por', forma?.limiteLiberadoPor),
    regua,
    ...rotulado(dav ? 'VENDEDOR: ' : 'OPERADOR: ', pedido.vendedor),
    ...rotulado('PDV: ', pedido.terminal),
    ...negrito(
      `${dav ? 'DAV' : 'PEDIDO'}: ${String(numero).padStart(10, '0')}`,
      ...termico.dataEHora(pedido.criadoEm, colunas),
    ),
    regua,
    ...notas,
    ...(notas.length > 0 ? [regua] : []),
    termico.centralizar('Apresente este comprovante ao caixa', colunas),
    termico.centralizar('Documento sem valor fiscal', colunas),
    MARCADOR_BARRAS + codigoDoPedido(numero),
  ].join('\n');
}
