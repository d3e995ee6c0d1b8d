/*
 * Draws the table of notes with its counters, a tick box per row and one for all. The choice and
 * the ticks belong to the parent: clicks go out through two callbacks and come back as props. The
 * section takes the focus when it mounts, and the chosen row is scrolled into view when its
 * position changes. Rows are memoised, so what is passed to them decides how much is redrawn.
 */
import { memo, useLayoutEffect, useRef } from 'react';
import type { NotaUi } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import { formatarNumeroNfce, formatarSerieNfce } from '../../compartilhado/fiscal/apresentacao';
import { dataHoraCurta } from '../../compartilhado/tempo';
import { classes, manterFoco, Selo } from '../kit';
import { envioDaNota, seloDaNota, tipoDeContingencia } from './textos';

interface PropsListaDeNotas {
  notas: NotaUi[];
  /**
   * Must be one of the objects in the list, not a copy: both its position and the highlight are
   * found by identity.
   */
  escolhida: NotaUi | null;
  marcadas: ReadonlySet<string>;
  aoEscolher: (id: string) => void;
  /**
   * Sets the given ids to one state instead of toggling each, so the header box and a single row
   * can share it.
   */
  aoMarcar: (ids: string[], sim: boolean) => void;
}

/**
 * Takes the boxes out of the Tab order. Otherwise each row would add a stop between the list and
 * the buttons after it.
 */
const MARCA = { type: 'checkbox', tabIndex: -1 } as const;

/** One stop of the Tab key: the arrows choose a note, and the space bar ticks it. */
export function ListaDeNotas(props: PropsListaDeNotas) {
  const { notas, escolhida, marcadas, aoEscolher, aoMarcar } = props;
  const lista = useRef<HTMLDivElement>(null);
  const corpo = useRef<HTMLTableSectionElement>(null);
  // With no choice, or one that the filters have removed, this is -1, no row is found and nothing
  // scrolls.
  const posicao = escolhida ? notas.indexOf(escolhida) : -1;
  // The empty dependency list makes this run on mount only, so later renders don't pull the focus
  // back from a filter or a button.
  useLayoutEffect(() => lista.current?.focus(), []);
  useLayoutEffect(() => {
    // The ref is on the table body, so row 0 is the first note and not the header. With "nearest"
    // a row already in view doesn't move, and the last optional call covers environments without
    // scrollIntoView.
    corpo.current?.rows[posicao]?.scrollIntoView?.({ block: 'nearest' });
  }, [posicao]);

  const ids = notas.map(({ id }) => id);
  // The length check is needed because every() is true for an empty array. With 3 of 5 notes
  // ticked this is false, so a click on the header ticks all 5, and the next one clears them.
  const todas = notas.length > 0 && ids.every(id => marcadas.has(id));
  return (
    <>
      <Resumo notas={notas} />
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the list takes the focus, its rows are chosen with the arrows. */}
      <section ref={lista} className="notas-lista" tabIndex={0} aria-label="NFC-e">
        {notas.length === 0 ? (
          <p className="notas-nenhuma">Nenhuma NFC-e encontrada com os filtros informados.</p>
        ) : (
          <table className="tabela longa">
            <thead>
              <tr>
                <th className="marcar">
                  <input
                    {...MARCA}
                    aria-label="Selecionar todas as notas listadas"
                    checked={todas}
                    onMouseDown={manterFoco}
                    onChange={() => aoMarcar(ids, !todas)}
                  />
                </th>
                <th>Nº da venda</th>
                <th className="numero">Nº NFC-e</th>
                <th className="serie">Série</th>
                <th>Emissão</th>
                <th className="direita">Valor (R$)</th>
                <th>Tipo de Contingência</th>
                <th>Situação</th>
                <th>Envio</th>
              </tr>
            </thead>
            <tbody ref={corpo}>
              {notas.map(nota => (
                <LinhaDaNota
                  key={nota.id}
                  nota={nota}
                  marcada={marcadas.has(nota.id)}
                  escolhida={nota === escolhida}
                  aoEscolher={aoEscolher}
                  aoMarcar={aoMarcar}
                />
              ))}
            </tbody>
          </table>
        )}
      </section>
    </>
  );
}

/**
 * The row gets two booleans and not the whole set or the chosen note: moving the choice then
 * changes the props of two rows only. The callbacks must keep their identity between renders, or
 * the memo would redraw every row.
 */
interface PropsDaLinha extends Pick<PropsListaDeNotas, 'aoEscolher' | 'aoMarcar'> {
  nota: NotaUi;
  marcada: boolean;
  escolhida: boolean;
}

/** After days without a link there are thousands: a key must draw no more than the rows that it changes. */
const LinhaDaNota = memo(function LinhaDaNota({
  nota,
  marcada,
  escolhida,
  aoEscolher,
  aoMarcar,
}: PropsDaLinha) {
  // A click anywhere on the row chooses the note, except in the tick cell, which stops the event
  // so that ticking doesn't move the choice. The currency sign is cut from the value because the
  // column header already has it: "R$ 12,50" shows as "12,50".
  return (
    <tr
      className={classes(marcada && 'marcada', escolhida && 'escolhida')}
      aria-selected={escolhida}
      onClick={() => aoEscolher(nota.id)}
    >
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: the space bar ticks the chosen note. */}
      <td className="marcar" onClick={evento => evento.stopPropagation()}>
        <input
          {...MARCA}
          aria-label={`Selecionar NFC-e ${formatarNumeroNfce(nota.numero)}`}
          checked={marcada}
          onMouseDown={manterFoco}
          onChange={() => aoMarcar([nota.id], !marcada)}
        />
      </td>
      <td>{nota.numeroVenda ?? '-'}</td>
      <td className="destaque numero">{formatarNumeroNfce(nota.numero)}</td>
      <td className="quieto serie">{formatarSerieNfce(nota.serie)}</td>
      <td className="quieto">{dataHoraCurta(nota.emitidaEm)}</td>
      <td className="direita forte">{formatarReais(nota.valorCentavos).replace(/^R\$\s*/, '')}</td>
      <td>{tipoDeContingencia(nota)}</td>
      <td>
        <Selo {...seloDaNota(nota)} />
      </td>
      <td className="quieto">{envioDaNota(nota)}</td>
    </tr>
  );
});

function Resumo({ notas }: { notas: NotaUi[] }) {
  // Accepts several statuses, so that one counter can cover a group such as rejected and denied.
  const quantas = (...status: NotaUi['status'][]) =>
    notas.filter(nota => status.includes(nota.status)).length;
  // Cancelled notes have no counter of their own but are in the total: with 10 notes, 2 of them
  // cancelled, the first four add up to 8. All are taken from the notes passed in, so they follow
  // the list below them.
  const contadores = [
    ['Em Contingência', quantas('CONTINGENCIA_PENDENTE')],
    ['Transmitidas', quantas('AUTORIZADA')],
    ['Aguardando Retorno', quantas('ENVIADA_SEM_RESPOSTA', 'EM_FILA')],
    ['Falha na Transmissão', quantas('REJEITADA', 'DENEGADA')],
    ['Total no Período', notas.length],
  ] as const;
  return (
    <header className="notas-resumo">
      <h3>NFC-e ({notas.length} registros)</h3>
      <dl aria-label="Resumo do Período">
        {contadores.map(([rotulo, valor]) => (
          <div key={rotulo}>
            <dt>{rotulo}</dt> <dd>{valor}</dd>
          </div>
        ))}
      </dl>
    </header>
  );
}
