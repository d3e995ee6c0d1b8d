/*
 * Shows the delivery of a quote for editing and saves, changes or removes it. useEntrega holds a
 * draft that is filled once from the quote; the fields, the address part and the save all work on
 * that draft. Saving passes a local check, then the call to the back end, and ends either in
 * onSalvo or in an error above the buttons with the draft intact. Since the draft is filled only
 * on mounting, another quote needs a fresh panel, for instance through a different React key.
 */
import { useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import type { DetalheOrcamento, SituacaoEntrega } from '../../compartilhado/api';
import {
  LIMITE_ENDERECO_ENTREGA,
  LIMITE_ENTREGADOR,
  LIMITE_OBSERVACAO_ENTREGA,
  normalizarEntrega,
  podeDesmarcarEntrega,
  ROTULO_SITUACAO_ENTREGA,
  SITUACOES_ENTREGA,
} from '../../compartilhado/entrega';
import { separarObservacaoPedido } from '../../compartilhado/observacao-pedido';
import {
  AreaDeTexto,
  Botao,
  Campo,
  classes,
  estaInerte,
  Faixa,
  FaixaDeErro,
  Icone,
  useFocoDaMoldura,
  useTeclas,
} from '../kit';
import { usePrograma } from '../programa/programa';
import { lerPorTras } from '../programa/tentar';
import { Linha, Observacoes } from './detalhe';
import { SeloEntrega } from './selos';
import {
  CLASSE_SITUACAO_ENTREGA,
  ICONE_SITUACAO_ENTREGA,
  numeroDoOrcamento,
  rotuloClienteOrcamento,
} from './textos';
import './painel-entrega.css';

/** Names of the people who deliver; without them the field is typed as it is. */
export function useEntregadores(): string[] {
  const { pdv } = usePrograma();
  const [nomes, setNomes] = useState<string[]>([]);
  // What lerPorTras returns becomes the cleanup of the effect, so it has to stay a function or
  // undefined. Until the names arrive the list is empty and the field works without suggestions.
  useEffect(() => lerPorTras(async () => setNomes(await pdv.balcao.entregadores())), [pdv]);
  return nomes;
}

/** The delivery as it would be saved, and whether the address is the customer's own. */
function useEntrega({ entrega, observacao, clienteEndereco }: DetalheOrcamento) {
  // A missing address becomes an empty text, which from here on means that the customer has none.
  const doCliente = clienteEndereco ?? '';
  // The first address that is not empty wins: the one saved with the delivery, then one written in
  // the note of the quote, then the customer's. The function form runs once, so later renders
  // don't overwrite what was typed.
  const [inicial] = useState(
    () => entrega.endereco || separarObservacaoPedido(observacao).endereco || doCliente,
  );
  // Without the first condition, two empty texts would count as equal and choose a customer
  // address that does not exist.
  const [noCliente, setNoCliente] = useState(doCliente !== '' && inicial === doCliente);
  // Kept apart from the customer's address, so that going back and forth between the two choices
  // loses no typed text.
  const [outroEndereco, setOutroEndereco] = useState(noCliente ? '' : inicial);
  const [entregador, setEntregador] = useState(entrega.entregador ?? '');
  const [nota, setNota] = useState(entrega.observacao ?? '');
  // SEM_ENTREGA has no radio button in the panel. A quote without delivery therefore starts at
  // PENDENTE, and saving it unchanged marks a delivery.
  const [situacao, setSituacao] = useState<SituacaoEntrega>(
    entrega.situacao === 'SEM_ENTREGA' ? 'PENDENTE' : entrega.situacao,
  );
  return {
    dados: { situacao, entregador, observacao: nota, endereco: noCliente ? doCliente : outroEndereco },
    doCliente,
    noCliente,
    setOutroEndereco,
    setEntregador,
    setNota,
    setSituacao,
    // On the first change to another address the customer's is copied as a text to start from. If
    // "Rua B" was already typed, it stays.
    escolherEndereco(doProprio: boolean) {
      setNoCliente(doProprio);
      if (!doProprio && !outroEndereco) setOutroEndereco(doCliente);
    },
  };
}

interface PropsPainelEntrega {
  orcamento: DetalheOrcamento;
  onFechar: () => void;
  /**
   * Called only after the back end accepted the delivery; closing the panel is then up to the
   * parent.
   */
  onSalvo: () => void;
  /**
   * Without it the button to reprint is left out, as it is for a quote that has no delivery yet.
   */
  onReimprimir?: () => void;
}

/** Lies over the details. What can be done goes by the delivery that the quote had when it opened. */
export function PainelEntrega({ orcamento, onFechar, onSalvo, onReimprimir }: PropsPainelEntrega) {
  const { pdv } = usePrograma();
  const entrega = useEntrega(orcamento);
  const { dados } = entrega;
  const [erro, setErro] = useState<string | null>(null);
  const [salvando, setSalvando] = useState(false);
  // A ref changes at once, while salvando is only seen after the next render. Two clicks in a row
  // would both pass a check on the state.
  const pendente = useRef(false);
  const entregadores = useEntregadores();
  const id = useId();
  const painel = useRef<HTMLElement>(null);
  // Takes the focus before the browser paints, so the next key already belongs to the panel. The
  // aside can hold it because of its tabIndex of -1.
  useLayoutEffect(() => painel.current!.focus(), []);
  useFocoDaMoldura(painel);
  // Esc is answered with true even when nothing closes, during a save or while the key is held
  // down, so that it doesn't count as unhandled. An inert panel leaves the key alone.
  useTeclas(({ key, repeat }) => {
    if (key !== 'Escape' || estaInerte(painel)) return false;
    if (!repeat && !pendente.current) onFechar();
    return true;
  });

  const enviar = async (entrada: typeof dados) => {
    if (pendente.current) return;
    // Stops a delivery that breaks the rules before anything is sent or locked, for example "Em
    // rota" without a name. Only the verdict is used; entrada itself is what goes out.
    const conferida = normalizarEntrega(entrada);
    if (!conferida.ok) return setErro(conferida.erro);
    pendente.current = true;
    setSalvando(true);
    setErro(null);
    try {
      const resposta = await pdv.balcao.entrega(orcamento.id, entrada);
      if (resposta.ok) return onSalvo();
      setErro(resposta.erro);
    } catch {
      // Reached when the call throws instead of answering; the draft is untouched and can be sent
      // again.
      setErro('Não foi possível salvar a entrega. Tente novamente.');
    } finally {
      // Runs after the early return too, so the panel is unlocked on success, refusal and failure
      // alike.
      pendente.current = false;
      setSalvando(false);
    }
  };
  const salvar = () => void enviar(dados);
  // Sends empty fields instead of the draft, through the same enviar, so the check and the guard
  // against a second click apply here as well.
  const desmarcar = () =>
    void enviar({ situacao: 'SEM_ENTREGA', entregador: '', observacao: '', endereco: '' });

  // Taken from the quote and not from the draft: choosing another radio button changes neither the
  // label of the main button nor whether the delivery can be removed.
  const anterior = orcamento.entrega.situacao;
  const temEntrega = anterior !== 'SEM_ENTREGA';
  return (
    <aside
      ref={painel}
      data-moldura
      data-sem-codigo
      tabIndex={-1}
      className="entrega"
      aria-label="Detalhes da entrega"
    >
      <h3>DETALHES DA ENTREGA</h3>
      <div className="entrega-corpo">
        {orcamento.situacao === 'FATURADO' && (
          <Faixa tom="informacao">Venda já faturada: só a entrega será alterada.</Faixa>
        )}
        <dl className="orcamentos-dados">
          <div className="entrega-numero">
            <Linha rotulo="Nº Orçamento">{numeroDoOrcamento(orcamento.numero)}</Linha>
            <Linha rotulo="Entrega">
              <SeloEntrega entrega={orcamento.entrega} />
            </Linha>
          </div>
          <Linha rotulo="Cliente">{rotuloClienteOrcamento(orcamento)}</Linha>
          <Linha rotulo="Observações">
            <Observacoes texto={orcamento.observacao} />
          </Linha>
        </dl>
        <fieldset disabled={salvando}>
          <Endereco entrega={entrega} />
          <div className="entrega-campos">
            <Campo
              rotulo="Entregador"
              medida="denso"
              maxLength={LIMITE_ENTREGADOR}
              list={`${id}-entregadores`}
              valor={dados.entregador}
              aoMudar={entrega.setEntregador}
              aoEnter={salvar}
            />
            <datalist id={`${id}-entregadores`}>
              {entregadores.map(nome => (
                <option key={nome}>{nome}</option>
              ))}
            </datalist>
            <Campo
              rotulo="Observação da entrega"
              medida="denso"
              maxLength={LIMITE_OBSERVACAO_ENTREGA}
              valor={dados.observacao}
              aoMudar={entrega.setNota}
              aoEnter={salvar}
            />
          </div>
          <fieldset className="entrega-situacoes" aria-label="Situação real da entrega">
            <small>Situação real da entrega</small>
            {SITUACOES_ENTREGA.filter(situacao => situacao !== 'SEM_ENTREGA').map(situacao => (
              <label key={situacao} className={classes('selo', CLASSE_SITUACAO_ENTREGA[situacao])}>
                <input
                  type="radio"
                  name={`${id}-situacao`}
                  checked={dados.situacao === situacao}
                  onChange={() => entrega.setSituacao(situacao)}
                />
                <Icone
                  nome={dados.situacao === situacao ? 'certo' : ICONE_SITUACAO_ENTREGA[situacao]}
                  tamanho={20}
                />
                {ROTULO_SITUACAO_ENTREGA[situacao]}
              </label>
            ))}
          </fieldset>
        </fieldset>
      </div>
      <footer>
        <FaixaDeErro>{erro}</FaixaDeErro>
        <Botao tipo="primario" largo disabled={salvando} onClick={salvar}>
          {salvando ? 'Salvando...' : temEntrega ? 'Salvar' : 'Marcar entrega'}
        </Botao>
        {temEntrega && podeDesmarcarEntrega(anterior) && (
          <Botao disabled={salvando} onClick={desmarcar}>
            Desmarcar entrega
          </Botao>
        )}
        <Botao tecla="Esc" disabled={salvando} onClick={onFechar}>
          Fechar
        </Botao>
      </footer>
      {temEntrega && onReimprimir && (
        <Botao
          baixo
          className="entrega-reimprimir"
          title="Reimprimir o DAV com os dados de entrega"
          onClick={onReimprimir}
        >
          Reimprimir comprovante
        </Botao>
      )}
    </aside>
  );
}

/**
 * Offers the two choices only when the customer has an address. Otherwise noCliente is false from
 * the start and the text area stands alone.
 */
function Endereco({ entrega }: { entrega: ReturnType<typeof useEntrega> }) {
  const { doCliente, noCliente, dados } = entrega;
  // Radio buttons with the same name exclude each other, so the name has to be unique to this
  // instance.
  const grupo = useId();
  const escolha = (texto: string, doProprio: boolean) => (
    <label>
      <input
        type="radio"
        name={grupo}
        checked={noCliente === doProprio}
        onChange={() => entrega.escolherEndereco(doProprio)}
      />
      {texto}
    </label>
  );
  return (
    <fieldset className="entrega-endereco" aria-label="Endereço de entrega">
      <small>Endereço de entrega</small>
      {doCliente && escolha('Endereço do cliente', true)}
      {doCliente && escolha('Outro endereço', false)}
      {noCliente ? (
        <Faixa>{doCliente}</Faixa>
      ) : (
        <AreaDeTexto
          rotulo=""
          aria-label="Endereço de entrega"
          rows={2}
          maxLength={LIMITE_ENDERECO_ENTREGA}
          placeholder="Rua, número, bairro, ponto de referência..."
          valor={dados.endereco}
          aoMudar={entrega.setOutroEndereco}
        />
      )}
    </fieldset>
  );
}
