/*
 * Takes the operator's code and PIN and passes them to `onEntrar`, where null means accepted and a
 * string is the refusal to show. Enter in the code leads to the PIN, and Enter in the PIN submits.
 * After a refusal the PIN is dropped, and the focus depends on how the attempt came about, which
 * `veioDoCodigo` remembers. Help, the shop network and synchronising are reached by function keys,
 * and the caller carries them out.
 */
import { type ReactNode, useRef, useState } from 'react';
import type { InfoPrograma } from '../../compartilhado/api';
import { Botao, Campo, Faixa, FaixaDeErro, useTeclas } from '../kit';
import type { Resultado } from '../programa/programa';
import { CartaoLogin, NumeroGrande } from './cartao-login';

/**
 * While `info` is null, the number and the terminal's name are left out and the version is a dash.
 * The warning about missing data waits for an explicit false, so it doesn't flash up before the
 * info arrives.
 */
interface PropsTelaLogin {
  info: InfoPrograma | null;
  modoBalcao: boolean;
  caixaBalcao: boolean;
  /** F9 can take minutes on a new terminal. */
  sincronizando: boolean;
  onEntrar: (codigo: number, pin: string) => Resultado;
  onSincronizar: () => void;
  onAjuda: () => void;
  onRedeLoja: () => void;
  /** Above the fields. */
  aviso?: ReactNode;
}

export function TelaLogin(props: PropsTelaLogin) {
  const { info, modoBalcao, caixaBalcao, sincronizando } = props;
  const [codigo, setCodigo] = useState('');
  const [pin, setPin] = useState('');
  const [erro, setErro] = useState<string | null>(null);
  const [validando, setValidando] = useState(false);
  const campoCodigo = useRef<HTMLInputElement>(null);
  const campoPin = useRef<HTMLInputElement>(null);
  // True once Enter in the code has moved the focus to the PIN. With code 2 and Enter pressed
  // twice, the empty PIN is refused and the focus stays on the PIN. With the button clicked
  // straight from the code field it is false, and the focus returns to the code.
  const veioDoCodigo = useRef(false);

  // Over the panels too: whoever reads the key map presses what it names.
  useTeclas(
    evento => {
      // Other keys find no action and are left to whoever else listens, as is Ctrl+F9. A key held
      // down is still claimed but acts once.
      const acao = { F1: props.onAjuda, F8: props.onRedeLoja, F9: props.onSincronizar }[evento.key];
      if (!acao || evento.ctrlKey || evento.altKey || evento.shiftKey) return false;
      if (!evento.repeat) acao();
      return true;
    },
    true,
    true,
  );

  const entrar = async () => {
    if (validando) return;
    setValidando(true);
    setErro(null);
    // The code holds digits alone, so 007 is sent as 7, and an empty code as 0.
    const recusa = await props.onEntrar(Number(codigo), pin);
    setValidando(false);
    if (recusa === null) return;
    setErro(recusa);
    // This changes the state for the next render. The `pin` tested below is still the one
    // submitted, which is how an empty attempt is told from a wrong PIN.
    setPin('');
    // After the code's Enter pressed twice the PIN comes next: in the other field everybody could read it.
    if (pin !== '' || !veioDoCodigo.current) campoCodigo.current?.focus();
  };

  return (
    <CartaoLogin
      subtitulo={modoBalcao ? 'Balcão (DAV)' : caixaBalcao ? 'Caixa do balcão' : 'Frente de caixa'}
      lado={
        <>
          {info && <NumeroGrande rotulo={modoBalcao ? 'Balcão' : 'Caixa'} numero={info.numeroCaixa} />}
          {info && !ehNomePadraoDoTerminal(info.terminalNome, info.numeroCaixa) && <p>{info.terminalNome}</p>}
          <p>versão {info?.versao ?? '-'}</p>
        </>
      }
    >
      <h2>Entrar</h2>
      {props.aviso}
      <FaixaDeErro>{erro}</FaixaDeErro>
      {sincronizando ? (
        <Faixa icone="sincronizar" role="status">
          Sincronizando...
        </Faixa>
      ) : (
        info?.temCatalogoLocal === false && (
          <Faixa>Terminal sem dados. Pressione F9 para carregar da retaguarda.</Faixa>
        )
      )}
      <Campo
        ref={campoCodigo}
        rotulo="Usuário (código do operador)"
        medida="grande"
        inputMode="numeric"
        autoFocus
        substituir
        valor={codigo}
        aoMudar={texto => setCodigo(texto.replace(/\D/g, ''))}
        onFocus={() => {
          // Also runs when `entrar` sends the focus back here, so the next attempt starts afresh.
          veioDoCodigo.current = false;
        }}
        aoEnter={() => {
          campoPin.current?.focus();
          veioDoCodigo.current = true;
        }}
      />
      <Campo
        ref={campoPin}
        rotulo="Senha"
        medida="grande"
        type="password"
        valor={pin}
        aoMudar={setPin}
        aoEnter={entrar}
      />
      <div className="cartao-botoes">
        <Botao tipo="primario" largo disabled={validando} onClick={entrar}>
          {validando ? 'Validando...' : 'Enter'}
        </Botao>
        <Botao onClick={() => window.close()}>Sair</Botao>
      </div>
    </CartaoLogin>
  );
}

/** "Caixa 01" on till 1 says nothing that the number doesn't. */
export function ehNomePadraoDoTerminal(nome: string, numero: number): boolean {
  // Leading zeros are skipped and the digits compared as a number. "Caixa 01" matches till 1 and
  // is hidden; "Balcão 2" on till 3 and "Caixa Frente" are shown.
  const partes = /^(?:caixa|balc[ãa]o)\s*0*([0-9]+)$/i.exec(nome.trim());
  return partes !== null && Number(partes[1]) === numero;
}
