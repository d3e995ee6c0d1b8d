import type { EstadoVenda, ItemVenda, PagamentoVenda } from '../../../../compartilhado/api';
import { formatarReais } from '../../../../compartilhado/dinheiro';
import { MARCADOR_FONTE_B, MARCADOR_GRANDE, MARCADOR_NEGRITO } from '../../../hardware/escpos';
import { textoDasParcelas } from '../../venda/parcelas-do-cupom';
import type { DadosDaLoja } from '../config-dav';
import { formatarIdentificacaoCliente } from '../pagina/documento-dav';
import * as termico from './texto-termico';

export interface ClienteDoCupom {
  codigo: number | null;
  apelido: string | null;
  /** Formatted CPF or CNPJ, or empty. */
  documento: string;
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

export function cabecalhoDaLoja(loja: DadosDaLoja | null | undefined, largura: number): string[] {
  if (!loja?.nome) return [];
  const ids = [loja.cnpj && `CNPJ ${loja.cnpj}`, loja.inscricaoEstadual && `IE ${loja.inscricaoEstadual}`];
  return [
    ...termico.quebrarEmLinhas(loja.nome.toUpperCase(), largura),
    ...termico.quebrarEmLinhas(ids.filter(Boolean).join('  '), largura),
    ...termico.quebrarEmLinhas(loja.endereco, largura),
    ...(loja.telefone ? [`Fone ${loja.telefone}`] : []),
    termico.linha('-', largura),
  ];
}

function linhasDoPagamento(pagamento: PagamentoVenda, largura: number): string[] {
  const { finalizadoraNome, parcelas, valorCentavos, bandeira, nsu, autorizacao } = pagamento;
  const forma = [finalizadoraNome, textoDasParcelas(parcelas, valorCentavos)].filter(Boolean).join(' ');
  const linhas = [termico.esquerdaDireita(forma, formatarReais(valorCentavos), largura)];
  if (bandeira || nsu) {
    const cartao = [bandeira, nsu && `NSU ${nsu}`, autorizacao && `AUT ${autorizacao}`];
    linhas.push(`  ${cartao.filter(Boolean).join(' ')}`);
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
  const lados = (esquerda: string, direita: string) => termico.esquerdaDireita(esquerda, direita, colunas);
  const rotulado = (rotulo: string, texto: string) => termico.quebrarComRotulo(rotulo, texto, colunas);
  const negrito = (...linhas: string[]) => linhas.map(linha => MARCADOR_NEGRITO + linha);
  const tabela = {
    linha: colunas,
    codigo: termico.larguraCodigoItem(itens),
    quantidade: 5,
    valor: 8,
    total: 9,
  };
  const identificacao = formatarIdentificacaoCliente({
    nome: resumo.clienteNome,
    codigo: cliente?.codigo,
    apelido: cliente?.apelido,
  });
  const data = new Date(criadaEm);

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
    ...negrito(termico.cabecalhoDosItens(tabela)),
    regua,
    ...negrito(...itens.map(item => termico.linhaDoItem(item, tabela))),
    regua,
    ...negrito(
      lados('TOTAL DE ITENS', String(itens.length)),
      lados('SUBTOTAL', formatarReais(resumo.subtotalCentavos)),
      lados('DESCONTO', formatarReais(resumo.descontoTotalCentavos)),
    ),
    MARCADOR_GRANDE + lados('TOTAL', formatarReais(resumo.totalCentavos)),
    ...negrito(...pagamentos.flatMap(pagamento => linhasDoPagamento(pagamento, colunas))),
    ...(resumo.trocoCentavos > 0 ? negrito(lados('TROCO', formatarReais(resumo.trocoCentavos))) : []),
    regua,
    ...negrito(
      ...rotulado('OPERADOR: ', operador),
      ...(terminal ? rotulado('PDV: ', terminal) : []),
      `VENDA: ${String(numeroLocal).padStart(10, '0')}`,
    ),
    `DATA: ${data.toLocaleDateString('pt-BR')}    HORA: ${data.toLocaleTimeString('pt-BR')}`,
    regua,
    ...(temFiscal ? [] : [centro('Documento sem valor fiscal.'), centro('Não substitui a NFC-e.')]),
  ].join('\n');
}
