/*
 * Composes the payment of a quote from one or more forms, each with a value and perhaps
 * instalments. The entries and their rules live in `useFormasDoDav`; this screen sends keys and
 * clicks to it and draws the list of forms, the fields, the grid and the totals from what it
 * returns. An entry goes from number to value, then to instalments if the form allows a choice,
 * and ends as a line of the grid. What is still being typed on credit appears there as a preview.
 * While the customer search is open, the keys here are off.
 */
import { useLayoutEffect, useRef } from 'react';
import { formatarCentavos, formatarReais } from '../../compartilhado/dinheiro';
import { Botao, Campo, classes, Dado, Faixa, Overlay, Tecla, useTeclas } from '../kit';
import { pedeCliente } from '../pagamento/formas';
import { ListaDeFormas } from '../pagamento/lista-de-formas';
import { TotaisDoPagamento } from '../pagamento/totais-do-pagamento';
import { linhasParcelasDav, type ParcelaDoDav, parcelasDaForma } from './parcelas-do-dav';
import { type PropsFormasDoDav, useFormasDoDav } from './use-formas-do-dav';
import '../pagamento/tela-finalizacao.css';
import './overlays-balcao.css';

/**
 * Drops whatever is not a digit, so the number and instalment fields can't hold signs, letters or
 * spaces.
 */
const soDigitos = (texto: string) => texto.replace(/\D/g, '');

interface PropsOverlayFormaPagamentoDav extends PropsFormasDoDav {
  avisoFormaPagamento: string | null;
  clienteLimiteDisponivelCentavos: number | null;
  /** The customer search lies over it, and has the keys. */
  buscandoCliente: boolean;
  onPedirCliente: () => void;
  onFechar: () => void;
}

export function OverlayFormaPagamentoDav(props: PropsOverlayFormaPagamentoDav) {
  const { finalizadoras, buscandoCliente, totalCentavos, clienteLimiteDisponivelCentavos: limite } = props;
  const f = useFormasDoDav(props);
  const { forma, linhas, linhaMarcada, digitando, conferindo, restanteCentavos } = f;

  // Remembers whether the customer search was open on the last run of the effect. Only its closing
  // brings the focus back to the number; without this the effect would also ask for it when the
  // screen first opens.
  const buscava = useRef(false);
  useLayoutEffect(() => {
    if (buscava.current && !buscandoCliente) f.focar('numero');
    buscava.current = buscandoCliente;
  }, [buscandoCliente]);

  // Shares out the keys of the whole screen by where the focus is. True marks a key as dealt with
  // here, and false leaves it to the field or to others.
  useTeclas(evento => {
    const { key, target, altKey, ctrlKey, repeat } = evento;
    // A key event's target need not be an element, and `closest` and `matches` exist only on
    // elements; the body stands in.
    const alvo = target instanceof Element ? target : document.body;
    const naGrade = alvo.closest('.dav-grade') !== null;
    const passo = { ArrowDown: 1, ArrowUp: -1 }[key];
    if (ctrlKey) return false;
    // A digit pressed outside the fields begins a new number. The answer is false, so the digit
    // itself is not claimed here.
    if (/^[0-9]$/.test(key) && !alvo.matches('input')) {
      f.digitarNoNumero();
      return false;
    }
    // Arrows mean three things. With Alt they go to the grid, if it has lines; inside the grid
    // they move the marked line; elsewhere they change the form, except in the value and
    // instalment fields.
    if (passo && altKey) {
      if (linhas.length > 0) f.focar('grade');
    } else if (passo && naGrade) f.marcarLinha(linhaMarcada + passo);
    else if (passo && !alvo.matches('[data-do-valor]')) f.mover(passo);
    else if (key === 'Enter' && naGrade) {
      // A held Enter is swallowed. Otherwise the press that brought the focus here could go on to
      // confirm the payment.
      if (repeat) return true;
      // Enter in the grid confirms only when nothing is left to pay; until then it returns to the
      // number for the next form.
      if (restanteCentavos === 0) void f.confirmar();
      else f.focar('numero');
    } else {
      // The lookup gives undefined for other keys, which are then left alone.
      const acao = { F10: f.confirmar, F3: f.remover, Delete: f.remover, F8: props.onPedirCliente }[key];
      if (!acao) return false;
      // While a confirmation is being checked, or on a held key, the shortcut is still claimed but
      // does nothing. This keeps lines from being removed under a running check.
      if (!repeat && !conferindo) void acao();
    }
    return true;
  }, !buscandoCliente);

  // Sums what counts against the customer's limit: lines of type PRAZO and lines whose form asks
  // for a customer. With 3000 on credit and 2000 in a form that is neither, the sum is 3000. It
  // only drives the warning below and blocks nothing here.
  const aPrazoCentavos = linhas
    .filter(linha => {
      // May find nothing; the line then counts by its type alone.
      const daLinha = finalizadoras.find(({ id }) => id === linha.finalizadoraId);
      return linha.tipo === 'PRAZO' || (daLinha && pedeCliente(daLinha));
    })
    .reduce((soma, { valorCentavos }) => soma + valorCentavos, 0);
  // Forms are numbered from 1 in the order of the list, so the third one is 3. 0 means that no
  // form is chosen.
  const numeroDaForma = forma ? finalizadoras.indexOf(forma) + 1 : 0;
  // Previews the instalments of the line being typed, for credit only. Its line number of -1 lies
  // outside the indexes of the real lines.
  const previa = f.linhaDigitada?.tipo === 'PRAZO' ? parcelasDaForma(f.linhaDigitada, -1, numeroDaForma) : [];
  // The instalment field can be typed in only while a value is being entered and the form allows a
  // choice. When `f.fixa` holds, the count is just shown. The amount beside it is rounded down:
  // 1000 centavos in 3 instalments shows 333.
  const podeParcelar = digitando && f.parcelavel;

  return (
    <Overlay
      titulo="Forma de pagamento do orçamento"
      aoFechar={props.onFechar}
      escFecha={!buscandoCliente}
      largura={1080}
      inteiro
      className="dav"
    >
      <ListaDeFormas
        titulo="Selecione"
        parada={conferindo}
        finalizadoras={finalizadoras}
        ativa={forma}
        escolhida
        onPegar={escolhida => f.marcar(finalizadoras.indexOf(escolhida))}
      />
      <div className="dav-trabalho">
        <div className="dav-campos">
          <Campo
            ref={f.campo('numero')}
            rotulo="Nº"
            aria-label="Número da forma de pagamento"
            medida="grande"
            inputMode="numeric"
            data-sem-codigo
            autoFocus
            substituir
            valor={f.numero}
            aoMudar={texto => f.digitarNumero(soDigitos(texto))}
            aoEnter={f.pedirValor}
            onKeyDown={evento => {
              // Tab does the same as Enter here, because the value field is disabled until
              // `pedirValor` opens the entry. Shift+Tab keeps its normal way back.
              if (evento.key !== 'Tab' || evento.shiftKey) return;
              evento.preventDefault();
              f.pedirValor();
            }}
          />
          <Dado rotulo="Forma" medida="grande">
            <span className="dav-nome">{forma?.nome}</span>
          </Dado>
          <Campo
            ref={f.campo('valor')}
            rotulo="Valor"
            medida="grande"
            direita
            className="dav-valor"
            inputMode="decimal"
            data-do-valor
            disabled={!digitando}
            valor={digitando ? f.valor : ''}
            aoMudar={f.setValor}
            aoEnter={() => (f.parcelavel && !f.fixa ? f.focar('parcelas') : f.adicionar())}
            fim={!digitando && forma && !f.faltaCliente && restanteCentavos > 0 && <Tecla>Enter</Tecla>}
          />
          {podeParcelar && !f.fixa ? (
            <Campo
              ref={f.campo('parcelas')}
              rotulo="Parcelas"
              aria-label="Número de parcelas"
              medida="grande"
              direita
              inputMode="numeric"
              maxLength={2}
              data-do-valor
              valor={f.parcelas}
              aoMudar={texto => f.setParcelas(soDigitos(texto))}
              aoEnter={f.adicionar}
            />
          ) : (
            <Dado rotulo="Parcelas" medida="grande" direita>
              {podeParcelar ? f.quantas : 1}
            </Dado>
          )}
          <Dado rotulo="Valor da parcela" medida="grande" direita>
            {f.valorCentavos > 0 && formatarCentavos(Math.floor(f.valorCentavos / (f.quantas || 1)))}
          </Dado>
        </div>
        <GradeDoPagamento
          parcelas={linhasParcelasDav(linhas, finalizadoras)}
          previa={previa}
          linhaMarcada={linhaMarcada}
          onMarcar={linha => {
            // Marks the line and then moves the focus to the grid, so the arrows go on from the
            // clicked line.
            f.marcarLinha(linha);
            f.focar('grade');
          }}
          campo={f.campo('grade')}
        />
        <div className="dav-avisos">
          {f.faltaCliente && (
            <Faixa tom="alerta" role="status">
              Esta forma exige cliente. <Tecla>F8</Tecla>
            </Faixa>
          )}
          {props.avisoFormaPagamento && linhas.length === 0 && (
            <Faixa tom="alerta" role="status">
              {props.avisoFormaPagamento}
            </Faixa>
          )}
          {f.erro && (
            <Faixa tom="erro" role="alert">
              {f.erro}
            </Faixa>
          )}
          {limite !== null && aPrazoCentavos > limite && (
            <Faixa tom="alerta" role="status">
              Parte a prazo acima do limite: ao confirmar, o fiscal precisa liberar.
            </Faixa>
          )}
        </div>
      </div>
      <footer>
        <TotaisDoPagamento
          totalCentavos={totalCentavos}
          recebidoCentavos={totalCentavos - restanteCentavos}
          restanteCentavos={restanteCentavos}
        />
        <div className="dav-botoes">
          {digitando && (
            <Botao tipo="primario" tecla="Enter" semFoco disabled={conferindo} onClick={f.adicionar}>
              Adicionar
            </Botao>
          )}
          <Botao
            ref={f.campo('confirmar')}
            className="dav-confirmar"
            tipo={!digitando && linhas.length > 0 && restanteCentavos === 0 ? 'primario' : undefined}
            tecla={conferindo ? undefined : 'Enter/F10'}
            disabled={conferindo}
            onClick={f.confirmar}
          >
            {conferindo ? 'Conferindo...' : 'Confirmar'}
          </Botao>
          <Botao tecla="Del/F3" disabled={conferindo || linhas.length === 0} onClick={f.remover}>
            Remover
          </Botao>
          <Botao tecla="Esc" onClick={props.onFechar}>
            Voltar
          </Botao>
        </div>
      </footer>
    </Overlay>
  );
}

/**
 * `linhaMarcada` and `onMarcar` speak of payment lines, not table rows: a line in 3 instalments
 * fills 3 rows. `campo` registers the grid as a place that `f.focar` can reach.
 */
interface PropsGrade {
  parcelas: ParcelaDoDav[];
  previa: ParcelaDoDav[];
  linhaMarcada: number;
  onMarcar: (linha: number) => void;
  campo: (elemento: HTMLElement | null) => void;
}

/** All instalments of a line are marked together: "Remover" takes them all. */
function GradeDoPagamento({ parcelas, previa, linhaMarcada, onMarcar, campo }: PropsGrade) {
  const tabela = useRef<HTMLTableElement>(null);
  // What is being typed comes last, and is looked at first.
  const aVer = previa.length > 0 ? -1 : parcelas.findLastIndex(({ linha }) => linha === linhaMarcada);
  useLayoutEffect(() => {
    // The index counts in `parcelas` yet is used on the table's rows. That works as long as the
    // first body has one row per instalment, in the same order, and the preview follows it.
    [...(tabela.current?.querySelectorAll('tbody > tr') ?? [])]
      .at(aVer)
      ?.scrollIntoView({ block: 'nearest' });
  }, [aVer, previa.length]);
  // Draws a row of either body. Preview rows can't be marked or clicked, since they are not yet
  // lines of the payment.
  const linhaDaTabela = (parcela: ParcelaDoDav, daPrevia: boolean) => (
    <tr
      key={`${parcela.linha} ${parcela.parcela}`}
      className={classes(!daPrevia && parcela.linha === linhaMarcada && 'marcada')}
      aria-selected={!daPrevia && parcela.linha === linhaMarcada}
      onClick={daPrevia ? undefined : () => onMarcar(parcela.linha)}
    >
      <td className="quieto">{parcela.numeroDaForma}</td>
      <td className="dav-nome">{parcela.forma}</td>
      <td className="quieto">{parcela.parcela}</td>
      <td className="direita forte">{formatarReais(parcela.valorCentavos)}</td>
      <td className="direita quieto">{parcela.vencimento}</td>
    </tr>
  );
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrows choose a line here.
    <section ref={campo} className="dav-grade" aria-label="Formas combinadas no DAV" tabIndex={0}>
      <table ref={tabela} className="tabela">
        <thead>
          <tr>
            <th>Nº</th>
            <th>Forma</th>
            <th>Parcela</th>
            <th className="direita">Valor da parcela</th>
            <th className="direita">Vencimento</th>
          </tr>
        </thead>
        <tbody>{parcelas.map(parcela => linhaDaTabela(parcela, false))}</tbody>
        {previa.length > 0 && (
          <tbody className="dav-previa">{previa.map(parcela => linhaDaTabela(parcela, true))}</tbody>
        )}
      </table>
    </section>
  );
}
