import { TelaAberturaCaixa } from '../acesso/tela-abertura-caixa';
import { TelaBloqueioInatividade } from '../acesso/tela-bloqueio-inatividade';
import { TelaCaixaBloqueado } from '../acesso/tela-caixa-bloqueado';
import { TelaLigarBalcao } from '../acesso/tela-ligar-balcao';
import { TelaLogin } from '../acesso/tela-login';
import { TelaPareamento } from '../acesso/tela-pareamento';
import { caixaBalcao, modoBalcao } from '../programa/estado';
import { useDerivado, useEstado, usePrograma } from '../programa/programa';

export function Pareamento() {
  const { pdv } = usePrograma();
  const { identidadeAtual } = useEstado('identidadeAtual');
  if (!identidadeAtual) return null;
  return (
    <TelaPareamento
      estado={identidadeAtual}
      onParear={async (endereco, codigo) => {
        const resposta = await pdv.identidade.parear(endereco, codigo);
        return resposta.ok ? resposta.dados : resposta.erro;
      }}
    />
  );
}

export function LigarBalcao() {
  const { pdv } = usePrograma();
  const { identidadeAtual } = useEstado('identidadeAtual');
  if (!identidadeAtual) return null;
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
  const { identidadeAtual, mostrarPareamentoNoBloqueio } = useEstado(
    'identidadeAtual',
    'mostrarPareamentoNoBloqueio',
  );
  if (!identidadeAtual) return null;
  if (mostrarPareamentoNoBloqueio) return <Pareamento />;
  return (
    <TelaCaixaBloqueado
      estado={identidadeAtual}
      onConferirDeNovo={async () => p.mudar({ identidadeAtual: await p.pdv.identidade.conferirAgora() })}
      onNovoCodigo={() => p.mudar({ mostrarPareamentoNoBloqueio: true })}
    />
  );
}

export function Login() {
  const p = usePrograma();
  const { infoDoApp, sincronizando } = useEstado('infoDoApp', 'sincronizando');
  const modo = useDerivado(e => ({ modoBalcao: modoBalcao(e), caixaBalcao: caixaBalcao(e) }));
  return (
    <TelaLogin
      {...modo}
      info={infoDoApp}
      sincronizando={sincronizando}
      onEntrar={p.entrarNaSessao}
      onSincronizar={() => p.executar(p.sincronizarNaTela)}
      onAjuda={() => p.abrirOverlay({ tipo: 'ajuda' })}
      onRedeLoja={() => p.executar(p.abrirRedeLojaDoLogin)}
    />
  );
}

export function AberturaDeCaixa() {
  const p = usePrograma();
  const { sessaoDoOperador, infoDoApp } = useEstado('sessaoDoOperador', 'infoDoApp');
  if (!sessaoDoOperador) return null;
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
