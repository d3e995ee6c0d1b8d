/*
 * Gathers the operations on this terminal's cash drawer in one object, which hands its arguments
 * and the shared `nucleo` to the functions of this folder. Opening, closing and manual movements
 * pass through the same `vez`, under a key made of their arguments, while the other calls go
 * straight through. The session is not kept here: it is read from the table again whenever it is
 * asked for. Refusals come back as values, so callers must look at `ok`.
 */
import type {
  CaixaDiaAnterior,
  ConsultaFechamentos,
  FiltroFechamentos,
  LancamentoCaixa,
  PreparoFechamento,
  Recusa,
  Resposta,
  ResultadoFechamento,
  ResumoComMovimentos,
  SessaoCaixa,
  TipoMovimentoManual,
  TotaisDoDia,
  ValorContado,
} from '../../../compartilhado/api';
import { Vez } from '../../util/vez';
import { abrir } from './abertura';
import type { RecebimentoNaGaveta } from './comprovantes';
import { definirFechamentoAsCegas, fechamentoAsCegas, fechar, prepararFechamento } from './fechamento';
import { consultarFechamentos, reimprimirFechamento } from './fechamentos-anteriores';
import { abrirGaveta, gravarMovimento, saldoDinheiro, type TipoMovimento } from './gaveta';
import { contasDestino, definirContasDestino, definirMotivosDoMovimento, motivosDoMovimento } from './listas';
import { movimentoManual, movimentos, type PedidoMovimento, reimprimirMovimento } from './movimento-manual';
import type { DependenciasCaixa, NucleoCaixa } from './nucleo';
import { registrarRecebimentoTitulo } from './recebimento-titulo';
import { imprimirResumoFechamento, resumoDoDia, resumoParaFechamentoComMovimentos } from './resumos';
import { sessaoAberta, sessaoDeOutroDia, travaDiaAnterior } from './sessao';

/** The cash drawer of this terminal, from its opening to the count that closes it. */
export class ServicoCaixa {
  /**
   * The one record that the functions of this folder work on, made once in the constructor.
   */
  private readonly nucleo: NucleoCaixa;
  /**
   * One per instance, shared by opening, closing and manual movements. A second `ServicoCaixa`
   * would have its own, and the two would not know of each other's calls.
   */
  private readonly vez = new Vez();

  constructor(dependencias: DependenciasCaixa) {
    // The spread comes last so that a given `agora` replaces the default clock. Leave the key out
    // when there is none: an explicit undefined would overwrite the default.
    this.nucleo = { agora: () => new Date(), ...dependencias };
  }

  sessaoAberta(): SessaoCaixa | null {
    return sessaoAberta(this.nucleo);
  }

  /**
   * Null when no session is open, when it was opened today, and when its opening date cannot be
   * read.
   */
  sessaoDeOutroDia(): CaixaDiaAnterior | null {
    return sessaoDeOutroDia(this.nucleo);
  }

  /** Null, or the refusal of whatever may not go on while a session of another day is open. */
  travaDiaAnterior(): Recusa | null {
    // This only answers the refusal. Holding the operation back is up to the caller.
    return travaDiaAnterior(this.nucleo);
  }

  abrir(valorCentavos: number, observacao?: string | null): Promise<Resposta<SessaoCaixa>> {
    // The name at the head of the key keeps an opening apart from a closing.
    return this.vez.fazer(['abrir', valorCentavos, observacao], () =>
      abrir(this.nucleo, valorCentavos, observacao),
    );
  }

  /** Answers the movement's id. Call it inside the transaction of the fact that moves the money. */
  gravarMovimento(
    sessaoId: string,
    tipo: TipoMovimento,
    direcao: 'ENTRADA' | 'SAIDA',
    valorCentavos: number,
    motivo: string,
    vendaId: string | null,
    finalizadoraId: string | null,
    observacao?: string | null,
  ): string {
    // Give the amount as positive, because `totaisDoSistema` takes the sign from `direcao`: 5,000
    // with SAIDA lowers the form by 5,000, while -5,000 would raise it. Apart from the opening, a
    // movement without a payment form is counted there as cash.
    const movimento = { sessaoId, tipo, direcao, valorCentavos, motivo, vendaId, finalizadoraId, observacao };
    return gravarMovimento(this.nucleo, movimento).id;
  }

  /** For money that goes in or out, where one of these payment forms is kept there. Never fails. */
  abrirGaveta(motivo: string, finalizadoraIds: readonly string[]): Promise<void> {
    return abrirGaveta(this.nucleo, motivo, finalizadoraIds);
  }

  saldoDinheiro(): number {
    return saldoDinheiro(this.nucleo);
  }

  movimentos(): LancamentoCaixa[] {
    return movimentos(this.nucleo);
  }

  sangria(
    valorCentavos: number,
    motivo: string,
    observacao?: string | null,
    liberacaoId?: string | null,
    imprimir = true,
    funcionarioId?: string | null,
    contaDestino?: string | null,
  ): Promise<Resposta<LancamentoCaixa>> {
    // Mind the order of the arguments: the fourth is the approval here, but the print flag in
    // `suprimento`, which takes neither an approval nor an employee.
    return this.movimentoManual({
      tipo: 'SANGRIA',
      valorCentavos,
      motivo,
      observacao,
      liberacaoId,
      imprimir,
      funcionarioId,
      contaDestino,
    });
  }

  suprimento(
    valorCentavos: number,
    motivo: string,
    observacao?: string | null,
    imprimir = true,
    contaDestino?: string | null,
  ): Promise<Resposta<LancamentoCaixa>> {
    return this.movimentoManual({
      tipo: 'SUPRIMENTO',
      valorCentavos,
      motivo,
      observacao,
      imprimir,
      contaDestino,
    });
  }

  private movimentoManual(pedido: PedidoMovimento): Promise<Resposta<LancamentoCaixa>> {
    // The whole request is the key, `tipo` included, so a withdrawal and a supply of the same
    // amount have different keys.
    return this.vez.fazer([pedido], () => movimentoManual(this.nucleo, pedido));
  }

  reimprimirMovimento(id: string): Promise<Resposta> {
    return reimprimirMovimento(this.nucleo, id);
  }

  registrarRecebimentoTitulo(recebimento: RecebimentoNaGaveta, junto = () => {}): Promise<Resposta> {
    // `junto` runs inside the transaction and is not awaited, so its work must be synchronous.
    // With no open session the receipt is refused and `junto` does not run.
    return registrarRecebimentoTitulo(this.nucleo, recebimento, junto);
  }

  motivosDoMovimento(tipo: TipoMovimentoManual): string[] {
    // The lists of reasons and accounts get only the database, so they depend neither on the
    // terminal nor on an open session.
    return motivosDoMovimento(this.nucleo.banco, tipo);
  }

  definirMotivosDoMovimento(tipo: TipoMovimentoManual, motivos: readonly string[]): string[] {
    return definirMotivosDoMovimento(this.nucleo.banco, tipo, motivos);
  }

  contasDestino(): string[] {
    return contasDestino(this.nucleo.banco);
  }

  definirContasDestino(contas: readonly string[]): string[] {
    return definirContasDestino(this.nucleo.banco, contas);
  }

  resumoDoDia(): Resposta<TotaisDoDia> {
    return resumoDoDia(this.nucleo);
  }

  /** Of the open session, or of the closed one with this id. */
  resumoParaFechamentoComMovimentos(sessaoId?: string): Promise<Resposta<ResumoComMovimentos>> {
    return resumoParaFechamentoComMovimentos(this.nucleo, sessaoId);
  }

  imprimirResumoFechamento(): Promise<Resposta<string>> {
    // Takes no id, so it serves the open session only. A closed one is printed again through
    // `reimprimirFechamento`.
    return imprimirResumoFechamento(this.nucleo);
  }

  fechamentoAsCegas(): boolean {
    return fechamentoAsCegas(this.nucleo);
  }

  definirFechamentoAsCegas(ligado: boolean): void {
    definirFechamentoAsCegas(this.nucleo, ligado);
  }

  prepararFechamento(): Resposta<PreparoFechamento> {
    // Does not pass through `vez`, so the session may still change between this answer and
    // `fechar`.
    return prepararFechamento(this.nucleo);
  }

  fechar(
    contados: readonly ValorContado[],
    justificativa?: string | null,
  ): Promise<Resposta<ResultadoFechamento>> {
    // The counted values are part of the key, so a corrected count is a different request. After a
    // closing the operator has to log in again before the next `abrir`.
    return this.vez.fazer(['fechar', contados, justificativa], () =>
      fechar(this.nucleo, contados, justificativa),
    );
  }

  consultarFechamentos(filtro: FiltroFechamentos): Resposta<ConsultaFechamentos> {
    return consultarFechamentos(this.nucleo, filtro);
  }

  /** The last closing of this terminal when no id is given. */
  reimprimirFechamento(sessaoId?: string): Promise<Resposta<string>> {
    return reimprimirFechamento(this.nucleo, sessaoId);
  }
}
