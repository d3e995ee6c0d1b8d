/*
 * Asks for the operator's password in an overlay and hands it to onConfirmar, which answers null
 * when it is accepted or the text of the refusal. Acceptance closes nothing here: the overlay
 * stands until its owner takes it away. A refusal is shown, and the field is emptied and focused
 * for another try.
 */
import { useRef, useState } from 'react';
import { Acoes, Botao, Campo, FaixaDeErro, Overlay } from '../kit';
import type { Resultado } from '../programa/programa';

interface PropsSenhaRedeLoja {
  operadorNome: string;
  onConfirmar: (senha: string) => Resultado;
  onFechar: () => void;
}

export function SenhaRedeLoja({ operadorNome, onConfirmar, onFechar }: PropsSenhaRedeLoja) {
  const [senha, setSenha] = useState('');
  const [erro, setErro] = useState<string | null>(null);
  const [conferindo, setConferindo] = useState(false);
  const campo = useRef<HTMLInputElement>(null);

  const conferir = async () => {
    // Enter in the field comes here too, and the field stays enabled during the check, so the
    // disabled button alone wouldn't stop a second call.
    if (conferindo) return;
    setConferindo(true);
    // Only the test trims: a blank password is refused without calling onConfirmar, any other goes
    // on exactly as typed.
    const recusa = senha.trim() === '' ? 'Digite a senha do operador.' : await onConfirmar(senha);
    setConferindo(false);
    if (recusa === null) return;
    setErro(recusa);
    setSenha('');
    campo.current?.focus();
  };

  return (
    <Overlay titulo="Rede da loja" aoFechar={onFechar} largura={520}>
      <p>
        Digite a senha de <strong>{operadorNome}</strong> para abrir as configurações da rede da loja.
      </p>
      <FaixaDeErro>{erro}</FaixaDeErro>
      <Campo
        ref={campo}
        rotulo="Senha"
        medida="grande"
        className="rede-senha"
        type="password"
        autoFocus
        valor={senha}
        aoMudar={setSenha}
        aoEnter={conferir}
      />
      <Acoes>
        <Botao
          tipo="primario"
          largo
          tecla={conferindo ? undefined : 'Enter'}
          disabled={conferindo}
          onClick={conferir}
        >
          {conferindo ? 'Conferindo...' : 'Ok'}
        </Botao>
        <Botao tecla="Esc" onClick={onFechar}>
          Sair
        </Botao>
      </Acoes>
    </Overlay>
  );
}
