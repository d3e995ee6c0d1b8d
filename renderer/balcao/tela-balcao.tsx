/*
 * Puts the counter screen together around one quote, whose data, typed text and messages come in
 * as props and whose changes go back through callbacks. The screen itself holds little more than
 * whether the header is busy. An Enter in the search line either opens the product list, launches
 * the highlighted row or confirms the text as typed. The open list takes the place of the quote's
 * grid, and the side panel follows whatever product the operator is dealing with. The focus is
 * settled before the search, because the search stays off while the seller is edited.
 */
import { useRef, useState } from 'react';
import type { ItemVenda, Produto } from '../../compartilhado/api';
import type { AcaoAtalho } from '../../compartilhado/atalhos';
import { formatarReais } from '../../compartilhado/dinheiro';
import {
  type ConsultaBalcao,
  ESPERA_DETALHE_MARCADO_MS,
  enterDaBuscaBalcao,
  previaPesquisaBalcao,
} from '../../compartilhado/pesquisa-balcao';
import { Aviso, type AvisoNaTela, classes, Dinheiro, useTeclas } from '../kit';
import { Cabecalho, type PropsCabecalho } from './cabecalho';
import { DetalheDoProduto, type FichaDoProduto, fichaDoItem, fichaDoProduto } from './detalhe-do-produto';
import { GradeDoDav } from './grade-do-dav';
import { LinhaDeBusca } from './linha-de-busca';
import { ListaPesquisaBalcao } from './lista-pesquisa-balcao';
import { ReguaDoBalcao } from './regua-balcao';
import { useFocoDoBalcao } from './use-foco-balcao';
import { usePesquisaDoBalcao } from './use-pesquisa-balcao';
import { useDetalheDoProduto, useProdutoDigitado } from './use-produto';
import './balcao.css';

/** The second half of a double press; on purpose nobody presses that soon without having typed anything. */
const ENTER_REPETIDO_MS = 300;

interface PropsTelaBalcao extends PropsCabecalho {
  entrada: string;
  onEntrada: (texto: string) => void;
  /**
   * Confirms the text as typed; onLancarProduto instead receives a product already picked from the
   * list.
   */
  onConfirmarEntrada: () => void;
  onLancarProduto: (produto: Produto) => void;
  quantidade: string;
  onQuantidade: (texto: string) => void;
  /** An overlay is open: the focus stays there. */
  entradaBloqueada: boolean;
  /** That overlay is the copy of the last quote. */
  naCopia: boolean;
  /** The text in the search line is the code of a product that waits for its quantity. */
  entradaPendente: boolean;
  itemSelecionadoId: string | null;
  onSelecionarItem: (itemId: string) => void;
  aviso: AvisoNaTela | null;
  /**
   * These three are signals, not positions: a changed value moves the keyboard to that field, and
   * the same value again does nothing.
   */
  focoPesquisa: number;
  focoVendedor: number;
  focoQuantidade: number;
  onAcao: (acao: AcaoAtalho) => void;
}

export function TelaBalcao(props: PropsTelaBalcao) {
  const { estado, numeroDav, entrada, entradaBloqueada, itemSelecionadoId, aviso, onAcao } = props;
  const { itens } = estado;
  const davAberto = numeroDav !== null || estado.origemPedidoId !== null;
  // An open quote without items is not new: it has a number or an original order, and its search
  // must work.
  const nova = itens.length === 0 && !davAberto;
  const termo = entrada.trim();

  // Set by the header; while true, the focus is not pulled back to any field.
  const [ocupado, setOcupado] = useState(false);
  const foco = useFocoDoBalcao({ ...props, nova, parado: entradaBloqueada || ocupado });
  // Four things switch the search off: no open quote, an overlay, a product waiting for its
  // quantity, and a seller being edited. Otherwise the code of the waiting product would be
  // searched for as new text.
  const pesquisa = usePesquisaDoBalcao(
    entrada,
    davAberto && !entradaBloqueada && !props.entradaPendente && !foco.editandoVendedor,
  );
  const consulta = useProdutoDigitado(termo, itens.length);
  const previa = previaPesquisaBalcao(entrada, consulta, props.quantidade, itens);
  const ficha = useFicha(props, pesquisa.destacada, consulta);
  useTeclasDoBalcao(entradaBloqueada, props.naCopia, foco.focar);

  const enter = () => {
    const passo = enterDaBuscaBalcao({
      orcamentoAberto: davAberto,
      texto: entrada,
      escolhaManual: pesquisa.escolhaManual,
      listaAberta: pesquisa.aberta,
      temSelecao: pesquisa.destacada !== undefined,
    });
    // lancar is declared further down, which works because enter runs on a key press, after the
    // render has assigned both.
    if (passo === 'abrir-lista') return void pesquisa.procurar(termo, lancar);
    // Relies on this step being returned only when temSelecao was true.
    if (passo === 'lancar-selecao') return lancar(pesquisa.destacada!);
    // The list is closed first, so that the grid is back when the typed code is confirmed.
    pesquisa.fechar();
    props.onConfirmarEntrada();
  };
  const lancar = (produto: Produto) => {
    pesquisa.fechar();
    props.onLancarProduto(produto);
  };

  // The not-found mark needs a lookup that brought no product and a closed list, since an open
  // list already answers the text.
  return (
    <div className="balcao ampliada">
      <section className="balcao-trabalho">
        <header>
          <Cabecalho
            {...props}
            nova={nova}
            davAberto={davAberto}
            foco={foco}
            ocupado={ocupado}
            aoOcupar={setOcupado}
          />
          <LinhaDeBusca
            {...props}
            onEnter={enter}
            valorUnitarioCentavos={previa.valorUnitarioCentavos}
            naoEncontrado={consulta !== null && !consulta.produto && !pesquisa.aberta}
            pesquisa={pesquisa}
            foco={foco}
          />
        </header>
        <div className={classes('balcao-grade', pesquisa.aberta && 'pesquisando')}>
          {pesquisa.aberta ? (
            <ListaPesquisaBalcao
              produtos={pesquisa.linhas}
              indice={pesquisa.destaque}
              termo={pesquisa.termo}
              carregando={!pesquisa.emDia}
              resposta={pesquisa.de}
              onIndice={pesquisa.marcar}
              onLancar={lancar}
              onMais={pesquisa.carregarMais}
            />
          ) : (
            <GradeDoDav
              estado={estado}
              nova={nova}
              previa={previa.linha}
              itemSelecionadoId={itemSelecionadoId}
              onSelecionarItem={props.onSelecionarItem}
            />
          )}
        </div>
        {aviso && <Aviso aviso={aviso} className="balcao-aviso" />}
      </section>
      <aside className="balcao-lado">
        <DetalheDoProduto ficha={ficha} />
        <footer>
          <p>
            <span>Total bruto</span>
            <strong>{formatarReais(estado.subtotalCentavos)}</strong>
          </p>
          <p>
            <span>Desconto</span>
            <strong>{formatarReais(estado.descontoTotalCentavos)}</strong>
          </p>
          <p className="balcao-liquido">
            <span>Líquido</span>
            <Dinheiro centavos={estado.totalCentavos} />
          </p>
        </footer>
      </aside>
      <ReguaDoBalcao nova={nova} temItens={itens.length > 0} davAberto={davAberto} onAcao={onAcao} />
    </div>
  );
}

/** The product that the operator is busy with: a row of the search, what was typed, or an item of the quote. */
function useFicha(
  { estado, itemSelecionadoId }: Pick<PropsTelaBalcao, 'estado' | 'itemSelecionadoId'>,
  marcado: Produto | undefined,
  consulta: ConsultaBalcao | null,
): FichaDoProduto | null {
  const { itens, ultimoItemId } = estado;
  // Both detail hooks run before the first return, because React needs the same hooks in the same
  // order on every render.
  const daLista = useDetalheDoProduto(marcado?.id, ESPERA_DETALHE_MARCADO_MS);
  const porId = (id: string | null): ItemVenda | undefined => itens.find(item => item.id === id);
  // A selected id that is no longer in the quote falls back to the last item launched.
  const item = porId(itemSelecionadoId) ?? porId(ultimoItemId);
  const doItem = useDetalheDoProduto(item?.produtoId, 0, itens.length);
  if (marcado) return fichaDoProduto(marcado, daLista);
  // Whoever has moved to an older item wants to see that one; the last one is where the launch left off.
  const digitado = consulta?.produto;
  // With items A and B, B being the last, a typed product replaces B in the panel; once A is
  // selected, A stays.
  if (digitado && (!item || item.id === ultimoItemId)) return fichaDoProduto(digitado, digitado);
  return item ? fichaDoItem(item, doItem) : null;
}

/** Typing beside the fields goes to the one whose turn it is, and a double press of Enter is one press. */
function useTeclasDoBalcao(bloqueada: boolean, naCopia: boolean, focar: () => void): void {
  // A ref, because remembering a key must not cause a redraw.
  const ultima = useRef({ key: '', timeStamp: 0 });
  useTeclas(
    evento => {
      const { key, target, timeStamp } = evento;
      const antes = ultima.current;
      // What closes the copy is no half of a double press: the next quote begins with an Enter.
      ultima.current = { key: naCopia ? '' : key, timeStamp };
      // The key was recorded above even with an overlay open, so an Enter that closes one still
      // counts as the first half of a double press.
      if (bloqueada) return false;
      if (!(target instanceof HTMLInputElement)) {
        // Moving the focus during keydown lets this very character land in the field. Ctrl and Alt
        // combinations are left to the shortcuts.
        if (/^[0-9a-z]$/i.test(key) && !evento.ctrlKey && !evento.altKey) focar();
        return false;
      }
      // Enter at 1000 ms and again at 1250 is a repeat; at 1300 it is a press of its own.
      const repetido =
        key === 'Enter' && antes.key === 'Enter' && timeStamp - antes.timeStamp < ENTER_REPETIDO_MS;
      // A field with text is let through: a quick scan after an Enter ends in an Enter that must
      // count.
      return repetido && target.value === '';
    },
    true,
    true,
  );
}
