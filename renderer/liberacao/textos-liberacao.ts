/*
 * Turns release requests and their context into the Portuguese texts, tones and icons shown to the
 * operator. Codes and context keys go through lookup tables that fall back to the raw key, so an
 * unknown one still shows something. Context values are formatted by key: date, money, percentage
 * or plain text. The status has two wordings, a short one for a request on its own and a longer
 * one for the open prompt.
 */
import type { PedidoLiberacao, StatusLiberacao } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import { dataHoraCurta } from '../../compartilhado/tempo';
import type { NomeIcone, Tom } from '../kit';

const ROTULO_ACAO_LIBERACAO: Record<string, string> = {
  CANCELAR_ITEM: 'cancelar item',
  CANCELAR_CUPOM_PRE_EMISSAO: 'cancelar o cupom',
  CANCELAR_NFCE_AUTORIZADA: 'cancelar NFC-e',
  LIMITE_CREDITO_EXCEDIDO: 'venda acima do limite',
  DESCONTO_ACIMA_PERMITIDO: 'desconto acima do teto',
  REABRIR_RETIRAR_ITEM: 'reabrir venda',
  PESO_MANUAL: 'peso digitado na mão',
  SANGRIA_ACIMA_DO_TETO: 'sangria acima do teto',
  ABRIR_GAVETA: 'abrir a gaveta',
  ESTOQUE_INSUFICIENTE: 'venda abaixo do estoque mínimo',
  ALTERAR_PRECO: 'alterar o preço do item',
};

/**
 * A code without an entry is shown as it came: "ABRIR_GAVETA" gives "abrir a gaveta", while
 * "OUTRA" stays "OUTRA".
 */
export const rotuloAcaoLiberacao = (acao: string): string => ROTULO_ACAO_LIBERACAO[acao] ?? acao;

/**
 * A label alone doesn't set the format. A new key that holds money or a percentage must also enter
 * the matching list below, or its number prints bare.
 */
const ROTULO_CONTEXTO_LIBERACAO: Record<string, string> = {
  itemDescricao: 'Item',
  quantidade: 'Quantidade',
  valorItem: 'Valor do item',
  totalCupom: 'Total do cupom',
  cliente: 'Cliente',
  limiteCredito: 'Limite do cliente',
  saldoDevedor: 'Já deve',
  valorVenda: 'Valor da venda',
  itensNaVenda: 'Itens na venda',
  descontoPedidoPct: 'Desconto pedido',
  descontoPermitidoPct: 'Seu limite',
  unidade: 'Unidade',
  pesoDigitado: 'Peso digitado',
  precoUnitario: 'Preço unitário',
  saldoEstoque: 'Saldo em estoque',
  estoqueMinimo: 'Estoque mínimo',
  saldoAposVenda: 'Saldo depois da venda',
  precoOriginal: 'Preço de antes',
  precoPedido: 'Preço pedido',
  reducaoPct: 'Queda sobre o preço de antes',
  balcao: 'Balcão',
  motivo: 'Motivo',
  valorSangria: 'Valor da sangria',
  tetoDoCaixa: 'Teto do caixa',
  dinheiroEmCaixa: 'Dinheiro em caixa',
  numero: 'Número da nota',
  serie: 'Série',
  chaveAcesso: 'Chave de acesso',
  justificativa: 'Justificativa',
  autorizadaEm: 'Autorizada em',
};

export const rotuloContextoLiberacao = (chave: string): string => ROTULO_CONTEXTO_LIBERACAO[chave] ?? chave;

/** These travel in reais, as the back office shows them. */
const CHAVES_DINHEIRO_CONTEXTO = [
  'valorItem',
  'totalCupom',
  'limiteCredito',
  'saldoDevedor',
  'valorVenda',
  'precoOriginal',
  'precoPedido',
  'precoUnitario',
  'valorSangria',
  'tetoDoCaixa',
  'dinheiroEmCaixa',
];
/**
 * These already are percentages and are not multiplied: 12.5 prints as "12,5%".
 */
const CHAVES_PERCENTUAL_CONTEXTO = ['descontoPedidoPct', 'descontoPermitidoPct', 'reducaoPct'];

/**
 * The order of the checks matters: the date is recognised by its key before the type check, which
 * would otherwise return it unformatted.
 */
export function valorContextoLiberacao(chave: string, valor: unknown): string {
  if (chave === 'autorizadaEm') return dataHoraCurta(String(valor));
  // Text passes through untouched, even when it looks like a number, and null or undefined gives
  // an empty string.
  if (typeof valor !== 'number') return String(valor ?? '');
  // The formatter takes centavos. Rounding is needed because 19.99 * 100 gives 1998.9999999999998
  // in floating point, and must become 1999.
  if (CHAVES_DINHEIRO_CONTEXTO.includes(chave)) return formatarReais(Math.round(valor * 100));
  // One replacement is enough, as a number prints at most one point. Thousands are not separated:
  // 1234.5 becomes "1234,5".
  const texto = String(valor).replace('.', ',');
  return CHAVES_PERCENTUAL_CONTEXTO.includes(chave) ? `${texto}%` : texto;
}

/**
 * PENDENTE is left out, as it still waits for an answer. EXPIRADO is listed although opening such
 * a request still leads to the PIN prompt.
 */
export const STATUS_FINAIS_LIBERACAO: readonly StatusLiberacao[] = [
  'APROVADO',
  'NEGADO',
  'EXPIRADO',
  'CANCELADO',
];

/**
 * Expired and cancelled requests share the neutral look of the last line, and so would a status
 * added later.
 */
export function aparenciaDoStatusLiberacao(status: StatusLiberacao): { tom: Tom; icone: NomeIcone } {
  if (status === 'APROVADO') return { tom: 'sucesso', icone: 'sucesso' };
  if (status === 'NEGADO') return { tom: 'erro', icone: 'erro' };
  if (status === 'PENDENTE') return { tom: 'alerta', icone: 'relogio' };
  return { tom: 'neutro', icone: 'informacao' };
}

/**
 * The fallbacks use || and not ??, so an empty name or justification is replaced as well as a
 * missing one.
 */
export function textoDoPedidoLiberacao(pedido: PedidoLiberacao): string {
  switch (pedido.status) {
    case 'PENDENTE':
      // The seconds are those carried by the request. Nothing counts down here, so the text moves
      // on only when a newer request is passed in.
      return pedido.enviado
        ? `Aguardando fiscal (${pedido.segundosRestantes}s)`
        : 'Sem rede: use o PIN do fiscal';
    case 'APROVADO':
      return `Liberado por ${pedido.decididoPor || 'fiscal'}`;
    case 'NEGADO':
      return `Negado: ${pedido.justificativa || 'sem justificativa'}`;
    case 'EXPIRADO':
      return 'Sem resposta. Peça de novo ou use o PIN';
    default:
      return 'Pedido cancelado';
  }
}

/** What the open prompt says about the request it waits for. */
export function textoDaEsperaLiberacao(pedido: PedidoLiberacao, balcao: boolean): string {
  const { status, enviado, decididoPor, justificativa } = pedido;
  if (status === 'NEGADO') {
    // Each part is optional: with both it reads "Negado por Ana: valor alto", with the name alone
    // "Negado por Ana.", and with neither "Negado."
    return `Negado${decididoPor ? ` por ${decididoPor}` : ''}${justificativa ? `: ${justificativa}` : '.'}`;
  }
  if (status === 'EXPIRADO') return 'O fiscal não respondeu a tempo e o pedido expirou.';
  if (status !== 'PENDENTE') return 'Pedido cancelado.';
  // From here on the request is pending, and the text depends on whether it has gone out yet. If
  // not, the wording differs between a counter and a till.
  if (enviado) {
    return 'Pedido enviado ao fiscal. A venda fica travada até ele responder, ou até liberar aqui com a senha.';
  }
  return balcao
    ? 'O pedido ainda não chegou ao fiscal (caixa do balcão ou internet sem resposta). Ele segue sozinho quando voltar; se o fiscal estiver na loja, ele libera aqui com a senha.'
    : 'Sem conexão: o pedido sobe assim que a internet voltar. Se o fiscal estiver na loja, ele libera aqui com a senha.';
}

/** PINs have up to six digits; whatever else is typed or pasted doesn't count. */
export const soDigitosDoPin = (texto: string): string => texto.replace(/\D/g, '').slice(0, 6);
