/*
 * Shows the panel with the data of one product, whether it comes from a sale item or from a search
 * row. Two functions bring both sources to the same `FichaDoProduto`, and the panel draws only
 * from that. What the row knows appears at once; once `detalhe` is there, its price and stock take
 * precedence and the remaining lines fill in. Without a product the panel shows a hint.
 */
import type { ReactNode } from 'react';
import type { DetalheProduto, ItemVenda, Produto } from '../../compartilhado/api';
import { formatarQuantidade, formatarReais } from '../../compartilhado/dinheiro';

/** What the row itself tells; the rest comes with the product's detail, a moment later. */
export interface FichaDoProduto {
  codigo: number;
  codigoBarras: string | null;
  descricao: string;
  unidadeSigla: string;
  precoCentavos: number;
  estoqueMilesimos: number;
  detalhe: DetalheProduto | null;
}

/**
 * A stock that the item doesn't carry is shown as 0 until the detail brings one. `detalhe` stays
 * null until then, and the lines that depend on it show a dash or are left out.
 */
export function fichaDoItem(item: ItemVenda, detalhe: DetalheProduto | null): FichaDoProduto {
  return {
    codigo: item.codigoProduto,
    codigoBarras: item.codigoBarras,
    descricao: item.descricao,
    unidadeSigla: item.unidadeSigla,
    precoCentavos: item.precoUnitarioCentavos,
    estoqueMilesimos: item.estoqueMilesimos ?? 0,
    detalhe,
  };
}

/**
 * A search row already holds much of the detail, so the product itself stands in for it while
 * `detalhe` is null. The four nulls come before the spread: they fill what the product lacks and
 * give way to what it has.
 */
export function fichaDoProduto(produto: Produto, detalhe: DetalheProduto | null): FichaDoProduto {
  return {
    codigo: produto.codigo,
    codigoBarras: produto.codigosBarras[0] ?? null,
    descricao: produto.descricao,
    unidadeSigla: produto.unidadeSigla,
    precoCentavos: produto.precoVendaCentavos,
    estoqueMilesimos: produto.estoqueMilesimos,
    detalhe: detalhe ?? {
      grupoNome: null,
      depositoProduto: null,
      posicaoProduto: null,
      aplicacaoProduto: null,
      ...produto,
    },
  };
}

export function DetalheDoProduto({ ficha }: { ficha: FichaDoProduto | null }) {
  return (
    <section className="balcao-detalhe">
      <h2>DETALHE DO PRODUTO</h2>
      {ficha ? <Linhas {...ficha} /> : <p>Lance ou selecione um item para ver o produto.</p>}
    </section>
  );
}

/**
 * Draws the lines of one product, preferring the detail's price and stock to the row's.
 */
function Linhas({ detalhe, unidadeSigla, ...linha }: FichaDoProduto) {
  // The row's own code wins, so an item that carries an additional code shows that one as its main
  // code.
  const barras = linha.codigoBarras ?? detalhe?.codigosBarras[0];
  // Leaves out the code already shown: with codes A and B and B as the main one, only A is listed
  // here.
  const outros = detalhe?.codigosBarras.filter(codigo => codigo !== barras) ?? [];
  const emEstoque = (milesimos: number) => `${formatarQuantidade(milesimos)} ${unidadeSigla}`;
  // A minimum of 0 is treated like a missing one, and its line is left out.
  const minimo = detalhe?.estoqueMinimoMilesimos ?? 0;
  // Seen only beside "Sim" in the weighing line; a product without a scale code gets no brackets.
  const plu = detalhe?.codigoBalanca ? ` (PLU ${detalhe.codigoBalanca})` : '';
  return (
    <>
      <dl>
        <Linha nome="Código">{linha.codigo}</Linha>
        <Linha nome="Cód. de barras">{barras}</Linha>
        <Linha nome="Códigos adicionais">{outros.join(', ')}</Linha>
        <Linha nome="Descrição" forte>
          {linha.descricao}
        </Linha>
        <Linha nome="Marca">{detalhe?.marca}</Linha>
        <Linha nome="Unidade">{unidadeSigla}</Linha>
        <Linha nome="Preço de venda" forte>
          {formatarReais(detalhe?.precoVendaCentavos ?? linha.precoCentavos)}
        </Linha>
        <Linha nome="Estoque" forte>
          {emEstoque(detalhe?.estoqueMilesimos ?? linha.estoqueMilesimos)}
        </Linha>
        {minimo > 0 && <Linha nome="Estoque mínimo">{emEstoque(minimo)}</Linha>}
        {detalhe?.grupoNome && <Linha nome="Grupo">{detalhe.grupoNome}</Linha>}
        {detalhe?.pesavel && <Linha nome="Pesável">{`Sim${plu}`}</Linha>}
      </dl>
      <h3>LOCALIZAÇÃO NO ESTOQUE</h3>
      <dl>
        <Linha nome="Depósito">{detalhe?.depositoProduto}</Linha>
        <Linha nome="Endereço">{detalhe?.enderecoProduto}</Linha>
        <Linha nome="Posição">{detalhe?.posicaoProduto}</Linha>
        <Linha nome="Aplicação">{detalhe?.aplicacaoProduto}</Linha>
      </dl>
    </>
  );
}

/**
 * Null, undefined and empty text become a dash, as when there are no additional codes to join. A
 * bare number 0 would become a dash too, but stock and prices arrive here already formatted as
 * text, so a stock of zero is still shown.
 */
function Linha({ nome, forte, children }: { nome: string; forte?: boolean; children: ReactNode }) {
  return (
    <div>
      <dt>{nome}</dt>
      <dd className={forte ? 'forte' : undefined}>{children || '-'}</dd>
    </div>
  );
}
