/*
 * Works out a return or an exchange from what is typed and turns it into the arguments of the
 * back-end call. A sold item becomes a line whose quantity is capped by what is left to return,
 * while new products keep their typed text and have it read again when a value is needed. Totals
 * are summed from both lists, and the request is built from them or replaced by a message saying
 * what is missing. No state is kept here; quantities are thousandths of a unit and money is in
 * cents.
 */
import type {
  ApiPdv,
  DetalheOrcamento,
  Finalizadora,
  ItemOrcamento,
  OpcoesDevolucao,
  Produto,
} from '../../compartilhado/api';
import { multiplicarEDividir, valorBruto } from '../../compartilhado/dinheiro';
import { ehPixDinamico } from '../pagamento/formas';

export const TIPOS_OPERACAO_DEVOLUCAO = ['Devolução', 'Troca'] as const;
export type TipoOperacao = (typeof TIPOS_OPERACAO_DEVOLUCAO)[number];

/** Among the forms of payment it stands for a reversal of what the customer owes; it is never sent as one. */
export const FORMA_ESTORNO_CREDIARIO = 'estorno-crediario';
/**
 * Counts the name of the operation too, since the text is cut after that name is put in front of
 * the note.
 */
const MAIOR_MOTIVO = 300;
const UMA_UNIDADE = 1000;

/** A PIX that the bank charges needs its code, which only the payment screen shows; money handed back needs none. */
export const formasDaDevolucao = (finalizadoras: Finalizadora[], aPagar: boolean): Finalizadora[] =>
  finalizadoras.filter(forma => forma.tipo !== 'PRAZO' && !(aPagar && ehPixDinamico(forma)));

/**
 * The suggested form wins only if it is among those offered; next comes the first cash form, then
 * whichever is first. An empty list gives '', which montarDevolucao takes as nothing chosen.
 */
export function formaDevolucaoPadrao(formas: Finalizadora[], sugerida: string | null): string {
  const forma =
    formas.find(({ id }) => id === sugerida) ?? formas.find(({ tipo }) => tipo === 'DINHEIRO') ?? formas[0];
  return forma?.id ?? '';
}

/** At most three decimals, without the zeros at their end. */
export const escreverQuantidade = (milesimos: number): string =>
  (milesimos / 1000).toLocaleString('pt-BR', { maximumFractionDigits: 3 });

/** Dots part the thousands: "1.5" are 15 units. What is no quantity counts as none. */
export function lerQuantidade(texto: string): number {
  // "1.234,5" becomes "1234.5" and gives 1234500. Only the first comma is replaced, so "1,2,3" is
  // not a number and gives 0, as do negative and empty texts.
  const quantidade = Number(texto.replaceAll('.', '').replace(',', '.'));
  return quantidade > 0 && Number.isFinite(quantidade) ? Math.round(quantidade * 1000) : 0;
}

export interface LinhaDevolvida {
  item: ItemOrcamento;
  texto: string;
  jaVoltou: number;
  resta: number;
  devolver: number;
  precoCentavos: number;
  valorCentavos: number;
  jaVoltouCentavos: number;
}

/**
 * With 4000 sold for 1000 cents and 1000 already back, 3000 are left: typing "5" gives a quantity
 * of 3000, rewrites the text as "3" and is worth 750 cents. Text within the limit is kept as
 * typed, so a half-written "1," is not disturbed.
 */
export function linhaDevolvida(item: ItemOrcamento, jaVoltou: number, texto: string): LinhaDevolvida {
  const { quantidadeMilesimos: vendida, totalCentavos } = item;
  const resta = Math.max(0, vendida - jaVoltou);
  const digitada = lerQuantidade(texto);
  const devolver = Math.min(resta, digitada);
  // A share of the item's total and not quantity times unit price, so a discount on the item is
  // spread over what comes back. The check on the sold quantity avoids a division by zero.
  const valorDe = (quantidade: number) =>
    vendida > 0 ? multiplicarEDividir(quantidade, totalCentavos, vendida) : 0;
  return {
    item,
    texto: digitada > resta ? escreverQuantidade(resta) : texto,
    jaVoltou,
    resta,
    devolver,
    precoCentavos: vendida > 0 ? valorDe(UMA_UNIDADE) : item.precoUnitarioCentavos,
    valorCentavos: valorDe(devolver),
    jaVoltouCentavos: valorDe(jaVoltou),
  };
}

/** One of what is sold by units, all of what is weighed. */
export function quantidadeProposta({ item, resta }: LinhaDevolvida): string {
  // Both quantities must be whole: 3000 sold with 2000 left proposes "1", while 1500 sold and left
  // proposes "1,5".
  const inteiras = item.quantidadeMilesimos % UMA_UNIDADE === 0 && resta % UMA_UNIDADE === 0;
  return escreverQuantidade(inteiras ? UMA_UNIDADE : resta);
}

export interface LinhaDeTroca {
  produto: Pick<Produto, 'id' | 'codigo' | 'descricao' | 'unidadeSigla' | 'precoVendaCentavos'>;
  texto: string;
}

export const valorDaTroca = ({ produto, texto }: LinhaDeTroca): number =>
  valorBruto(lerQuantidade(texto), produto.precoVendaCentavos);

/** The same product again is more of it. */
export function comProduto(
  linhas: LinhaDeTroca[],
  produto: LinhaDeTroca['produto'],
  quantidade = UMA_UNIDADE,
): LinhaDeTroca[] {
  // A listed product has its text read, raised and written again, so "2" plus one unit is "3".
  // Either way a new array is returned and the given one stays untouched.
  if (!linhas.some(linha => linha.produto.id === produto.id)) {
    return [...linhas, { produto, texto: escreverQuantidade(quantidade) }];
  }
  return linhas.map(linha =>
    linha.produto.id === produto.id
      ? { ...linha, texto: escreverQuantidade(lerQuantidade(linha.texto) + quantidade) }
      : linha,
  );
}

export interface Devolucao {
  orcamento: DetalheOrcamento;
  operacao: TipoOperacao;
  linhas: LinhaDevolvida[];
  trocas: LinhaDeTroca[];
  forma: string;
  observacao: string;
}

export function totaisDaDevolucao({ orcamento, operacao, linhas, trocas }: Omit<Devolucao, 'forma'>) {
  const somar = (valores: number[]) => valores.reduce((soma, valor) => soma + valor, 0);
  const devolvido = somar(linhas.map(linha => linha.valorCentavos));
  const jaDevolvido = somar(linhas.map(linha => linha.jaVoltouCentavos));
  // Products still listed after a change from Troca to Devolução weigh nothing. A positive
  // difference is owed by the customer, a negative one is handed back: 8000 taken against 5000
  // returned leaves 3000 to pay.
  const troca = operacao === 'Troca' ? somar(trocas.map(valorDaTroca)) : 0;
  return {
    devolvido,
    jaDevolvido,
    saldo: Math.max(0, orcamento.totalCentavos - jaDevolvido),
    troca,
    diferenca: troca - devolvido,
  };
}

type Pedido = Parameters<ApiPdv['balcao']['devolverVenda']>;

/** What is asked of the back end, or why it can't be asked yet. */
export function montarDevolucao(devolucao: Devolucao): Pedido | string {
  const { orcamento, operacao, linhas, trocas, forma, observacao } = devolucao;
  const { troca, devolvido, diferenca } = totaisDaDevolucao(devolucao);
  const itens = linhas
    .filter(({ devolver }) => devolver > 0)
    .map(({ item, devolver }) => ({ sequencia: item.sequencia, quantidadeMilesimos: devolver }));
  const novos =
    operacao === 'Troca'
      ? trocas
          .map(({ produto, texto }) => ({ produtoId: produto.id, quantidadeMilesimos: lerQuantidade(texto) }))
          .filter(({ quantidadeMilesimos }) => quantidadeMilesimos > 0)
      : [];
  const estorno = forma === FORMA_ESTORNO_CREDIARIO;
  // The first check that fails decides the message, so the order below is the order in which the
  // user is guided.
  if (itens.length === 0) return 'Informe a quantidade que voltou em pelo menos um item.';
  if (estorno && !orcamento.clienteId) return 'Estorno no crediário exige cliente na venda.';
  if (estorno && troca > devolvido) {
    return 'Estorno no crediário não paga a diferença. Escolha Dinheiro, PIX ou cartão.';
  }
  // An even exchange moves no money and needs no form of payment.
  if (!estorno && diferenca !== 0 && !forma) return 'Escolha a forma de pagamento da diferença.';
  if (operacao === 'Troca' && novos.length === 0) {
    return 'Troca: busque o produto novo que o cliente vai levar, ou escolha Devolução.';
  }
  const nota = observacao.trim();
  const opcoes: OpcoesDevolucao = {
    ...(estorno && { estornarNoCrediario: true }),
    ...(novos.length > 0 && { troca: novos }),
  };
  // A reversal travels as a flag in the options and sends '' as its form, so the marker constant
  // never leaves this function.
  return [
    orcamento.id,
    itens,
    (nota ? `${operacao}. ${nota}` : operacao).slice(0, MAIOR_MOTIVO),
    estorno ? '' : forma,
    opcoes,
  ];
}
