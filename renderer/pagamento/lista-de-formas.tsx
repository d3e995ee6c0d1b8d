/*
 * Lists the payment forms as numbered buttons, with a short note under the name where there is
 * one, and passes the clicked form to onPegar. The form in ativa is highlighted and scrolled into
 * view, and escolhida adds the check mark, which tells a chosen form from one whose number is only
 * typed. The buttons are out of the tab order.
 */
import { useLayoutEffect, useRef } from 'react';
import type { Finalizadora } from '../../compartilhado/api';
import { INTERVALO_PADRAO_DIAS } from '../../compartilhado/prazo-fixo';
import { classes, Icone, manterFoco } from '../kit';
import { pedeCliente, temPrazoFixo } from './formas';

interface PropsListaDeFormas {
  titulo?: string;
  parada?: boolean;
  finalizadoras: Finalizadora[];
  /** The chosen form, or the one whose number is typed. */
  ativa: Finalizadora | null;
  escolhida: boolean;
  onPegar: (forma: Finalizadora) => void;
}

function detalheDaForma(forma: Finalizadora): string | null {
  // This test has to come first, because a form with a fixed term also satisfies pedeCliente and
  // would lose its terms to the other note. Three instalments, with 30 days to the first and 15
  // between them, read '3x, 30 dias / 15 dias'; a single one reads '1x, 30 dias'.
  if (temPrazoFixo(forma)) {
    const parcelas = forma.parcelas ?? 1;
    const intervalo = parcelas > 1 ? ` / ${forma.intervaloDias ?? INTERVALO_PADRAO_DIAS} dias` : '';
    return `${parcelas}x, ${forma.prazoDias} dias${intervalo}`;
  }
  return pedeCliente(forma) ? 'Exige cliente' : null;
}

export function ListaDeFormas(props: PropsListaDeFormas) {
  const { titulo = 'Formas', parada, finalizadoras, ativa, escolhida, onPegar } = props;
  // The ref goes to the button whose form is the very object in ativa. The parent must therefore
  // pass an element of finalizadoras: a copy with the same id would be neither highlighted nor
  // scrolled to.
  const cartaoAtivo = useRef<HTMLButtonElement>(null);
  useLayoutEffect(() => {
    if (ativa) cartaoAtivo.current?.scrollIntoView?.({ block: 'nearest' });
  }, [ativa]);
  return (
    <section className="pagamento-formas">
      <h3>{titulo}</h3>
      <ol>
        {finalizadoras.map((forma, i) => {
          const detalhe = detalheDaForma(forma);
          return (
            <li key={forma.id}>
              <button
                type="button"
                ref={forma === ativa ? cartaoAtivo : undefined}
                className={classes('pagamento-forma', forma === ativa && 'ativa')}
                aria-pressed={forma === ativa && escolhida}
                disabled={parada}
                tabIndex={-1}
                onMouseDown={manterFoco}
                onClick={() => onPegar(forma)}
              >
                <span className="numero">{i + 1}</span>
                <span className="nome">
                  <strong>{forma.nome}</strong>
                  {detalhe && <small>{detalhe}</small>}
                </span>
                {forma === ativa && escolhida && <Icone nome="certo" />}
              </button>
            </li>
          );
        })}
      </ol>
    </section>
  );
}
