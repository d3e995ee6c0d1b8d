/*
 * Connects program state to the screens around a sale: pairing, linking a counter, a blocked till,
 * login, opening the till and the inactivity lock. Each component reads the few state keys it
 * needs and passes callbacks that reach the back end or the program's own actions. Where the
 * identity, session or sync status a component depends on is absent, it renders nothing.
 * CaixaBloqueado and Pareamento share mostrarPareamentoNoBloqueio: the first sets it, the second
 * clears it when the operator goes back.
 */
import { rotuloSituacaoIdentidadeSync } from '../../compartilhado/rotulos';
import { TelaAberturaCaixa } from '../acesso/tela-abertura-caixa';
import { TelaBloqueioInatividade } from '../acesso/tela-bloqueio-inatividade';
import { TelaCaixaBloqueado } from '../acesso/tela-caixa-bloqueado';
import { TelaLigarBalcao } from '../acesso/tela-ligar-balcao';
import { TelaLogin } from '../acesso/tela-login';
import { TelaPareamento } from '../acesso/tela-pareamento';
import { Etiqueta, manterFoco } from '../kit';
import { caixaBalcao, modoBalcao, podeParearDeNovo, precisaParear } from '../programa/estado';
import { useDerivado, useEstado, usePrograma } from '../programa/programa';

export function Pareamento() {
  const p = usePrograma();
  const { identidadeAtual, mostrarPareamentoNoBloqueio: pedida } = useEstado(
    'identidadeAtual',
    'mostrarPareamentoNoBloqueio',
  );
  if (!identidadeAtual) return null;
  // The way back exists only while the flag is set; otherwise onVoltar is undefined.
  return (
    <TelaPareamento
      estado={identidadeAtual}
      onVoltar={pedida ? () => p.mudar({ mostrarPareamentoNoBloqueio: false }) : undefined}
      onParear={async (endereco, codigo) => {
        // A refused pairing is returned, not thrown: the screen receives either dados or erro and
        // has to tell them apart.
        const resposta = await p.pdv.identidade.parear(endereco, codigo);
        return resposta.ok ? resposta.dados : resposta.erro;
      }}
    />
  );
}

export function LigarBalcao() {
  const { pdv } = usePrograma();
  const { identidadeAtual } = useEstado('identidadeAtual');
  if (!identidadeAtual) return null;
  // These methods are handed over bare, so they are called without identidade as their this and
  // must not depend on it.
  const { ligacaoBalcao, testarBalcao, ligarBalcao } = pdv.identidade;
  return (
    <TelaLigarBalcao
      estado={identidadeAtual}
      onLer={ligacaoBalcao}
      onTestar={testarBalcao}
      onLigar={ligarBalcao}
    />
  );
}

export function CaixaBloqueado() {
  const p = usePrograma();
  const { identidadeAtual } = useEstado('identidadeAtual');
  if (!identidadeAtual) return null;
  // The new identity is stored only after the await, so the old one stays in state meanwhile, and
  // also if the check rejects.
  return (
    <TelaCaixaBloqueado
      estado={identidadeAtual}
      onConferirDeNovo={async () => p.mudar({ identidadeAtual: await p.pdv.identidade.conferirAgora() })}
      onNovoCodigo={() => p.mudar({ mostrarPareamentoNoBloqueio: true })}
    />
  );
}

/** Without it nothing reaches the office any more, and no note comes out. */
export function ParearDeNovo() {
  const p = usePrograma();
  const { statusSync } = useEstado('statusSync');
  // pode changes the detail text alone; the click handler is passed in either case.
  const { precisa, pode } = useDerivado(e => ({ precisa: precisaParear(e), pode: podeParearDeNovo(e) }));
  if (!precisa || !statusSync) return null;
  return (
    <Etiqueta
      tom="alerta"
      icone="alerta"
      titulo={rotuloSituacaoIdentidadeSync(statusSync.situacaoIdentidade)}
      detalhe={pode ? 'Parear de novo com um código da retaguarda' : 'Termine a venda para parear de novo'}
      tabIndex={-1}
      onMouseDown={manterFoco}
      onClick={p.abrirPareamento}
    />
  );
}

export function Login() {
  const p = usePrograma();
  const { infoDoApp, sincronizando } = useEstado('infoDoApp', 'sincronizando');
  const modo = useDerivado(e => ({ modoBalcao: modoBalcao(e), caixaBalcao: caixaBalcao(e) }));
  // aviso is an element even when ParearDeNovo renders nothing, so its presence does not prove
  // there is a warning.
  return (
    <TelaLogin
      {...modo}
      info={infoDoApp}
      sincronizando={sincronizando}
      onEntrar={p.entrarNaSessao}
      onSincronizar={() => p.executar(p.sincronizarNaTela)}
      onAjuda={() => p.abrirOverlay({ tipo: 'ajuda' })}
      onRedeLoja={() => p.executar(p.abrirRedeLojaDoLogin)}
      aviso={<ParearDeNovo />}
    />
  );
}

export function AberturaDeCaixa() {
  const p = usePrograma();
  const { sessaoDoOperador, infoDoApp } = useEstado('sessaoDoOperador', 'infoDoApp');
  if (!sessaoDoOperador) return null;
  // Only the session is required here: without infoDoApp the terminal name is just empty.
  return (
    <TelaAberturaCaixa
      operador={sessaoDoOperador}
      terminalNome={infoDoApp?.terminalNome ?? ''}
      onAbrir={p.abrirCaixaNaTela}
      onSair={() => p.executar(p.encerrarSessaoNaTela)}
    />
  );
}

export function BloqueioPorInatividade() {
  const p = usePrograma();
  const { sessaoDoOperador, parametrosVenda, estadoDaVenda } = useEstado(
    'sessaoDoOperador',
    'parametrosVenda',
    'estadoDaVenda',
  );
  if (!sessaoDoOperador) return null;
  const { nome, codigoOperador } = sessaoDoOperador.operador;
  // An open sale is judged by its item count alone: one item gives true, an empty list false.
  return (
    <TelaBloqueioInatividade
      operadorNome={nome}
      codigoOperador={codigoOperador}
      minutos={parametrosVenda.bloqueioInatividadeMinutos}
      temVendaAberta={estadoDaVenda.itens.length > 0}
      onDestravar={p.destravarTela}
      onTrocarOperador={() => p.executar(p.encerrarSessaoNaTela)}
    />
  );
}
