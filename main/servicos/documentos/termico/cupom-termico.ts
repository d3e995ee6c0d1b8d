/*
 * Lays out a sale's receipt as lines of text, with markers in front that choose the type for the
 * printer. The store's heading, the item table and the payments are each turned into lines that
 * fit the given width, then joined in printing order. Amounts arrive in cents and are printed as
 * given, so the caller answers for totals that agree. Markers are added after a line has been
 * measured, and so take no columns from its text.
 */
import type { EstadoVenda, ItemVenda, PagamentoVenda } from '../../../../compartilhado/api';
import { formatarReais } from '../../../../compartilhado/dinheiro';
import { MARCADOR_FONTE_B, MARCADOR_GRANDE, MARCADOR_NEGRITO } from '../../../hardware/escpos';
import type { DadosDaLoja } from '../loja-impressa';
import { formatarIdentificacaoCliente } from '../pagina/documento-dav';
import { textoDasParcelas } from './parcelas-do-cupom';
import { tabelaDeItens } from './tabela-itens';
import * as termico from './texto-termico';

export interface ClienteDoCupom {
  codigo: number | null;
  apelido: string | null;
  /** Formatted CPF or CNPJ, or empty. */
  documento: string;
  /**
   * Empty prints no line; a long one continues under itself beside its label.
   */
  endereco: string;
}

export type ResumoDoCupom = Pick<
  EstadoVenda,
  | 'clienteNome'
  | 'cpfNaNota'
  | 'subtotalCentavos'
  | 'descontoTotalCentavos'
  | 'totalCentavos'
  | 'trocoCentavos'
>;

/**
 * The rule at the end belongs to the heading, so a store without a name leaves neither text nor a
 * stray rule on top.
 */
export function cabecalhoDaLoja(loja: DadosDaLoja | null | undefined, largura: number): string[] {
  if (!loja?.nome) return [];
  // A missing number becomes a falsy entry, which the filter below drops together with its label.
  const ids = [loja.cnpj && `CNPJ ${loja.cnpj}`, loja.inscricaoEstadual && `IE ${loja.inscricaoEstadual}`];
  return [
    ...termico.quebrarEmLinhas(loja.nome.toUpperCase(), largura),
    ...termico.quebrarEmLinhas(ids.filter(Boolean).join('  '), largura),
    ...termico.quebrarEmLinhas(loja.endereco, largura),
    ...(loja.telefone ? [`Fone ${loja.telefone}`] : []),
    termico.linha('-', largura),
  ];
}

/**
 * One payment can take several lines: a long name wraps, and card data follow on lines of their
 * own, indented by two spaces.
 */
function linhasDoPagamento(pagamento: PagamentoVenda, largura: number): string[] {
  const { finalizadoraNome, parcelas, valorCentavos, bandeira, nsu, autorizacao } = pagamento;
  // A single payment yields an empty instalment text, which the filter drops so that no space
  // trails the name. Three instalments of 10000 cents read `3x 33,33 (ult. 33,34)`.
  const forma = [finalizadoraNome, textoDasParcelas(parcelas, valorCentavos)].filter(Boolean).join(' ');
  const linhas = termico.nomeEValor(forma, formatarReais(valorCentavos), largura);
  // An authorisation by itself prints nothing: it needs a brand or an NSU beside it.
  if (bandeira || nsu) {
    const cartao = [bandeira, nsu && `NSU ${nsu}`, autorizacao && `AUT ${autorizacao}`];
    linhas.push(...termico.quebrarComRotulo('  ', cartao.filter(Boolean).join(' '), largura));
  }
  return linhas;
}

/** The sale's receipt as marked text, in the condensed font. */
export function montarCupomTermico(
  numeroLocal: number,
  criadaEm: string,
  itens: readonly ItemVenda[],
  pagamentos: readonly PagamentoVenda[],
  resumo: ResumoDoCupom,
  temFiscal: boolean,
  loja: DadosDaLoja | null | undefined,
  operador: string,
  terminal: string,
  cliente?: ClienteDoCupom | null,
  colunas = termico.LARGURA_CONDENSADA,
): string {
  const regua = termico.linha('-', colunas);
  const centro = (texto: string) => termico.centralizar(texto, colunas);
  const valor = (nome: string, centavos: number) =>
    termico.nomeEValor(nome, formatarReais(centavos), colunas);
  const rotulado = (rotulo: string, texto: string) => termico.quebrarComRotulo(rotulo, texto, colunas);
  // Marks each line separately, because a wrapped text arrives here as several lines and each
  // needs its own marker.
  const negrito = (...linhas: string[]) => linhas.map(linha => MARCADOR_NEGRITO + linha);
  // These are minimum widths. With 64 columns and codes of up to three digits, 28 are left for the
  // description; larger amounts shrink that, and below 12 the name moves to a line above its
  // amounts.
  const tabela = tabelaDeItens(itens, colunas, { quantidade: 5, valor: 8, total: 9 });
  // The name comes from the sale, not from `cliente`, so it prints even when no customer record is
  // passed.
  const identificacao = formatarIdentificacaoCliente({
    nome: resumo.clienteNome,
    codigo: cliente?.codigo,
    apelido: cliente?.apelido,
  });

  // `TOTAL DE ITENS` counts rows, not units: 2 UN of one product and 1,250 KG of another make 2. A
  // discount of zero is still printed, while change appears just above zero.
  return [
    MARCADOR_FONTE_B,
    ...cabecalhoDaLoja(loja, colunas),
    centro(temFiscal ? 'CUPOM FISCAL ELETRÔNICO' : 'CUPOM NÃO FISCAL'),
    ...(temFiscal ? [] : [centro('SEM VALOR FISCAL')]),
    ...(identificacao ? negrito(...rotulado('Cliente: ', identificacao)) : []),
    ...(cliente?.documento ? [`CPF/CNPJ: ${cliente.documento}`] : []),
    ...(cliente?.endereco ? rotulado('Endereço: ', cliente.endereco) : []),
    ...(resumo.cpfNaNota ? [`CPF na nota: ${resumo.cpfNaNota}`] : []),
    regua,
    ...negrito(...tabela.cabecalho),
    regua,
    ...negrito(...tabela.linhas),
    regua,
    ...negrito(
      termico.esquerdaDireita('TOTAL DE ITENS', String(itens.length), colunas),
      ...valor('SUBTOTAL', resumo.subtotalCentavos),
      ...valor('DESCONTO', resumo.descontoTotalCentavos),
    ),
    ...valor('TOTAL', resumo.totalCentavos).map(linha => MARCADOR_GRANDE + linha),
    ...negrito(...pagamentos.flatMap(pagamento => linhasDoPagamento(pagamento, colunas))),
    ...(resumo.trocoCentavos > 0 ? negrito(...valor('TROCO', resumo.trocoCentavos)) : []),
    regua,
    ...negrito(
      ...rotulado('OPERADOR: ', operador),
      ...(terminal ? rotulado('PDV: ', terminal) : []),
      `VENDA: ${String(numeroLocal).padStart(10, '0')}`,
    ),
    ...termico.dataEHora(criadaEm, colunas),
    regua,
    ...(temFiscal ? [] : [centro('Documento sem valor fiscal.'), centro('Não substitui a NFC-e.')]),
  ].join('\n');
}
