/*
 * Gives discounts to one line or to the whole sale, as a percentage or as an amount, within what
 * the operator may grant. Each request is turned into a percentage and measured against the
 * operator's limit; above it, a supervisor's approval is spent, or the refusal carries what is
 * needed to ask for one. A discount on a line is kept on the item, one on the whole sale either in
 * descontoVendaPctMil or written into every line. What succeeds changes nucleo.venda in place and
 * answers the new state.
 */
import type { EstadoVenda, Resposta, SugestaoLiberacao } from '../../../compartilhado/api';
import {
  contaDesconto,
  percentualEquivalente,
  ratearDesconto,
  type TipoDesconto,
} from '../../../compartilhado/desconto';
import { formatarPercentual } from '../../../compartilhado/dinheiro';
import { acharItem, comEstado, lerEstado } from './estado';
import { brutoDoItem, type ItemLancado, type ModoDesconto, somar } from './modelo';
import type { NucleoVenda } from './nucleo';
import { limiteDescontoDoOperador } from './precos';
import { emPontos, emReais, emUnidades, recusar, recusarComLiberacao, totalCupom } from './recusas';

const ACAO = 'DESCONTO_ACIMA_PERMITIDO';

/**
 * Whole numbers from 0 to 10_000, both ends included; NaN and fractions fail the integer test.
 */
function percentualValido(percentualMil: number): boolean {
  return Number.isInteger(percentualMil) && percentualMil >= 0 && percentualMil <= 10_000;
}

/** True when the operator may give it alone, or spends a supervisor's approval on it. */
function descontoPermitido(
  nucleo: NucleoVenda,
  percentualMil: number,
  alvoItemId: string | null,
  liberacaoId?: string | null,
): boolean {
  // A discount equal to the limit still passes without approval.
  if (percentualMil <= limiteDescontoDoOperador(nucleo)) return true;
  // The approval is looked up for this percentage and this target, where a null target means the
  // whole sale. Without a liberacao in the core the answer is false.
  const operacao = { descontoPctMil: percentualMil };
  return Boolean(nucleo.liberacao?.usarAprovacao(ACAO, alvoItemId, liberacaoId, operacao));
}

/**
 * The erro callback gets the operator's maximum already formatted and in brackets, to place in its
 * own sentence. A null item makes it a refusal for the whole sale, in the title and in the target.
 */
function recusarDesconto(
  nucleo: NucleoVenda,
  erro: (maximo: string) => string,
  item: ItemLancado | null,
  percentualMil: number,
  valorCentavos: number,
  contexto: SugestaoLiberacao['contexto'] = {},
) {
  const limite = limiteDescontoDoOperador(nucleo);
  return recusarComLiberacao(nucleo, erro(`(máximo ${formatarPercentual(limite)})`), {
    acao: ACAO,
    titulo: item ? 'Desconto acima do permitido' : 'Desconto acima do permitido na venda',
    alvoItemId: item?.id ?? null,
    valorCentavos,
    contexto: {
      ...contexto,
      descontoPedidoPct: emPontos(percentualMil),
      descontoPermitidoPct: emPontos(limite),
      totalCupom: totalCupom(nucleo),
    },
  });
}

/**
 * Just one of the two fields can be above zero, and the mode tells which. A value of 0 removes the
 * discount: the mode becomes NENHUM and both fields go to 0.
 */
function aplicarDesconto(item: ItemLancado, modo: Exclude<ModoDesconto, 'NENHUM'>, valor: number): void {
  item.modoDesconto = valor > 0 ? modo : 'NENHUM';
  item.descontoPctMil = modo === 'PERCENTUAL' ? valor : 0;
  item.descontoValorFixo = modo === 'VALOR' ? valor : 0;
}

export function descontoItemPercentual(
  nucleo: NucleoVenda,
  itemId: string,
  percentualMil: number,
  liberacaoId?: string | null,
): Resposta<EstadoVenda> {
  const item = acharItem(nucleo, itemId);
  if (!item) return recusar('Item não encontrado na venda');
  if (!percentualValido(percentualMil)) return recusar('Percentual inválido');
  // Comes after the other checks because it may spend the approval; an invalid percentage must not
  // use one up.
  if (!descontoPermitido(nucleo, percentualMil, item.id, liberacaoId)) {
    const bruto = brutoDoItem(item);
    const erro = (maximo: string) => `Desconto acima do seu limite ${maximo}.`;
    return recusarDesconto(nucleo, erro, item, percentualMil, bruto, {
      itemDescricao: item.descricao,
      quantidade: emUnidades(item.quantidadeMilesimos),
      valorItem: emReais(bruto),
    });
  }
  aplicarDesconto(item, 'PERCENTUAL', percentualMil);
  return comEstado(nucleo);
}

export function descontoItemValor(
  nucleo: NucleoVenda,
  itemId: string,
  valorCentavos: number,
  liberacaoId?: string | null,
): Resposta<EstadoVenda> {
  const item = acharItem(nucleo, itemId);
  if (!item) return recusar('Item não encontrado na venda');
  if (!(Number.isInteger(valorCentavos) && valorCentavos >= 0)) return recusar('Desconto inválido');
  const bruto = brutoDoItem(item);
  // An amount equal to the gross value is accepted and makes the line free of charge, if the limit
  // or an approval covers it.
  if (valorCentavos > bruto) return recusar('Desconto maior que o valor do item');
  // Turned into a percentage so that a fixed amount meets the same limit as a discount typed as a
  // percentage.
  const equivalente = percentualEquivalente(valorCentavos, bruto);
  if (!descontoPermitido(nucleo, equivalente, item.id, liberacaoId)) {
    const erro = (maximo: string) =>
      `Desconto equivale a ${formatarPercentual(equivalente)}, acima do seu limite ${maximo}.`;
    return recusarDesconto(nucleo, erro, item, equivalente, bruto, {
      itemDescricao: item.descricao,
      valorItem: emReais(bruto),
    });
  }
  aplicarDesconto(item, 'VALOR', valorCentavos);
  return comEstado(nucleo);
}

export function descontoVendaPercentual(
  nucleo: NucleoVenda,
  percentualMil: number,
  liberacaoId?: string | null,
): Resposta<EstadoVenda> {
  if (!percentualValido(percentualMil)) return recusar('Percentual inválido');
  if (!descontoPermitido(nucleo, percentualMil, null, liberacaoId)) {
    const erro = (maximo: string) => `Desconto acima do seu limite ${maximo}.`;
    // The value shown to the supervisor is the current total, with the discounts already given
    // taken off.
    return recusarDesconto(nucleo, erro, null, percentualMil, lerEstado(nucleo).totalCentavos);
  }
  if (nucleo.venda.pagamentos.length > 0) return recusar('Remova os pagamentos antes de alterar o desconto');
  // The discounts of the single lines are left as they are.
  nucleo.venda.descontoVendaPctMil = percentualMil;
  return comEstado(nucleo);
}

/** Writes a discount on the whole sale into each line, in place of the discounts that they had. */
export function descontoVendaRateado(
  nucleo: NucleoVenda,
  tipo: TipoDesconto,
  valor: number,
  liberacaoId?: string | null,
): Resposta<EstadoVenda> {
  const { venda } = nucleo;
  if (venda.itens.length === 0) return recusar('Nenhum item para dar desconto');
  if (venda.pagamentos.length > 0) return recusar('Remova os pagamentos antes de alterar o desconto');
  // Gross values, since the discounts that the lines have now are about to be replaced.
  const brutos = venda.itens.map(brutoDoItem);
  const subtotal = somar(brutos);
  const { erro, percentualMil } = contaDesconto(tipo, valor, subtotal, limiteDescontoDoOperador(nucleo));
  if (erro) return recusar(erro);
  if (!descontoPermitido(nucleo, percentualMil, null, liberacaoId)) {
    const texto = (maximo: string) =>
      `Desconto equivale a ${formatarPercentual(percentualMil)} da venda, acima do seu limite ${maximo}.`;
    return recusarDesconto(nucleo, texto, null, percentualMil, subtotal);
  }
  // An amount is divided among the lines by their gross values; a percentage is simply repeated on
  // each. Either way partes is read by the index of the line.
  const partes = tipo === 'VALOR' ? ratearDesconto(brutos, valor) : brutos.map(() => valor);
  venda.itens.forEach((item, i) => {
    aplicarDesconto(item, tipo, partes[i]!);
  });
  // The discount now lives in the lines; a percentage left here from before would be taken off on
  // top of it.
  venda.descontoVendaPctMil = 0;
  return comEstado(nucleo);
}
