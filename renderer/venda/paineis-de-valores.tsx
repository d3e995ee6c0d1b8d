/*
 * Draws the prompts in which the cashier types a value for the running sale: a quantity, a
 * discount, a weight or the nickname of an order to be saved. Quantity and discount texts are read
 * into integers, refused in place when unreadable, and otherwise sent through one shared routine
 * that takes over the returned sale and closes the prompt. The weight prompt closes first and
 * launches its product afterwards, while saving an order waits for launches still under way. They
 * all reach the shared state and the backend calls through the program object taken from the
 * context.
 */
import { useEffect, useState } from 'react';
import type { ItemVenda } from '../../compartilhado/api';
import { assinaturaTecla, teclaDa } from '../../compartilhado/atalhos';
import {
  formatarPercentual,
  formatarQuantidade,
  lerPercentualMil,
  lerQuantidadeEmMilesimos,
  paraCampoDecimal,
} from '../../compartilhado/dinheiro';
import { OverlayValor, useTeclas } from '../kit';
import { caixaBalcao, ESTADO_VENDA_VAZIO } from '../programa/estado';
import type { OverlayDoTipo } from '../programa/overlays';
import { type Programa, useEstado, usePrograma } from '../programa/programa';
import { type RecusaDoPainel, useRecusaDoPainel } from '../programa/recusa-do-painel';
import { useUmaPorVez } from '../programa/uma-por-vez';
import { quantidadeValida, semBrancos } from './operacoes/quantidade-da-entrada';

type Resposta = Awaited<ReturnType<Programa['pdv']['venda']['alterarQuantidade']>>;

/** Runs a change of the sale; a supervisor may lift its refusal, and then it runs again. */
async function mudarVenda(
  p: Programa,
  painel: RecusaDoPainel,
  mudanca: (liberacaoId?: string) => Promise<Resposta>,
): Promise<void> {
  // The function hands itself on as the retry, so a released change runs through the same steps
  // with the liberacaoId added. The value already read stays in the closure, and the field is not
  // read again.
  const tentarMudar = async (liberacaoId?: string): Promise<void> => {
    const resposta = await mudanca(liberacaoId);
    if (!resposta.ok) {
      // A refusal that carries a liberacao goes to the supervisor's flow; any other is shown by
      // the panel, which stays open.
      if (resposta.liberacao) p.tratarLiberacao(resposta, tentarMudar);
      else painel.recusar(resposta.erro, 'alerta');
      return;
    }
    // Reached only with an accepted answer, so a refused change leaves the sale on the screen as
    // it was.
    p.receberVenda(resposta.dados);
    painel.fecharAceito();
  };
  await tentarMudar();
}

/**
 * Without an operator session the hint shows a limit of zero. It is text only: the typed discount
 * is not compared with it here, and a refusal comes from the answer to the call.
 */
const limiteDoOperador = (p: Programa) =>
  `Limite de desconto deste operador: ${formatarPercentual(
    p.ler().sessaoDoOperador?.operador.limiteDescontoPctMil ?? 0,
  )}`;

/**
 * The item that the prompt is about: it stays the same when the selection moves on behind it. When it is
 * gone, the prompt goes too, since nothing drawn would hold the keys.
 */
export function useItemSelecionado(necessario = true): ItemVenda | undefined {
  const p = usePrograma();
  const { estadoDaVenda } = useEstado('estadoDaVenda');
  // The initialiser runs on mount alone, which pins the id. The item is looked up again on each
  // render, so its figures stay current.
  const [id] = useState(() => p.ler().itemSelecionadoId);
  const item = estadoDaVenda.itens.find(candidato => candidato.id === id);
  // A caller that passes false gets undefined for a missing item and keeps its prompt open.
  const sumiu = necessario && !item;
  // Closing changes shared state, which must not happen while React is rendering, so it waits for
  // the effect. Until then callers receive undefined and have to draw nothing.
  useEffect(() => {
    if (sumiu) p.fecharOverlay();
  }, [p, sumiu]);
  return item;
}

export function AlterarQuantidade() {
  const p = usePrograma();
  const item = useItemSelecionado();
  const umaPorVez = useUmaPorVez();
  const painel = useRecusaDoPainel();
  // This return has to stay below the hooks, because React needs them to run in the same order on
  // each render.
  if (!item) return null;
  const confirmar = (texto: string) => {
    const quantidade = lerQuantidadeEmMilesimos(texto);
    // Refusing before umaPorVez means that no request is started for an unreadable text.
    if (quantidade === null) return painel.recusar('Quantidade inválida');
    // The guard keeps a second Enter from sending the change again while the first answer is
    // pending.
    umaPorVez(() =>
      mudarVenda(p, painel, id => p.pdv.venda.alterarQuantidade(item.id, quantidade, 'MANUAL', id)),
    );
  };
  return (
    <OverlayValor
      titulo={`Quantidade: ${item.descricao}`}
      rotulo={`Quantidade em ${item.unidadeSigla}`}
      valorInicial={formatarQuantidade(item.quantidadeMilesimos)}
      dica="Pesáveis aceitam 3 casas decimais."
      onConfirmar={confirmar}
      onFechar={p.fecharOverlay}
    />
  );
}

interface PropsDesconto {
  titulo: string;
  rotulo: string;
  /**
   * Counted in hundredths of a percent, so 750 stands for 7,5%.
   */
  atualPctMil: number;
  /**
   * The liberacaoId is filled only when the change is repeated after a release.
   */
  aplicar: (percentual: number, liberacaoId?: string) => Promise<Resposta>;
}

/**
 * The body shared by both discount prompts: reading, refusing and repeating are the same, and the
 * caller supplies the current percentage and the call to make.
 */
function Desconto({ titulo, rotulo, atualPctMil, aplicar }: PropsDesconto) {
  const p = usePrograma();
  const umaPorVez = useUmaPorVez();
  const painel = useRecusaDoPainel();
  const confirmar = (texto: string) => {
    const percentual = lerPercentualMil(texto);
    if (percentual === null) return painel.recusar('Percentual inválido');
    umaPorVez(() => mudarVenda(p, painel, id => aplicar(percentual, id)));
  };
  return (
    <OverlayValor
      titulo={titulo}
      rotulo={rotulo}
      valorInicial={paraCampoDecimal(atualPctMil)}
      dica={limiteDoOperador(p)}
      onConfirmar={confirmar}
      onFechar={p.fecharOverlay}
    />
  );
}

/**
 * The item's id is bound into aplicar, so a repeat after a release changes the same item even if
 * the selection has moved on.
 */
export function DescontoNoItem() {
  const { pdv } = usePrograma();
  const item = useItemSelecionado();
  if (!item) return null;
  return (
    <Desconto
      titulo={`Desconto no item: ${item.descricao}`}
      rotulo="Percentual de desconto"
      atualPctMil={item.descontoPctMil}
      aplicar={(percentual, id) => pdv.venda.descontoItemPercentual(item.id, percentual, id)}
    />
  );
}

/**
 * No item is looked up here, so this prompt does not close when a line of the sale disappears.
 */
export function DescontoNaVenda() {
  const { pdv, ler } = usePrograma();
  return (
    <Desconto
      titulo="Desconto na venda"
      rotulo="Percentual sobre o total"
      atualPctMil={ler().estadoDaVenda.descontoVendaPctMil}
      aplicar={(percentual, id) => pdv.venda.descontoVendaPercentual(percentual, id)}
    />
  );
}

export function PesoDoProduto({ overlay }: { overlay: OverlayDoTipo<'peso-produto'> }) {
  const p = usePrograma();
  const painel = useRecusaDoPainel();
  const { produto, codigo } = overlay;
  const teclaDaBalanca = teclaDa('ler-balanca');
  // The scale key counts as handled even while it is held down, but only its first press starts a
  // reading. Other keys are reported as not handled.
  useTeclas(evento => {
    if (assinaturaTecla(evento) !== teclaDaBalanca) return false;
    if (!evento.repeat) void p.executar(() => p.executarAcao('ler-balanca', evento));
    return true;
  });
  const confirmar = (texto: string) => {
    const peso = semBrancos(texto);
    // The negation catches both null and 0, so a well-formed "0" is refused along with texts that
    // cannot be read.
    if (!quantidadeValida(peso) || !lerQuantidadeEmMilesimos(peso)) {
      return painel.recusar('Peso inválido. Digite um valor maior que zero, com até três casas.');
    }
    // Closing comes before the launch, since the launch may open a question of its own and a later
    // close would take that away.
    painel.fecharAceito();
    // A weight of "1,5" for code 15 is launched as "1,5*15"; the id ties the entry to the product
    // already found.
    void p.executar(() => p.lancarEntradaNaTela(`${peso}*${codigo}`, produto.id));
  };
  return (
    <OverlayValor
      titulo={`Peso: ${produto.descricao}`}
      rotulo={`Quantidade em ${produto.unidadeSigla}`}
      valorInicial=""
      dica={`${produto.pesavel ? `${teclaDaBalanca} lê a balança. ` : ''}Digite o peso com até três casas decimais.`}
      onConfirmar={confirmar}
      onFechar={p.fecharOverlay}
    />
  );
}

export function SalvarPedido({ overlay }: { overlay: OverlayDoTipo<'salvar-pedido'> }) {
  const p = usePrograma();
  const umaPorVez = useUmaPorVez();
  const salvar = async (apelido: string) => {
    // Remembered before the wait, so that an error already on the screen is not taken for one
    // raised by a pending launch.
    const antes = p.ler().aviso;
    // Saving before the pending launches are through could leave the last scanned product out of
    // the order.
    await p.tudoLancado();
    const { overlayAberto, aviso } = p.ler();
    // A product scanned for this order asks something, or was refused: that comes first.
    if (overlayAberto !== overlay || (aviso !== antes && aviso?.tipo === 'erro')) return;
    // Stays set while the order is being saved; the finally below clears it after success, refusal
    // and exception alike.
    p.mudar({ finalizando: true });
    try {
      const resposta = await p.pdv.pedidos.salvar(apelido);
      if (!resposta.ok) return p.avisarNaTela(resposta.erro, 'erro');
      // Quantity, sale and overlay are reset in one change, so the saved order does not linger
      // beside a closed prompt.
      p.mudar({ quantidade: '', estadoDaVenda: ESTADO_VENDA_VAZIO, overlayAberto: null });
      p.avisarNaTela(`Pedido ${resposta.dados.numero} salvo. Tela liberada.`, 'sucesso');
    } finally {
      p.mudar({ finalizando: false });
    }
    // A refused save has already returned, so this runs only once the order is stored and
    // finalizando is cleared.
    await (caixaBalcao(p.ler()) ? p.voltarAosOrcamentos() : p.recarregarVenda());
  };
  return (
    <OverlayValor
      titulo="Salvar pedido"
      rotulo="Apelido (opcional, ex.: nome do cliente na fila)"
      valorInicial=""
      dica="Confirmação em uma tecla: Enter salva e libera a tela."
      onConfirmar={apelido => umaPorVez(() => salvar(apelido))}
      onFechar={p.fecharOverlay}
    />
  );
}
