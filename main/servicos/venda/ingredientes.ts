/*
 * Sells a composed product by putting its ingredients into the sale in its place. Each ingredient
 * is looked up in the local catalogue and scaled to the quantity sold, then the product's gross
 * value is split among those with a quantity. Stock is checked for every resulting line before the
 * first one is appended, because the refusals are plain returns and nothing here would take back
 * lines already in the sale. Stock approvals are consumed last.
 */
import type { EntradaLancada, Produto, Recusa, Resposta } from '../../../compartilhado/api';
import { formatarQuantidade, valorBruto } from '../../../compartilhado/dinheiro';
import {
  type IngredienteVenda,
  quantidadeDoIngrediente,
  ratearPrecoPelosIngredientes,
} from '../../../compartilhado/ingredientes-venda';
import { produtoPorId } from '../../dados/consultas';
import { uuidV7 } from '../../util/identificadores';
import { estadoAposMudanca } from './estado';
import { conferirEstoque, consumirAprovacaoDeEstoque, quantidadeDoProdutoNaVenda } from './estoque';
import { acrescentarItem, linhaDoProduto } from './linha';
import type { NucleoVenda } from './nucleo';
import { aceitaFracao } from './quantidade';
import { recusar } from './recusas';

interface Componente {
  produto: Produto;
  quantidadeMilesimos: number;
  custoDecimilesimos: number;
}

/** Sells each ingredient as a line of its own, or nothing at all. */
export function lancarPelosIngredientes(
  nucleo: NucleoVenda,
  produto: Produto,
  ingredientes: IngredienteVenda[],
  quantidadeMilesimos: number,
  precoDoProduto: number,
): Resposta<EntradaLancada> {
  const componentes: Componente[] = [];
  for (const ingrediente of ingredientes) {
    const lido = lerComponente(nucleo, produto, ingrediente, quantidadeMilesimos);
    // A refusal is told from a component by its `erro` key, so `Componente` must not gain a field
    // of that name.
    if ('erro' in lido) return lido;
    // Zero quantities are dropped before the split, so they take no share of the price.
    if (lido.quantidadeMilesimos > 0) componentes.push(lido);
  }
  if (componentes.length === 0) {
    return recusar(`${produto.descricao}: nenhum ingrediente com quantidade para esta venda`);
  }
  // What is split is the value of the whole entry: 2000 thousandths at 500 cents give 1000 cents
  // to share out.
  const precos = ratearPrecoPelosIngredientes(valorBruto(quantidadeMilesimos, precoDoProduto), componentes);
  // Prices pair with components by position, so neither list may be filtered or sorted between
  // these two steps.
  const linhas = componentes.map((componente, i) => ({ ...componente, ...precos[i]! }));

  const aprovacoes: (string | null)[] = [];
  for (const { produto: componente, quantidadeMilesimos: quantidade, precoUnitarioCentavos } of linhas) {
    const antes = quantidadeDoProdutoNaVenda(nucleo, componente.id);
    // The check covers what the sale would hold afterwards: with 1000 thousandths already in it
    // and 500 coming, it runs from 1000 to 1500.
    const estoque = conferirEstoque(nucleo, componente, antes, antes + quantidade, precoUnitarioCentavos);
    if (estoque.recusa) return estoque.recusa;
    aprovacoes.push(estoque.aprovacaoId);
  }

  // Ends up as the id of the last line added; the list can't be empty here, so it is always
  // replaced.
  let itemId = '';
  for (const { produto: componente, descontoCentavos, ...linha } of linhas) {
    // The discount keys must follow the spread, since `linhaDoProduto` fills them in as no
    // discount.
    itemId = acrescentarItem(nucleo, {
      ...linhaDoProduto(componente, linha.quantidadeMilesimos, linha.precoUnitarioCentavos, 'MANUAL'),
      id: uuidV7(),
      modoDesconto: descontoCentavos > 0 ? 'VALOR' : 'NENHUM',
      descontoValorFixo: descontoCentavos,
    });
  }
  for (const aprovacaoId of aprovacoes) consumirAprovacaoDeEstoque(nucleo, aprovacaoId);
  return {
    ok: true,
    dados: { estado: estadoAposMudanca(nucleo), itemId, descricao: produto.descricao, aviso: null },
  };
}

function lerComponente(
  nucleo: NucleoVenda,
  produto: Produto,
  ingrediente: IngredienteVenda,
  quantidadeVendida: number,
): Componente | Recusa {
  const componente = produtoPorId(nucleo.banco, ingrediente.componenteId);
  if (!componente) {
    const nome = ingrediente.descricao || ingrediente.componenteId;
    return recusar(`Ingrediente ${nome} não está no caixa: sincronize`);
  }
  if (componente.situacao !== 'ATIVO') {
    return recusar(`Ingrediente ${componente.descricao} bloqueado para venda`);
  }
  const quantidade = quantidadeDoIngrediente(ingrediente, quantidadeVendida);
  if (quantidade === null) {
    return recusar(
      `Ingrediente ${componente.descricao} é por porcentagem e ${produto.descricao} está sem peso líquido: ajuste o cadastro e sincronize`,
    );
  }
  // Quantities are thousandths, so 1500 leaves a remainder of 500 and needs a unit that accepts
  // fractions, while 2000 passes for any unit. Zero passes too and is dropped by the caller.
  if (quantidade > 0 && quantidade % 1000 !== 0 && !aceitaFracao(componente)) {
    return recusar(
      `Ingrediente ${componente.descricao}: ${componente.unidadeSigla} não aceita quantidade fracionada (${formatarQuantidade(quantidade)})`,
    );
  }
  return {
    produto: componente,
    quantidadeMilesimos: quantidade,
    custoDecimilesimos: ingrediente.custoDecimilesimos,
  };
}
