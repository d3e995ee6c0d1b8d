/*
 * Shares the behaviour and the frame of panels that move this program to another place. A panel
 * gives `useTroca` the call that does the move, attaches `campos` to its fieldset and wires
 * `confirmar` to its own button. The hook's result then goes to `MolduraDaTroca`, which shows the
 * answer in the title and blocks or removes the ways out according to the progress.
 */
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { DadosConexaoLoja, Resposta } from '../../compartilhado/api';
import { Acoes, Botao, Overlay } from '../kit';
import { usePrograma } from '../programa/programa';
import { comMensagem, RespostaNoTitulo, useAcao } from './resposta';
import { semSair } from './sem-sair';

export interface PropsPainelDeTroca {
  dados: DadosConexaoLoja;
  onVoltar: () => void;
  onFechar: () => void;
}

/** Moves this program elsewhere. Once that worked the panel rests: the program opens again by itself. */
export function useTroca(trocar: (senha: string) => Promise<Resposta<{ mensagem: string }>>) {
  const p = usePrograma();
  const { emCurso, resposta, responder, fazer } = useAcao<'trocar'>();
  const [senha, setSenha] = useState('');
  const campos = useRef<HTMLFieldSetElement>(null);
  const naTela = useRef(true);
  useEffect(() => {
    // Set again on mount because StrictMode, in development, runs the cleanup and then the effect
    // once more on the same ref.
    naTela.current = true;
    return () => {
      naTela.current = false;
    };
  }, []);
  const pronta = resposta?.ok === true;

  // What a refusal asks for is empty, at least the password.
  useLayoutEffect(() => {
    // Fields are tried in document order, so an empty one before the password gets the focus
    // first. Blanks alone count as empty.
    if (resposta?.ok !== false) return;
    const obrigatorios = campos.current?.querySelectorAll<HTMLInputElement>('input:required') ?? [];
    [...obrigatorios].find(({ value }) => value.trim() === '')?.focus();
  }, [resposta]);

  const confirmar = () => {
    // After a success the program is about to reopen, so another confirmation must not start a
    // second move.
    if (pronta) return;
    void fazer('trocar', async () => {
      try {
        const final = comMensagem(await semSair(p, () => trocar(senha)));
        // Whoever left meanwhile still hears why the program closes, or that it stayed where it was.
        if (!naTela.current) p.avisarNaTela(final.texto, final.ok ? 'sucesso' : 'erro');
        return final;
      } finally {
        // Runs after success, refusal or exception, so a retry needs the password typed again.
        setSenha('');
      }
    });
  };
  // `trocando` covers only the call in progress; `parada` also covers the rest after a success,
  // when Esc must stay off.
  return {
    campos,
    senha,
    setSenha,
    resposta,
    responder,
    confirmar,
    trocando: emCurso !== null,
    pronta,
    parada: emCurso !== null || pronta,
  };
}

interface PropsMolduraDaTroca extends Omit<PropsPainelDeTroca, 'dados'> {
  titulo: string;
  troca: ReturnType<typeof useTroca>;
  /** The button that confirms, while there is something to confirm. */
  principal: ReactNode;
  children: ReactNode;
}

/**
 * Without a `principal` button, "Voltar" takes the initial focus. Once the move worked, no buttons
 * are left and Esc does not close the overlay.
 */
export function MolduraDaTroca(props: PropsMolduraDaTroca) {
  const { titulo, troca, principal, onVoltar, onFechar, children } = props;
  return (
    <Overlay
      titulo={titulo}
      aoFechar={onFechar}
      escFecha={!troca.parada}
      largura={800}
      className="conexao"
      acaoCabecalho={<RespostaNoTitulo resposta={troca.resposta} />}
    >
      {children}
      <Acoes>
        {!troca.pronta && (
          <>
            {principal}
            <Botao autoFocus={!principal} disabled={troca.trocando} onClick={onVoltar}>
              Voltar
            </Botao>
            <Botao tecla="Esc" disabled={troca.trocando} onClick={onFechar}>
              Fechar
            </Botao>
          </>
        )}
      </Acoes>
    </Overlay>
  );
}
