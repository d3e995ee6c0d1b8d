/*
 * Draws the table of a return: one row for each sold line in `linhas` and, while `operacao` is
 * 'Troca', one more for each product in `trocas`. It keeps no state of its own. Quantities, prices
 * and row totals come from the `devolucao` object, and edits go back to it through
 * `mudarQuantidade`, `mudarTroca` and `remover`, after which new props redraw the rows. Quantity
 * fields pass on the typed text unparsed, and their key presses go to the caller's `aoTeclar`.
 */
import type { KeyboardEvent } from 'react';
import { formatarReais } from '../../compartilhado/dinheiro';
import { classes } from '../kit';
import {
  escreverQuantidade,
  type LinhaDeTroca,
  type LinhaDevolvida,
  quantidadeProposta,
  valorDaTroca,
} from './devolucao';
import type { UsoDaDevolucao } from './use-devolucao';

interface PropsLinha {
  devolucao: UsoDaDevolucao;
  aoTeclar: (evento: KeyboardEvent<HTMLInputElement>) => void;
}

/**
 * Sold lines are keyed by `sequencia`, the exchanged ones by product id. A product must therefore
 * be in `trocas` at most once: `remover` and `mudarTroca` get that same id and could not tell two
 * rows apart.
 */
export function ItensDaDevolucao(props: PropsLinha) {
  const { linhas, trocas, operacao } = props.devolucao;
  return (
    <div className="devolucao-lista">
      <table className="tabela">
        <thead>
          <tr>
            <th aria-label="Devolver" />
            <th>Item</th>
            <th>Código</th>
            <th>Descrição</th>
            <th>Un.</th>
            <th className="direita">Qtd. venda</th>
            <th className="direita">Já dev.</th>
            <th className="direita">Qtd. dev.</th>
            <th className="direita">Vlr. unit.</th>
            <th className="direita">Total dev.</th>
          </tr>
        </thead>
        <tbody>
          {linhas.map(linha => (
            <LinhaDoItem key={linha.item.sequencia} linha={linha} {...props} />
          ))}
          {operacao === 'Troca' &&
            trocas.map((linha, i) => (
              <LinhaDaTroca key={linha.produto.id} linha={linha} posicao={i + 1} {...props} />
            ))}
        </tbody>
      </table>
    </div>
  );
}

/**
 * Pads but never cuts: 7 with 3 places gives '007', 1234 stays '1234'. Exchange rows use 2 places
 * after a T, so the first is T01.
 */
const comZeros = (numero: number, casas: number) => String(numero).padStart(casas, '0');

/**
 * Shared by the quantity inputs of both kinds of row. It is spread before the row's own props, so
 * a prop written after it wins.
 */
const CAMPO_DE_QUANTIDADE = {
  className: 'devolucao-quantidade',
  inputMode: 'decimal',
  autoComplete: 'off',
  placeholder: '0',
  // Selecting the whole text on focus lets the first digit typed replace the old quantity instead
  // of being added to it.
  onFocus: (evento: { target: HTMLInputElement }) => evento.target.select(),
} as const;

/**
 * The checkbox has no state of its own: it is checked while `devolver` is above zero. Checking it
 * writes the text of `quantidadeProposta`, unchecking writes an empty text, and both go through
 * the same `mudarQuantidade` as typing does.
 */
function LinhaDoItem({ linha, devolucao, aoTeclar }: PropsLinha & { linha: LinhaDevolvida }) {
  const { item, resta, devolver, jaVoltou } = linha;
  // With nothing left to return, both the checkbox and the quantity field are disabled, though the
  // row stays in view with what already came back.
  const nadaResta = resta === 0;
  return (
    <tr className={classes(devolver > 0 && 'marcada', nadaResta && 'esgotada')}>
      <td>
        <input
          type="checkbox"
          aria-label={`Devolver ${item.descricao}`}
          checked={devolver > 0}
          disabled={nadaResta}
          onChange={evento =>
            devolucao.mudarQuantidade(linha, evento.target.checked ? quantidadeProposta(linha) : '')
          }
        />
      </td>
      <td className="quieto">{comZeros(item.sequencia, 3)}</td>
      <td className="quieto">{item.codigo ?? '-'}</td>
      <td>{item.descricao}</td>
      <td className="quieto">{item.unidade}</td>
      <td className="direita">{escreverQuantidade(item.quantidadeMilesimos)}</td>
      <td className="direita">{jaVoltou > 0 ? escreverQuantidade(jaVoltou) : '-'}</td>
      <td>
        <input
          {...CAMPO_DE_QUANTIDADE}
          aria-label={`Quantidade devolvida de ${item.descricao}`}
          disabled={nadaResta}
          value={linha.texto}
          onChange={evento => devolucao.mudarQuantidade(linha, evento.target.value)}
          onKeyDown={aoTeclar}
        />
      </td>
      <td className="direita quieto">{formatarReais(linha.precoCentavos)}</td>
      <td className={classes('direita', devolver > 0 ? 'forte' : 'quieto')}>
        {formatarReais(linha.valorCentavos)}
      </td>
    </tr>
  );
}

function LinhaDaTroca(props: PropsLinha & { linha: LinhaDeTroca; posicao: number }) {
  const { linha, posicao, devolucao, aoTeclar } = props;
  const { id, codigo, descricao, unidadeSigla, precoVendaCentavos } = linha.produto;
  return (
    <tr className="troca">
      <td>
        <button
          type="button"
          className="focavel"
          title="Remover da troca"
          aria-label={`Remover ${descricao} da troca`}
          onClick={() => devolucao.remover(id)}
        >
          ×
        </button>
      </td>
      <td className="quieto">T{comZeros(posicao, 2)}</td>
      <td className="quieto">{codigo}</td>
      <td>{descricao}</td>
      <td className="quieto">{unidadeSigla}</td>
      <td className="direita forte">Troca</td>
      <td className="direita">-</td>
      <td>
        <input
          {...CAMPO_DE_QUANTIDADE}
          aria-label={`Quantidade de ${descricao}`}
          value={linha.texto}
          onChange={evento => devolucao.mudarTroca(id, evento.target.value)}
          onKeyDown={aoTeclar}
        />
      </td>
      <td className="direita quieto">{formatarReais(precoVendaCentavos)}</td>
      <td className="direita forte">{formatarReais(valorDaTroca(linha))}</td>
    </tr>
  );
}
