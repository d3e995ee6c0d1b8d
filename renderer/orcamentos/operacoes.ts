/*
 * Carries out what the till does with quotes: create, convert into a sale, edit, cancel, view,
 * print, issue the NF-e and go back to the list. Each operation calls the `p.pdv` services, then
 * changes the shared state through `p.mudar` and tells the operator the outcome. Converting and
 * editing go through `trocarDeTela`, which holds the keyboard and lets one change of screen run at
 * a time. Operations that can alter a listed quote also raise `versaoOrcamentos`.
 */
import type { Orcamento } from '../../compartilhado/api';
import { type AcaoAtalho, teclaDa } from '../../compartilhado/atalhos';
import { orcamentoDoNumero } from '../../compartilhado/orcamentos';
import { segurarTeclas, semDobrada, TECLA_DOBRADA_MS } from '../kit';
import { soCodigosLidos } from '../programa/codigo-lido';
import { caixaBalcao, ESTADO_VENDA_VAZIO, SEM_ORCAMENTO } from '../programa/estado';
import type { OverlayDoTipo } from '../programa/overlays';
import type { Programa, Resultado } from '../programa/programa';
import { abrirDepois, comTeclasParaDepois } from '../programa/teclas-para-depois';
import { tentar } from '../programa/tentar';
import { voltaALista } from '../venda/operacoes/venda';

interface OperacoesDosOrcamentos {
  novoOrcamentoNaTela(): void;
  converterOrcamento(orcamento: Orcamento): Promise<void>;
  /** The same for the quote whose receipt was scanned, of whatever day. */
  converterOrcamentoLido(numero: number): Promise<void>;
  pedirCancelamentoOrcamento(orcamento: Orcamento): void;
  editarOrcamentoNaTela(orcamento: Orcamento): Promise<void>;
  visualizarOrcamentoA4(orcamento: Orcamento): Promise<void>;
  abrirNfeReferenciada(orcamento: Orcamento): Promise<void>;
  emitirNfeReferenciadaNaTela(overlay: OverlayDoTipo<'nfe-referenciada'>, clienteId: string): Resultado;
  imprimirOrcamentoNaTela(orcamento: Pick<Orcamento, 'id' | 'numero'>): Promise<void>;
  reimprimirDavNaTela(orcamento: Pick<Orcamento, 'id' | 'numero'>): Promise<void>;
  devolverOrcamentoNaTela(): Promise<void>;
  /**
   * Left out, the quote is the one in the current sale; null means none.
   */
  voltarAosOrcamentos(orcamentoDeVolta?: string | null): Promise<void>;
  descartarEVoltarAosOrcamentos(): Promise<void>;
}

/**
 * Merges these operations into the type of `Programa`, which is what lets the code below call one
 * another through `p`, as in `p.voltarAosOrcamentos()`.
 */
declare module '../programa/programa' {
  interface Programa extends OperacoesDosOrcamentos {}
}

export function operacoesDosOrcamentos(p: Programa): OperacoesDosOrcamentos {
  /** True when it may go on; otherwise the operator knows what is missing. */
  const temCaixaAberto = (para: string) => {
    if (p.ler().sessaoDeCaixa) return true;
    p.avisarNaTela(`Abra o caixa antes de ${para}.`, 'alerta');
    return false;
  };
  // The number itself means nothing; it just has to differ from the last one for a change to be
  // noticed.
  const recarregarLista = () => p.mudar({ versaoOrcamentos: p.ler().versaoOrcamentos + 1 });

  let trocando = false;
  /**
   * The keys that follow are for the screen that comes, but for the same one pressed twice. `trabalho` answers
   * whether it came.
   */
  const trocarDeTela = async (acao: AcaoAtalho, trabalho: () => Promise<boolean>) => {
    // A second request during the first is dropped, not queued: its promise resolves without
    // running `trabalho`.
    if (trocando) return;
    trocando = true;
    // Started before the work, so both run side by side. Work that takes longer than
    // `TECLA_DOBRADA_MS` adds no wait at the end, and quicker work waits only for the rest.
    const aindaDobrada = new Promise(passou => setTimeout(passou, TECLA_DOBRADA_MS));
    const soltar = segurarTeclas();
    let trocou = false;
    try {
      trocou = await trabalho();
      // The answer comes faster than a finger presses twice.
      if (trocou) await aindaDobrada;
    } finally {
      // In `finally` because keys held by `segurarTeclas` must be let go even if `trabalho`
      // throws. `trocou` is then still false, so, as after a refusal, only scanned codes pass:
      // what was typed for the new screen must not act on the old one.
      trocando = false;
      soltar(trocou ? semDobrada([teclaDa(acao)]) : soCodigosLidos);
    }
  };

  // Shared by the chosen and the scanned quote, which differ just in `achar`. It runs inside
  // `trocarDeTela`, so the keyboard is already held while the quote is being looked up, and a null
  // from it ends the change without a further message.
  const converter = (achar: () => Promise<Orcamento | null>) =>
    trocarDeTela('converter-orcamento', async () => {
      if (!temCaixaAberto('converter um orçamento em venda')) return false;
      const orcamento = await achar();
      if (!orcamento) return false;
      const { id, numero } = orcamento;
      const resposta = await p.pdv.balcao.converter(id);
      // Before the answer is examined, because a refusal may mean that the list shows an outdated
      // state.
      recarregarLista();
      if (!resposta.ok) {
        // The retry uses the quote already found, so a scanned number is not looked up again.
        p.tratarRecusa(resposta, () => p.converterOrcamento(orcamento));
        return false;
      }
      // The sale is reloaded before the screen changes, so the payment step does not open on the
      // previous sale's data.
      await p.recarregarVenda();
      p.mudar({ subtelaCaixaBalcao: 'venda', emFinalizacao: true });
      // The service's own warning comes first. Without one, combined payments that still stand ask
      // to be checked; if there are none, or `combinadoDesfeito` is set, the operator is told to
      // choose.
      const { avisoFormaPagamento, formaPagamento, combinadoDesfeito } = resposta.dados;
      const orientacao =
        avisoFormaPagamento ??
        (formaPagamento?.pagamentos && !combinadoDesfeito
          ? 'confira as formas combinadas no balcão.'
          : 'escolha a forma de pagamento.');
      p.avisarNaTela(`Orçamento ${numero}: ${orientacao} Esc devolve o orçamento à lista.`);
      return true;
    });

  const acharPeloNumero = async (numero: number): Promise<Orcamento | null> => {
    // F5 after a refusal must not charge the quote that was chosen before.
    p.ler().listaDeOrcamentos?.escolher(null);
    // Quotes in every state are searched, so a billed or cancelled one gets its own message
    // instead of 'não encontrado'. The search is by text, so `orcamentoDoNumero` picks the right
    // number from the results.
    const { itens } = await p.pdv.balcao.orcamentos({ busca: String(numero), situacao: 'TODAS', pagina: 1 });
    const orcamento = orcamentoDoNumero(itens, numero);
    if (orcamento) p.ler().listaDeOrcamentos?.escolher(orcamento.id);
    // A null reason, as for 'ABERTO', is what lets the quote through. No quote at all falls to
    // 'NENHUM'. One that is found but refused is still selected in the list, so the operator sees
    // which it is.
    const motivo = {
      FATURADO: 'já virou venda. Para vender de novo, o balcão monta outro.',
      CANCELADO: 'foi cancelado. Para vender, o balcão monta outro.',
      NO_CAIXA: 'está aberto num caixa agora. Termine ou devolva lá o pagamento dele.',
      ABERTO: null,
      NENHUM: 'não encontrado. Confira o papel com o balcão, ou procure pelo nome do cliente.',
    }[orcamento?.situacao ?? 'NENHUM'];
    if (orcamento && !motivo) return orcamento;
    p.avisarNaTela(`Orçamento ${numero} ${motivo}`, 'alerta');
    return null;
  };

  return {
    novoOrcamentoNaTela() {
      if (!temCaixaAberto('montar um orçamento')) return;
      p.mudar({ ...SEM_ORCAMENTO, subtelaCaixaBalcao: 'orcamento' });
    },

    converterOrcamento: orcamento => converter(async () => orcamento),
    converterOrcamentoLido: numero => converter(() => acharPeloNumero(numero)),

    // Only an open quote reaches the overlay; the others get a message saying why not. The last
    // text covers whatever is neither billed nor cancelled.
    pedirCancelamentoOrcamento(orcamento) {
      const { numero, situacao } = orcamento;
      if (situacao === 'ABERTO') return p.abrirOverlay({ tipo: 'cancelar-orcamento', orcamento });
      const motivo =
        situacao === 'FATURADO'
          ? 'já virou venda. O cancelamento agora é da venda.'
          : situacao === 'CANCELADO'
            ? 'já está cancelado.'
            : 'está aberto num caixa agora.';
      p.avisarNaTela(`Orçamento ${numero} ${motivo}`, 'alerta');
    },

    editarOrcamentoNaTela: ({ id, numero, vendedorNome }) =>
      trocarDeTela('editar-orcamento', async () => {
        if (!temCaixaAberto('alterar um orçamento')) return false;
        const resposta = await p.pdv.balcao.editar(id);
        recarregarLista();
        if (!resposta.ok) {
          p.avisarNaTela(resposta.erro, 'erro');
          return false;
        }
        // `SEM_ORCAMENTO` is spread first: placed after, it could wipe the seller taken from the
        // quote being edited.
        p.mudar({ ...SEM_ORCAMENTO, vendedorOrcamento: vendedorNome, subtelaCaixaBalcao: 'orcamento' });
        await p.recarregarVenda();
        p.avisarNaTela(
          `Orçamento ${numero} aberto para alterar. Grave para voltar à lista; F4 desfaz a alteração.`,
        );
        return true;
      }),

    visualizarOrcamentoA4: ({ id, numero }) =>
      abrirDepois(
        p,
        () => p.pdv.balcao.orcamento(id),
        orcamento =>
          orcamento
            ? p.abrirOverlay({ tipo: 'orcamento-a4', orcamento })
            : p.avisarNaTela(`Orçamento ${numero} não encontrado.`, 'erro'),
      ),

    abrirNfeReferenciada: ({ id }) =>
      abrirDepois(
        p,
        () => p.pdv.balcao.dadosNfeReferenciada(id),
        resposta =>
          resposta.ok
            ? p.abrirOverlay({ tipo: 'nfe-referenciada', dados: resposta.dados })
            : p.avisarNaTela(resposta.erro, 'erro'),
      ),

    // The result goes back to the overlay: null on success, the error text on a refusal, which
    // leaves the overlay open for another try. The list is refreshed in both cases.
    emitirNfeReferenciadaNaTela: (overlay, clienteId) =>
      tentar(async () => {
        const { orcamentoId, orcamentoNumero } = overlay.dados;
        p.avisarNaTela(
          `Emitindo a NF-e referenciada ao cupom do orçamento ${orcamentoNumero}. Aguarde a SEFAZ.`,
        );
        const resposta = await p.pdv.balcao.emitirNfeReferenciada(orcamentoId, clienteId);
        recarregarLista();
        if (resposta.ok) {
          // Who closed it meanwhile may have opened another.
          if (p.ler().overlayAberto === overlay) p.fecharOverlay();
          p.avisarNaTela(resposta.dados.mensagem, 'sucesso');
          return null;
        }
        p.tratarRecusa(resposta);
        return resposta.erro;
      }),

    // The key given to `imprimirUmaVez` includes the kind of paper: 'orçamento' here and 'DAV'
    // below, so the two printings of one quote are told apart.
    async imprimirOrcamentoNaTela({ id, numero }) {
      const resposta = await p.imprimirUmaVez(`orçamento ${id}`, () =>
        p.pdv.pedidos.imprimir(id, { naTermica: true }),
      );
      if (resposta.ok) p.avisarNaTela(`Orçamento ${numero} enviado para a impressora.`, 'sucesso');
      else p.avisarNaTela(resposta.erro, 'erro');
    },

    async reimprimirDavNaTela({ id, numero }) {
      const resposta = await p.imprimirUmaVez(`DAV ${id}`, () =>
        p.pdv.pedidos.imprimir(id, { comoDav: true }),
      );
      if (resposta.ok) p.avisarNaTela(`DAV ${numero} reimpresso.`, 'sucesso');
      else p.avisarNaTela(resposta.erro, 'erro');
    },

    async devolverOrcamentoNaTela() {
      // Read now because `voltarAosOrcamentos` empties the sale, and the message at the end still
      // needs the number.
      const numero = p.ler().estadoDaVenda.origemPedidoNumero ?? '';
      const devolver = async () => {
        const resposta = await p.pdv.balcao.devolver();
        if (!resposta.ok) {
          p.avisarNaTela(resposta.erro, 'alerta');
          return resposta.erro;
        }
        // At a counter till the operator goes back to the list of quotes. Elsewhere the same
        // screen stays, with the payment step and typed entry cleared and the sale reloaded.
        if (caixaBalcao(p.ler())) {
          await p.voltarAosOrcamentos();
        } else {
          p.mudar({ emFinalizacao: false, entrada: '', quantidade: '', itemSelecionadoId: null });
          await p.recarregarVenda();
        }
        p.avisarNaTela(`Orçamento ${numero} voltou para a lista, em aberto.`);
        return null;
      };
      await comTeclasParaDepois(p, devolver, { escolher: semDobrada(['Escape', 'F4', 'F9']) });
    },

    // The default is read on entry, before `estadoDaVenda` is emptied below. `orcamentoDeVolta`
    // comes last in the change so that neither spread can replace it.
    async voltarAosOrcamentos(orcamentoDeVolta = p.ler().estadoDaVenda.origemPedidoId) {
      p.mudar({
        estadoDaVenda: ESTADO_VENDA_VAZIO,
        itemSelecionadoId: null,
        emFinalizacao: false,
        entrada: '',
        quantidade: '',
        ...SEM_ORCAMENTO,
        ...voltaALista(p),
        orcamentoDeVolta,
      });
      await p.recarregarVenda();
    },

    // The edit is discarded first, then the list comes back. A new quote with a reserved number
    // has no `origemPedidoId` but still needs the discard; with neither, no request is made.
    descartarEVoltarAosOrcamentos: () =>
      comTeclasParaDepois(p, async () => {
        const { estadoDaVenda, numeroDav } = p.ler();
        // A number that stays reserved would keep the next sale from being saved when the window closes.
        if (estadoDaVenda.origemPedidoId || numeroDav !== null) await p.pdv.balcao.descartarEdicao();
        await p.voltarAosOrcamentos();
      }),
  };
}
