/*
 * Takes an installed program from one release to the next. Checks, by timer or by hand, ask the
 * updater, and the updater's events move one shared state from download to ready. A ready release
 * goes in after a countdown, once the till allows it or the operator orders it, or without a
 * countdown when the program ends. The flag `aplicando` ties these paths together: while it is
 * set, no second installation begins and the situation on screen stays put. `iniciar` has to run
 * first, since it sets the feed, attaches the events and starts the timers.
 */
import type { EstadoAtualizacao, Resposta, SituacaoAtualizacao } from '../../../../compartilhado/api';
import type { Banco } from '../../../dados/conexao';
import { gravarConfiguracao } from '../../../dados/configuracao';
import { mensagemDe } from '../../../util/erros';
import { agoraIso } from '../../../util/identificadores';
import type { Atualizador } from './atualizador';
import { type Canal, feedDaInstalacao, feedDoCanal, type Instalacao, lerCanal, resolverFeed } from './feed';
import { confirmarVersaoNova, detectarVersaoNova } from './novidade';
import { RegistroAtualizacao } from './registro';

const ATRASO_PRIMEIRA_VERIFICACAO_MS = 20_000;
const INTERVALO_VERIFICACAO_MS = 6 * 60 * 60 * 1000;
/**
 * Shown at once as 5, then one less each second; at 0 the till is asked again.
 */
const SEGUNDOS_ANTES_DE_REINICIAR = 5;
const VENDA_EM_ANDAMENTO = 'Existe venda em andamento neste terminal';

export interface GanchosDaAtualizacao {
  /** Stops the services. */
  antes(): Promise<void>;
  /** The set-up runs, and waits for this process to end. */
  depois(): void;
  /** It doesn't, and the services are stopped. */
  aoFalhar(): unknown;
}

export interface DependenciasAtualizacao {
  banco: Banco;
  versaoInstalada: string;
  instalacao: Instalacao;
  /** Null in a program that was not installed, and has no set-up that could replace it. */
  atualizador: Atualizador | null;
  estadoDoCaixa(): { vendaEmAndamento: boolean; caixaAberto: boolean };
  ganchos: GanchosDaAtualizacao;
}

/** Keeps the program up to date. The sale comes first: no release interrupts one, and no failure is in its way. */
export class ServicoAtualizacao {
  private readonly registro: RegistroAtualizacao;
  /**
   * The two omitted fields are worked out at each `estado()`: the reason to wait depends on the
   * till at that moment, and the log is read from the database.
   */
  private readonly atual: Omit<EstadoAtualizacao, 'motivoAdiamento' | 'log'>;
  /**
   * Set until the updater answers, so that the timer and the operator can't have two checks
   * running together.
   */
  private verificando = false;
  /**
   * Stays set after the countdown too, while the installation runs; only `pararContagem` takes it
   * back.
   */
  private aplicando = false;
  private primeira: NodeJS.Timeout | undefined;
  private relogio: NodeJS.Timeout | undefined;
  /**
   * Defined only while the seconds run, which is how `parar` knows that there is a countdown to
   * cancel.
   */
  private contagem: NodeJS.Timeout | undefined;
  private aoMudar: ((estado: EstadoAtualizacao) => void) | null = null;

  constructor(private readonly deps: DependenciasAtualizacao) {
    const { banco, versaoInstalada, instalacao, atualizador } = deps;
    this.registro = new RegistroAtualizacao(banco, versaoInstalada);
    // `resolverFeed` may store an address and `detectarVersaoNova` may store the first version
    // seen. If either throws, the program still starts, with the feed it was built with or without
    // the notice.
    this.atual = {
      versaoInstalada,
      canal: lerCanal(banco),
      feed: tentar(() => resolverFeed(banco, instalacao)) ?? feedDaInstalacao(instalacao),
      ligada: atualizador !== null,
      situacao: atualizador ? 'OCIOSA' : 'DESLIGADA',
      versaoDisponivel: null,
      progressoPct: 0,
      ultimaVerificacaoEm: null,
      ultimoResultado: null,
      ultimoErro: null,
      prontaParaAplicar: false,
      segundosParaReiniciar: null,
      versaoAnterior: tentar(() => detectarVersaoNova(banco, versaoInstalada)),
    };
  }

  estado(): EstadoAtualizacao {
    // A reason to wait makes sense only for a downloaded release whose countdown has not begun.
    const esperando = this.atual.prontaParaAplicar && !this.aplicando;
    return {
      ...this.atual,
      motivoAdiamento: esperando ? this.motivoAdiamento() : null,
      log: this.registro.ultimas(),
    };
  }

  iniciar(aoMudar: (estado: EstadoAtualizacao) => void): void {
    this.aoMudar = aoMudar;
    const { atualizador } = this.deps;
    if (!atualizador) {
      this.registrarLog('DESLIGADA', null, 'App não empacotado (desenvolvimento)');
      return;
    }
    // The address goes in before the first check can run. Neither timer keeps the process alive by
    // itself, because of `unref`.
    this.apontar(atualizador);
    this.ouvir(atualizador);
    this.primeira = setTimeout(() => void this.verificar(), ATRASO_PRIMEIRA_VERIFICACAO_MS).unref();
    this.relogio = setInterval(() => void this.verificar(), INTERVALO_VERIFICACAO_MS).unref();
  }

  /** What is ready by then enters when the program ends. */
  parar(): void {
    clearTimeout(this.primeira);
    clearInterval(this.relogio);
    // Cancelling the countdown also clears `aplicando`; otherwise `instalarAoSair` would take the
    // release for one already being installed and leave it out.
    if (this.contagem) this.pararContagem();
    this.deps.atualizador?.ouvir(null);
    this.aoMudar = null;
  }

  /** Never fails. Whoever asks during a check gets the state as it is. */
  async verificar(manual = false): Promise<EstadoAtualizacao> {
    const { atualizador, versaoInstalada } = this.deps;
    const { atual } = this;
    if (!atualizador) {
      atual.ultimaVerificacaoEm = agoraIso();
      atual.ultimoResultado = 'Atualização desligada em desenvolvimento';
      return this.estado();
    }
    if (this.verificando) return this.estado();
    this.verificando = true;
    atual.ultimaVerificacaoEm = agoraIso();
    atual.ultimoErro = null;
    // A release already downloaded keeps its place on the screen during the check and after it,
    // even when the feed can't be reached.
    this.mostrarSemPronta('VERIFICANDO');
    this.avisar();
    try {
      const versao = (await atualizador.verificar())?.versao ?? null;
      // Finding a release sets only its number here; the situation moves on with the updater's
      // events. No answer, or the installed version itself, counts as up to date.
      if (versao && versao !== versaoInstalada) atual.versaoDisponivel = versao;
      else this.mostrarSemPronta('EM_DIA');
      this.registrarLog(manual ? 'VERIFICACAO_MANUAL' : 'VERIFICACAO', versao, null);
    } catch (erro) {
      // The failure ends up in the state and the log, so the timers can call this without waiting
      // for the result.
      atual.ultimoErro = mensagemDe(erro);
      this.mostrarSemPronta('INDISPONIVEL');
      this.registrarLog('FEED_INACESSIVEL', null, atual.ultimoErro);
    }
    this.verificando = false;
    this.avisar();
    return this.estado();
  }

  async definirCanalTeste(ligado: boolean): Promise<EstadoAtualizacao> {
    const { banco, instalacao, atualizador } = this.deps;
    const canal: Canal = ligado ? 'teste' : 'estavel';
    // Built from the installation's own address, not from the one in use: turning the test channel
    // on twice would otherwise give `canal/x-teste-teste/` instead of `canal/x-teste/`.
    const feed = feedDoCanal(feedDaInstalacao(instalacao), canal);
    // Both are stored because the next start reads them differently: a staging build works the
    // address out again from the channel, the others read the stored address unless the
    // environment gives one.
    gravarConfiguracao(banco, 'feedAtualizacao', feed);
    gravarConfiguracao(banco, 'canalAtualizacao', canal);
    Object.assign(this.atual, { feed, canal });
    this.registrarLog('CANAL', null, `${ligado ? 'Canal de teste' : 'Canal dos clientes'}: ${feed}`);
    if (!atualizador) return this.estado();
    this.apontar(atualizador);
    return this.verificar(true);
  }

  /**
   * Null means that nothing stands in the way. The sale is looked at first, since it also stops an
   * order that the operator forced, while an open cash register holds back only the automatic way.
   */
  motivoAdiamento(): string | null {
    const { vendaEmAndamento, caixaAberto } = this.deps.estadoDoCaixa();
    if (vendaEmAndamento) return VENDA_EM_ANDAMENTO;
    return caixaAberto ? 'O caixa está aberto: a atualização entra no fechamento' : null;
  }

  /** True when an installation began. */
  aplicarSeSeguro(): boolean {
    if (!this.atual.prontaParaAplicar) return false;
    const motivo = this.motivoAdiamento();
    if (motivo) {
      this.registrarLog('ADIADA', this.atual.versaoDisponivel, motivo);
      return false;
    }
    // The whole question is repeated at the end of the countdown, so a cash register opened in
    // those seconds still puts the installation off.
    this.instalar('automática: caixa em estado seguro', () => this.motivoAdiamento());
    return true;
  }

  /** The operator's order. `forcar` is for an open cash register; a sale is never interrupted. */
  aplicarAgora(forcar = false): Resposta {
    const { ligada, prontaParaAplicar, versaoDisponivel } = this.atual;
    const { vendaEmAndamento, caixaAberto } = this.deps.estadoDoCaixa();
    if (!ligada) return { ok: false, erro: 'Atualização indisponível em desenvolvimento' };
    if (!prontaParaAplicar) return { ok: false, erro: 'Nenhuma atualização baixada para aplicar' };
    if (vendaEmAndamento) {
      this.registrarLog('ADIADA', versaoDisponivel, 'Pedido manual com venda em andamento');
      const erro = 'Existe venda em andamento. Finalize, salve ou cancele a venda antes de atualizar.';
      return { ok: false, erro };
    }
    // With the register open, a first order is refused with a request to confirm, and the same
    // order with `forcar` passes. The sale was tested above, where `forcar` has no say.
    if (caixaAberto && !forcar) {
      const erro = 'O caixa está aberto. Confirme para atualizar mesmo assim ou espere o fechamento.';
      return { ok: false, erro };
    }
    // The operator has already answered for the cash register, so at the end only a sale begun
    // meanwhile can stop this one.
    this.instalar(forcar ? 'manual: confirmada pelo operador' : 'manual: caixa fechado', () =>
      this.deps.estadoDoCaixa().vendaEmAndamento ? VENDA_EM_ANDAMENTO : null,
    );
    // Says that the order was accepted, not that the release is in: a later failure shows in the
    // state.
    return { ok: true, dados: null };
  }

  confirmarNovidade(): EstadoAtualizacao {
    const { banco, versaoInstalada } = this.deps;
    // On a full disk the notice comes back at the next start, but never stays in the way.
    tentar(() => confirmarVersaoNova(banco, versaoInstalada));
    this.atual.versaoAnterior = null;
    this.avisar();
    return this.estado();
  }

  /** The program ends by itself: the safest moment of all. It stays closed afterwards. */
  async instalarAoSair(): Promise<void> {
    // A countdown or an installation under way already has this release in hand. The flag is not
    // taken back afterwards, as the program is ending.
    if (!this.atual.prontaParaAplicar || this.aplicando) return;
    this.aplicando = true;
    try {
      await this.deps.atualizador?.instalar(false);
    } catch (erro) {
      console.error('A atualização não entrou ao sair:', erro);
    }
  }

  /**
   * An address that the updater refuses is logged and goes no further, so the start and the change
   * of channel carry on.
   */
  private apontar(atualizador: Atualizador): void {
    try {
      atualizador.definirFeed(this.atual.feed);
    } catch (erro) {
      this.registrarLog('ERRO_CONFIGURACAO', null, mensagemDe(erro));
    }
  }

  private ouvir(atualizador: Atualizador): void {
    const { atual } = this;
    atualizador.ouvir({
      disponivel: versao => {
        Object.assign(atual, { versaoDisponivel: versao, progressoPct: 0 });
        this.mostrar('BAIXANDO');
        this.registrarLog('DISPONIVEL', versao, 'Baixando em segundo plano');
        this.avisar();
      },
      emDia: versao => {
        this.mostrarSemPronta('EM_DIA');
        // A downloaded release must keep its number here: the log lines of its installation take
        // it from this field.
        if (!atual.prontaParaAplicar) atual.versaoDisponivel = null;
        this.registrarLog('EM_DIA', versao, null);
        this.avisar();
      },
      progresso: percentual => {
        atual.progressoPct = Math.round(percentual);
        this.mostrar('BAIXANDO');
        this.avisar();
      },
      baixada: versao => {
        // `aplicarSeSeguro` reads this flag, so it is set first, and the screen hears of PRONTA
        // before a countdown may replace it.
        Object.assign(atual, { versaoDisponivel: versao, progressoPct: 100, prontaParaAplicar: true });
        this.mostrar('PRONTA');
        this.registrarLog('BAIXADA', versao, 'Aguardando momento seguro do caixa');
        this.avisar();
        // A set-up that failed once would close the program again and again: the next closing tries it.
        if (!this.registro.jaTentou(versao)) this.aplicarSeSeguro();
      },
      erro: erro => {
        atual.ultimoErro = mensagemDe(erro);
        // An error of the feed doesn't undo a finished download.
        this.mostrar(atual.prontaParaAplicar ? 'PRONTA' : 'INDISPONIVEL');
        this.registrarLog('FEED_INACESSIVEL', atual.versaoDisponivel, atual.ultimoErro);
        this.avisar();
      },
    });
  }

  /** Counts down, so that nobody sees the window vanish without knowing why, and asks once more at the end. */
  private instalar(motivo: string, impedimento: () => string | null): void {
    if (this.aplicando) return;
    this.aplicando = true;
    const { atual } = this;
    this.registrarLog('APLICANDO', atual.versaoDisponivel, motivo);
    let segundos = SEGUNDOS_ANTES_DE_REINICIAR;
    Object.assign(atual, { situacao: 'APLICANDO', segundosParaReiniciar: segundos });
    this.avisar();
    this.contagem = setInterval(() => {
      atual.segundosParaReiniciar = --segundos;
      this.avisar();
      if (segundos > 0) return;
      // Five seconds are enough for a sale to begin, so what was true at the start is not relied
      // on.
      const adiamento = impedimento();
      if (adiamento) {
        this.pararContagem();
        // This line also matters to `jaTentou`: coming after APLICANDO, it tells that the release
        // was held back and not tried.
        this.registrarLog('ADIADA', atual.versaoDisponivel, adiamento);
        this.avisar();
      } else {
        // Not `pararContagem`, which would clear `aplicando` and let a second installation begin
        // while this one waits for the services to stop.
        clearInterval(this.contagem);
        this.contagem = undefined;
        void this.sairEInstalar();
      }
    }, 1000);
  }

  /**
   * The download is still there, so the release returns to PRONTA and can be tried later. After a
   * failed installation the timer is already gone, and clearing it again does no harm.
   */
  private pararContagem(): void {
    clearInterval(this.contagem);
    this.contagem = undefined;
    this.aplicando = false;
    Object.assign(this.atual, { situacao: 'PRONTA', segundosParaReiniciar: null });
  }

  private async sairEInstalar(): Promise<void> {
    const { atualizador, ganchos } = this.deps;
    const { atual } = this;
    let parados = false;
    try {
      // While the program could still go on.
      await atualizador?.conferir();
      // Set before the services are asked to stop, because a stop that fails halfway also needs
      // `aoFalhar`. If `conferir` fails, they were never touched and nothing has to be brought
      // back.
      parados = true;
      // Trouble in stopping is logged, and the installation goes on.
      await ganchos.antes().catch(erro => {
        this.registrarLog('PREPARO_DA_SAIDA', atual.versaoDisponivel, mensagemDe(erro));
      });
      await atualizador?.instalar(true);
      ganchos.depois();
    } catch (erro) {
      this.pararContagem();
      atual.ultimoErro = mensagemDe(erro);
      this.registrarLog('FALHA_AO_APLICAR', atual.versaoDisponivel, atual.ultimoErro);
      this.avisar();
      if (parados) ganchos.aoFalhar();
    }
  }

  /**
   * `ultimoResultado` gets the code of the step, such as BAIXADA, even when the row could not be
   * written, since `gravar` doesn't throw.
   */
  private registrarLog(...linha: Parameters<RegistroAtualizacao['gravar']>): void {
    this.registro.gravar(...linha);
    this.atual.ultimoResultado = linha[0];
  }

  /** Nothing takes the countdown from the screen. */
  private mostrar(situacao: SituacaoAtualizacao): void {
    if (!this.aplicando) this.atual.situacao = situacao;
  }

  private mostrarSemPronta(situacao: SituacaoAtualizacao): void {
    if (!this.atual.prontaParaAplicar) this.mostrar(situacao);
  }

  private avisar(): void {
    // `verificar` calls this outside its `try` with `verificando` set: an error from the window
    // let through there would leave the flag on, and no later check would run.
    try {
      this.aoMudar?.(this.estado());
    } catch {
      // The window is closing.
    }
  }
}

/** For what a full disk must not keep from starting. */
function tentar<T>(trabalho: () => T): T | null {
  // Null stands for the failure, so callers need a fallback or must accept null as an answer.
  try {
    return trabalho();
  } catch (erro) {
    console.error('A atualização não gravou o que precisava:', erro);
    return null;
  }
}
