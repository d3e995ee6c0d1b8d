/*
 * Shows the summary of the current shift and lets the operator print it, close the cash or look up
 * an earlier shift. An earlier summary, once loaded, covers the current one without replacing it,
 * and it also changes what printing does and hides the closing button. One busy state covers
 * printing and closing, so they do not overlap. Loading an earlier shift is guarded separately by
 * a counter that discards late answers.
 */
import { useEffect, useRef, useState } from 'react';
import type { ResumoComMovimentos } from '../../compartilhado/api';
import { dataHoraCurta } from '../../compartilhado/tempo';
import { Acoes, Botao, Faixa, Icone, Overlay, type Tom, useSemEnterDobrado } from '../kit';
import { type Resultado, usePrograma } from '../programa/programa';
import { PesquisaCaixasAnteriores } from './caixas-anteriores';
import { QuadroDoResumo } from './quadro-resumo';
import './resumo-fechamento.css';

interface PropsOverlayResumoFechamento {
  resumo: ResumoComMovimentos;
  /**
   * Null means the print was accepted, and a text is the reason to show. The same holds for the
   * reprint.
   */
  onImprimir: () => Resultado;
  onReimprimirFechamento: (sessaoId: string) => Resultado;
  /** An open count closes the cash at once: nothing else can be pressed until it is answered. */
  onFecharCaixa: () => unknown;
  onCancelar: () => void;
}

interface Mensagem {
  tom: Tom;
  texto: string;
}

export function OverlayResumoFechamento(props: PropsOverlayResumoFechamento) {
  const { resumo, onImprimir, onReimprimirFechamento, onFecharCaixa, onCancelar } = props;
  const { pdv } = usePrograma();
  // Null means the current shift is shown. The id is kept beside the summary because the reprint
  // asks for it.
  const [anterior, setAnterior] = useState<{ id: string; resumo: ResumoComMovimentos } | null>(null);
  const [mensagem, setMensagem] = useState<Mensagem | null>(null);
  const [ocupado, setOcupado] = useState<'imprimindo' | 'fechando' | null>(null);
  const [pesquisaAberta, setPesquisaAberta] = useState(false);
  const [carregando, setCarregando] = useState(false);
  // Number of the latest request. Closing the search or leaving the screen raises it too, so an
  // answer that arrives afterwards no longer matches.
  const geracao = useRef(0);
  const botaoAnteriores = useRef<HTMLButtonElement>(null);
  const mostrado = anterior?.resumo ?? resumo;
  useSemEnterDobrado();

  useEffect(
    () => () => {
      // Runs only on unmount, so a load still under way does not touch the state of a closed
      // screen.
      geracao.current++;
    },
    [],
  );

  const fecharPesquisa = () => {
    // Abandons a load in progress. Without this its answer would swap the summary after the search
    // was closed.
    geracao.current++;
    setCarregando(false);
    setPesquisaAberta(false);
    botaoAnteriores.current?.focus();
  };

  const mostrarAnterior = async (id: string) => {
    // If shift A takes 1 and shift B then takes 2, a late answer for A finds 1 against 2 and is
    // dropped.
    const minha = ++geracao.current;
    setCarregando(true);
    setMensagem(null);
    const resposta = await pdv.caixa
      .resumoFechamento(id)
      .catch(() => ({ ok: false, erro: 'Não foi possível carregar o caixa anterior.' }) as const);
    // Has to come before the loading flag is cleared, since that flag may already belong to a
    // newer request.
    if (minha !== geracao.current) return;
    setCarregando(false);
    // After a failure the search stays open and the summary on screen does not change, so another
    // shift can be picked.
    if (!resposta.ok) return setMensagem({ tom: 'erro', texto: resposta.erro });
    setAnterior({ id, resumo: resposta.dados });
    setPesquisaAberta(false);
    botaoAnteriores.current?.focus();
  };

  const imprimir = async () => {
    setOcupado('imprimindo');
    // A rejected print becomes a message like a refusal, so the busy state is cleared in both
    // cases.
    const recusa = await (anterior ? onReimprimirFechamento(anterior.id) : onImprimir()).catch(
      () => 'Não foi possível imprimir o resumo.',
    );
    setOcupado(null);
    setMensagem(
      recusa === null
        ? { tom: 'sucesso', texto: 'Resumo enviado para a impressora.' }
        : { tom: 'erro', texto: recusa },
    );
  };

  const fecharCaixa = async () => {
    setOcupado('fechando');
    // The await works whether the callback returns a promise or nothing. The buttons stay disabled
    // until it settles.
    await onFecharCaixa();
    setOcupado(null);
  };

  const sair = () => {
    // The first close request only dismisses the search, and the next one leaves the screen.
    // During the closing of the cash it does nothing, while printing does not hold the operator
    // back.
    if (pesquisaAberta) fecharPesquisa();
    else if (ocupado !== 'fechando') onCancelar();
  };

  return (
    <Overlay
      titulo="Resumo de caixa"
      largura={880}
      className="resumo-caixa"
      aoFechar={sair}
      acaoCabecalho={
        <Botao
          ref={botaoAnteriores}
          baixo
          disabled={ocupado !== null}
          aria-expanded={pesquisaAberta}
          onClick={() => (pesquisaAberta ? fecharPesquisa() : setPesquisaAberta(true))}
        >
          <Icone nome="funil" tamanho={20} /> Caixas anteriores
        </Botao>
      }
    >
      {pesquisaAberta && (
        <PesquisaCaixasAnteriores
          carregandoResumo={carregando}
          onEscolher={mostrarAnterior}
          onFechar={fecharPesquisa}
        />
      )}
      {anterior && (
        <Faixa className="resumo-anterior">
          <span>
            Visualizando caixa anterior: {dataHoraCurta(mostrado.abertoEm)} a{' '}
            {dataHoraCurta(mostrado.fechamentoEm)} - {mostrado.operadorNome}
          </span>
          <Botao
            baixo
            disabled={ocupado !== null || carregando}
            onClick={() => {
              // The current summary is still in the props, so going back needs no new request. The
              // message is cleared because it spoke of the earlier shift.
              setAnterior(null);
              setMensagem(null);
              botaoAnteriores.current?.focus();
            }}
          >
            Voltar ao caixa atual
          </Botao>
        </Faixa>
      )}
      <QuadroDoResumo resumo={mostrado} />
      <Acoes>
        {mensagem && (
          <Faixa tom={mensagem.tom} role="status">
            {mensagem.texto}
          </Faixa>
        )}
        {!anterior && (
          <Botao tipo="primario" largo disabled={pesquisaAberta || ocupado !== null} onClick={fecharCaixa}>
            {ocupado === 'fechando' ? 'Fechando o caixa...' : 'Fechar caixa'}
          </Botao>
        )}
        <Botao largo={anterior !== null} disabled={pesquisaAberta || ocupado !== null} onClick={imprimir}>
          {ocupado === 'imprimindo' ? 'Imprimindo...' : 'Imprimir'}
        </Botao>
        <Botao tecla="Esc" disabled={ocupado === 'fechando'} onClick={onCancelar}>
          Cancelar
        </Botao>
      </Acoes>
    </Overlay>
  );
}
