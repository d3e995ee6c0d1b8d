/*
 * Draws the form that links this computer to the back office by address and code, and a countdown
 * once the link is made. Enter in the code field and the main button both run `configurar`, which
 * hands the two texts to the parent's `onParear` and waits. A string answer is a refusal and
 * leaves the user on the form; an object becomes `pareado`, which replaces the form with
 * `Reabrindo` and is never cleared here. `falando` marks the wait and holds back a second request
 * as well as the way out.
 */
import { useEffect, useRef, useState } from 'react';
import type { EstadoIdentidade, IdentidadeUi } from '../../compartilhado/api';
import { Botao, Campo, Faixa, FaixaDeErro, useTeclas } from '../kit';
import { textoDaFalha } from '../programa/tentar';
import { CartaoLargo, Passos } from './cartao-largo';

/** The back end starts the program again after this time; the window only counts down. */
const SEGUNDOS_PARA_REABRIR = 3;

interface PropsTelaPareamento {
  estado: EstadoIdentidade;
  /** The pairing result, or the refusal's text. */
  onParear: (endereco: string, codigo: string) => Promise<IdentidadeUi | string>;
  /** Absent where there is nothing to go back to. */
  onVoltar?: () => void;
}

export function TelaPareamento({ estado, onParear, onVoltar }: PropsTelaPareamento) {
  // The suggestion only fills the field when the screen first mounts; a later change of `estado`
  // does not overwrite what was typed.
  const [endereco, setEndereco] = useState(estado.urlRetaguardaSugerida);
  const [codigo, setCodigo] = useState('');
  const [erro, setErro] = useState<string | null>(null);
  const [falando, setFalando] = useState(false);
  const [pareado, setPareado] = useState<IdentidadeUi | null>(null);
  const campoCodigo = useRef<HTMLInputElement>(null);

  const configurar = async () => {
    // The button is disabled during a request, but Enter in the code field calls this function
    // directly, so this check is what stops a second request with the same code.
    if (falando) return;
    setFalando(true);
    setErro(null);
    // A rejected call becomes text as well, so a refusal and an exception take the same path
    // below.
    const resposta = await onParear(endereco, codigo).catch(textoDaFalha);
    // On success `falando` stays true: the form is replaced at once and must not send the code
    // again.
    if (typeof resposta !== 'string') return setPareado(resposta);
    setFalando(false);
    setErro(resposta);
    // The typed code is kept, so a slip can be corrected in place.
    campoCodigo.current?.focus();
  };

  // The second argument switches the handler on only where there is a way back, and off again once
  // the pairing is done.
  useTeclas(
    ({ key }) => {
      // Other keys are reported as not handled, so Enter still gets to the fields.
      if (key !== 'Escape') return false;
      // The code may be used up by now, and the program about to start again.
      if (!falando) onVoltar?.();
      // Escape counts as handled even during a request, when it does nothing.
      return true;
    },
    onVoltar !== undefined && !pareado,
  );

  const rodape: [string, string] = [
    `Computador: ${estado.apelidoDispositivo} (${estado.sistema})`,
    `versão ${estado.versao}`,
  ];
  // This early return has to stay below the hooks above, because React needs the same hooks in the
  // same order on each draw.
  if (pareado) {
    return (
      <CartaoLargo titulo="Caixa configurado" rodape={rodape}>
        <Reabrindo identidade={pareado} />
      </CartaoLargo>
    );
  }
  return (
    <CartaoLargo
      titulo="Configuração do caixa"
      rodape={rodape}
      orientacao={
        <>
          <p>
            Este computador ainda não tem número de caixa. Antes de vender, ele precisa ser ligado à
            retaguarda (o sistema que você abre no navegador).
          </p>
          <Passos>
            <li>
              Abra a retaguarda no navegador e vá em <strong>Caixas</strong>.
            </li>
            <li>
              Clique em <strong>gerar código de pareamento</strong> para este caixa. O código vale por poucos
              minutos.
            </li>
            <li>Digite o código aqui embaixo e confirme.</li>
          </Passos>
          <p>
            É a retaguarda que diz se este computador é o caixa 1, o caixa 2 ou o caixa 3. Esse número manda
            na série da nota fiscal, na numeração dos pedidos salvos e na ordem em que as vendas sobem para o
            escritório. Por isso cada computador precisa do seu próprio código: dois caixas com o mesmo número
            embaralham as vendas.
          </p>
        </>
      }
    >
      <Campo
        rotulo="Endereço da retaguarda"
        valor={endereco}
        aoMudar={setEndereco}
        aoEnter={() => campoCodigo.current?.focus()}
      />
      <Campo
        ref={campoCodigo}
        rotulo="Código de pareamento"
        className="cartao-largo-codigo"
        placeholder="ABC-123"
        autoFocus
        valor={codigo}
        aoMudar={texto => setCodigo(texto.toUpperCase())}
        aoEnter={configurar}
      />
      <FaixaDeErro>{erro}</FaixaDeErro>
      <div className="cartao-largo-botoes">
        <Botao
          tipo="primario"
          largo
          disabled={falando}
          tecla={falando ? undefined : 'Enter'}
          onClick={configurar}
        >
          {falando ? 'Falando com a retaguarda...' : 'Configurar este caixa'}
        </Botao>
        {onVoltar && (
          <Botao tecla="Esc" disabled={falando} onClick={onVoltar}>
            Voltar
          </Botao>
        )}
      </div>
    </CartaoLargo>
  );
}

/**
 * Mounted only when the pairing has succeeded, so its countdown starts at that moment and not with
 * the form.
 */
function Reabrindo({ identidade }: { identidade: IdentidadeUi }) {
  const [segundos, setSegundos] = useState(SEGUNDOS_PARA_REABRIR);
  useEffect(() => {
    // The effect runs once, so a value read from outside would stay at 3; the updater gets the
    // current one and counts 3, 2, 1, 0. The floor keeps it at 0 if the restart takes longer.
    const intervalo = setInterval(() => setSegundos(restantes => Math.max(0, restantes - 1)), 1000);
    return () => clearInterval(intervalo);
  }, []);
  // `nomeLoja` may be missing or empty, and then the sentence about the store is left out.
  const { nomeTerminal, numeroCaixa, serieNfce, nomeLoja } = identidade;
  return (
    <>
      <Faixa tom="sucesso" className="inteiro">
        Este computador agora é o <strong>{nomeTerminal}</strong> (caixa número {numeroCaixa}, série{' '}
        {serieNfce} da nota fiscal).{nomeLoja && ` Loja: ${nomeLoja}.`}
      </Faixa>
      <p className="inteiro">
        O PDV vai fechar e abrir de novo em {segundos} segundo(s) para começar a trabalhar com esta
        identidade. Depois disso, é só entrar com o código do operador e o PIN.
      </p>
    </>
  );
}
