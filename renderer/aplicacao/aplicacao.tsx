/*
 * Draws the window from the program's state: `Tela` picks a screen by phase, and covers, panels
 * and notices lie over it. Components read fields with `useEstado` and computed values with
 * `useDerivado`, and act through the object from `usePrograma`, whose changes come back as new
 * state. Loading, counter setup, pairing and a blocked terminal replace the session's screens
 * altogether. The remaining phases share `TelasDaSessao`, which stays mounted under a lock or an
 * update.
 */
import { type ReactNode, useRef } from 'react';
import { AreaDoBalcao } from '../balcao/area-do-balcao';
import { Aviso, useFocoDaMoldura } from '../kit';
import { BadgesLiberacao } from '../liberacao/badges-liberacao';
import { BadgeFiscal } from '../notas/prazo';
import { AreaDeOrcamentos } from '../orcamentos/area-de-orcamentos';
import { type FaseTela, listaOrcamentosVisivel, modoBalcao, telaAtual } from '../programa/estado';
import { useDerivado, useEstado, usePrograma } from '../programa/programa';
import { AvisoNovidade } from '../sistema/aviso-novidade';
import { TelaAplicandoAtualizacao } from '../sistema/tela-aplicando-atualizacao';
import { AreaDePagamento, AreaDeVenda } from './area-de-venda';
import { Barra } from './barra';
import { CodigoForaDeHora } from './codigo-fora-de-hora';
import { OverlayAtual } from './mostrar-overlay';
import { Protecao } from './protecao';
import { GerenciadorTeclado } from './teclado';
import {
  AberturaDeCaixa,
  BloqueioPorInatividade,
  CaixaBloqueado,
  LigarBalcao,
  Login,
  Pareamento,
  ParearDeNovo,
} from './telas-de-entrada';
import './aplicacao.css';

/**
 * The keyboard handling, the bar and the notices sit outside `Protecao`, so a screen that fails to
 * draw does not take them along.
 */
export function Aplicacao() {
  const p = usePrograma();
  return (
    <div className="moldura">
      <GerenciadorTeclado />
      <CodigoForaDeHora />
      <Barra />
      <main className="moldura-tela">
        <Protecao aoFalhar={() => p.fecharOverlay()}>
          <Tela />
        </Protecao>
      </main>
      <AvisoSobreTudo />
    </div>
  );
}

function Tela() {
  const { fase } = useDerivado(e => ({ fase: telaAtual(e) }));
  const { atualizacao, bloqueadoPorInatividade } = useEstado('atualizacao', 'bloqueadoPorInatividade');
  // These four cases return early and so unmount the session's screens; whatever those held in
  // their own state is gone.
  switch (fase) {
    case 'carregando':
      return <p className="moldura-carregando">Carregando o terminal...</p>;
    case 'ligar-balcao':
      return <LigarBalcao />;
    case 'pareamento':
      return <Pareamento />;
    case 'bloqueado':
      return <CaixaBloqueado />;
  }
  // An update goes before the idle lock: with both on, only the update is drawn, and the lock
  // shows once it is over. The separate keys make that switch mount a new `Cobertura`, so its
  // focus handling starts afresh.
  const atualizando = atualizacao?.situacao === 'APLICANDO' ? atualizacao : null;
  // `hidden` takes the screens out of sight and `inert` keeps focus and clicks out of them, while
  // React leaves them mounted.
  const coberta = bloqueadoPorInatividade || atualizando !== null;
  return (
    <>
      {/* Under either everything stays as it was left: half-typed counts, open panels, payments. */}
      <div className="moldura-sessao" hidden={coberta} inert={coberta}>
        <TelasDaSessao fase={fase} />
      </div>
      {atualizando ? (
        <Cobertura key="atualizando">
          <TelaAplicandoAtualizacao estado={atualizando} />
        </Cobertura>
      ) : (
        bloqueadoPorInatividade && (
          <Cobertura key="bloqueio">
            <BloqueioPorInatividade />
          </Cobertura>
        )
      )}
    </>
  );
}

function TelasDaSessao({ fase }: { fase: FaseTela }) {
  const p = usePrograma();
  const { atualizacao } = useEstado('atualizacao');
  // At most one of the three is true. The quotes list excludes the other two, and `modoBalcao`
  // divides those. With no list, no counter mode and no `sessaoDeCaixa` all are false, and the
  // sale phase shows only its labels.
  const { dosOrcamentos, doCaixa, doBalcao } = useDerivado(e => ({
    dosOrcamentos: listaOrcamentosVisivel(e),
    doCaixa: !listaOrcamentosVisivel(e) && !modoBalcao(e) && e.sessaoDeCaixa !== null,
    doBalcao: !listaOrcamentosVisivel(e) && modoBalcao(e),
  }));
  return (
    <>
      {fase === 'login' && <Login />}
      {fase === 'abertura' && <AberturaDeCaixa />}
      {fase === 'venda' && <EtiquetasDaVenda />}
      {fase === 'venda' && dosOrcamentos && <AreaDeOrcamentos />}
      {fase === 'venda' && doCaixa && <AreaDeVenda />}
      {fase === 'venda' && doBalcao && <AreaDoBalcao />}
      {fase === 'finalizacao' && <AreaDePagamento />}
      <Protecao
        aoFalhar={() => {
          // Closing comes first: while the overlay stayed open, the panel that failed would be the
          // one to draw again.
          p.fecharOverlay();
          // The panel may have sent something before it failed, hence the request to check.
          p.avisarNaTela('A janela parou e foi fechada. Confira se o que você fez ficou registrado.', 'erro');
        }}
      >
        <OverlayAtual />
      </Protecao>
      {atualizacao?.versaoAnterior && (
        <AvisoNovidade
          estado={atualizacao}
          onDispensar={() =>
            p.executar(async () => p.mudar({ atualizacao: await p.pdv.atualizacao.confirmarNovidade() }))
          }
        />
      )}
    </>
  );
}

/**
 * The fiscal and release badges appear only once their state is there; `ParearDeNovo` is drawn
 * regardless and decides for itself.
 */
function EtiquetasDaVenda() {
  const p = usePrograma();
  const { estadoLiberacao, estadoFiscal } = useEstado('estadoLiberacao', 'estadoFiscal');
  return (
    <div className="moldura-etiquetas">
      <ParearDeNovo />
      {estadoFiscal && (
        <BadgeFiscal estado={estadoFiscal} aoAbrir={() => p.abrirOverlay({ tipo: 'notas-fiscais' })} />
      )}
      {estadoLiberacao && (
        <BadgesLiberacao
          estado={estadoLiberacao}
          onDispensar={pedidoId => p.executar(() => p.dispensarLiberacaoNaTela(pedidoId))}
          onAbrir={p.abrirPedidoLiberacao}
        />
      )}
    </div>
  );
}

/** Lies over the session's screens: no key reaches them, and they get their focus back. */
function Cobertura({ children }: { children: ReactNode }) {
  const moldura = useRef<HTMLDivElement>(null);
  useFocoDaMoldura(moldura);
  return (
    <div ref={moldura} data-moldura className="moldura-cobertura">
      {children}
    </div>
  );
}

/** The sale has a place for notices; over panels and on every other screen they show here. */
function AvisoSobreTudo() {
  const { aviso } = useEstado('aviso');
  // True only for the sale phase with nothing on top. With a panel open in the sale it is false,
  // and the notice is drawn here.
  const { naVenda } = useDerivado(e => ({
    naVenda:
      telaAtual(e) === 'venda' &&
      !e.overlayAberto &&
      !e.entregaAberta &&
      !e.bloqueadoPorInatividade &&
      e.atualizacao?.situacao !== 'APLICANDO',
  }));
  // The uncovered sale screen gets the same `aviso` as a prop, so drawing it here too would show
  // it twice.
  if (!aviso || naVenda) return null;
  return <Aviso aviso={aviso} className="moldura-aviso" />;
}
