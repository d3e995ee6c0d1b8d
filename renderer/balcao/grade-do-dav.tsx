/*
 * Draws the area of a counter quote where its products are listed: the item table, one extra row
 * for a product that is not confirmed yet, or a help text when there is neither. Data arrives
 * through props and a selection leaves through the callback, so the quote itself is held by the
 * caller. The unconfirmed row goes in as a child of the shared list, apart from the array of
 * items.
 */
import { useLayoutEffect, useRef } from 'react';
import type { EstadoVenda } from '../../compartilhado/api';
import { formatarQuantidade, formatarReais } from '../../compartilhado/dinheiro';
import type { LinhaPreviaBalcao } from '../../compartilhado/pesquisa-balcao';
import { Tecla } from '../kit';
import { type Coluna, ListaDeItens } from '../venda/lista-de-itens';
import { DesenhoDeBarras } from '../venda/venda-vazia';

/**
 * The cells of LinhaPendente are written by hand in this same order, so a column added, removed or
 * moved here needs the same change there.
 */
const COLUNAS: readonly (readonly [Coluna, titulo: string])[] = [
  ['sequencia', 'Item'],
  ['quantidade', 'Quant.'],
  ['codigo', 'Código'],
  ['barras', 'Cód. barras'],
  ['nome', 'Descrição'],
  ['unitario', 'Unitário'],
  ['total', 'Total'],
];

interface PropsGradeDoDav {
  estado: EstadoVenda;
  nova: boolean;
  previa: LinhaPreviaBalcao | null;
  itemSelecionadoId: string | null;
  onSelecionarItem: (itemId: string) => void;
}

export function GradeDoDav({ estado, nova, previa, itemSelecionadoId, onSelecionarItem }: PropsGradeDoDav) {
  const { itens, ultimoItemId } = estado;
  // A preview alone is enough for the table, so the first product of an empty quote already shows
  // as a row instead of the help text.
  if (itens.length === 0 && !previa) return <GradeVazia nova={nova} />;
  return (
    <ListaDeItens
      colunas={COLUNAS}
      itens={itens}
      ultimoItemId={ultimoItemId}
      itemSelecionadoId={itemSelecionadoId}
      onSelecionarItem={onSelecionarItem}
    >
      {previa && <LinhaPendente previa={previa} itens={itens.length} />}
    </ListaDeItens>
  );
}

/** Only shown: it becomes an item with the Enter in the quantity. */
function LinhaPendente({ previa, itens }: { previa: LinhaPreviaBalcao; itens: number }) {
  // Quantity and total may be null, and a dash then takes their place, while the unit price is
  // shown regardless. The sequence is padded to three digits: 7 becomes 007, and 1000 stays as it
  // is.
  const { sequencia, produto, quantidadeMilesimos, totalCentavos } = previa;
  const linha = useRef<HTMLTableRowElement>(null);
  // Scrolls before the browser paints, so the row does not appear out of view first. A new product
  // or a changed item count runs it again; a change of quantity alone does not, as it leaves the
  // row where it is.
  useLayoutEffect(() => {
    linha.current?.scrollIntoView({ block: 'nearest' });
  }, [produto.id, itens]);
  return (
    <tr ref={linha} className="balcao-pendente" aria-label="Produto pendente de confirmação">
      <td className="quieto">{String(sequencia).padStart(3, '0')}</td>
      <td className="direita">
        {quantidadeMilesimos === null ? '-' : formatarQuantidade(quantidadeMilesimos)}
      </td>
      <td className="quieto">{produto.codigo}</td>
      <td className="quieto venda-barras">{produto.codigosBarras[0] ?? '-'}</td>
      <td className="venda-nome" title={produto.descricao}>
        <span>{produto.descricao}</span> <b>pendente</b>
      </td>
      <td className="direita quieto">{formatarReais(produto.precoVendaCentavos)}</td>
      <td className="direita forte">{totalCentavos === null ? '-' : formatarReais(totalCentavos)}</td>
    </tr>
  );
}

function GradeVazia({ nova }: { nova: boolean }) {
  return (
    <div className="venda-vazia balcao-vazia">
      <DesenhoDeBarras />
      {nova ? (
        <>
          <h2>
            <Tecla>Enter</Tecla> inicia um orçamento
          </h2>
          <p className="balcao-recuperar">Digite um número gravado para recuperar</p>
          <p>
            Bipe ou digite o produto. A pesquisa aparece nesta grade. <br />
            Enter com a busca vazia mostra todos, de A a Z.
          </p>
        </>
      ) : (
        <>
          <h2>Bipe ou digite o produto.</h2>
          <p>A pesquisa aparece nesta grade. Enter com a busca vazia mostra todos, de A a Z.</p>
        </>
      )}
    </div>
  );
}
