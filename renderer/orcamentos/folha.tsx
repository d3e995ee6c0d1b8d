/*
 * Pieces for drawing a quote's sheet: a labelled value and the table of items. They hold no state
 * and add nothing up; amounts are only formatted from what the items carry.
 */
import type { ReactNode, Ref } from 'react';
import type { ItemOrcamento } from '../../compartilhado/api';
import { formatarQuantidade, formatarReais } from '../../compartilhado/dinheiro';
import { classes } from '../kit';
import './folha.css';

/**
 * Gives a dt and dd pair, so it has to stand inside a dl.
 */
export function CampoDaFolha(props: { rotulo: string; largo?: boolean; children: ReactNode }) {
  return (
    <div className={classes(props.largo && 'largo')}>
      <dt>{props.rotulo}</dt>
      <dd>{props.children}</dd>
    </div>
  );
}

/** Items of a quote or of its sale; a long table scrolls inside its sheet. */
export function TabelaItensA4({ ref, itens }: { ref?: Ref<HTMLDivElement>; itens: ItemOrcamento[] }) {
  // The ref goes to the outer div, the element around the table, not to the table itself. Rows are
  // keyed by sequence, which must not repeat within the list. A sequence of 7 is written "007" and
  // longer numbers are not cut. A missing code, an empty unit and a discount of zero become a
  // dash.
  return (
    <div ref={ref} className="folha-itens">
      <table className="tabela">
        <thead>
          <tr>
            <th>Item</th>
            <th>Código</th>
            <th>Descrição</th>
            <th>Un.</th>
            <th className="direita">Qtd.</th>
            <th className="direita">Vlr. unit.</th>
            <th className="direita">Desconto</th>
            <th className="direita">Total</th>
          </tr>
        </thead>
        <tbody>
          {itens.map(item => (
            <tr key={item.sequencia}>
              <td>{String(item.sequencia).padStart(3, '0')}</td>
              <td>{item.codigo ?? '-'}</td>
              <td title={item.descricao}>{item.descricao}</td>
              <td>{item.unidade || '-'}</td>
              <td className="direita">{formatarQuantidade(item.quantidadeMilesimos)}</td>
              <td className="direita">{formatarReais(item.precoUnitarioCentavos)}</td>
              <td className="direita">
                {item.descontoCentavos > 0 ? formatarReais(item.descontoCentavos) : '-'}
              </td>
              <td className="direita forte">{formatarReais(item.totalCentavos)}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
