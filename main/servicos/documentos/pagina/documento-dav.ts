// What every layout of a quote or a receipt for the system's printers is made from.

import type { EstadoVenda, ItemVenda, PagamentoVenda } from '../../../../compartilhado/api';
import { valorBruto } from '../../../../compartilhado/dinheiro';
import { emUmaLinha, semAcento } from '../../../../compartilhado/texto';
import type { DadosDaLoja } from '../loja-impressa';

export interface DocumentoDav {
  numero: number;
  vendedor: string;
  terminal: string;
  cliente: string;
  clienteCodigo?: number | null;
  apelido?: string | null;
  clienteEndereco?: string;
  /** CPF or CNPJ, formatted. */
  clienteDocumento?: string;
  criadoEm: string;
  itens: ItemDoDav[];
  totalCentavos: number;
  /** 0 prints no validity. */
  validadeDias: number;
  observacao?: string;
  formaPagamento?: string;
  /** Left out, the layouts that always print it work it out from the items. */
  descontoCentavos?: number;
  loja: DadosDaLoja | null;
  /** Instead of the layout's own. */
  titulo?: string;
  rodape?: string;
  /** Only a sale's receipt has it. */
  cupom?: DadosDoCupom;
}

export interface ItemDoDav {
  sequencia: number;
  codigo: number | null;
  descricao: string;
  unidade: string;
  quantidadeMilesimos: number;
  precoUnitarioCentavos: number;
  /** Printed on receipts alone: barcode, brand and place in the stock. */
  alternativo?: string;
  marca?: string;
  local?: string;
}

export interface DadosDoCupom {
  pagamentos: PagamentoDoCupom[];
  /** The store's own words. */
  mensagem: string;
  /** What the customer signs when the sale is owed. */
  confissao: string;
}

export interface PagamentoDoCupom {
  codigo: number | null;
  forma: string;
  /** A day (AAAA-MM-DD) or an instant. */
  vencimento: string;
  valorCentavos: number;
}

/** A sale as the layouts need it. */
export interface VendaParaDocumento {
  numeroLocal: number;
  criadaEm: string;
  vendedor: string;
  terminal: string;
  itens: readonly ItemVenda[];
  pagamentos: readonly PagamentoVenda[];
  resumo: Pick<EstadoVenda, 'clienteNome' | 'cpfNaNota' | 'descontoTotalCentavos' | 'totalCentavos'>;
  titulo: string;
  confissao?: string;
  mensagem: string;
  loja: DadosDaLoja | null;
  clienteCodigo: number | null;
  clienteApelido: string | null;
  clienteDocumento: string;
  clienteEndereco: string;
  /** By product id. */
  produtos: Record<string, { alternativo: string; marca: string; local: string }>;
  /** The position of each payment form in the store's list, from 1. */
  codigosFinalizadora: Record<string, number>;
}

export const AVISO_CUPOM =
  'NÃO É DOCUMENTO FISCAL - NÃO É VÁLIDO COMO RECIBO E COMO GARANTIA DE MERCADORIA - NÃO COMPROVA PAGAMENTO - VEDADA A AUTENTICAÇÃO';

export function documentoDaVenda(venda: VendaParaDocumento): DocumentoDav {
  const { resumo, pagamentos, criadaEm } = venda;
  return {
    numero: venda.numeroLocal,
    vendedor: venda.vendedor,
    terminal: venda.terminal,
    cliente: resumo.clienteNome || 'Venda direta ao consumidor',
    clienteCodigo: venda.clienteCodigo,
    apelido: venda.clienteApelido,
    clienteDocumento: venda.clienteDocumento || resumo.cpfNaNota || '',
    clienteEndereco: venda.clienteEndereco,
    criadoEm: criadaEm,
    itens: venda.itens.map(item => {
      const produto = venda.produtos[item.produtoId];
      return {
        sequencia: item.sequencia,
        codigo: item.codigoProduto,
        descricao: item.descricao,
        unidade: item.unidadeSigla,
        quantidadeMilesimos: item.quantidadeMilesimos,
        precoUnitarioCentavos: item.precoUnitarioCentavos,
        alternativo: item.codigoBarras || produto?.alternativo || '',
        marca: produto?.marca ?? '',
        local: produto?.local ?? '',
      };
    }),
    totalCentavos: resumo.totalCentavos,
    validadeDias: 0,
    formaPagamento: [...new Set(pagamentos.map(pagamento => pagamento.finalizadoraNome))].join(', '),
    descontoCentavos: resumo.descontoTotalCentavos,
    loja: venda.loja,
    titulo: venda.titulo,
    rodape: AVISO_CUPOM,
    cupom: {
      pagamentos: pagamentos.map(pagamento => {
        const { finalizadoraId, finalizadoraNome: nome, parcelas } = pagamento;
        const aPrazo = pagamento.tipo === 'PRAZO';
        return {
          codigo: venda.codigosFinalizadora[finalizadoraId] ?? null,
          forma: aPrazo && parcelas > 1 ? `${nome} ${parcelas}x` : nome,
          vencimento: (aPrazo && pagamento.primeiroVencimento) || criadaEm,
          valorCentavos: pagamento.valorCentavos,
        };
      }),
      mensagem: venda.mensagem,
      confissao: venda.confissao ?? '',
    },
  };
}

export interface IdentificacaoCliente {
  nome: string | null | undefined;
  codigo?: number | null;
  apelido?: string | null;
}

/** The customer's line of every printed document; a nickname that only repeats the name is left out. */
export function formatarIdentificacaoCliente({ nome, codigo, apelido }: IdentificacaoCliente): string {
  const limpo = emUmaLinha(nome ?? '');
  if (!limpo) return '';
  const base = Number.isFinite(codigo) ? `${codigo} - ${limpo}` : limpo;
  const extra = emUmaLinha(apelido ?? '');
  return extra && semAcento(extra) !== semAcento(limpo) ? `${base} (${extra})` : base;
}

export function clienteDoDocumento({ cliente, clienteCodigo, apelido }: DocumentoDav): string {
  return formatarIdentificacaoCliente({ nome: cliente, codigo: clienteCodigo, apelido });
}

export function totalDoItem(item: ItemDoDav): number {
  return valorBruto(item.quantidadeMilesimos, item.precoUnitarioCentavos);
}

/** Without a discount told by the sale, whatever lies between the items and the total is one, or a surcharge. */
export function totaisDoDocumento(documento: DocumentoDav) {
  const bruto = documento.itens.reduce((soma, item) => soma + totalDoItem(item), 0);
  const diferenca = documento.totalCentavos - bruto;
  return {
    bruto,
    desconto: documento.descontoCentavos ?? Math.max(0, -diferenca),
    acrescimo: Math.max(0, diferenca),
    somaQuantidades: documento.itens.reduce((soma, item) => soma + item.quantidadeMilesimos, 0),
  };
}

/** Empty for a quote that never expires. */
export function validadeDoDocumento({ criadoEm, validadeDias }: DocumentoDav): string {
  if (!(validadeDias > 0)) return '';
  const fim = new Date(Date.parse(criadoEm) + validadeDias * 86_400_000);
  return `Válido até ${fim.toLocaleDateString('pt-BR')}`;
}

export function sequenciaDoItem({ sequencia }: ItemDoDav): string {
  return String(sequencia).padStart(3, '0');
}

/** Day and minute, as the forms print it. */
export function dataHoraCurta(instante: string): string {
  const data = new Date(instante);
  const hora = data.toLocaleTimeString('pt-BR', { hour: '2-digit', minute: '2-digit' });
  return `${data.toLocaleDateString('pt-BR')} ${hora}`;
}
