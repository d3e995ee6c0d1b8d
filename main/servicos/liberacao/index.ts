import type {
  EntradaPedidoLiberacao,
  EstadoLiberacao,
  FiscalLiberacao,
  PedidoLiberacao,
  Resposta,
} from '../../../compartilhado/api';
import { type Banco, preparar } from '../../dados/conexao';
import { agoraIso, uuidV7 } from '../../util/identificadores';
import type { AcessoRetaguarda } from '../ligacao-retaguarda/acesso';
import { ligarRetaguarda } from '../ligacao-retaguarda/chamada-retaguarda';
import { acharAprovacao, type OperacaoLiberada } from './aprovacoes';
import {
  avisarCancelamento,
  buscarDecisoes,
  DESISTIR_DEPOIS_MS,
  enviarDecisaoLocal,
  enviarPedido,
  type LigacaoLiberacao,
  reenviarPendencias,
  semDemora,
} from './envio';
import { bloqueioPinAte, esquecerTentativas, identificarFiscal, listarFiscais, minutosAte } from './fiscais';
import {
  daquiA,
  inserirPedido,
  type LinhaLiberacao,
  lerPedido,
  paraUi,
  registrarDecisaoLocal,
  TIMEOUT_ESTIMADO_MS,
  type TransporteLiberacao,
} from './modelo';
import { listarDoBalcao, registrarDecisaoDoBalcao, registrarPedidoDoBalcao } from './repasse-balcao';

export type { OperacaoLiberada } from './aprovacoes';
export type { LinhaLiberacao, TransporteLiberacao } from './modelo';

const TEMPO_LIMITE_REDE_MS = 4_000;
const MOTIVO_MINIMO = 5;

/**
 * Requests for what an operator may not do alone, and the supervisors' answers. A request is a local fact
 * before any network call, and always travels under the same id: an unstable network neither loses nor
 * doubles it. An approval is worth one action on one target.
 */
export class ServicoLiberacao {
  private readonly ligacao: LigacaoLiberacao;
  private atualizandoParaBalcao: Promise<unknown> | null = null;

  /**
   * `transporte` exists only on a counter, which reaches the back office through the store server.
   * `administradorLogado` gives the logged operator's name when that person approves their own actions.
   */
  constructor(
    private readonly banco: Banco,
    retaguarda: AcessoRetaguarda,
    private readonly operadorCodigo: () => number | null,
    tempoLimiteMs = TEMPO_LIMITE_REDE_MS,
    private readonly transporte?: TransporteLiberacao,
    private readonly administradorLogado?: () => string | null,
  ) {
    const chamar = transporte ?? ligarRetaguarda(retaguarda, tempoLimiteMs);
    this.ligacao = { banco, operadorCodigo, tempoLimiteMs, chamar };
  }

  /** What the window shows as badges. */
  estado(): EstadoLiberacao {
    // The plus keeps the search on what is still shown, instead of walking every release ever decided.
    const linhas = preparar<LinhaLiberacao>(
      this.banco,
      `select * from liberacao_pedido
       where +status in ('PENDENTE', 'APROVADO', 'NEGADO', 'EXPIRADO') and consumido_em is null
         and dispensado_em is null and origem_terminal_id is null and (+status <> 'PENDENTE' or criado_em > ?)
       order by criado_em desc, rowid desc limit 10`,
    ).all(daquiA(-DESISTIR_DEPOIS_MS));
    return {
      pedidos: linhas.map(paraUi),
      bloqueioPinAte: this.bloqueioPinAte(),
      temFiscalComPin: this.fiscais().length > 0,
    };
  }

  /** Hides a result for good. A hidden approval stays valid until it is used. */
  dispensar(pedidoId: string): EstadoLiberacao {
    preparar(
      this.banco,
      `update liberacao_pedido set dispensado_em = ? where id = ? and dispensado_em is null
         and status in ('APROVADO', 'NEGADO', 'EXPIRADO', 'CANCELADO')`,
    ).run(agoraIso(), pedidoId);
    return this.estado();
  }

  fiscais(): FiscalLiberacao[] {
    return listarFiscais(this.banco);
  }

  pedido(id: string): LinhaLiberacao | undefined {
    return lerPedido(this.banco, id);
  }

  /**
   * The unused approval for this action on this target, or null; an administrator gets one made on the spot.
   * Give what the operation is about to do: an approval that its own record contradicts is left out.
   */
  aprovacaoValida(acao: string, alvoItemId: string | null, operacao: OperacaoLiberada = {}): string | null {
    const administrador = this.administradorLogado?.() || null;
    return (
      acharAprovacao(this.banco, acao, alvoItemId, operacao, administrador) ??
      this.aprovarComoAdministrador(acao, alvoItemId, administrador)
    );
  }

  /**
   * The rule of every barred operation: uses up its approval and answers the id, or null when there is none.
   * An id sent by the window counts only while it is the one that the lookup gives. Call it in the same
   * synchronous step as the other checks.
   */
  usarAprovacao(
    acao: string,
    alvoItemId: string | null,
    liberacaoId?: string | null,
    operacao?: OperacaoLiberada,
  ): string | null {
    const id = this.aprovacaoValida(acao, alvoItemId, operacao);
    if (!id || (liberacaoId && liberacaoId !== id)) return null;
    this.consumir(id);
    return id;
  }

  decididoPor(pedidoId: string): string | null {
    return this.pedido(pedidoId)?.decidido_por ?? null;
  }

  consumir(pedidoId: string): void {
    preparar(
      this.banco,
      'update liberacao_pedido set consumido_em = ? where id = ? and consumido_em is null',
    ).run(agoraIso(), pedidoId);
  }

  async pedir(entrada: EntradaPedidoLiberacao): Promise<Resposta<PedidoLiberacao>> {
    const motivo = entrada.motivo.trim();
    if (motivo.length < MOTIVO_MINIMO) {
      return { ok: false, erro: 'Escreva o motivo com pelo menos 5 letras: é o que o fiscal lê.' };
    }
    const id = uuidV7();
    inserirPedido(this.banco, {
      id,
      acao: entrada.acao,
      alvo_item_id: entrada.alvoItemId ?? null,
      cliente_id: entrada.clienteId ?? null,
      valor_centavos: entrada.valorCentavos,
      motivo,
      contexto_json: JSON.stringify(entrada.contexto ?? {}),
      criado_em: agoraIso(),
      expira_em: daquiA(TIMEOUT_ESTIMADO_MS),
      // Kept with the request: it may only get through when somebody else is at the register.
      operador_codigo: this.operadorCodigo(),
    });
    await semDemora(enviarPedido(this.ligacao, id));
    const linha = this.pedido(id);
    return linha
      ? { ok: true, dados: paraUi(linha) }
      : { ok: false, erro: 'Não foi possível registrar o pedido no caixa.' };
  }

  /** Sends what is stuck and asks for decisions. Without network everything waits as it is. */
  async atualizar(): Promise<EstadoLiberacao> {
    await reenviarPendencias(this.ligacao);
    if (!this.transporte || this.temPendente()) await buscarDecisoes(this.ligacao).catch(() => {});
    return this.estado();
  }

  /** For when the back office is there again: a PIN typed without it must not wait for somebody's next request. */
  reenviar(): Promise<void> {
    return reenviarPendencias(this.ligacao);
  }

  async cancelar(id: string): Promise<Resposta> {
    preparar(
      this.banco,
      "update liberacao_pedido set status = 'CANCELADO' where id = ? and status = 'PENDENTE'",
    ).run(id);
    await semDemora(avisarCancelamento(this.ligacao, id));
    return { ok: true, dados: null };
  }

  temPendente(): boolean {
    const linha = preparar(
      this.banco,
      `select 1 from liberacao_pedido where status = 'PENDENTE' and dispensado_em is null and criado_em > ? limit 1`,
    ).get(daquiA(-DESISTIR_DEPOIS_MS));
    return linha !== undefined;
  }

  bloqueioPinAte(): string | null {
    return bloqueioPinAte(this.banco);
  }

  /** A supervisor's password with no request behind it, such as for the day summary. */
  conferirFiscal(identificadorFiscal: string, pin: string): Resposta<{ nome: string }> {
    const ate = this.bloqueioPinAte();
    if (ate) {
      const erro = `Senha do fiscal travada neste caixa. Tente de novo em ${minutosAte(ate)} min.`;
      return { ok: false, erro };
    }
    const fiscal = identificarFiscal(this.banco, identificadorFiscal, pin);
    if (!fiscal) return { ok: false, erro: 'Fiscal ou senha não confere.' };
    esquecerTentativas(this.banco);
    return { ok: true, dados: { nome: fiscal.nome } };
  }

  async liberarComPin(
    pedidoId: string,
    identificadorFiscal: string,
    pin: string,
  ): Promise<Resposta<PedidoLiberacao>> {
    const erro = this.decidirComPin(pedidoId, identificadorFiscal, pin);
    if (erro) return { ok: false, erro };
    await semDemora(enviarDecisaoLocal(this.ligacao, pedidoId));
    const linha = this.pedido(pedidoId);
    return linha
      ? { ok: true, dados: paraUi(linha) }
      : { ok: false, erro: 'Pedido não encontrado neste caixa.' };
  }

  // The four below run on the store server, for its counters. Those that fail throw a text for the counter.

  async receberDoBalcao(terminalBalcaoId: string, nomeBalcao: string, corpo: unknown) {
    const id = registrarPedidoDoBalcao(this.banco, terminalBalcaoId, nomeBalcao, corpo);
    await enviarPedido(this.ligacao, id).catch(() => {});
    const linha = this.pedido(id);
    return {
      pedido: { status: linha?.status, expiraEm: linha?.expira_em },
      enviado: linha?.enviado === 1,
    };
  }

  /** Answers at once what is known; news from the back office reach the counter at its next question. */
  pedidosDoBalcao(terminalBalcaoId: string) {
    const pedidos = listarDoBalcao(this.banco, terminalBalcaoId);
    if (pedidos.some(({ status }) => status === 'PENDENTE')) {
      this.atualizandoParaBalcao ??= this.atualizar()
        .catch(() => {})
        .finally(() => {
          this.atualizandoParaBalcao = null;
        });
    }
    return { pedidos };
  }

  async cancelarDoBalcao(terminalBalcaoId: string, pedidoLocalId: string): Promise<void> {
    if (this.pedido(pedidoLocalId)?.origem_terminal_id === terminalBalcaoId)
      await this.cancelar(pedidoLocalId);
  }

  async decisaoLocalDoBalcao(terminalBalcaoId: string, corpo: unknown): Promise<void> {
    const id = registrarDecisaoDoBalcao(this.banco, terminalBalcaoId, corpo);
    await enviarDecisaoLocal(this.ligacao, id).catch(() => {});
  }

  /** Already decided and out of the badges; it stays as the record of who did it. */
  private aprovarComoAdministrador(
    acao: string,
    alvoItemId: string | null,
    nome: string | null,
  ): string | null {
    if (!nome) return null;
    const id = uuidV7();
    const agora = agoraIso();
    inserirPedido(this.banco, {
      id,
      acao,
      alvo_item_id: alvoItemId,
      motivo: 'Liberação automática do perfil Administrador',
      status: 'APROVADO',
      criado_em: agora,
      decidido_em: agora,
      dispensado_em: agora,
      decidido_por: nome,
      canal: 'ADMINISTRADOR',
      enviado: 1,
    });
    return id;
  }

  /** The refusal, or null once the approval is recorded. */
  private decidirComPin(pedidoId: string, identificadorFiscal: string, pin: string): string | null {
    const ate = this.bloqueioPinAte();
    if (ate) return `Liberação por PIN travada neste caixa. Tente de novo em ${minutosAte(ate)} min.`;
    const pedido = this.pedido(pedidoId);
    if (!pedido) return 'Pedido não encontrado neste caixa.';
    // One that the back office let expire may still be approved by who stands here.
    if (!['PENDENTE', 'EXPIRADO'].includes(pedido.status)) return 'Este pedido já foi decidido.';
    const fiscal = identificarFiscal(this.banco, identificadorFiscal, pin);
    if (!fiscal) {
      return this.bloqueioPinAte()
        ? 'Fiscal ou PIN não confere. Liberação por PIN travada neste caixa por 5 minutos.'
        : 'Fiscal ou PIN não confere.';
    }
    if (fiscal.alcada_centavos !== null && pedido.valor_centavos > fiscal.alcada_centavos) {
      return `${fiscal.nome} libera até um valor menor que este. Chame quem tem alçada maior.`;
    }
    registrarDecisaoLocal(this.banco, pedidoId, fiscal, agoraIso());
    esquecerTentativas(this.banco);
    return null;
  }
}
