/*
 * Draws the waiting orders as a table and hands the id of a clicked row to the parent, which does
 * the pulling. useAosPoucos takes the whole list and returns the rows to draw now along with a
 * scroll handler, so that handler belongs on the div that holds the table.
 */
import type { PedidoListado } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import { useAosPoucos } from './aos-poucos';

interface PropsDavsEsperando {
  davs: PedidoListado[];
  onPuxar: (pedidoId: string) => void;
}

export function DavsEsperando({ davs, onPuxar }: PropsDavsEsperando) {
  const { desenhados, aoRolar } = useAosPoucos(davs);
  return (
    <div className="venda-lista venda-davs" onScroll={aoRolar}>
      <h2>DAVs esperando: clique no do cliente para puxar</h2>
      <table className="tabela">
        <thead>
          <tr>
            <th>DAV</th>
            <th>Cliente</th>
            <th>Vendedor</th>
            <th className="direita">Itens</th>
            <th className="direita">Total</th>
            <th className="direita">Há</th>
          </tr>
        </thead>
        <tbody>
          {desenhados.map(dav => (
            <tr key={dav.id} onClick={() => onPuxar(dav.id)}>
              <td className="forte">DAV {dav.numero}</td>
              <td>{dav.apelido || '-'}</td>
              <td className="quieto">{dav.operadorNome}</td>
              <td className="direita">{dav.quantidadeItens}</td>
              <td className="direita forte">{formatarReais(dav.totalCentavos)}</td>
              <td className="direita quieto">{idade(dav.idadeMinutos)}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}

/**
 * Whole hours, rounded down: 59 gives "59 min", 60 gives "1 h" and 119 still gives "1 h". There is
 * no larger unit, so two days show as "48 h".
 */
const idade = (minutos: number) => (minutos < 60 ? `${minutos} min` : `${Math.floor(minutos / 60)} h`);
