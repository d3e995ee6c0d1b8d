/*
 * Lets the operator check a receipt, choose the customer and issue the NF-e that refers to it.
 * `OverlayNfeReferenciada` holds the recipient, the error and whether the search is open;
 * `BuscaDeCliente` keeps its own search term and hands back the chosen customer. Issuing needs a
 * recipient whose CPF or CNPJ has digits. The request itself is the caller's `onEmitir`, whose
 * answer is shown as the error, null meaning none.
 */
import { type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react';
import type { Cliente, DadosNfeReferenciada } from '../../compartilhado/api';
import { chaveFormatada } from '../../compartilhado/fiscal/chave-acesso';
import { apenasDigitos } from '../../compartilhado/fiscal/documento';
import { dataHoraCurta } from '../../compartilhado/tempo';
import {
  Botao,
  Campo,
  classes,
  Dinheiro,
  FaixaDeErro,
  manterFoco,
  Overlay,
  useRolagem,
  useSemEnterDobrado,
} from '../kit';
import type { Resultado } from '../programa/programa';
import { usePrograma } from '../programa/programa';
import { useConsulta } from '../venda/consulta';
import { CampoDaFolha, TabelaItensA4 } from './folha';
import { numeroDoOrcamento } from './textos';

type Destinatario = NonNullable<DadosNfeReferenciada['cliente']>;

/**
 * Upper limit of customers listed for one search.
 */
const MAIS_RESULTADOS = 8;
const SEM_DOCUMENTO = 'sem CPF/CNPJ';

interface PropsNfeReferenciada {
  dados: DadosNfeReferenciada;
  onFechar: () => void;
  onEmitir: (clienteId: string) => Resultado;
}

export function OverlayNfeReferenciada({ dados, onFechar, onEmitir }: PropsNfeReferenciada) {
  const [destinatario, setDestinatario] = useState(dados.cliente);
  // The search starts open when the receipt has no customer, or has one without a document, since
  // neither can be issued to.
  const [buscando, setBuscando] = useState(!dados.cliente?.cpfCnpj);
  const [emitindo, setEmitindo] = useState(false);
  const [erro, setErro] = useState<string | null>(null);
  // `emitindo` changes only with the next render, so two quick clicks could both see it false. The
  // ref changes at once and stops the second.
  const pendente = useRef(false);
  const emissao = useRef<HTMLButtonElement>(null);
  const troca = useRef<HTMLButtonElement>(null);
  const itens = useRef<HTMLDivElement>(null);
  useRolagem(itens, !buscando);
  useSemEnterDobrado(buscando ? 'cliente' : 'emissão');
  // Asks just for some digit: null, an empty text or bare punctuation fails. Check digits are not
  // verified here.
  const valido = apenasDigitos(destinatario?.cpfCnpj ?? '') !== '';
  // Closing the search removes the field that had the focus. It moves to the issue button if the
  // recipient will do, otherwise to the change button, because a disabled button cannot take
  // focus.
  useLayoutEffect(() => {
    if (!buscando) (valido ? emissao : troca).current?.focus();
  }, [buscando, valido]);

  // A customer without a document is still kept and the search still closes, so the name stays in
  // view beside the error. `valido` is then false, which keeps the issue button disabled until
  // another is chosen.
  const escolher = ({ id, nome, cpfCnpj }: Cliente) => {
    setDestinatario({ id, nome, cpfCnpj });
    setBuscando(false);
    setErro(
      cpfCnpj
        ? null
        : `O cliente ${nome} está sem CPF ou CNPJ. Escolha outro ou complete o cadastro na retaguarda.`,
    );
  };
  // The old error is cleared before the request, so it does not stand beside the waiting text.
  // `onEmitir` answers null or the text to show, which goes straight into `erro`.
  const emitir = async () => {
    if (pendente.current) return;
    // The button is already disabled in this case. The check also assures the compiler that
    // `destinatario` is not null where its id is read.
    if (!destinatario || !valido) {
      setErro('Escolha o cliente da NF-e, com CPF ou CNPJ, antes de emitir.');
      return setBuscando(true);
    }
    pendente.current = true;
    setEmitindo(true);
    setErro(null);
    setErro(await onEmitir(destinatario.id));
    setEmitindo(false);
    pendente.current = false;
  };

  return (
    <Overlay
      titulo="Emissão da NF-e referenciada ao cupom"
      aoFechar={onFechar}
      largura={900}
      inteiro
      className="folhas"
    >
      <article className="folha">
        <DadosDoCupom dados={dados} />
        <div className="nfe-destinatario">
          <p>
            <small>Destinatário da NF-e</small>
            <strong>{nomeDo(destinatario)}</strong>
          </p>
          {!buscando && (
            <Botao ref={troca} baixo disabled={emitindo} onClick={() => setBuscando(true)}>
              Trocar cliente
            </Botao>
          )}
        </div>
        {buscando && (
          <BuscaDeCliente termoInicial={dados.cliente ? '' : (dados.cpfNaNota ?? '')} onEscolher={escolher} />
        )}
        <TabelaItensA4 ref={itens} itens={dados.itens} />
        <p className="nfe-total">
          <strong>TOTAL DO CUPOM</strong>
          <Dinheiro centavos={dados.totalCentavos} />
        </p>
      </article>
      <footer className="folhas-acoes fim">
        <div>
          <FaixaDeErro>{erro}</FaixaDeErro>
        </div>
        <Botao tecla="Esc" onClick={onFechar}>
          Fechar
        </Botao>
        <Botao ref={emissao} tipo="primario" disabled={emitindo || !valido} onClick={() => void emitir()}>
          {emitindo ? 'Emitindo, aguarde a SEFAZ...' : 'Emitir NF-e'}
        </Botao>
      </footer>
    </Overlay>
  );
}

/**
 * `||` rather than `??`, so that an empty document is shown as missing too, not as a blank after
 * the bar.
 */
function nomeDo(destinatario: Destinatario | null): string {
  if (!destinatario) return 'Nenhum cliente escolhido';
  return `${destinatario.nome} | ${destinatario.cpfCnpj || SEM_DOCUMENTO}`;
}

function DadosDoCupom({ dados }: { dados: DadosNfeReferenciada }) {
  // Compared with null and not by truthiness, so that a series numbered 0 is still printed.
  const serie = dados.nfceSerie === null ? '' : ` / série ${dados.nfceSerie}`;
  return (
    <dl className="folha-dados nfe-cupom">
      <CampoDaFolha rotulo="Chave do cupom referenciado (NFC-e)">{chaveFormatada(dados.chave)}</CampoDaFolha>
      <CampoDaFolha rotulo="NFC-e">
        {dados.nfceNumero ?? '-'}
        {serie}
      </CampoDaFolha>
      <CampoDaFolha rotulo="Autorizada em">{dataHoraCurta(dados.autorizadaEm)}</CampoDaFolha>
      <CampoDaFolha rotulo="Orçamento">{numeroDoOrcamento(dados.orcamentoNumero)}</CampoDaFolha>
      {dados.cpfNaNota && <CampoDaFolha rotulo="CPF na nota do cupom">{dados.cpfNaNota}</CampoDaFolha>}
    </dl>
  );
}

interface PropsBuscaDeCliente {
  /**
   * The CPF given on the receipt when it has no customer, so the first search may already find the
   * buyer; otherwise empty.
   */
  termoInicial: string;
  onEscolher: (cliente: Cliente) => void;
}

/** The results lie over the items: choosing one moves nothing below. */
function BuscaDeCliente({ termoInicial, onEscolher }: PropsBuscaDeCliente) {
  const { catalogo } = usePrograma().pdv;
  const [termo, setTermo] = useState(termoInicial);
  // The term is the query's key. There is no pause between typing and searching.
  const consulta = useConsulta<Cliente>({
    chave: termo,
    pausaMs: 0,
    // `total` is counted after the cut: 20 customers found give 8 rows and a total of 8, so it
    // always matches what is listed.
    async buscar() {
      const linhas = (await catalogo.buscarClientes(termo)).slice(0, MAIS_RESULTADOS);
      return { linhas, total: linhas.length };
    },
  });
  const lista = useRef<HTMLUListElement>(null);
  // Keeps the highlighted row in view as the arrows move it; 'nearest' scrolls nothing if it is
  // already visible. The children of the list are in the order of `consulta.linhas`, so the
  // highlight serves as their index.
  useLayoutEffect(() => {
    lista.current?.children[consulta.destaque]?.scrollIntoView?.({ block: 'nearest' });
  }, [consulta.destaque]);
  // Focus stays in the text field while the arrows move the highlight. `preventDefault` keeps them
  // from moving the caret as well, and other keys go on to the field untouched.
  const tecla = (evento: KeyboardEvent) => {
    const passo = { ArrowDown: 1, ArrowUp: -1 }[evento.key];
    if (!passo) return;
    evento.preventDefault();
    consulta.destacar(consulta.destaque + passo);
  };
  return (
    <div className="nfe-busca">
      <Campo
        rotulo="Cliente (nome, CPF/CNPJ ou código)"
        medida="denso"
        autoFocus
        valor={termo}
        aoMudar={setTermo}
        onKeyDown={tecla}
        aoEnter={() => void consulta.escolher(cliente => cliente && onEscolher(cliente))}
      />
      <ul ref={lista}>
        {consulta.linhas.map((cliente, i) => (
          <li key={cliente.id}>
            <button
              type="button"
              tabIndex={-1}
              className={classes(i === consulta.destaque && 'destaque')}
              onMouseDown={manterFoco}
              onClick={() => onEscolher(cliente)}
            >
              <span>{cliente.nome}</span>
              <small>{cliente.cpfCnpj || SEM_DOCUMENTO}</small>
            </button>
          </li>
        ))}
        {consulta.linhas.length === 0 && (
          <li>
            {termo.trim() === ''
              ? 'Digite o nome, o CPF/CNPJ ou o código do cliente.'
              : (consulta.erro ?? 'Nenhum cliente encontrado.')}
          </li>
        )}
      </ul>
    </div>
  );
}
