/*
 * The bar that filters the list of quotes by text, two dates and situations. Text and dates are
 * drafts in local state, while the situations are read from the applied filter. Button, Enter, the
 * situations panel and the parent's `confirmar` all go through one function, which sends the four
 * values together.
 */
import { type Ref, useImperativeHandle, useState } from 'react';
import type { ContagensOrcamentos } from '../../compartilhado/api';
import { Botao, Campo, CampoData, Tecla } from '../kit';
import { FiltroSituacao } from './filtro-situacao';
import type { FiltroDaLista } from './use-lista';
import './filtro.css';

interface PropsFiltro {
  campoDeBusca: Ref<HTMLInputElement>;
  /** As the button does; `depois` runs once the list is there. */
  confirmar: Ref<(depois: () => void) => void>;
  aplicado: FiltroDaLista;
  contagens: ContagensOrcamentos | undefined;
  onDigitarBusca: () => void;
  onFiltrar: (filtro: FiltroDaLista, depois?: () => void) => void;
  onSituacoesAbertas: (abertas: boolean) => void;
}

/** What is typed counts once it is submitted, or together with the situations when those are applied. */
export function FiltroDeOrcamentos(props: PropsFiltro) {
  const { aplicado, onFiltrar } = props;
  // The applied filter is read only on the first render; a later change to it doesn't rewrite
  // these drafts.
  const [busca, setBusca] = useState(aplicado.busca);
  const [dataInicial, setDataInicial] = useState(aplicado.dataInicial);
  const [dataFinal, setDataFinal] = useState(aplicado.dataFinal);
  // An undefined first argument falls back to the applied situations, which the handle below
  // relies on to pass only `depois`.
  const filtrar = (situacoes = aplicado.situacoes, depois?: () => void) =>
    onFiltrar({ busca, dataInicial, dataFinal, situacoes }, depois);
  // Takes no argument, so that a click's event is not mistaken for the situations.
  const enviar = () => filtrar();
  // Without a list of dependencies the handle is renewed on each render, so the parent submits
  // what is typed now and not an older draft.
  useImperativeHandle(props.confirmar, () => depois => filtrar(undefined, depois));
  return (
    <div className="orcamentos-filtro">
      <div className="orcamentos-busca">
        <Campo
          ref={props.campoDeBusca}
          rotulo="Buscar"
          medida="denso"
          placeholder="Digite o número do orçamento, nome do cliente ou CPF/CNPJ"
          valor={busca}
          aoMudar={texto => {
            setBusca(texto);
            props.onDigitarBusca();
          }}
          aoEnter={enviar}
        />
        <Tecla>F8</Tecla>
      </div>
      <CampoData
        rotulo="Data inicial"
        medida="denso"
        opcional
        valor={dataInicial ?? ''}
        aoMudar={setDataInicial}
        aoEnter={enviar}
      />
      <CampoData
        rotulo="Data final"
        medida="denso"
        opcional
        valor={dataFinal ?? ''}
        aoMudar={setDataFinal}
        aoEnter={enviar}
      />
      <FiltroSituacao
        situacoes={aplicado.situacoes}
        contagens={props.contagens}
        onAplicar={situacoes => filtrar(situacoes)}
        onAberto={props.onSituacoesAbertas}
      />
      <Botao onClick={enviar}>Filtrar</Botao>
    </div>
  );
}
