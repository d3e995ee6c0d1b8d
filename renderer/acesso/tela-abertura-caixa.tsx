/*
 * Asks for the cash float and an optional note, then opens the cash for the operator who has
 * logged in. The amount stays text while it is edited; `abrir` turns it into cents, refuses what
 * can't be read or is negative, and hands the rest to `onAbrir`. A null answer means the cash is
 * open, and a string is the refusal to show. `abrindo` keeps a second opening, or a return to the
 * login, from starting during the wait.
 */
import { useRef, useState } from 'react';
import type { SessaoOperador } from '../../compartilhado/api';
import { lerValorEmCentavos } from '../../compartilhado/dinheiro';
import { Botao, Campo, FaixaDeErro, useSemEnterDobrado, useTeclas } from '../kit';
import { type Resultado, useEstado } from '../programa/programa';
import './tela-abertura-caixa.css';

/**
 * Doubles as the mark of an untouched field. The comparison is by text, so typing 0 already counts
 * as a change and lifts the guard against a doubled Enter.
 */
const SEM_FUNDO = '0,00';

interface PropsTelaAberturaCaixa {
  operador: SessaoOperador;
  terminalNome: string;
  onAbrir: (fundoCentavos: number, observacao: string) => Resultado;
  onSair: () => void;
}

export function TelaAberturaCaixa({ operador, terminalNome, onAbrir, onSair }: PropsTelaAberturaCaixa) {
  const [fundo, setFundo] = useState(SEM_FUNDO);
  const [observacao, setObservacao] = useState('');
  const [erro, setErro] = useState<string | null>(null);
  const [abrindo, setAbrindo] = useState(false);
  const campoFundo = useRef<HTMLInputElement>(null);

  // Part of the guard's condition, so that it is off under the lock and comes on when the lock
  // goes.
  const { bloqueadoPorInatividade } = useEstado('bloqueadoPorInatividade');
  // The Enter of the login, or of the lock over it, would open the cash without its float.
  useSemEnterDobrado(fundo === SEM_FUNDO && !bloqueadoPorInatividade);
  // Esc is reported as handled even when it does nothing, as when held down or while the cash is
  // opening.
  useTeclas(evento => {
    if (evento.key !== 'Escape') return false;
    if (!evento.repeat && !abrindo) onSair();
    return true;
  });

  const abrir = async () => {
    if (abrindo) return;
    const centavos = lerValorEmCentavos(fundo);
    // Starts as the refusal for a bad amount and is overwritten once the amount passes. Zero
    // passes, so a cash may be opened without a float.
    let recusa: string | null = 'Informe um valor válido para o fundo de troco';
    if (centavos !== null && centavos >= 0) {
      setAbrindo(true);
      recusa = await onAbrir(centavos, observacao);
      setAbrindo(false);
    }
    setErro(recusa);
    // Back to the amount after a refusal, whichever field or button started the opening.
    if (recusa !== null) campoFundo.current?.focus();
  };

  return (
    <div className="abertura">
      <h2>Abertura de caixa</h2>
      <p>
        {terminalNome} | {operador.operador.nome}
      </p>
      <Campo
        ref={campoFundo}
        rotulo="Fundo de troco (R$)"
        className="abertura-fundo"
        medida="grande"
        direita
        inputMode="decimal"
        autoFocus
        substituir
        valor={fundo}
        aoMudar={setFundo}
        aoEnter={abrir}
      />
      <Campo rotulo="Observação (opcional)" valor={observacao} aoMudar={setObservacao} aoEnter={abrir} />
      <div className="abertura-fim">
        <FaixaDeErro>{erro}</FaixaDeErro>
        <Botao tipo="primario" largo disabled={abrindo} tecla={abrindo ? undefined : 'Enter'} onClick={abrir}>
          {abrindo ? 'Abrindo...' : 'Abrir caixa'}
        </Botao>
        <Botao disabled={abrindo} tecla="Esc" onClick={onSair}>
          Voltar ao login
        </Botao>
      </div>
    </div>
  );
}
