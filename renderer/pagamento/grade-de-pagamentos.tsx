/*
 * Draws the payments of a sale as a table and keeps the marked one in view. A row with a
 * pagamentoId belongs to a recorded payment, and a click on it marks that payment with all its
 * rows; a row without one is a preview and ignores clicks. The mark itself lives in the parent,
 * which receives the id through onMarcar.
 */
import { useLayoutEffect, useRef } from 'react';
import { formatarCentavos } from '../../compartilhado/dinheiro';
import { classes } from '../kit';
import type { LinhaDaGrade } from './linhas-da-grade';

interface PropsGradeDePagamentos {
  linhas: LinhaDaGrade[];
  /** Somebody still has to pick a form: an empty list says how. */
  semForma: boolean;
  marcadoId: string | null;
  onMarcar: (pagamentoId: string) => void;
}

export function GradeDePagamentos({ linhas, semForma, marcadoId, onMarcar }: PropsGradeDePagamentos) {
  const corpo = useRef<HTMLTableSectionElement>(null);
  // A payment in three instalments has three rows with the same id, and the last of them is the
  // one scrolled to. With nothing marked, null can match a preview row, so the effect tests
  // marcadoId first. With no match the index is -1, rows gives undefined and the scroll is
  // skipped.
  const marcada = linhas.findLastIndex(({ pagamentoId }) => pagamentoId === marcadoId);
  // A layout effect runs before the browser paints, so the table appears already scrolled.
  useLayoutEffect(() => {
    if (marcadoId) corpo.current?.rows[marcada]?.scrollIntoView?.({ block: 'nearest' });
  }, [marcadoId, marcada]);
  // This return has to stay below the hooks, because React needs them called in the same order at
  // every render.
  if (linhas.length === 0 && !semForma) return null;
  return (
    <section className="pagamento-grade">
      <h3>Pagamentos da venda</h3>
      {linhas.length === 0 ? (
        <p className="pagamento-nenhum">Digite o número da forma de pagamento na lista ao lado.</p>
      ) : (
        <div className="pagamento-rolagem">
          <table className="tabela">
            <thead>
              <tr>
                <th>Parcela</th>
                <th>Forma de pagamento</th>
                <th className="direita">Valor R$</th>
                <th className="direita">Valor pago R$</th>
                <th className="direita">Vencimento</th>
              </tr>
            </thead>
            <tbody ref={corpo}>
              {linhas.map(linha => (
                <Linha key={linha.chave} linha={linha} marcadoId={marcadoId} onMarcar={onMarcar} />
              ))}
            </tbody>
          </table>
        </div>
      )}
    </section>
  );
}

interface PropsLinha extends Pick<PropsGradeDePagamentos, 'marcadoId' | 'onMarcar'> {
  linha: LinhaDaGrade;
}

function Linha({ linha, marcadoId, onMarcar }: PropsLinha) {
  // On a preview row pagamentoId is null and equals an empty marcadoId, so the class for a marked
  // row also tests that there is an id.
  const { pagamentoId, pagoCentavos } = linha;
  return (
    <tr
      className={classes(!pagamentoId && 'previa', pagamentoId === marcadoId && pagamentoId && 'marcada')}
      onClick={() => pagamentoId && onMarcar(pagamentoId)}
    >
      <td className="pagamento-menor">{linha.parcela}</td>
      <td className="pagamento-nome">{linha.forma}</td>
      <td className="direita forte">{formatarCentavos(linha.valorCentavos)}</td>
      <td className="direita pagamento-menor">
        {pagoCentavos === null ? '-' : formatarCentavos(pagoCentavos)}
      </td>
      <td className="direita pagamento-menor">{linha.vencimento}</td>
    </tr>
  );
}
