/*
 * Builds a sale line from a catalogue product and appends it to the sale. The caller starts from
 * the plain line, overrides prices or discount and supplies the id; the sequence is given only
 * when the line is appended.
 */
import type { OrigemPeso, Produto } from '../../../compartilhado/api';
import type { ItemLancado } from './modelo';
import type { NucleoVenda } from './nucleo';

export type LinhaNova = Omit<ItemLancado, 'sequencia'>;

export function linhaDoProduto(
  produto: Produto,
  quantidadeMilesimos: number,
  precoUnitarioCentavos: number,
  origemPeso: OrigemPeso | null,
): Omit<LinhaNova, 'id'> {
  return {
    produtoId: produto.id,
    codigoProduto: produto.codigo,
    codigoBarras: produto.codigosBarras[0] ?? null,
    descricao: produto.descricao,
    unidadeSigla: produto.unidadeSigla,
    quantidadeMilesimos,
    precoUnitarioCentavos,
    modoDesconto: 'NENHUM',
    descontoPctMil: 0,
    descontoValorFixo: 0,
    pesavel: produto.pesavel,
    origemPeso: produto.pesavel ? origemPeso : null,
    precoTabelaCentavos: null,
    precoOriginalCentavos: null,
    precoAlteradoLiberacaoId: null,
  };
}

export function acrescentarItem({ venda }: NucleoVenda, { id, ...linha }: LinhaNova): string {
  venda.itens.push({ id, sequencia: venda.proximaSequencia, ...linha });
  venda.proximaSequencia += 1;
  venda.ultimoItemId = id;
  return id;
}
