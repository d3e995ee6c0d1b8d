/*
 * Holds the state of the open sale in one nucleus and passes each request to the function that
 * carries it out. Operations that edit the sale run through a common guard, which refuses them
 * while a finalisation is in course. Reading, replacing or dropping the sale, finalising it,
 * selling an exchange and reprinting go around that guard. Refusals come back as values, and one
 * that a supervisor may lift is answered by repeating the same call with a release id.
 */
import type {
  EntradaFormaOrcamento,
  EntradaLancada,
  EntradaPagamento,
  EstadoVenda,
  OpcoesFinalizacao,
  OrigemPeso,
  Recusa,
  Resposta,
  ResultadoFinalizacao,
} from '../../../compartilhado/api';
import type { TipoDesconto } from '../../../compartilhado/desconto';
import { cancelarItem, cancelarVenda } from './cancelamentos';
import { conciliarFormaOrcamento } from './conciliacao-orcamento';
import {
  descontoItemPercentual,
  descontoItemValor,
  descontoVendaPercentual,
  descontoVendaRateado,
} from './descontos';
import { lancarEntrada } from './entrada';
import { descartarVenda, lerEstado } from './estado';
import { finalizar } from './finalizacao';
import { aplicarPagamentosOrcamento, escolherFormaOrcamento } from './formas-orcamento';
import { escolherPagamentosOrcamento } from './grade-orcamento';
import { lancarProduto } from './lancamento';
import type { VendaEmAndamento } from './modelo';
import { criarNucleo, type DependenciasVenda, type GanchosVenda, type NucleoVenda } from './nucleo';
import { adicionarPagamento, definirCpfNaNota, removerPagamento, vincularCliente } from './pagamentos';
import { recusaDePedidoPerdido } from './pedido-de-origem';
import { alterarPreco, prepararPrecoBalcao } from './precos';
import { alterarQuantidade } from './quantidade';
import { recusar } from './recusas';
import { reimprimirDoPedido } from './reimpressao';
import { type EntradaTroca, venderTroca } from './troca';

/**
 * The id of a release that was granted; left out or null on a first attempt.
 */
type Liberacao = string | null;

/**
 * The one sale that is being rung up on this terminal. It lives in memory until it is finalised or saved as
 * an order; a sale that is dropped writes nothing.
 */
export class ServicoVenda {
  /**
   * Only the reference is fixed. The venda inside is exchanged by substituirEstado, so code that
   * holds on to an earlier venda may be looking at a sale that is no longer open.
   */
  private readonly nucleo: NucleoVenda;

  constructor(dependencias: DependenciasVenda) {
    this.nucleo = criarNucleo(dependencias);
  }

  /**
   * The hooks are put on the nucleus after construction, and a later assignment replaces the
   * earlier one. An exchange copies the nucleus when it starts, so it works with the hooks set at
   * that time.
   */
  set imprimirDocumento(gancho: GanchosVenda['imprimirDocumento']) {
    this.nucleo.imprimirDocumento = gancho;
  }

  set avisarImpressao(gancho: GanchosVenda['avisarImpressao']) {
    this.nucleo.avisarImpressao = gancho;
  }

  set aoDescartarVenda(gancho: GanchosVenda['aoDescartarVenda']) {
    this.nucleo.aoDescartarVenda = gancho;
  }

  set imprimirDavDoPedido(gancho: GanchosVenda['imprimirDavDoPedido']) {
    this.nucleo.imprimirDavDoPedido = gancho;
  }

  estado(): EstadoVenda {
    return lerEstado(this.nucleo);
  }

  /** The live record, not a copy: the orders read it and never change it. */
  estadoInterno(): VendaEmAndamento {
    return this.nucleo.venda;
  }

  /**
   * Puts another record in place of the open sale. It does not pass through alterar, so a
   * finalisation in course does not stop it here.
   */
  substituirEstado(venda: VendaEmAndamento): void {
    // The mark belongs to one order. It survives when the incoming sale comes from that same order
    // and is cleared for a different one.
    if (venda.origemPedidoId !== this.nucleo.desfeitoNoPedido) this.nucleo.desfeitoNoPedido = null;
    this.nucleo.venda = venda;
    // Has to follow the assignment, because it receives the nucleus and must find the new sale
    // there.
    conciliarFormaOrcamento(this.nucleo);
  }

  descartarVenda(): Promise<void> {
    return descartarVenda(this.nucleo);
  }

  /** Why the order on screen is no longer this terminal's to sell or to save. */
  pedidoPerdido(): Recusa | null {
    return recusaDePedidoPerdido(this.nucleo);
  }

  /** True from the commit until drawer, note and receipts are done: the sale is a fact by then. */
  get finalizando(): boolean {
    return this.nucleo.finalizacaoEmCurso !== null;
  }

  /** Settles when no finished sale waits for its note or its paper any more. Never fails. */
  async aguardarConclusao(): Promise<void> {
    // This is the live collection, not a snapshot. Work may be added during the wait, hence the
    // loop, and allSettled keeps a failed entry from rejecting. Entries must be removed from the
    // collection once they are done, or the loop would not end.
    const { emConclusao } = this.nucleo;
    while (emConclusao.size > 0) await Promise.allSettled(emConclusao);
  }

  /**
   * Set directly on the nucleus, so the last decision given is the one that counts. An exchange
   * starts with none.
   */
  decidirProdutoRepetido(decisao: 'SOMAR' | 'NOVA'): void {
    this.nucleo.decisaoProdutoRepetido = decisao;
  }

  /**
   * Answers with the entered item's data instead of the whole state. The id in precoBalcaoId is
   * the one that prepararPrecoBalcao returned.
   */
  lancarEntrada(
    texto: string,
    liberacaoId?: Liberacao,
    precoBalcaoId?: string | null,
    produtoId?: string | null,
  ) {
    return this.alterar<EntradaLancada>(venda =>
      lancarEntrada(venda, texto, liberacaoId, precoBalcaoId, produtoId),
    );
  }

  /**
   * Takes no release id, unlike lancarEntrada.
   */
  lancarProduto(
    produtoId: string,
    quantidadeMilesimos: number,
    precoBalcaoId?: string | null,
    origemPeso?: OrigemPeso,
  ) {
    return this.alterar<EntradaLancada>(venda =>
      lancarProduto(venda, produtoId, quantidadeMilesimos, { precoBalcaoId, origemPeso }),
    );
  }

  /**
   * The quantity is in thousandths, so 1500 means 1.5 units. An omitted origin becomes 'MANUAL'
   * further down, and a weighed item then needs the right to type weights or a release.
   */
  alterarQuantidade(itemId: string, quantidade: number, origemPeso?: OrigemPeso, liberacaoId?: Liberacao) {
    return this.alterar(venda => alterarQuantidade(venda, itemId, quantidade, origemPeso, liberacaoId));
  }

  /**
   * Adds no line, but it does write the target and the agreed price to the nucleus, so it is
   * guarded like the other changes.
   */
  prepararPrecoBalcao(produtoId: string, precoCentavos: number, liberacaoId?: Liberacao) {
    return this.alterar<{ id: string }>(venda =>
      prepararPrecoBalcao(venda, produtoId, precoCentavos, liberacaoId),
    );
  }

  /**
   * The price is for one unit, in centavos. A change within the operator's rights needs no release
   * id.
   */
  alterarPreco(itemId: string, precoCentavos: number, liberacaoId?: Liberacao) {
    return this.alterar(venda => alterarPreco(venda, itemId, precoCentavos, liberacaoId));
  }

  /**
   * The percentage is in hundredths of a point: 1000 stands for 10 %.
   */
  descontoItemPercentual(itemId: string, percentualMil: number, liberacaoId?: Liberacao) {
    return this.alterar(venda => descontoItemPercentual(venda, itemId, percentualMil, liberacaoId));
  }

  descontoItemValor(itemId: string, valorCentavos: number, liberacaoId?: Liberacao) {
    return this.alterar(venda => descontoItemValor(venda, itemId, valorCentavos, liberacaoId));
  }

  descontoVendaPercentual(percentualMil: number, liberacaoId?: Liberacao) {
    return this.alterar(venda => descontoVendaPercentual(venda, percentualMil, liberacaoId));
  }

  descontoVendaRateado(tipo: TipoDesconto, valor: number, liberacaoId?: Liberacao) {
    return this.alterar(venda => descontoVendaRateado(venda, tipo, valor, liberacaoId));
  }

  cancelarItem(itemId: string, liberacaoId?: Liberacao) {
    return this.alterar(venda => cancelarItem(venda, itemId, liberacaoId));
  }

  cancelarVenda(liberacaoId?: Liberacao) {
    return this.alterar(venda => cancelarVenda(venda, liberacaoId));
  }

  vincularCliente(clienteId: string | null) {
    return this.alterar(venda => vincularCliente(venda, clienteId));
  }

  definirCpfNaNota(cpf: string | null) {
    return this.alterar(venda => definirCpfNaNota(venda, cpf));
  }

  adicionarPagamento(entrada: EntradaPagamento) {
    return this.alterar(venda => adicionarPagamento(venda, entrada));
  }

  removerPagamento(pagamentoId: string | null) {
    return this.alterar(venda => removerPagamento(venda, pagamentoId));
  }

  /**
   * A list of entries goes to the payment grid and a single id to the simple choice. The number of
   * instalments is passed on only with a single id.
   */
  escolherFormaOrcamento(
    finalizadora: string | EntradaFormaOrcamento[],
    liberacaoId?: Liberacao,
    parcelas?: number,
  ) {
    return this.alterar(venda =>
      Array.isArray(finalizadora)
        ? escolherPagamentosOrcamento(venda, finalizadora, liberacaoId)
        : escolherFormaOrcamento(venda, finalizadora, liberacaoId, parcelas),
    );
  }

  aplicarPagamentosOrcamento() {
    return this.alterar(venda => aplicarPagamentosOrcamento(venda));
  }

  /**
   * Does not use alterar, so the answer to a second call during a finalisation is left to
   * finalizar itself.
   */
  finalizar(opcoes: OpcoesFinalizacao = {}): Promise<Resposta<ResultadoFinalizacao>> {
    return finalizar(this.nucleo, opcoes);
  }

  /**
   * Needs no guard: venderTroca waits for a finalisation in course and then works on a separate
   * sale.
   */
  venderTroca(entrada: EntradaTroca): Promise<Resposta<ResultadoFinalizacao>> {
    return venderTroca(this.nucleo, entrada);
  }

  /**
   * Works from stored rows and does not edit the open sale, so it is allowed during a
   * finalisation.
   */
  reimprimirDoPedido(pedidoId: string): Promise<Resposta<{ impressao: string }>> {
    return reimprimirDoPedido(this.nucleo, pedidoId);
  }

  /** A sale that is already written must not change while its receipts come out. */
  private alterar<T = EstadoVenda>(operacao: (nucleo: NucleoVenda) => Resposta<T>): Resposta<T> {
    // The test and the operation run in one go without an await between them, so no finalisation
    // can begin in the middle. For the same reason an operation passed in here must be
    // synchronous: the guard would not cover what it did after an await.
    if (this.finalizando) return recusar('A venda está sendo finalizada. Aguarde a conclusão.');
    return operacao(this.nucleo);
  }
}
