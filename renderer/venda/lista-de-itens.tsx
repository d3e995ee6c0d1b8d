import {
  Fragment,
  type JSX,
  memo,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import type { ItemVenda } from '../../compartilhado/api';
import { formatarQuantidade, formatarReais } from '../../compartilhado/dinheiro';
import { classes } from '../kit';

export type Coluna = 'sequencia' | 'codigo' | 'barras' | 'nome' | 'quantidade' | 'unitario' | 'total';

const A_DIREITA: readonly Coluna[] = ['quantidade', 'unitario', 'total'];

const COLUNAS_DA_VENDA: readonly (readonly [Coluna, titulo: string])[] = [
  ['sequencia', 'Item'],
  ['codigo', 'Cód.'],
  ['barras', 'Cód. barras'],
  ['nome', 'Produto'],
  ['quantidade', 'Qtd.'],
  ['unitario', 'Valor unit.'],
  ['total', 'Total'],
];

interface PropsListaDeItens {
  itens: ItemVenda[];
  ultimoItemId: string | null;
  itemSelecionadoId: string | null;
  onSelecionarItem: (itemId: string) => void;
  /** Always the same list, in the order of the screen. */
  colunas?: typeof COLUNAS_DA_VENDA;
  /** Rows after the items. */
  children?: ReactNode;
}

/** Redrawn by the sale alone: neither typing nor the clock reach it. */
export const ListaDeItens = memo(function ListaDeItens(props: PropsListaDeItens) {
  const { itens, ultimoItemId, itemSelecionadoId, onSelecionarItem, colunas = COLUNAS_DA_VENDA } = props;
  const corpo = useRef<HTMLTableSectionElement>(null);
  const mostrar = (itemId: string | null) => {
    const posicao = itens.findIndex(item => item.id === itemId);
    corpo.current?.rows[posicao]?.scrollIntoView({ block: 'nearest' });
  };
  // Only a new last item or a new selection moves the list.
  useLayoutEffect(() => mostrar(ultimoItemId), [ultimoItemId, itens.length]);
  useLayoutEffect(() => mostrar(itemSelecionadoId), [itemSelecionadoId]);
  return (
    <div className="venda-lista">
      <table className="tabela longa">
        <thead>
          <tr>
            {colunas.map(([coluna, titulo]) => (
              <th
                key={coluna}
                className={classes(
                  coluna === 'barras' && 'venda-barras',
                  A_DIREITA.includes(coluna) && 'direita',
                )}
              >
                {titulo}
              </th>
            ))}
          </tr>
        </thead>
        <tbody ref={corpo}>
          {itens.map(item => (
            <LinhaDoItem
              key={item.id}
              item={item}
              colunas={colunas}
              ultimo={item.id === ultimoItemId}
              selecionado={item.id === itemSelecionadoId}
              onSelecionar={onSelecionarItem}
            />
          ))}
          {props.children}
        </tbody>
      </table>
    </div>
  );
});

const CLARAO_MS = 900;

/** In bold letters' heights, on the safe side. Measuring on the screen would lay out the list at each scan. */
function larguraDoNome(nome: string): number {
  const largura = (letra: string) =>
    /[ .,ijlI1]/.test(letra) ? 0.3 : /[A-ZÀ-Ý0-9mw]/.test(letra) ? 0.65 : 0.54;
  return [...nome].reduce((soma, letra) => soma + largura(letra), 0);
}

/** "comprido" is too long for the last item's big letters on a usual window, "medio" on a small one. */
function tamanhoDoNome(nome: string): string | false {
  const largura = larguraDoNome(nome);
  return largura > 15.1 ? 'comprido' : largura > 11 && 'medio';
}

/** On for a moment whenever the value changes. A running animation would hold up the keys typed meanwhile. */
function useClarao(ativo: boolean, valor: string): boolean {
  const [visto, setVisto] = useState<string | null>(null);
  useEffect(() => {
    if (!ativo) return;
    const fim = setTimeout(() => setVisto(valor), CLARAO_MS);
    return () => clearTimeout(fim);
  }, [ativo, valor]);
  return ativo && visto !== valor;
}

interface PropsLinhaDoItem {
  item: ItemVenda;
  colunas: typeof COLUNAS_DA_VENDA;
  ultimo: boolean;
  selecionado: boolean;
  onSelecionar: (itemId: string) => void;
}

// An answer may bring new objects with the same values; only rows whose values changed are drawn again.
const LinhaDoItem = memo(Linha, (antes, agora) => {
  if (antes.ultimo !== agora.ultimo || antes.selecionado !== agora.selecionado) return false;
  if (antes.onSelecionar !== agora.onSelecionar) return false;
  if (antes.item === agora.item) return true;
  return (Object.keys(agora.item) as (keyof ItemVenda)[]).every(c => antes.item[c] === agora.item[c]);
});

const CELULAS: Record<Coluna, (item: ItemVenda) => JSX.Element> = {
  sequencia: item => <td className="quieto">{String(item.sequencia).padStart(3, '0')}</td>,
  codigo: item => <td className="quieto">{item.codigoProduto}</td>,
  barras: item => <td className="quieto venda-barras">{item.codigoBarras ?? '-'}</td>,
  nome: item => (
    <td className={classes('destaque venda-nome', tamanhoDoNome(item.descricao))} title={item.descricao}>
      <span>{item.descricao}</span> <small>({item.unidadeSigla})</small>
    </td>
  ),
  quantidade: item => <td className="direita destaque">{formatarQuantidade(item.quantidadeMilesimos)}</td>,
  unitario: item => <td className="direita quieto">{formatarReais(item.precoUnitarioCentavos)}</td>,
  total: item => {
    const total = formatarReais(item.totalCentavos);
    return (
      <td className={classes('direita forte', total.length > 'R$ 9.999,99'.length && 'comprido')}>
        {total}
        {item.descontoCentavos > 0 && (
          <small className="abaixo">-{formatarReais(item.descontoCentavos)}</small>
        )}
      </td>
    );
  },
};

function Linha({ item, colunas, ultimo, selecionado, onSelecionar }: PropsLinhaDoItem) {
  const entrou = useClarao(ultimo, `${item.quantidadeMilesimos} ${item.totalCentavos}`);
  return (
    <tr
      className={classes(ultimo && 'ultima', entrou && 'entrou', selecionado && !ultimo && 'escolhida')}
      aria-selected={selecionado}
      onClick={() => onSelecionar(item.id)}
    >
      {colunas.map(([coluna]) => (
        <Fragment key={coluna}>{CELULAS[coluna](item)}</Fragment>
      ))}
    </tr>
  );
}
