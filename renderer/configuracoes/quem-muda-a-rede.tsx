/*
 * Asks for an operator's code and password so that one network change can go through. The parent
 * owns the error and the busy flag, while the typed values stay here. Enter leads from the code to
 * the password and from there to the confirmation, and a try that leaves the dialog open ends with
 * an empty password and the focus back on the code.
 */
import { useRef, useState } from 'react';
import type { OperadorQueConfirma } from '../../compartilhado/api';
import { Acoes, Botao, Campo, FaixaDeErro, Overlay } from '../kit';

interface PropsQuemMudaARede {
  /** Why the last try was refused. */
  erro: string | null;
  conferindo: boolean;
  onConfirmar: (operador: OperadorQueConfirma) => Promise<void>;
  onFechar: () => void;
}

/** Nobody is logged in: somebody answers for this one change. */
export function QuemMudaARede({ erro, conferindo, onConfirmar, onFechar }: PropsQuemMudaARede) {
  const [codigo, setCodigo] = useState('');
  const [pin, setPin] = useState('');
  // The parent may already hold the refusal that opened this dialog. It stays hidden until a first
  // try is made here.
  const [tentou, setTentou] = useState(false);
  const campoCodigo = useRef<HTMLInputElement>(null);
  const campoPin = useRef<HTMLInputElement>(null);

  const confirmar = async () => {
    // Enter in the password field calls this directly, so the disabled button alone would not stop
    // a second request.
    if (conferindo) return;
    if (codigo === '') return campoCodigo.current?.focus();
    if (pin === '') return campoPin.current?.focus();
    setTentou(true);
    await onConfirmar({ codigo, pin });
    setPin('');
    // If the parent closed the dialog meanwhile, the ref is null and nothing is focused.
    campoCodigo.current?.focus();
  };

  return (
    <Overlay titulo="Quem está mudando a rede?" aoFechar={onFechar} largura={520} classeFundo="por-cima">
      <p>Mudar a rede da loja pede o código e a senha de um operador.</p>
      <FaixaDeErro>{tentou ? erro : null}</FaixaDeErro>
      <Campo
        ref={campoCodigo}
        className="rede-senha"
        rotulo="Usuário (código do operador)"
        inputMode="numeric"
        autoFocus
        substituir
        valor={codigo}
        aoMudar={texto => setCodigo(texto.replace(/\D/g, ''))}
        // The Enter that saved may have been pressed twice.
        aoEnter={() => codigo !== '' && campoPin.current?.focus()}
      />
      <Campo
        ref={campoPin}
        className="rede-senha"
        rotulo="Senha"
        type="password"
        valor={pin}
        aoMudar={setPin}
        aoEnter={confirmar}
      />
      <Acoes>
        <Botao tipo="primario" largo disabled={conferindo} onClick={confirmar}>
          {conferindo ? 'Gravando...' : 'Gravar'}
        </Botao>
        <Botao tecla="Esc" onClick={onFechar}>
          Voltar
        </Botao>
      </Acoes>
    </Overlay>
  );
}
