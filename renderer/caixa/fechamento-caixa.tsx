/*
 * Collects the counted amount for each payment form and sends the counts, with a justification, to
 * be closed. What was typed stays as text, and the counts, the difference and the tolerance check
 * are worked out from it on each render. In a blind count the fields start empty and neither the
 * expected values nor the difference is shown; otherwise the fields start at the expected values.
 * A refusal is shown in place of the explanation, and the overlay stays open for correction.
 */
import { useRef, useState } from 'react';
import type { PreparoFechamento, ValorContado } from '../../compartilhado/api';
import { formatarReais, lerValorEmCentavos, paraCampoDecimal } from '../../compartilhado/dinheiro';
import { Acoes, Botao, Campo, Faixa, Overlay, useSemEnterDobrado } from '../kit';
import type { Resultado } from '../programa/programa';
import { irAoProximoCampo } from './proximo-campo';
import './fechamento-caixa.css';

const EXPLICACAO_CEGA =
  'Conferência cega: informe o valor contado por forma de pagamento. Os totais do sistema só aparecem depois de confirmar.';
const EXPLICACAO_ABERTA =
  'Confira o valor de cada forma de pagamento. Já vem preenchido com o que o sistema espera: se a contagem for outra, corrija o campo.';

/**
 * An empty field is readable and means zero; only text that can't be parsed is refused.
 */
const seLe = (texto: string) => texto.trim() === '' || lerValorEmCentavos(texto) !== null;

interface PropsOverlayFechamentoCaixa {
  resumo: PreparoFechamento;
  /**
   * Resolves to null when the closing went through, otherwise to the refusal text to show.
   */
  onConfirmar: (contados: ValorContado[], justificativa: string) => Resultado;
  onFechar: () => void;
}

/** The drawer's count per payment form, blind or beside what the system expects. */
export function OverlayFechamentoCaixa({ resumo, onConfirmar, onFechar }: PropsOverlayFechamentoCaixa) {
  const { asCegas, finalizadoras, toleranciaCentavos = 0 } = resumo;
  // Filled once, on the first render, so a later change of resumo doesn't overwrite what was
  // typed.
  const [textos, setTextos] = useState<Record<string, string>>(() =>
    Object.fromEntries(
      finalizadoras.map(({ finalizadoraId, esperadoCentavos = 0 }) => [
        finalizadoraId,
        asCegas ? '' : paraCampoDecimal(esperadoCentavos),
      ]),
    ),
  );
  const [justificativa, setJustificativa] = useState('');
  const [erro, setErro] = useState<string | null>(null);
  const [fechando, setFechando] = useState(false);
  const campos = useRef<HTMLFieldSetElement>(null);
  const campoJustificativa = useRef<HTMLInputElement>(null);

  useSemEnterDobrado();

  // Unreadable text counts as 0 here, so the difference can be shown while typing. confirmar stops
  // such text before these counts are sent.
  const contados = finalizadoras.map(({ finalizadoraId }) => ({
    finalizadoraId,
    valorCentavos: lerValorEmCentavos(textos[finalizadoraId] ?? '') ?? 0,
  }));
  const esperado = finalizadoras.reduce((soma, forma) => soma + (forma.esperadoCentavos ?? 0), 0);
  // Starting from minus the expected total makes a shortage negative: 443_095 counted against
  // 444_335 expected gives -1_240.
  const diferenca = contados.reduce((soma, { valorCentavos }) => soma + valorCentavos, -esperado);
  // A difference equal to the tolerance is still within it. A blind count has no expected values,
  // so its difference would be the whole count and must not be judged.
  const acimaDaTolerancia = !asCegas && Math.abs(diferenca) > toleranciaCentavos;

  const confirmar = async () => {
    if (fechando) return;
    // Money that was counted must not go into the closing as nothing.
    const ilegivel = finalizadoras.findIndex(forma => !seLe(textos[forma.finalizadoraId] ?? ''));
    // The position in finalizadoras also finds the input, because the payment fields come first in
    // the fieldset and in the same order. A new input placed before them would send the focus to
    // the wrong field.
    if (ilegivel >= 0) {
      const { finalizadoraId, finalizadoraNome } = finalizadoras[ilegivel]!;
      setErro(
        `O valor de ${finalizadoraNome} não foi entendido: "${textos[finalizadoraId]}". Digite só números e a vírgula dos centavos, como 1234,56.`,
      );
      return campos.current?.querySelectorAll('input')[ilegivel]?.focus();
    }
    // From here until the reply, the button, Esc and Cancelar are all held, so the closing can't
    // be sent twice or left halfway.
    setFechando(true);
    const recusa = await onConfirmar(contados, justificativa);
    setFechando(false);
    if (recusa === null) return;
    setErro(recusa);
    // What is missing after a count is the reason for its difference.
    campoJustificativa.current?.focus();
  };

  // The justification's label turns obligatory above the tolerance, but confirmar sends an empty
  // one all the same. The decision lies with onConfirmar, whose refusal brings the focus to that
  // field.
  return (
    <Overlay
      titulo="Fechamento de caixa"
      largura={620}
      className="fechamento"
      aoFechar={() => !fechando && onFechar()}
    >
      {/* A refusal takes the place of the explanation, so that no field moves under the fingers. */}
      <Faixa
        tom={erro ? 'erro' : 'neutro'}
        className="fechamento-explicacao"
        role={erro ? 'alert' : undefined}
      >
        {erro ?? (asCegas ? EXPLICACAO_CEGA : EXPLICACAO_ABERTA)}
      </Faixa>
      <fieldset ref={campos} className="fechamento-campos" onKeyDown={irAoProximoCampo}>
        {finalizadoras.map(({ finalizadoraId, finalizadoraNome, esperadoCentavos = 0 }, indice) => (
          <Campo
            key={finalizadoraId}
            rotulo={`${finalizadoraNome} (R$)`}
            prefixo={!asCegas && <small>sistema {formatarReais(esperadoCentavos)}</small>}
            medida="denso"
            direita
            inputMode="decimal"
            placeholder="0,00"
            autoFocus={indice === 0}
            substituir
            valor={textos[finalizadoraId] ?? ''}
            aoMudar={texto => setTextos(anteriores => ({ ...anteriores, [finalizadoraId]: texto }))}
          />
        ))}
        {!asCegas && <Diferenca centavos={diferenca} tolerancia={toleranciaCentavos} />}
        <Campo
          ref={campoJustificativa}
          rotulo={
            acimaDaTolerancia
              ? 'Justificativa da diferença (obrigatória)'
              : 'Justificativa da diferença (se houver)'
          }
          className="inteiro"
          medida="denso"
          valor={justificativa}
          aoMudar={setJustificativa}
        />
      </fieldset>
      <Acoes>
        <Botao tipo="primario" largo disabled={fechando} onClick={confirmar}>
          {fechando
            ? 'Fechando o caixa...'
            : asCegas
              ? 'Confirmar e revelar comparativo'
              : 'Confirmar fechamento'}
        </Botao>
        <Botao tecla="Esc" disabled={fechando} onClick={onFechar}>
          Cancelar
        </Botao>
      </Acoes>
    </Overlay>
  );
}

/**
 * Shows the running difference in one of three tones: with a tolerance of 500, 0 is a success,
 * -400 is information and -1_240 is an alert.
 */
function Diferenca({ centavos, tolerancia }: { centavos: number; tolerancia: number }) {
  if (centavos === 0) {
    return (
      <Faixa tom="sucesso" className="inteiro" role="status">
        Sem diferença.
      </Faixa>
    );
  }
  // Must use the same comparison as acimaDaTolerancia, or this strip and the justification's label
  // would disagree at the limit.
  const acima = Math.abs(centavos) > tolerancia;
  return (
    <Faixa tom={acima ? 'alerta' : 'informacao'} className="inteiro" role="status">
      Diferença de {formatarReais(centavos)}.{' '}
      {acima
        ? `Acima da tolerância de ${formatarReais(tolerancia)}: informe a justificativa.`
        : `Dentro da tolerância de ${formatarReais(tolerancia)}.`}
    </Faixa>
  );
}
