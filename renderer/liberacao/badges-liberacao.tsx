/*
 * Draws up to three badges, one for each request in `estado` that is neither consumed nor
 * dismissed here. Requests with a final status are dismissed together after eight seconds, the
 * others stay. A dismissal hides the id in local state at once and is also passed on through
 * `onDispensar`.
 */
import { useEffect, useRef, useState } from 'react';
import type { EstadoLiberacao, PedidoLiberacao } from '../../compartilhado/api';
import { Etiqueta, manterFoco } from '../kit';
import {
  aparenciaDoStatusLiberacao,
  rotuloAcaoLiberacao,
  STATUS_FINAIS_LIBERACAO,
  textoDoPedidoLiberacao,
} from './textos-liberacao';
import './liberacao.css';

const DISPENSA_BADGE_LIBERACAO_MS = 8000;
const NO_MAXIMO = 3;

interface PropsBadgesLiberacao {
  estado: EstadoLiberacao;
  onDispensar: (pedidoId: string) => void;
  onAbrir: (pedido: PedidoLiberacao) => void;
}

/** The requests that are still alive, above the sale. */
export function BadgesLiberacao({ estado, onDispensar, onAbrir }: PropsBadgesLiberacao) {
  const [dispensados, setDispensados] = useState<ReadonlySet<string>>(new Set());
  const visiveis = estado.pedidos.filter(({ id, consumido }) => !consumido && !dispensados.has(id));
  // Joined into one string so that the effect compares it by value; a new array at each render
  // would restart the timer each time.
  const decididos = visiveis
    .filter(({ status }) => STATUS_FINAIS_LIBERACAO.includes(status))
    .map(({ id }) => id)
    .join(',');

  const dispensar = (ids: string[]) => {
    setDispensados(antes => new Set([...antes, ...ids]));
    for (const id of ids) onDispensar(id);
  };
  const dispensarAgora = useRef(dispensar);
  dispensarAgora.current = dispensar;
  useEffect(() => {
    if (decididos === '') return;
    const espera = setTimeout(
      () => dispensarAgora.current(decididos.split(',')),
      DISPENSA_BADGE_LIBERACAO_MS,
    );
    // One more decision within the wait restarts it for all: decided at 0 s and at 5 s, both go at
    // 13 s.
    return () => clearTimeout(espera);
  }, [decididos]);

  return visiveis
    .slice(0, NO_MAXIMO)
    .map(pedido => (
      <Etiqueta
        key={pedido.id}
        {...aparenciaDoStatusLiberacao(pedido.status)}
        titulo={textoDoPedidoLiberacao(pedido)}
        detalhe={rotuloAcaoLiberacao(pedido.acao)}
        tabIndex={-1}
        onMouseDown={manterFoco}
        onClick={() =>
          pedido.status === 'NEGADO' || pedido.status === 'CANCELADO'
            ? dispensar([pedido.id])
            : onAbrir(pedido)
        }
      />
    ));
}
