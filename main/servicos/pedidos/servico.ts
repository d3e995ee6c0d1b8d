/*
 * Gives the rest of the program one object for setting orders and quotes aside, listing, taking
 * up, printing, billing and returning them. The work is done by functions of the neighbouring
 * modules, which get one shared core with the database, the current sale and state in memory such
 * as the open quote number. Building the object also hangs two callbacks on the sale, through
 * which the sale gives back an order or prints its quote. Longer lists go to a separate reader,
 * which has to be stopped at the end. Issuing notes and taking returns each pass through a guard
 * of their own against being done twice.
 */
import type {
  DadosNfeReferenciada,
  DavIniciado,
  DetalheOrcamento,
  EstadoVenda,
  FiltroOrcamentos,
  Orcamento,
  PaginaOrcamentos,
  PedidoListado,
  QuantidadeDevolvida,
  Resposta,
  Vendedor,
} from '../../../compartilhado/api';
import type { EntregaInformada } from '../../../compartilhado/entrega';
import { Vez } from '../../util/vez';
import { descartar, descartarComLoja } from './descarte';
import { devolverVenda, type EntradaDevolucao } from './devolucao/devolver';
import { devolvidos } from './devolucao/devolvidos';
import { trazerDevolucoesDoTurno } from './devolucao/turno';
import { davsPendentes, enviarPendentes } from './envio';
import { type OpcoesGravacao, type PedidoGravado, salvar } from './gravacao';
import { type EntradaDav, gravarDav } from './gravacao-dav';
import { imprimir, type OpcoesImpressaoPedido, visualizar } from './impressao';
import { LeitorDePedidos } from './leitor';
import { listar, listarComLoja } from './lista';
import type { DavGravado } from './modelo';
import { criarNucleo, type DependenciasPedidos, type NucleoPedidos } from './nucleo';
import { inicializarNumeracao, iniciarDav, proximoNumeroDav, renovarNumeroAberto } from './numeracao';
import * as orcamentos from './orcamentos';
import { recuperar, recuperarComLoja } from './recuperacao';
import { renovarReserva } from './renovacao';
import { aguardarLiberacao, liberarNumeroAberto, liberarPedido } from './reservas';
import { avisarServidor, sincronizarLoja } from './sincronizacao';
import { atualizarSituacoes } from './situacoes';
import { vendedores } from './vendedores';

/**
 * Sales set aside: the orders of the sale screen, and the quotes that the counters write. An order on screen is
 * locked for its terminal; emptying the sale gives back the lock and the number.
 */
export class ServicoPedidos {
  /**
   * Also holds what guards the cycles, such as cicloEmAndamento and atualizandoSituacoes, so these
   * guards only work among callers that share this one core.
   */
  private readonly nucleo: NucleoPedidos;
  /**
   * Shared by both ways of issuing a note, and apart from the returns, so that neither kind of
   * work stands in the way of the other.
   */
  private readonly notas = new Vez();
  /**
   * Shared by devolverVenda and trazerDevolucoesDoTurno: fetching the returns of others must not
   * run in the middle of one made here.
   */
  private readonly devolucoes = new Vez();
  private readonly leitor: LeitorDePedidos;

  constructor(dependencias: DependenciasPedidos) {
    const nucleo = criarNucleo(dependencias);
    this.nucleo = nucleo;
    this.leitor = new LeitorDePedidos(nucleo.banco);
    // The order matters: both releases are started before aguardarLiberacao is asked for, so that
    // whoever awaits this callback waits for what was just given back and not only for earlier
    // releases. The number's own promise is not awaited here.
    nucleo.venda.aoDescartarVenda = pedidoId => {
      liberarPedido(nucleo, pedidoId);
      void liberarNumeroAberto(nucleo);
      return aguardarLiberacao(nucleo);
    };
    // The sale learns of a failed print by an exception, while callers of imprimir below get a
    // Resposta with ok false. Without the throw a refused print would look like a done one to the
    // sale.
    nucleo.venda.imprimirDavDoPedido = async pedidoId => {
      const resposta = await imprimir(nucleo, pedidoId, { comoDav: true, recemVendido: true });
      if (!resposta.ok) throw new Error(resposta.erro);
    };
  }

  /** Settles once the store server knows what was given back, or can't be told. Never fails. */
  aguardarLiberacao(): Promise<void> {
    return aguardarLiberacao(this.nucleo);
  }

  /**
   * Reads only what is in memory and asks nobody for a number. The number alone decides: while it
   * is null the answer is null, even if a salesperson is still noted in the core.
   */
  davAberto(): DavIniciado | null {
    const { numeroDavIniciado: numero, vendedorDav: vendedor } = this.nucleo;
    return numero === null ? null : { numero, vendedor };
  }

  inicializarNumeracao(signal?: AbortSignal): Promise<void> {
    return inicializarNumeracao(this.nucleo, signal);
  }

  liberarNumeroAberto(forcar?: boolean): Promise<void> {
    return liberarNumeroAberto(this.nucleo, forcar);
  }

  renovarNumeroAberto(): Promise<void> {
    return renovarNumeroAberto(this.nucleo);
  }

  iniciarDav(vendedorId: string | null, signal?: AbortSignal): Promise<Resposta<DavIniciado>> {
    return iniciarDav(this.nucleo, vendedorId, signal);
  }

  proximoNumeroDav(): Promise<number | null> {
    return proximoNumeroDav(this.nucleo);
  }

  /**
   * The query compares with the highest mark among active operators. If all have 0, the highest is
   * 0 and all of them are listed; once one has 1, only those with 1 are. Without active operators
   * the list is empty.
   */
  vendedores(): Vendedor[] {
    return vendedores(this.nucleo.banco);
  }

  salvar(apelido: string | null, opcoes?: OpcoesGravacao): Resposta<PedidoGravado> {
    return salvar(this.nucleo, apelido, opcoes);
  }

  /** On a counter only once the store server has it. */
  gravarDav(entrada: EntradaDav): Promise<Resposta<DavGravado>> {
    return gravarDav(this.nucleo, entrada);
  }

  listar(): PedidoListado[] {
    return listar(this.nucleo);
  }

  /**
   * Unlike listar, this needs the reader as well as the core, and answers later.
   */
  listarComLoja(): Promise<PedidoListado[]> {
    return listarComLoja(this.nucleo, this.leitor);
  }

  recuperar(pedidoId: string): Resposta<EstadoVenda> {
    return recuperar(this.nucleo, pedidoId);
  }

  /**
   * The answer comes by promise, whereas recuperar answers at once; a caller that forgets to await
   * this one would take the promise itself for a Resposta.
   */
  recuperarComLoja(pedidoId: string): Promise<Resposta<EstadoVenda>> {
    return recuperarComLoja(this.nucleo, pedidoId);
  }

  renovarReserva(): Promise<Resposta> {
    return renovarReserva(this.nucleo);
  }

  descartar(pedidoId: string): Resposta {
    return descartar(this.nucleo, pedidoId);
  }

  descartarComLoja(pedidoId: string): Promise<Resposta> {
    return descartarComLoja(this.nucleo, pedidoId);
  }

  imprimir(pedidoId: string, opcoes?: OpcoesImpressaoPedido): Promise<Resposta<{ impressao: string }>> {
    return imprimir(this.nucleo, pedidoId, opcoes);
  }

  visualizar(pedidoId: string): Resposta<{ impressao: string }> {
    return visualizar(this.nucleo, pedidoId);
  }

  listarOrcamentos(filtro: FiltroOrcamentos): Promise<PaginaOrcamentos> {
    // The reader works on a thread of its own and can't see the core, so it is handed plain
    // values: the terminal, the order now on the sale and the time. The clock is called here,
    // since a function can't be sent to a thread.
    const { terminalId, venda, agora } = this.nucleo;
    const naVenda = venda.estadoInterno().origemPedidoId;
    return this.leitor.ler('orcamentos', { filtro, terminalId, naVenda, agora: agora() });
  }

  detalheOrcamento(id: string): DetalheOrcamento | null {
    return orcamentos.detalheOrcamento(this.nucleo, id);
  }

  editarOrcamento(id: string): Promise<Resposta<EstadoVenda>> {
    return orcamentos.editarOrcamento(this.nucleo, id);
  }

  recuperarPorNumero(numero: number): Promise<Resposta<EstadoVenda>> {
    return orcamentos.recuperarPorNumero(this.nucleo, numero);
  }

  cancelarOrcamento(id: string): Promise<Resposta> {
    return orcamentos.cancelarOrcamento(this.nucleo, id);
  }

  enviarAoCaixa(id: string): Promise<Resposta<{ enviado: boolean; mensagem: string }>> {
    return orcamentos.enviarAoCaixa(this.nucleo, id);
  }

  converterEmVenda(id: string): Promise<Resposta<EstadoVenda>> {
    return orcamentos.converterEmVenda(this.nucleo, id);
  }

  devolverOrcamento(): Promise<Resposta> {
    return orcamentos.devolverOrcamento(this.nucleo);
  }

  registrarEntrega(id: string, entrada: EntregaInformada): Resposta<Orcamento> {
    return orcamentos.registrarEntrega(this.nucleo, id, entrada);
  }

  entregadoresSugeridos(): string[] {
    return orcamentos.entregadoresSugeridos(this.nucleo.banco);
  }

  /** A second Enter must not ask for a second note. */
  emitirNfe(id: string): Promise<Resposta<{ mensagem: string }>> {
    return this.notas.fazer([id], () => orcamentos.emitirNfe(this.nucleo, id));
  }

  dadosNfeReferenciada(id: string): Resposta<DadosNfeReferenciada> {
    return orcamentos.dadosNfeReferenciada(this.nucleo, id);
  }

  emitirNfeReferenciada(id: string, clienteId: string): Promise<Resposta<{ mensagem: string }>> {
    // The key holds the customer too, so the same quote for another customer is a different
    // request from the one under way.
    return this.notas.fazer([id, clienteId], () =>
      orcamentos.emitirNfeReferenciada(this.nucleo, id, clienteId),
    );
  }

  async descartarEdicao(): Promise<Resposta> {
    // Goes through the sale rather than straight to the releases, so that the sale itself is
    // emptied too. Should this reject, the method rejects as well; it has no answer with ok false.
    await this.nucleo.venda.descartarVenda();
    return { ok: true, dados: null };
  }

  /** What came back of a billed quote so far, wherever it was taken back. */
  devolvidos(id: string): Promise<Resposta<QuantidadeDevolvida[]>> {
    return devolvidos(this.nucleo, id);
  }

  /** One at a time: a second Enter must not return the goods twice, nor two exchanges spend one credit. */
  devolverVenda(
    entrada: EntradaDevolucao,
    sincronizar?: () => Promise<unknown>,
  ): Promise<Resposta<{ mensagem: string }>> {
    // Only the entry makes up the key; the function that synchronizes is passed on but does not
    // tell two requests apart.
    return this.devolucoes.fazer([entrada], () => devolverVenda(this.nucleo, entrada, sincronizar));
  }

  /** Before the drawer is counted. It never fails, and never takes a return that is being made here for another's. */
  trazerDevolucoesDoTurno(): Promise<void> {
    return this.devolucoes.fazer(['turno'], () => trazerDevolucoesDoTurno(this.nucleo));
  }

  /** Quotes changed here that the store server has not accepted yet. */
  davsPendentes(): number {
    return davsPendentes(this.nucleo);
  }

  enviarPendentes(): Promise<void> {
    return enviarPendentes(this.nucleo);
  }

  /**
   * Each quote is marked as told right after the server took it, so a failure halfway leaves only
   * the rest for the next call. A 404 from the server counts as told.
   */
  avisarServidor(): Promise<void> {
    return avisarServidor(this.nucleo);
  }

  /**
   * Without ids, a call made during another such pass returns at once without waiting for it, so
   * its end does not mean that the situations are fresh. With ids it does its own asking.
   */
  atualizarSituacoes(somenteIds?: string[]): Promise<void> {
    return atualizarSituacoes(this.nucleo, somenteIds);
  }

  /**
   * A call during a running pass gets the promise of that pass instead of starting a second one.
   * Within a pass, what was changed or ended here is sent before the situations are asked for.
   */
  sincronizarLoja(): Promise<void> {
    return sincronizarLoja(this.nucleo);
  }

  /** Ends the thread that reads the lists. */
  encerrar(): Promise<void> {
    return this.leitor.parar();
  }
}
