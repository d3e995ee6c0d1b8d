/*
 * Shows the saved orders as a table worked from the keyboard: the arrows move a mark, and other
 * keys hand the id of the marked order to the caller, which does the actual work. A scanned
 * receipt goes past the mark and looks its order up by number. When that number belongs to more
 * than one order, the table narrows to those and waits for a choice. Only the wanted position and
 * the scanned number are kept as state; rows and mark are derived from them on each render, so a
 * new list needs no reset.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import type { PedidoListado } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import { numeroDoCodigoDoPedido, pedidosDoNumero } from '../../compartilhado/pedido-codigo';
import { classes, manterFoco, Overlay, useTeclas } from '../kit';
import { useCodigoLido } from '../programa/codigo-lido';
import { useAosPoucos } from './aos-poucos';
import './perguntas.css';

interface PropsPedidosSalvos {
  pedidos: PedidoListado[];
  onRecuperar: (pedidoId: string) => void;
  onImprimir: (pedidoId: string) => void;
  onDescartar: (pedidoId: string) => void;
  onFechar: () => void;
}

export function PedidosSalvos(props: PropsPedidosSalvos) {
  // The wanted position may lie outside the list and is brought into range below: 5 with three
  // orders left marks row 2, and an empty list gives 0.
  const [posicao, setPosicao] = useState(0);
  // Set only when a scanned number fits several orders.
  const [numeroLido, setNumeroLido] = useState<number | null>(null);
  const doNumero = pedidosDoNumero(props.pedidos, numeroLido);
  // Once none of the narrowed orders is left, for example after they were discarded, the whole
  // list comes back.
  const pedidos = doNumero.length > 0 ? doNumero : props.pedidos;
  // The list gets shorter when an order is discarded.
  const destaque = Math.max(0, Math.min(posicao, pedidos.length - 1));
  // The index of a drawn row is compared with destaque, so the drawn rows have to be the leading
  // part of the list and reach as far as the mark.
  const { desenhados, aoRolar } = useAosPoucos(pedidos, destaque);
  const corpo = useRef<HTMLTableSectionElement>(null);
  const codigoLido = useCodigoLido();
  // Scrolls before the browser paints, and "nearest" moves nothing when the row is already in
  // view. The optional steps cover an empty list, which draws no table body.
  useLayoutEffect(() => {
    corpo.current?.rows[destaque]?.scrollIntoView({ block: 'nearest' });
  }, [destaque]);

  /** A scanned receipt means its own order, not the highlighted one. */
  const pedidoDoEnter = (codigo: string) => {
    // No scanned code means a plain Enter, which takes the marked order.
    if (codigo === '') return pedidos[destaque];
    const numero = numeroDoCodigoDoPedido(codigo);
    // Searches the full list, so another receipt can be scanned after the table was narrowed. A
    // code that fits no order yields undefined, and the Enter then does nothing instead of taking
    // the marked one.
    const [pedido, outro] = pedidosDoNumero(props.pedidos, numero);
    if (!outro) return pedido;
    // Only these are left to choose from.
    setNumeroLido(numero);
    // Without this the mark would keep its place from the longer list and could land on the last
    // of the few left.
    setPosicao(0);
    return undefined;
  };
  useTeclas(evento => {
    const { key, repeat, ctrlKey } = evento;
    // Called for each key and not just for Enter, because the digits of a code arrive one by one
    // before it.
    const codigo = codigoLido(evento);
    const pedido = key === 'Enter' ? pedidoDoEnter(codigo) : pedidos[destaque];
    // Both cases of P are listed, as Shift or Caps Lock changes the key. Keys that are not listed
    // give undefined and are reported as not handled.
    const agir = {
      Enter: props.onRecuperar,
      P: props.onImprimir,
      p: props.onImprimir,
      Delete: props.onDescartar,
    }[key];
    // Moving starts from the clamped mark, so the first arrow after the list got shorter already
    // takes effect. A stored -1, from the top row or an empty list, is brought back to 0 on the
    // next render.
    if (key === 'ArrowDown') setPosicao(Math.min(destaque + 1, pedidos.length - 1));
    else if (key === 'ArrowUp') setPosicao(destaque - 1);
    else if (!agir || ctrlKey) return false;
    else if (pedido && !repeat) agir(pedido.id);
    // Also reached by a held key or by one without an order: it counts as handled but triggers no
    // action.
    return true;
  });

  return (
    <Overlay
      titulo="Pedidos salvos e DAVs"
      aoFechar={props.onFechar}
      largura={1100}
      className="pedidos"
      inteiro
    >
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the list takes the focus, its rows are chosen with the arrows. */}
      <div className="pedidos-lista" tabIndex={0} onScroll={aoRolar}>
        {pedidos.length === 0 ? (
          <p className="pedidos-nenhum">Nenhum pedido salvo.</p>
        ) : (
          <table className="tabela" onMouseDown={manterFoco}>
            <thead>
              <tr>
                <th>Número</th>
                <th>Apelido</th>
                <th>Operador</th>
                <th>Terminal</th>
                <th className="direita">Itens</th>
                <th className="direita">Total</th>
                <th className="direita">Idade</th>
                <th>Situação</th>
              </tr>
            </thead>
            <tbody ref={corpo}>
              {desenhados.map((pedido, i) => (
                <tr
                  key={pedido.id}
                  className={classes(i === destaque && 'escolhida')}
                  aria-selected={i === destaque}
                  onClick={() => setPosicao(i)}
                >
                  <td className="forte">{nomeDoPedido(pedido)}</td>
                  <td className="destaque pedidos-nome">{pedido.apelido || '-'}</td>
                  <td className="quieto pedidos-nome">{pedido.operadorNome}</td>
                  <td className="quieto pedidos-nome">{pedido.terminalOrigemNome ?? '-'}</td>
                  <td className="direita">{pedido.quantidadeItens}</td>
                  <td className="direita forte">{formatarReais(pedido.totalCentavos)}</td>
                  <td className="direita quieto">{pedido.idadeMinutos} min</td>
                  <td className={pedido.status === 'EM_USO' ? 'pedidos-em-uso' : 'quieto'}>
                    {pedido.status === 'EM_USO' ? 'Em uso' : 'Salvo'}
                  </td>
                </tr>
              ))}
            </tbody>
          </table>
        )}
      </div>
      <footer className="pedidos-pe">
        Setas navegam, Enter recupera, P imprime, Del descarta, Esc fecha.
      </footer>
    </Overlay>
  );
}

/**
 * Number 50 from the counter that has expired reads "DAV 50 (vencido)"; with both marks, the one
 * for the server comes first.
 */
function nomeDoPedido({ origem, numero, remoto, vencido }: PedidoListado): string {
  const nome = origem === 'BALCAO' ? `DAV ${numero}` : String(numero);
  return `${nome}${remoto ? ' (servidor)' : ''}${vencido ? ' (vencido)' : ''}`;
}
