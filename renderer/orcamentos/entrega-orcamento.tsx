/*
 * Dialog that edits the situation, deliverer and note of a quote's delivery. The fields start from
 * the quote and live in local state until they are confirmed; then they are checked and handed to
 * onSalvar, whose answer becomes the error shown. A ref and a state both mark a save in progress:
 * the ref stops a second call at once, the state disables the button.
 */
import { useId, useRef, useState } from 'react';
import type { Orcamento, SituacaoEntrega } from '../../compartilhado/api';
import {
  LIMITE_ENTREGADOR,
  LIMITE_OBSERVACAO_ENTREGA,
  normalizarEntrega,
  ROTULO_SITUACAO_ENTREGA,
  SITUACOES_ENTREGA,
} from '../../compartilhado/entrega';
import { Acoes, Botao, Campo, Faixa, FaixaDeErro, Overlay, Selecao } from '../kit';
import type { Resultado } from '../programa/programa';
import { useEntregadores } from './painel-entrega';
import { numeroDoOrcamento } from './textos';

/**
 * The address is left out because this dialog neither shows nor edits it; whoever saves has to
 * carry it over.
 */
interface EntregaSemEndereco {
  situacao: SituacaoEntrega;
  entregador: string;
  observacao: string;
}

interface PropsEntregaOrcamento {
  orcamento: Pick<Orcamento, 'numero' | 'entrega'>;
  onFechar: () => void;
  onSalvar: (entrega: EntregaSemEndereco) => Resultado;
}

export function OverlayEntregaOrcamento({ orcamento, onFechar, onSalvar }: PropsEntregaOrcamento) {
  const { entrega, numero } = orcamento;
  const [situacao, setSituacao] = useState(entrega.situacao);
  const [entregador, setEntregador] = useState(entrega.entregador ?? '');
  const [observacao, setObservacao] = useState(entrega.observacao ?? '');
  const [erro, setErro] = useState<string | null>(null);
  const [ocupado, setOcupado] = useState(false);
  // State is seen only on the next render, so two quick Enters could both pass a check made on it;
  // the ref changes at once.
  const pendente = useRef(false);
  const entregadores = useEntregadores();
  const sugestoes = useId();
  // Without a delivery the two texts show empty and disabled, but their state is kept, so choosing
  // another situation brings them back.
  const semEntrega = situacao === 'SEM_ENTREGA';

  const confirmar = async () => {
    if (pendente.current) return;
    const entrada = { situacao, entregador, observacao };
    // Only the verdict is used here; onSalvar receives the entry as it was typed.
    const conferida = normalizarEntrega(entrada);
    if (!conferida.ok) return setErro(conferida.erro);
    pendente.current = true;
    setOcupado(true);
    setErro(await onSalvar(entrada));
    setOcupado(false);
    pendente.current = false;
  };
  // Wraps a setter so that the edit also clears the error left by the last attempt.
  const mudar =
    <T,>(guardar: (valor: T) => void) =>
    (valor: T) => {
      guardar(valor);
      setErro(null);
    };
  const enter = () => void confirmar();
  return (
    <Overlay titulo={`Entrega do orçamento ${numeroDoOrcamento(numero)}`} aoFechar={onFechar} largura={460}>
      <Selecao
        rotulo="Situação da entrega"
        opcoes={SITUACOES_ENTREGA.map(valor => ({ valor, texto: ROTULO_SITUACAO_ENTREGA[valor] }))}
        valor={situacao}
        aoMudar={mudar(valor => setSituacao(valor as SituacaoEntrega))}
        onKeyDown={evento => {
          if (evento.key !== 'Enter') return;
          evento.preventDefault();
          // A held key is kept from the browser as well, but only its first press confirms.
          if (!evento.repeat) enter();
        }}
      />
      <Campo
        rotulo="Entregador"
        placeholder="Nome de quem leva"
        data-sem-codigo
        maxLength={LIMITE_ENTREGADOR}
        list={sugestoes}
        disabled={semEntrega}
        valor={semEntrega ? '' : entregador}
        aoMudar={mudar(setEntregador)}
        aoEnter={enter}
      />
      <datalist id={sugestoes}>
        {entregadores.map(nome => (
          <option key={nome}>{nome}</option>
        ))}
      </datalist>
      <Campo
        rotulo="Observação"
        placeholder="Endereço, horário, quem recebeu..."
        data-sem-codigo
        maxLength={LIMITE_OBSERVACAO_ENTREGA}
        disabled={semEntrega}
        valor={semEntrega ? '' : observacao}
        aoMudar={setObservacao}
        aoEnter={enter}
      />
      {semEntrega && entrega.situacao !== 'SEM_ENTREGA' && (
        <Faixa tom="alerta">Ao confirmar, a marcação de entrega deste orçamento é desfeita.</Faixa>
      )}
      <FaixaDeErro>{erro}</FaixaDeErro>
      <Acoes>
        <Botao tipo="primario" tecla="Enter" largo disabled={ocupado} onClick={enter}>
          Confirmar
        </Botao>
        <Botao tecla="Esc" onClick={onFechar}>
          Cancelar
        </Botao>
      </Acoes>
    </Overlay>
  );
}
