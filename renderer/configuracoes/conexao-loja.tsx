/*
 * Shows which company or counter register the program is linked to, and leads to the panel that
 * changes it. The connection is read once on opening and kept in the outer component; the summary
 * reports each newer reading upwards, so the change panels get the same data. Until the first
 * reading arrives, only a waiting text or its error is shown, with a way to close.
 */
import { useEffect, useRef, useState } from 'react';
import type { DadosConexaoLoja } from '../../compartilhado/api';
import { Acoes, Botao, FaixaDeErro, Marcar, Overlay, useFocoDeVolta } from '../kit';
import { usePrograma } from '../programa/programa';
import { comTeclasParaDepois } from '../programa/teclas-para-depois';
import { textoDaFalha } from '../programa/tentar';
import { RespostaNoTitulo, useAcao } from './resposta';
import { ResumoConexao } from './resumo-conexao';
import { PainelTrocarCaixaDoBalcao } from './trocar-caixa-do-balcao';
import { PainelTrocarLoja } from './trocar-loja';
import './conexao.css';

/** To which company, or to which counter's register, this program is linked; and the way to another. */
export function ConexaoLoja({ onFechar }: { onFechar: () => void }) {
  const p = usePrograma();
  const [dados, setDados] = useState<DadosConexaoLoja | null>(null);
  // Holds the failure of the first reading only; later ones are reported by the summary's own
  // action.
  const [falha, setFalha] = useState<string | null>(null);
  const [trocando, setTrocando] = useState(false);

  useEffect(() => {
    // An Enter pressed twice would close the panel that it has just opened.
    const ler = () => p.pdv.conexao.ler().then(setDados, erro => setFalha(textoDaFalha(erro)));
    void comTeclasParaDepois(p, ler, { aoDesistir: () => false });
  }, [p]);

  if (!dados) {
    return (
      <Overlay titulo="Conexão com a loja" aoFechar={onFechar} largura={800}>
        {falha ? <FaixaDeErro>{falha}</FaixaDeErro> : <p>Lendo a conexão...</p>}
        <Acoes>
          <Botao tecla="Esc" onClick={onFechar}>
            Fechar
          </Botao>
        </Acoes>
      </Overlay>
    );
  }
  if (!trocando) {
    return <Resumo dados={dados} aoLer={setDados} aoTrocar={() => setTrocando(true)} onFechar={onFechar} />;
  }
  // A counter edition has no company of its own, so it changes its register instead of its store.
  // Both panels take the same props.
  const Painel = dados.edicao === 'BALCAO' ? PainelTrocarCaixaDoBalcao : PainelTrocarLoja;
  // Going back mounts the summary anew over the data already read, and its autofocus puts the
  // focus on the change button again.
  return <Painel dados={dados} onVoltar={() => setTrocando(false)} onFechar={onFechar} />;
}

interface PropsResumo {
  dados: DadosConexaoLoja;
  aoLer: (dados: DadosConexaoLoja) => void;
  aoTrocar: () => void;
  onFechar: () => void;
}

function Resumo({ dados, aoLer, aoTrocar, onFechar }: PropsResumo) {
  const { pdv } = usePrograma();
  const { emCurso, resposta, fazer } = useAcao<'ler' | 'iniciar'>();
  const marca = useRef<HTMLInputElement>(null);
  // The checkbox is disabled while its change is under way and so loses the focus; this gives it
  // back afterwards.
  useFocoDeVolta(marca, emCurso === 'iniciar');
  const balcao = dados.edicao === 'BALCAO';
  const atualizar = () =>
    fazer('ler', async () => {
      // The summary is redrawn from the fresh data, so success needs no text of its own and the
      // action returns null.
      aoLer(await pdv.conexao.ler());
      return null;
    });
  const iniciarComWindows = (ativo: boolean) =>
    fazer('iniciar', async () => {
      const gravada = await pdv.conexao.iniciarComWindows(ativo);
      // Leaves the data untouched on a refusal. The checkbox is drawn from them, so it keeps its
      // earlier state instead of showing a setting that wasn't saved.
      if (!gravada.ok) return { ok: false, texto: gravada.erro };
      aoLer(gravada.dados);
      return null;
    });
  return (
    <Overlay
      titulo="Conexão com a loja"
      aoFechar={onFechar}
      largura={800}
      className="conexao"
      acaoCabecalho={<RespostaNoTitulo resposta={resposta} />}
    >
      <ResumoConexao dados={dados} />
      {dados.caixaServidor && (
        <Marcar
          ref={marca}
          marcado={dados.iniciarComWindows}
          disabled={emCurso === 'iniciar'}
          aoMudar={iniciarComWindows}
        >
          Iniciar com o Windows em segundo plano
        </Marcar>
      )}
      <p className="ajuda">
        {balcao
          ? 'O balcão não tem empresa própria: ele recebe o catálogo e manda os orçamentos para o caixa do balcão da loja, pela rede. Em loja com mais de um caixa do balcão, escolha aqui para qual ele aponta.'
          : 'Este programa vende para uma empresa só, a que gerou o código de pareamento na retaguarda. Para passar para outra empresa, gere um código novo lá e use o botão abaixo.'}
      </p>
      <Acoes>
        <Botao tipo="primario" largo autoFocus onClick={aoTrocar}>
          {balcao ? 'Trocar de caixa do balcão' : 'Trocar de loja'}
        </Botao>
        <Botao onClick={atualizar}>Atualizar</Botao>
        <Botao tecla="Esc" onClick={onFechar}>
          Fechar
        </Botao>
      </Acoes>
    </Overlay>
  );
}
