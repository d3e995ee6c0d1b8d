/*
 * Shows the products of a search as a table with one highlighted row. The component keeps no state
 * of its own: the rows and the highlighted position come in as props, and clicks, double clicks
 * and nearing the bottom go back out through callbacks. A position is an index into produtos in
 * both directions. Rows are memoized, so moving the highlight redraws just the rows whose flag
 * changed, provided that the product objects stay the same.
 */
import { memo, type SyntheticEvent, useLayoutEffect, useRef } from 'react';
import type { Produto } from '../../compartilhado/api';
import { formatarQuantidade, formatarReais } from '../../compartilhado/dinheiro';
import { classes, Icone, manterFoco } from '../kit';

/**
 * Height still hidden below the view, in pixels. With 2000 of content and 600 visible, a scrollTop
 * of 1241 leaves 159 and asks for more, while 1240 leaves 160 and doesn't.
 */
const PERTO_DO_FIM_PX = 160;

interface PropsListaDeProdutos {
  produtos: Produto[];
  /**
   * An index without a row highlights nothing and scrolls nowhere.
   */
  destaque: number;
  comMarca: boolean;
  /** The barcode stands beside the code, not at the end. */
  barrasAntes?: boolean;
  id?: string;
  /** The rows answer what was asked before. */
  antiga?: boolean;
  /** Changes when the rows answer something else, not when more of them are appended. */
  resposta: string | null;
  aoDestacar: (posicao: number) => void;
  aoAbrir: (posicao: number) => void;
  /**
   * Called on each scroll event inside the margin, so it can come several times before more rows
   * arrive.
   */
  aoChegarAoFim: () => void;
}

export function ListaDeProdutos(props: PropsListaDeProdutos) {
  const { produtos, destaque, comMarca, barrasAntes = false, resposta } = props;
  const tituloDasBarras = <th className="consulta-barras">Cód. barras</th>;
  const corpo = useRef<HTMLTableSectionElement>(null);
  // A new answer starts at its first row.
  useLayoutEffect(() => {
    // resposta isn't read here but must stay a dependency: when the highlight is 0 before and
    // after a new answer, nothing else would bring the list back up.
    corpo.current?.rows[destaque]?.scrollIntoView({ block: 'nearest' });
  }, [destaque, resposta]);
  // One handler on the body serves all rows. The target may be an icon inside a cell, hence
  // closest; sectionRowIndex leaves out the header, so the first product is 0.
  const naLinha = (agir: (posicao: number) => void) => (evento: SyntheticEvent) => {
    const linha = (evento.target as Element).closest('tr');
    if (linha) agir(linha.sectionRowIndex);
  };
  return (
    <section
      className="consulta-lista"
      aria-label="Produtos"
      tabIndex={-1}
      onMouseDown={manterFoco}
      onScroll={({ currentTarget: { scrollHeight, scrollTop, clientHeight } }) => {
        if (scrollHeight - scrollTop - clientHeight < PERTO_DO_FIM_PX) props.aoChegarAoFim();
      }}
    >
      <table id={props.id} className={classes('tabela longa', comMarca && 'com-marca')}>
        <thead>
          <tr>
            <th>Cód.</th>
            {barrasAntes && tituloDasBarras}
            <th>Descrição</th>
            {comMarca && <th>Marca</th>}
            <th>UN</th>
            <th className="direita">Preço</th>
            <th className="direita">Estoque</th>
            {!barrasAntes && tituloDasBarras}
          </tr>
        </thead>
        {/* biome-ignore lint/a11y/useKeyWithClickEvents: the keys work from the fields. */}
        <tbody
          ref={corpo}
          className={classes(props.antiga && 'consulta-antiga')}
          onClick={naLinha(props.aoDestacar)}
          onDoubleClick={naLinha(props.aoAbrir)}
        >
          {produtos.map((produto, i) => (
            <LinhaProdutoPesquisa
              key={produto.id}
              produto={produto}
              comMarca={comMarca}
              barrasAntes={barrasAntes}
              destacada={i === destaque}
            />
          ))}
        </tbody>
      </table>
    </section>
  );
}

interface PropsLinhaProdutoPesquisa {
  produto: Produto;
  comMarca: boolean;
  barrasAntes: boolean;
  destacada: boolean;
}

const LinhaProdutoPesquisa = memo(function LinhaProdutoPesquisa(props: PropsLinhaProdutoPesquisa) {
  const { produto, comMarca, barrasAntes, destacada } = props;
  const semEstoque = produto.estoqueMilesimos <= 0;
  // Only the first barcode is shown. The cell moves with barrasAntes just as its heading does, or
  // the columns would no longer line up.
  const barras = <td className="quieto consulta-barras">{produto.codigosBarras[0] ?? '-'}</td>;
  return (
    <tr
      className={classes(
        destacada && 'escolhida',
        (semEstoque || produto.precoVendaCentavos <= 0) && 'sem-estoque',
      )}
      aria-selected={destacada}
    >
      <td className="quieto">{produto.codigo}</td>
      {barrasAntes && barras}
      <td className="destaque consulta-nome" title={produto.descricao}>
        {produto.descricao}
      </td>
      {comMarca && <td className="quieto consulta-nome">{produto.marca || '-'}</td>}
      <td className="quieto">{produto.unidadeSigla}</td>
      <td className="direita forte">{formatarReais(produto.precoVendaCentavos)}</td>
      <td className={classes('direita destaque', semEstoque && 'negativo')}>
        {semEstoque && <Icone nome="alerta" tamanho={20} />}
        {formatarQuantidade(produto.estoqueMilesimos)}
      </td>
      {!barrasAntes && barras}
    </tr>
  );
});
