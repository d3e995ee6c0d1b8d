// The one door through which every item enters a sale.

import type { EntradaLancada, OrigemPeso, Recusa, Resposta } from '../../../compartilhado/api';
import { ingredientesDeVenda, produtoPorId } from '../../dados/consultas';
import { uuidV7 } from '../../util/identificadores';
import { estadoAposMudanca } from './estado';
import { conferirEstoque, consumirAprovacaoDeEstoque, quantidadeDoProdutoNaVenda } from './estoque';
import { lancarPelosIngredientes } from './ingredientes';
import { acrescentarItem, linhaDoProduto } from './linha';
import type { ItemLancado } from './modelo';
import type { NucleoVenda } from './nucleo';
import { recusaDaQuantidade } from './quantidade';
import { recusar } from './recusas';

/** The price that a value label closes on; the catalogue price stays beside it when they diverge. */
export interface PrecoDaEtiqueta {
  precoUnitarioCentavos: number;
  /**
   * Null when the label agrees with the catalogue, so the line then carries no separate table
   * price.
   */
  precoTabelaCentavos: number | null;
}

export interface OpcoesLancamento {
  origemPeso?: OrigemPeso;
  daEtiqueta?: PrecoDaEtiqueta;
  precoBalcaoId?: string | null;
}

/**
 * Runs all checks first and changes the items only at the end. The product either hands over to
 * its ingredients, is added to a matching line, or gets a new line. A refusal comes back as a
 * value, not as an exception.
 */
export function lancarProduto(
  nucleo: NucleoVenda,
  produtoId: string,
  quantidadeMilesimos: number,
  { origemPeso = 'MANUAL', daEtiqueta, precoBalcaoId }: OpcoesLancamento = {},
): Resposta<EntradaLancada> {
  const { venda } = nucleo;
  const barrada = recusaDaVenda(nucleo);
  if (barrada) return barrada;
  const produto = produtoPorId(nucleo.banco, produtoId);
  if (!produto) return recusar('Produto não encontrado');
  if (produto.situacao !== 'ATIVO') return recusar('Produto bloqueado para venda');
  if (produto.precoVendaCentavos <= 0) return recusar('Produto sem preço. Venda bloqueada.');
  const recusaQuantidade = recusaDaQuantidade(produto, quantidadeMilesimos, produto.precoVendaCentavos);
  if (recusaQuantidade) return recusaQuantidade;

  // An id that no longer matches the pending price is refused. Falling back to the catalogue price
  // would silently sell at a value nobody had agreed to.
  const autorizado = precoBalcaoId ? precoAutorizado(nucleo, produtoId, precoBalcaoId) : null;
  if (precoBalcaoId && !autorizado) return recusar('Alteração de valor expirada. Tecle F9 novamente.');
  // The authorised price wins over the label's, and the label's over the catalogue's. `??` skips
  // only null and undefined, so a price of zero is kept and reaches the refusal below.
  const preco =
    autorizado?.precoUnitarioCentavos ?? daEtiqueta?.precoUnitarioCentavos ?? produto.precoVendaCentavos;
  if (preco <= 0) return recusar('Produto sem preço. Venda bloqueada.');

  const ingredientes = ingredientesDeVenda(nucleo.banco, produtoId);
  // A product with ingredients leaves here: its own stock isn't checked, and no line is created
  // for the product itself.
  if (ingredientes.length > 0) {
    return lancarPelosIngredientes(nucleo, produto, ingredientes, quantidadeMilesimos, preco);
  }
  const antes = quantidadeDoProdutoNaVenda(nucleo, produtoId);
  // The whole quantity of this product in the sale counts, not just this entry: 2000 thousandths
  // held and 1000 entered are checked as 3000.
  const estoque = conferirEstoque(nucleo, produto, antes, antes + quantidadeMilesimos, preco);
  if (estoque.recusa) return estoque.recusa;

  // A label or a checkout weighing stays the record of that one weighing.
  const pesagemPropria = produto.pesavel && (origemPeso !== 'MANUAL' || daEtiqueta !== undefined);
  // An authorised price also needs a line of its own, which carries the id and the original price
  // of that approval.
  const existente = autorizado || pesagemPropria ? undefined : linhaParaSomar(nucleo, produtoId, preco);
  // Read only after the stock check, so an entry refused there leaves the answer in place for its
  // repeat. Clearing it at once keeps it from deciding a later product.
  const decisao = nucleo.decisaoProdutoRepetido;
  nucleo.decisaoProdutoRepetido = null;
  // Only counter mode asks. Elsewhere a matching line takes the quantity without a question, as it
  // does after the answer 'SOMAR'.
  if (existente && !decisao && nucleo.modoBalcao()) {
    return {
      ok: false,
      erro: `${produto.descricao} já está no orçamento.`,
      produtoRepetido: { descricao: produto.descricao },
    };
  }

  let itemId: string;
  if (existente && decisao !== 'NOVA') {
    // The line keeps its id, sequence and price: 2000 thousandths plus 1000 become 3000 on the
    // same row.
    existente.quantidadeMilesimos += quantidadeMilesimos;
    venda.ultimoItemId = existente.id;
    itemId = existente.id;
  } else {
    itemId = acrescentarItem(nucleo, {
      ...linhaDoProduto(produto, quantidadeMilesimos, preco, origemPeso),
      id: autorizado?.id ?? uuidV7(),
      precoTabelaCentavos: autorizado?.precoTabelaCentavos ?? daEtiqueta?.precoTabelaCentavos ?? null,
      precoOriginalCentavos: autorizado?.precoOriginalCentavos ?? null,
      precoAlteradoLiberacaoId: autorizado?.precoAlteradoLiberacaoId ?? null,
    });
    // The authorised price is now in the sale; left pending, the same id could be entered a second
    // time.
    if (autorizado) {
      nucleo.precoPendenteBalcao = null;
      nucleo.alvoPrecoBalcao = null;
    }
  }
  // Spent only once the entry is in the sale. The return for a repeated product comes earlier and
  // leaves the approval for the next attempt.
  consumirAprovacaoDeEstoque(nucleo, estoque.aprovacaoId);
  // This only warns. It looks at the catalogue's stock figure and doesn't subtract what this sale
  // already holds.
  const semEstoque = produto.estoqueMilesimos <= 0;
  return {
    ok: true,
    dados: {
      estado: estadoAposMudanca(nucleo),
      itemId,
      descricao: produto.descricao,
      aviso: semEstoque ? 'Produto sem estoque no catálogo local' : null,
    },
  };
}

/** What bars any product, before its own tests. */
function recusaDaVenda(nucleo: NucleoVenda): Recusa | null {
  // Counter mode needs no open cash session, but the payment rule below holds in both modes.
  if (!nucleo.modoBalcao()) {
    if (!nucleo.caixa.sessaoAberta()) return recusar('Abra o caixa antes de vender neste terminal');
    // A sale that has items goes on past midnight; finalisation stops it.
    const trava = nucleo.venda.itens.length === 0 ? nucleo.caixa.travaDiaAnterior() : null;
    if (trava) return trava;
  }
  // Payments were entered against the current total, so items stay fixed until they are removed.
  return nucleo.venda.pagamentos.length > 0
    ? recusar('Já existe pagamento lançado. Remova o pagamento para alterar os itens.')
    : null;
}

/** The pending price counts only for its product and in the login that authorised it. */
function precoAutorizado(nucleo: NucleoVenda, produtoId: string, id: string): ItemLancado | null {
  const pendente = nucleo.precoPendenteBalcao;
  // With nothing pending, the first comparison is undefined against a string and fails. The
  // session is compared by identity: a new session object invalidates the price even for the same
  // operator.
  const vale =
    pendente?.item.id === id &&
    pendente.item.produtoId === produtoId &&
    pendente.sessao === nucleo.sessao.atual();
  return vale ? pendente.item : null;
}

function linhaParaSomar(nucleo: NucleoVenda, produtoId: string, preco: number): ItemLancado | undefined {
  // The first line that fits is taken. The price must match to the cent and the line must have no
  // discount, since a larger quantity would change what a discount is worth; weighable lines
  // qualify only with a manual weight.
  return nucleo.venda.itens.find(
    item =>
      item.produtoId === produtoId &&
      item.precoUnitarioCentavos === preco &&
      item.modoDesconto === 'NENHUM' &&
      (!item.pesavel || item.origemPeso === 'MANUAL'),
  );
}
