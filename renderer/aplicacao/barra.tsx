/*
 * Computes what the window's title bar shows from the program's state and passes it to
 * `BarraJanela`. `dadosDaBarra` is a plain function of the state, with `null` for whatever is not
 * known yet.
 */
import {
  caixaBalcao,
  type EstadoDaTela,
  listaOrcamentosVisivel,
  modoBalcao,
  telaAtual,
} from '../programa/estado';
import { useDerivado, usePrograma } from '../programa/programa';
import { BarraJanela } from '../sistema/barra-janela';
import { estadoConexaoBalcao } from '../sistema/conexao-balcao';

function dadosDaBarra(e: EstadoDaTela) {
  const fase = telaAtual(e);
  const info = e.infoDoApp;
  // The number shows only during sale and payment, and not when the identity comes from
  // 'BALCAO_LOJA'.
  const comNumero = (fase === 'venda' || fase === 'finalizacao') && info?.origemIdentidade !== 'BALCAO_LOJA';
  return {
    versao: info?.versao ?? '',
    balcao: modoBalcao(e) || fase === 'ligar-balcao',
    caixaBalcao: caixaBalcao(e),
    nomeLoja: info?.nomeLojaCabecalho ?? info?.nomeLoja ?? null,
    identificacaoNaFaixa: fase === 'venda' && listaOrcamentosVisivel(e),
    numeroCaixa: comNumero ? (info?.numeroCaixa ?? null) : null,
    caixaAbertoEm: e.sessaoDeCaixa?.abertoEm ?? null,
    operador: e.sessaoDoOperador?.operador.nome ?? null,
    ligacao: modoBalcao(e) ? e.estadoLoja : null,
  };
}

export function Barra() {
  const p = usePrograma();
  // `ligacao` is taken out because the bar expects it converted; outside counter mode it is `null`
  // and passes through unchanged.
  const { ligacao, ...dados } = useDerivado(dadosDaBarra);
  return (
    <BarraJanela
      {...dados}
      conexaoCaixaBalcao={ligacao && estadoConexaoBalcao(ligacao)}
      onSair={dados.operador ? () => p.executar(() => p.executarAcao('sair-operador')) : undefined}
    />
  );
}
