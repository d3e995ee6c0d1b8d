/*
 * Draws the quote screen of the counter and sends keys, clicks and menu choices to the quote they
 * are meant for. The list hook holds the filter, the loaded rows and the choice; the chosen row
 * feeds the detail hook, and the panel hook reads a quote afresh before a delivery or return panel
 * opens on it. The parent reaches in through an imperative ref, so shortcuts arrive as action
 * names and are looked up in one table. An open panel blocks those actions. Once a panel has
 * saved, the list and the detail are both read again.
 */
import {
  type Ref,
  useCallback,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import type { DetalheOrcamento, Finalizadora, Orcamento } from '../../compartilhado/api';
import type { AcaoAtalho } from '../../compartilhado/atalhos';
import { acoesDoOrcamento, numeroProcurado } from '../../compartilhado/orcamentos';
import { dataHoraCurta } from '../../compartilhado/tempo';
import { Aviso, type AvisoNaTela, Botao, escrever, Icone, type TipoAviso, useTeclas } from '../kit';
import type { ListaDeOrcamentos } from '../programa/estado';
import { usePrograma } from '../programa/programa';
import { comTeclasParaDepois } from '../programa/teclas-para-depois';
import { Relogio } from '../sistema/relogio';
import { DetalheDoOrcamento } from './detalhe';
import { DevolucaoTroca } from './devolucao-troca';
import { FiltroDeOrcamentos } from './filtro';
import { type AcaoDaLinha, GradeDeOrcamentos } from './grade';
import { type Ancora, entradasDoMenu, MenuDaLinha } from './menu-da-linha';
import { PainelEntrega } from './painel-entrega';
import { ReguaDosOrcamentos } from './regua';
import { useDetalhe } from './use-detalhe';
import { type FiltroDaLista, type Lista, useLista } from './use-lista';
import './orcamentos.css';

/**
 * The list clamps the target to the loaded rows, so a page up from the fourth row lands on the
 * first one.
 */
const SALTO_PAGINA_ORCAMENTOS = 10;

type ComOrcamento = (orcamento: Orcamento) => void;

interface PropsTelaOrcamentos {
  ref?: Ref<ListaDeOrcamentos>;
  operadorNome: string;
  numeroCaixa: number | null;
  caixaAbertoEm: string | null;
  aviso: AvisoNaTela | null;
  /** Each change of it reloads the list and the detail. */
  versao: number;
  finalizadoras: Finalizadora[];
  onSair: () => void;
  /** While it is true the list's keys are silent. */
  onEntregaAberta: (aberta: boolean) => void;
  onNovo: () => void;
  onVisualizar: ComOrcamento;
  onImprimir: ComOrcamento;
  onConverter: ComOrcamento;
  onCancelar: ComOrcamento;
  onEditar: ComOrcamento;
  onNfeReferenciada: ComOrcamento;
  onReimprimirDav: (orcamento: Pick<Orcamento, 'id' | 'numero'>) => void;
  onAcao: (acao: AcaoAtalho) => void;
  onAviso: (texto: string, tipo?: TipoAviso) => void;
}

interface Painel {
  tipo: 'entrega' | 'devolucao';
  orcamento: DetalheOrcamento;
}

interface Menu {
  /**
   * The row as it stood when the menu was opened; a reload of the list does not replace it.
   */
  orcamento: Orcamento;
  ancora: Ancora;
  peloTeclado: boolean;
}

/** The function of the last redraw behind one that never changes. */
function useEstavel<A extends unknown[], R>(funcao: (...argumentos: A) => R): (...argumentos: A) => R {
  const atual = useRef(funcao);
  // Without a dependency list this runs after each redraw, and as a layout effect it comes before
  // the passive effects, so those already call the new function.
  useLayoutEffect(() => {
    atual.current = funcao;
  });
  // The ref is read at the moment of the call, so whoever keeps this function still gets the state
  // of the latest redraw. Calling it while rendering would run the function of the redraw before.
  return useCallback((...argumentos: A) => atual.current(...argumentos), []);
}

export function TelaOrcamentos(props: PropsTelaOrcamentos) {
  const { aviso, onAviso, onEntregaAberta } = props;
  const lista = useLista(props.versao);
  const { selecionado, selecionar, pagina } = lista;
  /** Made here: a second partial return leaves the quote's row as it was. */
  const [alteracoes, setAlteracoes] = useState(0);
  // A step of either counter changes the sum and makes the hook read again: 7 + 0 becomes 7 + 1
  // after a save, although the parent's version is still 7.
  const { detalhe, devolvidoCentavos } = useDetalhe(selecionado, props.versao + alteracoes);
  const { painel, abrirPainel, fecharPainel } = usePainel(lista, onAviso);
  const [menu, setMenu] = useState<Menu | null>(null);
  const [situacoesAbertas, setSituacoesAbertas] = useState(false);
  const campoDeBusca = useRef<HTMLInputElement>(null);
  const confirmarBusca = useRef<(depois: () => void) => void>(null);
  const fecharMenu = () => setMenu(null);

  const aberto = painel !== null;
  useEffect(() => {
    onEntregaAberta(aberto);
    // Also runs when the screen goes away with a panel open; otherwise the parent would go on
    // believing in a panel that is gone.
    return () => onEntregaAberta(false);
  }, [aberto, onEntregaAberta]);

  const comSelecionado = useEstavel((agir: ComOrcamento) => {
    // Text typed but not yet applied comes first: the search is confirmed and the action tried
    // again afterwards. Otherwise typing a number and pressing print would act on a quote other
    // than the one typed. The retry goes through the stable function, so it sees the choice that
    // the answer brought.
    if (lista.escolha === 'BUSCA_POR_CONFIRMAR' && campoDeBusca.current!.value.trim() !== '') {
      return confirmarBusca.current!(() => comSelecionado(agir));
    }
    if (!selecionado) return onAviso(semSelecionado(lista));
    fecharMenu();
    agir(selecionado);
  });
  // An action without an entry here is silently ignored by `executar`. The ones that need a quote
  // go through `comSelecionado`; those that move the selection or focus the search don't.
  const acoes: Partial<Record<AcaoAtalho, () => void>> = {
    'novo-orcamento': props.onNovo,
    'imprimir-orcamento': () => comSelecionado(props.onImprimir),
    'converter-orcamento': () => comSelecionado(props.onConverter),
    'cancelar-orcamento': () => comSelecionado(props.onCancelar),
    'editar-orcamento': () => comSelecionado(props.onEditar),
    'buscar-orcamento': () => {
      campoDeBusca.current?.focus();
      campoDeBusca.current?.select();
    },
    'item-anterior': () => lista.andar(-1),
    'item-proximo': () => lista.andar(1),
    'pagina-anterior': () => lista.andar(-SALTO_PAGINA_ORCAMENTOS),
    'pagina-proxima': () => lista.andar(SALTO_PAGINA_ORCAMENTOS),
  };
  const executar = useEstavel((acao: AcaoAtalho) => {
    // The panel works on the quote it was opened for, so meanwhile not even the arrows may move
    // the choice.
    if (!painel) acoes[acao]?.();
  });

  // Chooses the row first, so that the menu and the keys mean the same quote. Asking again for the
  // quote whose menu is open closes it.
  const abrirMenu = (orcamento: Orcamento, botao: Element, peloTeclado = false) => {
    selecionar(orcamento.id);
    const { top, bottom, right } = botao.getBoundingClientRect();
    // `direita` is counted from the right edge of the window: a button that ends at 1200 in a
    // window 1280 wide gives 80.
    const ancora = { top, bottom, direita: window.innerWidth - right };
    setMenu(menu?.orcamento.id === orcamento.id ? null : { orcamento, ancora, peloTeclado });
  };
  const agirNaLinha = useEstavel((acao: AcaoDaLinha, orcamento: Orcamento, botao?: HTMLElement) => {
    if (acao === 'menu') return abrirMenu(orcamento, botao!);
    // Printing and viewing take the quote of the row as given and leave the choice where it was.
    if (acao === 'imprimir') return props.onImprimir(orcamento);
    if (acao === 'visualizar') return props.onVisualizar(orcamento);
    if (acao === 'entrega') return abrirPainel('entrega', orcamento);
    // Any other action just chooses the row. Closing the panel here also drops one whose quote is
    // still being read.
    selecionar(orcamento.id);
    fecharPainel();
  });
  useTeclas(evento => {
    const daMenu = evento.key === 'ContextMenu' || (evento.shiftKey && evento.key === 'F10');
    // The menu is placed beside this button, so the key is left alone when the chosen row isn't
    // drawn.
    const botao = lista.grade.current?.querySelector('.escolhida [aria-haspopup="menu"]');
    if (!daMenu || !selecionado || !botao) return false;
    // A key held down repeats, and each further call would toggle the menu. Repeats are therefore
    // swallowed: they do nothing but still answer true.
    if (!evento.repeat) abrirMenu(selecionado, botao, true);
    return true;
  }, !aberto);

  // With 123 applied and still in the field, the next character is written at position 0; with 12
  // typed and not yet applied, at position 2.
  const digitarNaBusca = useEstavel((caractere: string) => {
    const campo = campoDeBusca.current!;
    fecharMenu();
    campo.focus();
    // A search that was applied is over: this begins the next one.
    escrever(campo, caractere, campo.value === lista.filtro.busca ? 0 : campo.value.length);
  });
  const guardarEscolha = useEstavel(() => {
    // Taken now, not when the returned function is called: that function puts back this choice
    // whatever was chosen in between.
    const { escolha, escolher } = lista;
    return () => escolher(escolha);
  });
  const escolher = useEstavel((id: string | null) => lista.escolher({ id }));
  // These four keep their identity, so redraws don't rebuild the handle, and their bodies still
  // work with the latest state.
  useImperativeHandle(props.ref, () => ({ executar, digitarNaBusca, guardarEscolha, escolher }), [
    executar,
    digitarNaBusca,
    guardarEscolha,
    escolher,
  ]);
  useTeclas(({ key, target, ctrlKey, altKey }) => {
    // Fields keep their own typing. The pattern below accepts only key names of one non-blank
    // character, which leaves out Enter, the function keys and the space bar.
    const noCampo = target instanceof HTMLElement && target.matches('input, textarea');
    // Also letters: of "mesa 12" the number alone is another customer's.
    if (noCampo || ctrlKey || altKey || !/^\S$/.test(key)) return false;
    digitarNaBusca(key);
    return true;
  }, !aberto);

  const filtrar = (filtro: FiltroDaLista, depois?: () => void) => {
    const { dataInicial, dataFinal } = filtro;
    // A missing bound skips the check, and equal bounds pass, as in the filter for today. On
    // refusal the list stays as it was and `depois` is not run.
    if (dataInicial && dataFinal && dataInicial > dataFinal) {
      return onAviso('A data inicial está depois da data final.', 'erro');
    }
    fecharMenu();
    // The next number must not be added to this one.
    campoDeBusca.current!.select();
    lista.filtrar(filtro, depois);
  };

  // The menu's own quote is bound into each entry, so a choice that moves while the menu is open
  // doesn't redirect it.
  const entradas = (orcamento: Orcamento) =>
    entradasDoMenu(orcamento, fecharMenu, {
      reimprimir: () => props.onReimprimirDav(orcamento),
      devolver: () => abrirPainel('devolucao', orcamento),
      emitirNfe: () => props.onNfeReferenciada(orcamento),
    });

  const recarregar = () => {
    // Not back to the delivery button: Enter pressed twice would open the panel again.
    lista.grade.current?.focus();
    fecharPainel();
    // The detail and the list are separate reads: this starts the one, the reload below the other.
    setAlteracoes(n => n + 1);
    void lista.recarregar();
  };
  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: a press anywhere puts the menu away, as Esc does. */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: see above. */}
      <div className="orcamentos ampliada" onClick={fecharMenu}>
        <FaixaDoCaixa {...props} />
        <FiltroDeOrcamentos
          campoDeBusca={campoDeBusca}
          confirmar={confirmarBusca}
          aplicado={lista.filtro}
          contagens={pagina?.contagens}
          onDigitarBusca={() => lista.escolher('BUSCA_POR_CONFIRMAR')}
          onFiltrar={filtrar}
          onSituacoesAbertas={setSituacoesAbertas}
        />
        <div className="orcamentos-corpo">
          <section className="orcamentos-lista">
            <GradeDeOrcamentos
              grade={lista.grade}
              itens={pagina?.itens}
              selecionadoId={selecionado?.id}
              onAgir={agirNaLinha}
              onRolar={lista.crescerNoFim}
            />
            <footer>{aviso && !aberto ? <Aviso aviso={aviso} /> : <Contagem lista={lista} />}</footer>
          </section>
          <DetalheDoOrcamento linha={selecionado} detalhe={detalhe} devolvidoCentavos={devolvidoCentavos} />
          {painel?.tipo === 'entrega' && (
            <PainelEntrega
              key={painel.orcamento.id}
              orcamento={painel.orcamento}
              onFechar={fecharPainel}
              onReimprimir={() => props.onReimprimirDav(painel.orcamento)}
              onSalvo={recarregar}
            />
          )}
        </div>
        <ReguaDosOrcamentos
          pronta={aberto || situacoesAbertas ? null : proximaAcao(lista)}
          parada={aberto}
          onAcao={acao => {
            // The action goes up to the parent instead of straight to the table above. The menu is
            // put away first, so it doesn't stay over whatever comes next.
            fecharMenu();
            props.onAcao(acao);
          }}
        />
        {menu && (
          <MenuDaLinha
            key={menu.orcamento.id}
            {...menu}
            grade={lista.grade.current}
            entradas={entradas(menu.orcamento)}
            onFechar={fecharMenu}
          />
        )}
      </div>
      {painel?.tipo === 'devolucao' && (
        <DevolucaoTroca
          key={painel.orcamento.id}
          orcamento={painel.orcamento}
          finalizadoras={props.finalizadoras}
          onFechar={fecharPainel}
          onConcluido={mensagem => {
            // This also closes the panel, which the message needs: the footer shows a notice only
            // while no panel is open.
            recarregar();
            onAviso(mensagem, 'sucesso');
          }}
        />
      )}
    </>
  );
}

function proximaAcao({ pagina, selecionado }: Lista): AcaoAtalho | null {
  // Before the first reading there is no page, so the comparison fails, no row is selected either,
  // and nothing is suggested.
  if (pagina?.itens.length === 0) return 'novo-orcamento';
  return selecionado && acoesDoOrcamento(selecionado).enviarAoCaixa ? 'converter-orcamento' : null;
}

function semSelecionado({ escolha, filtro }: Lista): string {
  // The choice stays at PELA_BUSCA when the search found no quote of that number, which lets the
  // message name it. After a search for 123 without a match the operator reads about number 123;
  // for other texts the general hint is used.
  const numero = escolha === 'PELA_BUSCA' ? numeroProcurado(filtro.busca) : null;
  return numero === null
    ? 'Nenhum orçamento selecionado. Use as setas ou clique na linha.'
    : `Nenhum orçamento escolhido pelo número ${numero}. Confira o número e as datas, ou clique na linha.`;
}

/** The panels work on the quote as it is now, not as the list last showed it. */
function usePainel({ selecionar }: Lista, onAviso: PropsTelaOrcamentos['onAviso']) {
  const p = usePrograma();
  const [painel, setPainel] = useState<Painel | null>(null);
  // The number of the latest opening or closing. An answer that comes back under an older number
  // is dropped.
  const pedido = useRef(0);
  const fecharPainel = () => {
    // Closing takes a number too, so a quote still being read can't open its panel after the
    // operator has dismissed it.
    pedido.current++;
    setPainel(null);
  };
  const abrirPainel = (tipo: Painel['tipo'], { id }: Orcamento) => {
    const este = ++pedido.current;
    // Chosen before the reading starts, so the list already marks the row while the panel is on
    // its way.
    selecionar(id);
    const abrir = async () => {
      const orcamento = await p.pdv.balcao.orcamento(id);
      // Open one quote and it gets number 1; open another before the answer and that gets 2. The
      // first answer then finds 1 against 2 and stops here.
      if (este !== pedido.current) return;
      // The next key finds it.
      flushSync(() => setPainel(orcamento && { tipo, orcamento }));
      // The line above has set the panel to null in this case, so an older panel doesn't stay open
      // behind the message.
      if (!orcamento) onAviso('Orçamento não encontrado.', 'erro');
    };
    // Giving up counts as closing: the number moves on, and the late answer no longer matches.
    const desistir = () => {
      fecharPainel();
      return true;
    };
    void p.executar(() => comTeclasParaDepois(p, abrir, { aoDesistir: desistir }));
  };
  return { painel, abrirPainel, fecharPainel };
}

type PropsFaixa = Pick<PropsTelaOrcamentos, 'operadorNome' | 'numeroCaixa' | 'caixaAbertoEm' | 'onSair'>;

/**
 * The register's number is padded to two digits, 7 showing as 07, and left out while it is null.
 * The opening time is cut from the last five characters of `dataHoraCurta`, so that text has to
 * keep the time at its end. The date is worked out at each redraw.
 */
function FaixaDoCaixa({ operadorNome, numeroCaixa, caixaAbertoEm, onSair }: PropsFaixa) {
  return (
    <header className="orcamentos-faixa">
      <span>CAIXA BALCÃO</span>
      <span title="Número deste caixa, definido no pareamento">
        <strong>CAIXA{numeroCaixa !== null && ` ${String(numeroCaixa).padStart(2, '0')}`}</strong>
        {caixaAbertoEm && ` aberto às ${dataHoraCurta(caixaAbertoEm).slice(-5)}`}
      </span>
      <span title={operadorNome}>
        Usuário: <strong>{operadorNome}</strong>
      </span>
      <span>
        {new Date().toLocaleDateString('pt-BR')} <Relogio />
      </span>
      <Botao baixo semFoco title="Encerrar a sessão (Ctrl+L)" onClick={onSair}>
        <Icone nome="sair" tamanho={20} /> Sair
      </Botao>
    </header>
  );
}

/**
 * The first number counts the rows loaded so far, for instance 30 of 75, and the hint to scroll
 * stays while rows are left. Only a total of exactly 1 takes the singular, so zero reads as
 * "registros".
 */
function Contagem({ lista: { pagina, temMais } }: { lista: Lista }) {
  if (!pagina) return <span>Carregando...</span>;
  const { itens, total } = pagina;
  return (
    <>
      <span>
        Exibindo {itens.length} de {total} {total === 1 ? 'registro' : 'registros'}
      </span>
      {temMais && <span>Role para ver mais</span>}
    </>
  );
}
