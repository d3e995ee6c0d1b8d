/*
 * Builds the plain-text copy of a finished sale's receipt, one string with line breaks, laid out
 * for a width of LARGURA characters. montarCupom puts the header, the totals and the closing words
 * around the lines that its two helpers make from the items and the payments. Parts that do not
 * apply turn into false or empty entries of one list, and a single filter at the end drops them.
 * Nothing is printed or stored here.
 */
import type { ItemVenda, PagamentoVenda } from '../../../compartilhado/api';
import { formatarQuantidade, formatarReais } from '../../../compartilhado/dinheiro';
import { emUmaLinha } from '../../../compartilhado/texto';
import { formatarIdentificacaoCliente } from '../documentos/pagina/documento-dav';
import { textoDasParcelas } from '../documentos/termico/parcelas-do-cupom';
import { centralizar, esquerdaDireita, LARGURA, linha } from '../documentos/termico/texto-termico';
import { dadosDoClienteParaCupom, type VendaImpressa } from './comprovantes';
import type { NucleoVenda } from './nucleo';

/** The copy of the receipt that the window shows once the sale is done. */
export function montarCupom(nucleo: NucleoVenda, venda: VendaImpressa, temFiscal: boolean): string {
  const { numeroLocal, criadaEm, itens, pagamentos, resumo, operador, terminal } = venda;
  const { codigo, apelido } = dadosDoClienteParaCupom(nucleo, venda);
  const cliente = formatarIdentificacaoCliente({ nome: resumo.clienteNome, codigo, apelido });
  // Label on the left, amount on the right. The discount line does without it because its amount
  // carries a minus sign.
  const valor = (rotulo: string, centavos: number) => esquerdaDireita(rotulo, formatarReais(centavos));
  // An entry that comes out empty, such as the customer of a sale without one, is filtered away
  // and leaves no blank line.
  return [
    centralizar(nucleo.nomeDaLoja()?.toUpperCase() || 'LOJA'),
    centralizar(temFiscal ? 'CUPOM FISCAL ELETRÔNICO' : 'CUPOM NÃO FISCAL'),
    !temFiscal && centralizar('SEM VALOR FISCAL'),
    linha(),
    esquerdaDireita(`Venda ${numeroLocal}`, new Date(criadaEm).toLocaleString('pt-BR')),
    esquerdaDireita(terminal, operador),
    cliente && `Cliente: ${cliente}`,
    resumo.cpfNaNota && `CPF na nota: ${resumo.cpfNaNota}`,
    linha(),
    esquerdaDireita('ITEM DESCRIÇÃO', 'TOTAL'),
    linha(),
    ...itens.flatMap(linhasDoItem),
    linha(),
    valor('Subtotal', resumo.subtotalCentavos),
    resumo.descontoTotalCentavos > 0 &&
      esquerdaDireita('Descontos', `-${formatarReais(resumo.descontoTotalCentavos)}`),
    valor('TOTAL', resumo.totalCentavos),
    linha(),
    ...pagamentos.flatMap(linhasDoPagamento),
    resumo.trocoCentavos > 0 && valor('TROCO', resumo.trocoCentavos),
    linha(),
    !temFiscal && centralizar('Documento sem valor fiscal.'),
    !temFiscal && centralizar('Não substitui a NFC-e.'),
  ]
    .filter(Boolean)
    .join('\n');
}

function linhasDoItem(item: ItemVenda): string[] {
  // Sequence 7 becomes "007" and two spaces, five characters in all.
  const prefixo = `${String(item.sequencia).padStart(3, '0')}  `;
  const total = formatarReais(item.totalCentavos);
  // Room for the description after the prefix, the total and one space between them: a total of 8
  // characters leaves LARGURA - 14. Without the floor of 0, a negative length would make slice cut
  // from the end instead of giving nothing.
  const livre = Math.max(0, LARGURA - prefixo.length - total.length - 1);
  const descricao = emUmaLinha(item.descricao).slice(0, livre);
  const conta = `${formatarQuantidade(item.quantidadeMilesimos)} ${item.unidadeSigla} x ${formatarReais(item.precoUnitarioCentavos)}`;
  return [esquerdaDireita(prefixo + descricao, total), `     ${conta}`.slice(0, LARGURA)];
}

function linhasDoPagamento(pagamento: PagamentoVenda): string[] {
  const { finalizadoraNome, parcelas, valorCentavos, bandeira, nsu, autorizacao } = pagamento;
  const forma = [finalizadoraNome, textoDasParcelas(parcelas, valorCentavos)].filter(Boolean).join(' ');
  const cartao = [bandeira, nsu && `NSU ${nsu}`, autorizacao && `AUT ${autorizacao}`].filter(Boolean);
  // The card line hangs on the brand or the NSU; an authorisation alone does not bring it out.
  return [
    esquerdaDireita(forma, formatarReais(valorCentavos)),
    ...(bandeira || nsu ? [`  ${cartao.join(' ')}`] : []),
  ];
}
