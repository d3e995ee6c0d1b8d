/*
 * Asks for the last details of a quote before it is saved: name, observation, delivery and, for a
 * delivery without a linked customer, the address. The fields live in local state that starts from
 * the props, and the props are not copied again later. Enter or the button leads to one save
 * function, which hands the values to the caller and locks the form until the caller's promise
 * resolves.
 */
import { type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react';
import { Acoes, AreaDeTexto, Botao, Campo, Marcar, Overlay, useSemEnterDobrado } from '../kit';
import './overlays-balcao.css';

interface PropsOverlayGravarDav {
  titulo: string;
  apelidoInicial: string;
  /**
   * Null means that no customer is linked and the name can be typed. Otherwise this name fills the
   * field, which is locked, and the focus starts in the observation.
   */
  clienteNome: string | null;
  entregaInicial: boolean;
  observacaoInicial: string;
  /**
   * Null or an empty text hides the line. When drawn, the space after R$ becomes a non-breaking
   * one, so symbol and amount stay together.
   */
  formaPagamento: string | null;
  onFechar: () => void;
  onConfirmar: (apelido: string, observacao: string, entrega: boolean) => Promise<void>;
}

/** The address travels in the observation: it comes out on the quote's paper. */
function comEndereco(observacao: string, endereco: string): string {
  // A blank address returns the observation untouched, outer spaces included. Otherwise both are
  // trimmed: "Bater palmas " with " Rua A, 5 " gives "Bater palmas | Entrega em: Rua A, 5", and an
  // empty observation is filtered out so that no separator comes first.
  if (endereco.trim() === '') return observacao;
  return [observacao.trim(), `Entrega em: ${endereco.trim()}`].filter(Boolean).join(' | ');
}

export function OverlayGravarDav(props: PropsOverlayGravarDav) {
  const { clienteNome, formaPagamento, onFechar, onConfirmar } = props;
  const [apelido, setApelido] = useState(props.apelidoInicial);
  const [observacao, setObservacao] = useState(props.observacaoInicial);
  const [endereco, setEndereco] = useState('');
  const [entrega, setEntrega] = useState(props.entregaInicial);
  const [gravando, setGravando] = useState(false);
  const campoObservacao = useRef<HTMLInputElement>(null);
  // A ref changes at once, while gravando is only seen after the next render. Two quick Enters
  // would both pass a test made on the state.
  const emAndamento = useRef(false);
  const comCliente = clienteNome !== null;
  // Clearing the delivery mark hides the address but keeps its text in state; gravar then leaves
  // it out of what is sent.
  const pedeEndereco = entrega && !comCliente;
  const semMudanca = apelido === props.apelidoInicial && observacao === props.observacaoInicial;
  // The argument is true only while name, observation, address and delivery mark are all as they
  // were when the form opened.
  useSemEnterDobrado(semMudanca && endereco === '' && entrega === props.entregaInicial);
  // The store's register refused: the field that had the focus lost it, and the next Enter tries again.
  useLayoutEffect(() => {
    // Focus is moved only if it fell to the body; an element that still holds it is left alone.
    // The effect runs after the commit, when the field is enabled again and can take focus.
    if (!gravando && document.activeElement === document.body) campoObservacao.current?.focus();
  }, [gravando]);

  const gravar = async () => {
    if (emAndamento.current) return;
    emAndamento.current = true;
    setGravando(true);
    // A linked customer's name wins over the typed one. The promise carries no result, so the form
    // just unlocks when it resolves, and messages or closing are up to the caller.
    await onConfirmar(
      clienteNome ?? apelido,
      pedeEndereco ? comEndereco(observacao, endereco) : observacao,
      entrega,
    );
    emAndamento.current = false;
    setGravando(false);
  };
  const gravarComEnter = (evento: KeyboardEvent) => {
    if (evento.key !== 'Enter') return;
    // Comes before the repeat test so that a held Enter adds no line breaks to the address either;
    // only the first press saves.
    evento.preventDefault();
    if (!evento.repeat) void gravar();
  };

  return (
    <Overlay
      titulo={props.titulo}
      aoFechar={onFechar}
      escFecha={!gravando}
      largura={560}
      classeFundo="gravar-dav-fundo"
      className="gravar-dav"
    >
      <Campo
        rotulo="Nome do cliente (opcional, ajuda o caixa a achar)"
        maxLength={60}
        data-sem-codigo
        autoFocus={!comCliente}
        disabled={gravando || comCliente}
        valor={clienteNome ?? apelido}
        aoMudar={setApelido}
        aoEnter={() => campoObservacao.current?.focus()}
      />
      <Campo
        ref={campoObservacao}
        rotulo="Observações (saem no papel do DAV)"
        maxLength={500}
        data-sem-codigo
        autoFocus={comCliente}
        disabled={gravando}
        valor={observacao}
        aoMudar={setObservacao}
        aoEnter={gravar}
      />
      <div className="gravar-dav-entrega">
        <Marcar marcado={entrega} aoMudar={setEntrega} disabled={gravando} onKeyDown={gravarComEnter}>
          Entrega
        </Marcar>
        <span role="status">{gravando && 'Gravando...'}</span>
      </div>
      {pedeEndereco && (
        <AreaDeTexto
          rotulo="Endereço da entrega (ou escreva nas observações)"
          rows={3}
          maxLength={300}
          data-sem-codigo
          disabled={gravando}
          valor={endereco}
          aoMudar={setEndereco}
          onKeyDown={gravarComEnter}
        />
      )}
      {formaPagamento && (
        <p className="gravar-dav-forma">
          Forma de pagamento: <strong>{formaPagamento.replaceAll('R$ ', 'R$\u00a0')}</strong>
        </p>
      )}
      <Acoes>
        <Botao tipo="primario" tecla="Enter" largo disabled={gravando} onClick={gravar}>
          Gravar
        </Botao>
        <Botao tecla="Esc" disabled={gravando} onClick={onFechar}>
          Voltar
        </Botao>
      </Acoes>
    </Overlay>
  );
}
