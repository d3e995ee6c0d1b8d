/*
 * Draws the prompt that asks a supervisor to release a refused operation, either here with user
 * and PIN or through a request sent with F10. Both ways run through one helper, which holds the
 * busy flag and shows whatever refusal the callback resolves to. The request itself is not kept
 * here: it comes back as a prop, and its status decides the title, the banners, the buttons and
 * what Esc does. Local state covers the typed user, the PIN, the error and the busy flag.
 */
import { useEffect, useRef, useState } from 'react';
import type { FiscalLiberacao, PedidoLiberacao, SugestaoLiberacao } from '../../compartilhado/api';
import { teclaDa } from '../../compartilhado/atalhos';
import { Botao, Campo, Dinheiro, Faixa, FaixaDeErro, Icone, Overlay, Tecla, useTeclas } from '../kit';
import type { Resultado } from '../programa/programa';
import {
  rotuloContextoLiberacao,
  soDigitosDoPin,
  textoDaEsperaLiberacao,
  valorContextoLiberacao,
} from './textos-liberacao';
import './liberacao.css';

interface PropsPedirLiberacao {
  sugestao: SugestaoLiberacao;
  fiscais: FiscalLiberacao[];
  balcao: boolean;
  /**
   * Anything but null locks the PIN way. The time itself is not read here, so the prompt opens up
   * again only when the prop goes back to null.
   */
  bloqueadoAte: string | null;
  aguardando: PedidoLiberacao | null;
  /**
   * Gets the title of the suggestion as the reason, the user name trimmed, and a PIN that is not
   * empty.
   */
  onLiberarAqui: (motivo: string, fiscal: string, pin: string) => Resultado;
  onEnviar: (motivo: string) => Resultado;
  onDesistir: () => void;
  onFechar: () => void;
}

export function PedirLiberacao(props: PropsPedirLiberacao) {
  const { sugestao, fiscais, balcao, aguardando } = props;
  // With exactly one supervisor known at the start the name is filled in; with none or several the
  // field starts empty, so nobody is picked by chance.
  const [fiscal, setFiscal] = useState(fiscais.length === 1 ? fiscais[0]!.nome : '');
  const [pin, setPin] = useState('');
  const [erro, setErro] = useState<string | null>(null);
  const [conferindo, setConferindo] = useState(false);
  const campoFiscal = useRef<HTMLInputElement>(null);
  const campoPin = useRef<HTMLInputElement>(null);

  const travado = props.bloqueadoAte !== null;
  // Every status except PENDENTE counts as decided, so an expired request does too. With no
  // request, both this flag and the next are false.
  const decidido = aguardando !== null && aguardando.status !== 'PENDENTE';
  const esperando = aguardando !== null && !decidido;
  // Esc, the close action and the last button share this choice: a pending request is given up,
  // while before a request or after its decision the prompt just closes.
  const sair = esperando ? props.onDesistir : props.onFechar;

  // The list of supervisors may arrive after the prompt.
  const quantos = fiscais.length;
  // Depends on the count and not on the array, so a fresh array of the same length doesn't move
  // the focus while someone types.
  useEffect(() => {
    // The updater sees the latest text: when the list goes from none to one, a half-typed name
    // stays and only an empty field takes the supervisor's name.
    if (quantos === 1) setFiscal(digitado => digitado || fiscais[0]!.nome);
    (quantos === 1 ? campoPin : campoFiscal).current?.focus();
  }, [quantos]);
  // The button that sent the request has gone with it, and the supervisor may type the PIN now.
  const situacao = aguardando?.status;
  // Focus falls to the body when the focused element is removed. Checking for that leaves the
  // cursor alone when it already is in a field.
  useEffect(() => {
    if (situacao && document.activeElement === document.body) campoPin.current?.focus();
  }, [situacao]);

  // The old error goes away before the call, so a second identical refusal is seen to be new. A
  // null result leaves the error banner empty.
  const pedir = async (pedido: () => Resultado) => {
    setConferindo(true);
    setErro(null);
    const recusa = await pedido();
    setConferindo(false);
    setErro(recusa);
  };
  const liberarAqui = async () => {
    // Enter in the PIN field comes here without passing through the button, so its disabled state
    // has to be checked again.
    if (conferindo || travado) return;
    const quem = fiscal.trim();
    if (quem === '') {
      setErro('Digite o usuário do fiscal.');
      return campoFiscal.current?.focus();
    }
    // The empty cases stop before any call is made, and so don't go out as an attempt with a wrong
    // PIN.
    if (pin === '') {
      setErro('Digite a senha do fiscal.');
      return campoPin.current?.focus();
    }
    await pedir(() => props.onLiberarAqui(sugestao.titulo, quem, pin));
    // The PIN is wiped after each attempt, whatever the answer, while the user name stays for the
    // next try.
    setPin('');
    campoPin.current?.focus();
  };
  const enviar = () => {
    if (!conferindo) void pedir(() => props.onEnviar(sugestao.titulo));
  };

  // F10 answers true even when it sends nothing, as with a held key or a request that already
  // exists. Ctrl+F10 and other keys answer false.
  useTeclas(evento => {
    if (evento.key !== 'F10' || evento.ctrlKey) return false;
    if (!aguardando && !evento.repeat) enviar();
    return true;
  });

  // Without a request there are Enter, F10 and "Sair". A pending one removes F10 and turns the
  // last button into "Desistir do pedido". A decided one also removes the Enter button and leaves
  // a wide "Voltar para a venda".
  return (
    <Overlay
      titulo={aguardando ? 'Venda travada: aguardando o fiscal' : 'Liberação do fiscal de caixa'}
      aoFechar={sair}
      largura={980}
      inteiro
    >
      <div className="liberacao">
        <Motivo sugestao={sugestao} />
        <section className="liberacao-campos">
          <Campo
            ref={campoFiscal}
            rotulo="Usuário do fiscal (nome ou código)"
            data-sem-codigo
            medida="grande"
            valor={fiscal}
            aoMudar={texto => {
              setFiscal(texto);
              setErro(null);
            }}
            aoEnter={() => campoPin.current?.focus()}
          />
          <Campo
            ref={campoPin}
            rotulo="Senha do fiscal"
            medida="grande"
            type="password"
            inputMode="numeric"
            valor={pin}
            aoMudar={texto => {
              // Cleaned on each change, so the state holds digits only: a pasted "12a34" becomes
              // "1234".
              setPin(soDigitosDoPin(texto));
              setErro(null);
            }}
            aoEnter={liberarAqui}
          />
          {aguardando && (
            <Faixa tom={decidido ? 'erro' : 'alerta'} icone={decidido ? undefined : 'relogio'} role="status">
              {textoDaEsperaLiberacao(aguardando, balcao)}
            </Faixa>
          )}
          {fiscais.length === 0 && !aguardando && (
            <Faixa tom="alerta">
              Nenhum fiscal com senha chegou neste {balcao ? 'balcão' : 'caixa'} ainda. Use o F10 para mandar
              o pedido, ou sincronize ({balcao ? 'F6' : teclaDa('sincronizar')}).
            </Faixa>
          )}
          {travado && (
            <FaixaDeErro>
              Senha errada três vezes seguidas. A liberação neste caixa está travada por alguns minutos.
            </FaixaDeErro>
          )}
          <FaixaDeErro>{erro}</FaixaDeErro>
          <div className="liberacao-botoes">
            {!decidido && (
              <Botao tipo="primario" largo disabled={conferindo || travado} onClick={liberarAqui}>
                {conferindo ? 'Conferindo...' : 'Enter'}
              </Botao>
            )}
            {!aguardando && (
              <Botao disabled={conferindo} onClick={enviar}>
                <Tecla>F10</Tecla> Pedir ao fiscal
              </Botao>
            )}
            <Botao tecla="Esc" largo={decidido} onClick={sair}>
              {esperando ? 'Desistir do pedido' : aguardando ? 'Voltar para a venda' : 'Sair'}
            </Botao>
          </div>
        </section>
      </div>
    </Overlay>
  );
}

/** Everything the supervisor needs to decide. */
function Motivo({ sugestao }: { sugestao: SugestaoLiberacao }) {
  // The context is drawn in the order of its own keys, not in that of the label table. The main
  // value comes in centavos, while money inside the context comes in reais.
  return (
    <section className="liberacao-motivo">
      <p className="liberacao-marca">
        <Icone nome="carrinho" tamanho={20} /> <strong>PDV</strong> Sistema de Gestão Comercial
      </p>
      <p>Liberação do fiscal</p>
      <p className="liberacao-rotulo">O que precisa de liberação</p>
      <h3>{sugestao.titulo}</h3>
      <Dinheiro centavos={sugestao.valorCentavos} className="liberacao-valor" />
      <dl>
        {Object.entries(sugestao.contexto).map(([chave, valor]) => (
          <div key={chave}>
            <dt>{rotuloContextoLiberacao(chave)}</dt>
            <dd>{valorContextoLiberacao(chave, valor)}</dd>
          </div>
        ))}
      </dl>
    </section>
  );
}
