// The items of a receipt or an order, in the columns of the paper.

import { formatarQuantidade, formatarReais } from '../../../../compartilhado/dinheiro';
import { emUmaLinha } from '../../../../compartilhado/texto';
import { quebrarEmLinhas } from './texto-termico';

/** A product must be told from its neighbours: with less room than this its name gets a line of its own. */
const MENOR_DESCRICAO = 12;

export interface ItemImpresso {
  sequencia: number;
  codigoProduto?: number | null;
  descricao: string;
  unidadeSigla?: string | null;
  quantidadeMilesimos: number;
  precoUnitarioCentavos: number;
  totalCentavos: number;
}

/** Of the cells with amounts, which grow with what they hold. */
export interface LargurasMinimas {
  quantidade: number;
  valor: number;
  total: number;
}

type Celulas = [
  item: string,
  codigo: string,
  descricao: string,
  quantidade: string,
  unidade: string,
  valor: string,
  total: string,
];
const CABECAS: Celulas = ['It', 'Cód', 'Descrição', 'Qtd', 'UN', 'Valor', 'Total'];

const codigoDe = (item: Pick<ItemImpresso, 'codigoProduto'>) => String(item.codigoProduto ?? '');

/** Wide enough for the longest code, up to a whole EAN-13. */
export function larguraCodigoItem(itens: readonly Pick<ItemImpresso, 'codigoProduto'>[]): number {
  return Math.min(13, Math.max(3, ...itens.map(item => codigoDe(item).length)));
}

export function semSimbolo(valor: string): string {
  return valor.replace(/^R\$\s*/, '');
}

/** No amount is ever broken: the description gives way, and on narrow paper stands above its amounts. */
export function tabelaDeItens(
  itens: readonly ItemImpresso[],
  colunas: number,
  minimas: LargurasMinimas,
): { cabecalho: string[]; linhas: string[] } {
  const tabela = itens.map(celulasDoItem);
  const maior = (coluna: number, minima: number) =>
    Math.max(minima, ...tabela.map(celulas => celulas[coluna]!.length));
  const codigo = larguraCodigoItem(itens);
  const quantidade = maior(3, minimas.quantidade);
  const valor = maior(5, minimas.valor);
  const total = maior(6, minimas.total);
  const livre = colunas - (3 + codigo + quantidade + 2 + valor + total + 6);

  const linhasDe = ([item, cod, descricao, qtd, unidade, preco, soma]: Celulas): string[] => {
    const curto = cod.slice(0, codigo);
    const valores = [qtd.padStart(quantidade), unidade.slice(0, 2).padEnd(2), preco.padStart(valor)];
    const contas = [...valores, soma.padStart(total)].join(' ');
    if (livre >= MENOR_DESCRICAO) {
      const nome = cortar(descricao, livre).padEnd(livre);
      return [[item.padEnd(3), curto.padEnd(codigo), nome, contas].join(' ')];
    }
    const nome = [item.padEnd(3), curto, descricao].filter(Boolean).join(' ');
    const embaixo = contas.length <= colunas ? [contas] : quebrarEmLinhas(contas, colunas);
    return [cortar(nome, colunas), ...embaixo.map(linha => linha.padStart(colunas))];
  };
  return { cabecalho: linhasDe(CABECAS), linhas: tabela.flatMap(linhasDe) };
}

function celulasDoItem(item: ItemImpresso): Celulas {
  return [
    String(item.sequencia).padStart(3, '0'),
    codigoDe(item),
    emUmaLinha(item.descricao),
    formatarQuantidade(item.quantidadeMilesimos),
    item.unidadeSigla ?? '',
    semSimbolo(formatarReais(item.precoUnitarioCentavos)),
    semSimbolo(formatarReais(item.totalCentavos)),
  ];
}

function cortar(texto: string, largura: number): string {
  return texto.length <= largura ? texto : `${texto.slice(0, largura - 3).trimEnd()}...`;
}
