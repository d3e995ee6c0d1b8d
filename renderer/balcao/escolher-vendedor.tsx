/*
 * Lets the operator pick the seller of a quote from a list filtered by number or name. The focus
 * stays in the search field: typing filters, the arrows move the highlight, and Enter chooses the
 * highlighted row. The highlight is kept as an index and fitted to the filtered list on each
 * render, so it can't point past the end. A click only highlights; a double click chooses.
 */
import { type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react';
import type { Vendedor } from '../../compartilhado/api';
import { filtrarVendedores } from '../../compartilhado/vendedores';
import { Campo, classes, manterFoco, Overlay, Tecla, useSemEnterDobrado } from '../kit';
import '../venda/consulta.css';
import './overlays-balcao.css';

interface PropsEscolherVendedor {
  vendedores: Vendedor[];
  vendedorId: string | null;
  onFechar: () => void;
  onEscolher: (vendedor: Vendedor) => void;
}

export function EscolherVendedor({ vendedores, vendedorId, onFechar, onEscolher }: PropsEscolherVendedor) {
  const [digitado, setDigitado] = useState('');
  // Starts on the quote's present seller. When he isn't in the list `findIndex` gives -1, which is
  // raised to the first row.
  const [destaque, setDestaque] = useState(() =>
    Math.max(
      0,
      vendedores.findIndex(({ id }) => id === vendedorId),
    ),
  );
  const corpo = useRef<HTMLTableSectionElement>(null);
  const linhas = filtrarVendedores(vendedores, digitado);
  // Fits the highlight to the list: index 5 in a list of 3 becomes 2. An empty list gives -1 and
  // so no `vendedor`, which leaves Enter without effect.
  const marcada = Math.min(destaque, linhas.length - 1);
  const vendedor = linhas[marcada];
  useSemEnterDobrado(digitado === '');
  useLayoutEffect(() => {
    // Keeps the highlighted row in view, scrolling no more than needed. With an empty list there
    // is no such row and nothing happens.
    corpo.current?.rows[marcada]?.scrollIntoView({ block: 'nearest' });
  }, [marcada, digitado]);

  const mover = (evento: KeyboardEvent) => {
    // Keys other than the two arrows have no entry here and keep their normal effect in the field.
    const passo = { ArrowDown: 1, ArrowUp: -1 }[evento.key];
    if (!passo) return;
    evento.preventDefault();
    // Moves from the row actually highlighted, not from the stored index, which may lie beyond the
    // list. The ends hold: there is no jump from the last row to the first.
    setDestaque(Math.max(0, Math.min(marcada + passo, linhas.length - 1)));
  };
  return (
    <Overlay titulo="Vendedor do orçamento" aoFechar={onFechar} largura={560} className="consulta">
      <Campo
        className="consulta-termo"
        rotulo=""
        placeholder="Número ou nome do vendedor"
        aria-label="Número ou nome do vendedor"
        autoFocus
        data-sem-codigo={vendedor ? undefined : true}
        valor={digitado}
        aoMudar={texto => {
          // Each change of the text puts the highlight back on the first match, so typing a number
          // and Enter takes the top row.
          setDigitado(texto);
          setDestaque(0);
        }}
        aoEnter={() => vendedor && onEscolher(vendedor)}
        onKeyDown={mover}
      />
      {linhas.length > 0 ? (
        <section className="consulta-lista" aria-label="Vendedores" tabIndex={-1} onMouseDown={manterFoco}>
          <table className="tabela balcao-vendedores">
            <thead>
              <tr>
                <th>Número</th>
                <th>Vendedor</th>
              </tr>
            </thead>
            <tbody ref={corpo}>
              {linhas.map((linha, i) => (
                <tr
                  key={linha.id}
                  className={classes(linha === vendedor && 'escolhida')}
                  aria-selected={linha === vendedor}
                  onClick={() => setDestaque(i)}
                  onDoubleClick={() => onEscolher(linha)}
                >
                  <td className="forte">{linha.codigo}</td>
                  <td className="destaque">{linha.nome}</td>
                </tr>
              ))}
            </tbody>
          </table>
        </section>
      ) : (
        <p className="consulta-vazia">Nenhum vendedor com "{digitado}".</p>
      )}
      <p className="balcao-dica">
        Digite o número ou o nome, escolha com as setas e tecle <Tecla>Enter</Tecla>. <br />
        <Tecla>Esc</Tecla> volta sem criar o orçamento.
      </p>
    </Overlay>
  );
}
