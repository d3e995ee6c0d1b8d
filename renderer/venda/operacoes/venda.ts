/*
 * Takes a sale through its payment, and pulls orders and applies discounts on the way. The
 * operations ask the back end through `p.pdv`, then put the answer into the state or reload the
 * sale; a refusal becomes a notice or a request for a release, whose approval repeats the
 * operation. `finalizando` is the lock they share: while it is set, confirming again and leaving
 * the payment do nothing. `vendaPuxada`, stored when an order is pulled, later tells whether the
 * sale is still what came.
 */
import type { EntradaPagamento, OpcoesFinalizacao } from '../../../compartilhado/api';
import { teclaDa } from '../../../compartilhado/atalhos';
import { formatarReais } from '../../../compartilhado/dinheiro';
import { caixaBalcao, ESTADO_VENDA_VAZIO } from '../../programa/estado';
import type { Programa, Resultado } from '../../programa/programa';
import { daProximaVenda } from '../../programa/proxima-venda';
import { comTeclasParaDepois } from '../../programa/teclas-para-depois';
import { tentar } from '../../programa/tentar';
import { guardarPixPagos } from './pix-pagos';

interface OperacoesDaVenda {
  adicionarPagamentoNaTela(entrada: EntradaPagamento): Resultado;
  removerPagamentoNaTela(pagamentoId: string | null): Promise<void>;
  concluirVenda(): Promise<void>;
  finalizarVenda(opcoes?: OpcoesFinalizacao): Promise<void>;
  voltarDaFinalizacao(): Promise<void>;
  puxarPedido(pedidoId: string): Promise<void>;
  aplicarDescontoBalcao(
    desconto: { alvo: 'VENDA' | 'ITEM'; tipo: 'VALOR' | 'PERCENTUAL'; valor: number },
    itemId: string | null,
  ): Promise<void>;
}

/**
 * Merges the operations into the type alone, so that they can call one another through `p`; at run
 * time this adds nothing.
 */
declare module '../../programa/programa' {
  interface Programa extends OperacoesDaVenda {}
}

export function operacoesDaVenda(p: Programa): OperacoesDaVenda {
  let puxando: string | null = null;

  // Runs after the first attempt has already returned its error, so a new one can only be told as
  // a notice.
  const repetirPagamento = async (entrada: EntradaPagamento, liberacaoId: string) => {
    const resposta = await p.pdv.venda.adicionarPagamento({ ...entrada, liberacaoId });
    if (!resposta.ok) p.avisarNaTela(resposta.erro, 'erro');
    await p.recarregarVenda();
  };

  return {
    adicionarPagamentoNaTela: entrada =>
      tentar(async () => {
        const resposta = await p.pdv.venda.adicionarPagamento(entrada);
        if (resposta.ok) {
          await p.recarregarVenda();
          return null;
        }
        // The error goes back even when a release can be asked for: this attempt added nothing,
        // and the repeat comes separately.
        if (resposta.liberacao) p.tratarLiberacao(resposta, id => repetirPagamento(entrada, id));
        return resposta.erro;
      }),

    async removerPagamentoNaTela(pagamentoId) {
      // Looked up before the call, because afterwards the state no longer has it. A null id finds
      // nothing, and then no PIX is kept.
      const pagamento = p.ler().estadoDaVenda.pagamentos.find(({ id }) => id === pagamentoId);
      const resposta = await p.pdv.venda.removerPagamento(pagamentoId);
      if (resposta.ok) {
        p.receberVenda(resposta.dados);
      } else {
        p.avisarNaTela(resposta.erro, 'erro');
        await p.recarregarVenda();
      }
      // Refused is only what the sale doesn't have any more.
      if (pagamento) guardarPixPagos(p, [pagamento]);
    },

    async concluirVenda() {
      if (p.ler().finalizando) return;
      const pergunta = p.ler().configDav?.perguntarFaturar ?? 'NUNCA';
      // Without a configuration the answer is 'NUNCA' too, and the sale is finished without a
      // question.
      if (pergunta === 'NUNCA') return p.finalizarVenda();
      p.abrirOverlay({ tipo: 'faturar', padraoSim: pergunta === 'PADRAO_SIM' });
    },

    async finalizarVenda(opcoes) {
      if (p.ler().finalizando) return;
      p.mudar({ finalizando: true });
      const finalizar = async () => {
        const resposta = await p.pdv.venda.finalizar(opcoes);
        if (!resposta.ok) {
          p.tratarRecusa(resposta, () => p.finalizarVenda(opcoes));
          return resposta.erro;
        }
        const { numeroLocal, trocoCentavos, impressao, fiscal } = resposta.dados;
        // The sale is stored: the screen lets go of it before anything else may fail.
        p.mudar({
          emFinalizacao: false,
          estadoDaVenda: ESTADO_VENDA_VAZIO,
          itemSelecionadoId: null,
          // Meant for a product of this customer, not for the next one's first.
          quantidade: '',
          overlayAberto: {
            tipo: 'documento',
            titulo: `Venda ${numeroLocal} concluída | troco ${formatarReais(trocoCentavos)}`,
            conteudo: impressao,
          },
          ...(caixaBalcao(p.ler()) && voltaALista(p)),
        });
        // What was typed meanwhile closes the copy that shows the change.
        const troco = trocoCentavos > 0 && `Troco ${formatarReais(trocoCentavos)}.`;
        // Parts that are empty drop out: with change of 0, `troco` is false and the notice goes
        // from the number straight to the fiscal reason.
        const textos = [`Venda ${numeroLocal} finalizada.`, troco, fiscal.motivo];
        p.avisarNaTela(textos.filter(Boolean).join(' '), 'sucesso');
        return null;
      };
      let recusa: string | null;
      try {
        recusa = await comTeclasParaDepois(p, finalizar, { escolher: daProximaVenda });
      } finally {
        // Needed after a rejection as well: with the lock left on, neither finishing nor leaving
        // the payment would work again.
        p.mudar({ finalizando: false });
      }
      // The next sale doesn't wait for it: it may be on its way already.
      if (recusa === null) await p.recarregarVenda();
    },

    async voltarDaFinalizacao() {
      if (p.ler().finalizando) return;
      const { estadoDaVenda, vendaPuxada } = p.ler();
      // Elsewhere an order goes on as a sale: giving it back would drop what was scanned since.
      const comoVeio = JSON.stringify(estadoDaVenda) === JSON.stringify(vendaPuxada);
      // The comparison is by text, so any difference counts, a payment or another order of items
      // included. At a counter's cash desk the order goes back even when changed.
      if (estadoDaVenda.origemPedidoId && (caixaBalcao(p.ler()) || comoVeio)) {
        return p.devolverOrcamentoNaTela();
      }
      p.mudar({ emFinalizacao: false });
    },

    async puxarPedido(pedidoId) {
      const { itens, origemPedidoId } = p.ler().estadoDaVenda;
      // Clicked or scanned twice: a refusal would look like the first one's.
      if (puxando === pedidoId || (itens.length > 0 && origemPedidoId === pedidoId)) return;
      puxando = pedidoId;
      try {
        const resposta = await p.pdv.pedidos.recuperar(pedidoId);
        if (!resposta.ok) return p.tratarRecusa(resposta, () => p.puxarPedido(pedidoId));
        p.receberVenda(resposta.dados);
        p.mudar({ vendaPuxada: resposta.dados });
        p.avisarNaTela(`DAV puxado. Confira os itens e finalize (${teclaDa('finalizar')}).`, 'sucesso');
      } finally {
        // Cleared after a refusal too, or the repeat after a release would be taken for a second
        // click.
        puxando = null;
      }
    },

    async aplicarDescontoBalcao({ alvo, tipo, valor }, itemId) {
      // Remembered before the call, since asking for a release may put another overlay in its
      // place; only this one is to be closed at the end.
      const { overlayAberto } = p.ler();
      const aplicar = async (liberacaoId?: string) => {
        const { venda } = p.pdv;
        // A null `itemId` leads to the discount on the whole sale, whatever `alvo` says. After a
        // refusal `aplicar` is its own repeat and receives the release id.
        const resposta =
          alvo === 'VENDA' || itemId === null
            ? await venda.descontoVendaRateado(tipo, valor, liberacaoId)
            : tipo === 'VALOR'
              ? await venda.descontoItemValor(itemId, valor, liberacaoId)
              : await venda.descontoItemPercentual(itemId, valor, liberacaoId);
        if (!resposta.ok) return p.tratarLiberacao(resposta, aplicar);
        await p.recarregarVenda();
        p.fecharSeAberto(overlayAberto);
      };
      await aplicar();
    },
  };
}

/** Back to the quotes of the store, with the list read anew. */
export function voltaALista(p: Programa) {
  // Only builds the change; the caller spreads it into its own `p.mudar`, so that sale and list
  // switch together.
  const versaoOrcamentos = p.ler().versaoOrcamentos + 1;
  return { subtelaCaixaBalcao: 'orcamentos', versaoOrcamentos, orcamentoDeVolta: null } as const;
}
