/*
 * Covers a till left idle and asks for the operator's PIN to uncover it. `destravar` hands the PIN
 * to `onDestravar` and waits: null means accepted, and taking the screen away is then left to the
 * caller, while a string is the refusal to show. With a sale in progress the text says that it is
 * kept, and the button for changing operator is not offered.
 */
import { useRef, useState } from 'react';
import { Botao, Campo, FaixaDeErro } from '../kit';
import type { Resultado } from '../programa/programa';
import { CartaoLogin, NumeroGrande } from './cartao-login';

interface PropsTelaBloqueioInatividade {
  operadorNome: string;
  codigoOperador: number;
  minutos: number;
  temVendaAberta: boolean;
  onDestravar: (pin: string) => Resultado;
  onTrocarOperador: () => void;
}

export function TelaBloqueioInatividade(props: PropsTelaBloqueioInatividade) {
  const { operadorNome, codigoOperador, minutos, temVendaAberta, onDestravar, onTrocarOperador } = props;
  const [pin, setPin] = useState('');
  const [erro, setErro] = useState<string | null>(null);
  const [conferindo, setConferindo] = useState(false);
  const campo = useRef<HTMLInputElement>(null);

  // Reached from the button and from Enter in the field. The field stays enabled during the check,
  // so the test of `conferindo` is what stops a second Enter from sending the PIN again.
  const destravar = async () => {
    if (conferindo) return;
    // Pressed by mouse before the PIN: its digits come next.
    if (pin === '') return campo.current?.focus();
    setConferindo(true);
    setErro(null);
    const recusa = await onDestravar(pin);
    setConferindo(false);
    if (recusa === null) return;
    setErro(recusa);
    // Emptied so that the next attempt doesn't join the refused one: after 1234, typing 5678 would
    // otherwise send 12345678. The focus goes back to the field for the case where the button was
    // clicked.
    setPin('');
    campo.current?.focus();
  };

  return (
    <CartaoLogin
      subtitulo="Tela bloqueada"
      lado={
        <>
          <NumeroGrande rotulo="Operador" numero={codigoOperador} />
          <p>{operadorNome}</p>
        </>
      }
    >
      <h2>Caixa bloqueado</h2>
      <p className="cartao-explicacao">
        O caixa ficou {minutos} {minutos === 1 ? 'minuto' : 'minutos'} parado e a tela foi coberta. O caixa
        continua aberto{temVendaAberta && ' e a venda em andamento está guardada'}. Digite o seu PIN para
        voltar.
      </p>
      <FaixaDeErro>{erro}</FaixaDeErro>
      <Campo
        ref={campo}
        rotulo={`Senha de ${operadorNome}`}
        medida="grande"
        type="password"
        autoFocus
        valor={pin}
        aoMudar={setPin}
        aoEnter={destravar}
      />
      <div className="cartao-botoes">
        <Botao tipo="primario" largo disabled={conferindo} onClick={destravar}>
          {conferindo ? 'Conferindo...' : 'Enter'}
        </Botao>
        {!temVendaAberta && <Botao onClick={onTrocarOperador}>Trocar de operador</Botao>}
      </div>
    </CartaoLogin>
  );
}
