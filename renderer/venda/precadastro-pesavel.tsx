/*
 * Asks for the description and the price per kilo of a product known so far only by its scale
 * code, and hands both to the caller. Enter in either field and the button run the same check,
 * which shows what is wrong and returns to the field concerned. The caller answers with an error
 * text or null, and that text appears in the same strip as the form's own refusals. Until the
 * answer is there, further attempts are ignored.
 */
import { type RefObject, useRef, useState } from 'react';
import { lerValorEmCentavos } from '../../compartilhado/dinheiro';
import { Acoes, Botao, Campo, Faixa, FaixaDeErro, Overlay } from '../kit';
import type { Resultado } from '../programa/programa';
import { tentar } from '../programa/tentar';
import './perguntas.css';

interface PropsOverlayPrecadastroPesavel {
  codigoBalanca: number;
  /**
   * The price is passed in whole cents and the description already trimmed.
   */
  onConfirmar: (descricao: string, precoPorQuiloCentavos: number) => Resultado;
  onFechar: () => void;
}

export function OverlayPrecadastroPesavel(props: PropsOverlayPrecadastroPesavel) {
  const [descricao, setDescricao] = useState('');
  const [preco, setPreco] = useState('');
  const [erro, setErro] = useState<string | null>(null);
  const [cadastrando, setCadastrando] = useState(false);

  const campoDescricao = useRef<HTMLInputElement>(null);
  const campoPreco = useRef<HTMLInputElement>(null);

  // Selecting the refused text lets the next typed key replace it, without deleting first.
  const recusar = (motivo: string, campo: RefObject<HTMLInputElement | null>) => {
    setErro(motivo);
    campo.current?.focus();
    campo.current?.select();
  };
  const cadastrar = async () => {
    // The disabled button is not enough, since Enter in the fields calls this function directly.
    if (cadastrando) return;
    const nome = descricao.trim();
    // "12,9" gives 1290, "0,00" gives 0 and an unreadable text gives null; the last two are
    // refused below.
    const centavos = lerValorEmCentavos(preco);
    // The description is checked first, so with both fields wrong the focus goes there.
    if (nome.length < 3) return recusar('Descreva o produto com pelo menos 3 letras', campoDescricao);
    if (centavos === null || centavos <= 0) return recusar('Informe o preço por quilo', campoPreco);
    setCadastrando(true);
    // A null answer also clears the message of an earlier refusal.
    setErro(await tentar(() => props.onConfirmar(nome, centavos)));
    // Frees the form after the answer; the typed values are kept, so a refused product can be
    // corrected and sent again.
    setCadastrando(false);
  };

  return (
    <Overlay titulo="Cadastrar pesável no caixa" aoFechar={props.onFechar} largura={520}>
      <Faixa>
        Código de balança {props.codigoBalanca}. O produto entra vendendo agora e vai para revisão no
        escritório, com a regra fiscal padrão dos pesáveis.
      </Faixa>
      <FaixaDeErro>{erro}</FaixaDeErro>
      <Campo
        ref={campoDescricao}
        id="precad-descricao"
        className="pergunta-campo"
        rotulo="Descrição"
        maxLength={60}
        autoFocus
        valor={descricao}
        aoMudar={setDescricao}
        aoEnter={cadastrar}
      />
      <Campo
        ref={campoPreco}
        id="precad-preco"
        className="pergunta-campo"
        rotulo="Preço por quilo (R$)"
        inputMode="decimal"
        direita
        valor={preco}
        aoMudar={setPreco}
        aoEnter={cadastrar}
      />
      <Acoes>
        <Botao
          tipo="primario"
          largo
          tecla={cadastrando ? undefined : 'Enter'}
          disabled={cadastrando}
          onClick={cadastrar}
        >
          {cadastrando ? 'Cadastrando...' : 'Cadastrar e continuar'}
        </Botao>
        <Botao tecla="Esc" onClick={props.onFechar}>
          Cancelar
        </Botao>
      </Acoes>
    </Overlay>
  );
}
