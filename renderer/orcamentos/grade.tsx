/*
 * The table of quotes, where what is done to a row reaches the parent through a single callback,
 * onAgir. The parent owns the selection; the grid marks that row and scrolls it into view. A click
 * on a row selects and a double click opens it, while the cell with the buttons keeps its clicks
 * to itself. Rows are memoized, so moving the selection redraws the row that loses it and the one
 * that gains it.
 */
import { type KeyboardEvent, memo, type RefObject, useLayoutEffect, useRef } from 'react';
import type { Orcamento } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import { podeMarcarEntrega, ROTULO_SITUACAO_ENTREGA } from '../../compartilhado/entrega';
import { dataHoraCurta } from '../../compartilhado/tempo';
import { classes, Icone, manterFoco } from '../kit';
import { SeloOrcamento } from './selos';
import {
  CLASSE_SITUACAO_ENTREGA,
  ICONE_SITUACAO_ENTREGA,
  numeroDoOrcamento,
  rotuloClienteOrcamento,
} from './textos';

export type AcaoDaLinha = 'selecionar' | 'visualizar' | 'entrega' | 'imprimir' | 'menu';
/** The button tells where the menu opens. */
export type AoAgirNaLinha = (acao: AcaoDaLinha, orcamento: Orcamento, botao?: HTMLElement) => void;

interface PropsGrade {
  /**
   * Owned by the parent and set on the scrolling div, which takes focus from code but is no stop
   * of the Tab key.
   */
  grade: RefObject<HTMLDivElement | null>;
  /**
   * Undefined draws just the header; only an empty array brings up the message that nothing was
   * found.
   */
  itens: Orcamento[] | undefined;
  selecionadoId: string | undefined;
  /** The same function on every redraw: the rows stay as they are. */
  onAgir: AoAgirNaLinha;
  onRolar: () => void;
}

export function GradeDeOrcamentos({ grade, itens, selecionadoId, onAgir, onRolar }: PropsGrade) {
  const corpo = useRef<HTMLTableSectionElement>(null);
  // Runs before the browser paints, and only when the selected id changes, so a new list with the
  // same selection doesn't move the scroll.
  useLayoutEffect(() => {
    // 'nearest' leaves a row that is already in view where it is. The call is optional because
    // jsdom has no scrollIntoView.
    corpo.current?.querySelector('.escolhida')?.scrollIntoView?.({ block: 'nearest' });
  }, [selecionadoId]);
  return (
    <div ref={grade} tabIndex={-1} className="orcamentos-grade" onScroll={onRolar}>
      <table className="tabela longa">
        <thead>
          <tr>
            <th className="numero">Nº Orçamento</th>
            <th className="data">Data</th>
            <th className="cliente">Cliente</th>
            <th className="documento">CPF/CNPJ</th>
            <th className="direita total">Total</th>
            <th className="status">Status</th>
            <th className="direita botoes">Ações</th>
          </tr>
        </thead>
        <tbody ref={corpo}>
          {itens?.map(orcamento => (
            <LinhaDoOrcamento
              key={orcamento.id}
              orcamento={orcamento}
              selecionado={orcamento.id === selecionadoId}
              onAgir={onAgir}
            />
          ))}
        </tbody>
      </table>
      {itens?.length === 0 && (
        <p className="orcamentos-nenhum">
          <strong>Nenhum orçamento neste filtro.</strong> Os DAVs gravados nos balcões chegam aqui; F2 abre
          uma venda direta.
        </p>
      )}
    </div>
  );
}

interface PropsLinha {
  orcamento: Orcamento;
  selecionado: boolean;
  onAgir: AoAgirNaLinha;
}

/**
 * Skips the redraw while the props are the same objects. A new onAgir on each render would redraw
 * all rows, and a quote changed in place would not be noticed.
 */
const LinhaDoOrcamento = memo(function LinhaDoOrcamento({ orcamento, selecionado, onAgir }: PropsLinha) {
  const { balcaoNome, clienteDocumento, faturadoEm, situacao } = orcamento;
  const cliente = rotuloClienteOrcamento(orcamento);
  // Written in two cells, under the customer's name and in its own column, so both show the same
  // dash when there is none.
  const documento = clienteDocumento ?? '-';
  // A double click comes after two clicks, so the quote has been selected by the time it is
  // opened. The date of invoicing needs both the situation and the date itself.
  return (
    <tr
      className={classes(selecionado && 'escolhida', situacao === 'CANCELADO' && 'cancelado')}
      aria-selected={selecionado}
      onClick={() => onAgir('selecionar', orcamento)}
      onDoubleClick={() => onAgir('visualizar', orcamento)}
    >
      <td className="forte numero">
        {numeroDoOrcamento(orcamento.numero)}
        {balcaoNome && (
          <small className="abaixo" title={balcaoNome}>
            {balcaoNome}
          </small>
        )}
      </td>
      <td className="quieto data">
        {dataHoraCurta(orcamento.criadoEm)}
        {situacao === 'FATURADO' && faturadoEm && (
          <small className="abaixo">
            Faturado em <span>{dataHoraCurta(faturadoEm)}</span>
          </small>
        )}
      </td>
      <td className="cliente" title={cliente}>
        <span>{cliente}</span>
        <small className="abaixo">{documento}</small>
      </td>
      <td className="quieto documento">{documento}</td>
      <td className="direita forte total">{formatarReais(orcamento.totalCentavos)}</td>
      <td className="status">
        <SeloOrcamento orcamento={orcamento} />
      </td>
      <AcoesDaLinha orcamento={orcamento} selecionado={selecionado} onAgir={onAgir} />
    </tr>
  );
});

/** Only the selected quote's delivery is a stop of the Tab key; the others have keys of their own. */
function AcoesDaLinha({ orcamento, selecionado, onAgir }: PropsLinha) {
  const { entrega, situacao } = orcamento;
  const rotulo = ROTULO_SITUACAO_ENTREGA[entrega.situacao];
  // Takes both an invoiced quote and a coupon key; it changes only the look and the hint of the
  // menu button, not what the button does.
  const comCupom = situacao === 'FATURADO' && Boolean(orcamento.cupomChave);
  const semEntrega = entrega.situacao === 'SEM_ENTREGA';
  // A browser clicks a focused button again for each repeat of a held Enter. Stopping the repeats
  // lets the first press through and asks for the delivery once.
  const enterUmaVez = (evento: KeyboardEvent) => {
    if (evento.key === 'Enter' && evento.repeat) evento.preventDefault();
  };
  // Without stopping them here, a click on a button would also select the row, and a quick second
  // one would open the quote. The delivery button is disabled where the situation doesn't allow
  // marking. The menu gets currentTarget, which is the button even when its icon was clicked, so
  // the menu has the right element to open at.
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: it only keeps the clicks of its buttons.
    <td
      className="botoes"
      onClick={evento => evento.stopPropagation()}
      onDoubleClick={evento => evento.stopPropagation()}
    >
      <button
        type="button"
        className={classes('focavel', CLASSE_SITUACAO_ENTREGA[entrega.situacao])}
        tabIndex={selecionado ? 0 : -1}
        aria-label={`Entrega: ${rotulo}`}
        title={`Entrega: ${rotulo}${semEntrega ? ' (clique para marcar)' : ''}`}
        disabled={!podeMarcarEntrega(situacao)}
        onMouseDown={manterFoco}
        onKeyDown={enterUmaVez}
        onClick={() => onAgir('entrega', orcamento)}
      >
        <Icone nome={ICONE_SITUACAO_ENTREGA[entrega.situacao]} />
      </button>
      <button
        type="button"
        tabIndex={-1}
        aria-label="Imprimir"
        title="Imprimir (F4)"
        onMouseDown={manterFoco}
        onClick={() => onAgir('imprimir', orcamento)}
      >
        <Icone nome="imprimir" tamanho={20} />
      </button>
      <button
        type="button"
        tabIndex={-1}
        className={classes(comCupom && 'sucesso')}
        aria-label="Mais ações"
        aria-haspopup="menu"
        title={comCupom ? 'Mais ações (venda com NFC-e)' : 'Mais ações'}
        onMouseDown={manterFoco}
        onClick={evento => onAgir('menu', orcamento, evento.currentTarget)}
      >
        <Icone nome="mais" />
      </button>
    </td>
  );
}
