import { mensagemDe } from '../../../util/erros';
import { comoRegistro, texto } from '../../../util/leitura';
import type { AcessoRetaguarda } from '../../ligacao-retaguarda/acesso';
import { abrirResposta, type PedidoRetaguarda, pedirRetaguarda } from '../../ligacao-retaguarda/transporte';
import { lerBlocos } from './blocos';
import { type ComandoAgente, type Estacao, executarComando } from './execucao';

const INTERVALO_PULL_MS = 5000;
const INTERVALO_PULL_LONGO_MS = 60_000;
const ESPERA_RECONEXAO_MS = 2000;
const ESPERA_RECONEXAO_MAXIMA_MS = 60_000;
const TEMPO_LIMITE_HTTP_MS = 15_000;
/** The back office ends each channel within a minute: one that says nothing for longer lost its connection. */
const SILENCIO_MAXIMO_MS = 90_000;

export interface DependenciasComandos extends Estacao, AcessoRetaguarda {}

/**
 * Does on this station what the back office asks for. An open channel announces that something waits, and asking
 * now and then finds it anyway. Nobody at the register is told of either.
 */
export class ServicoComandosAgente {
  private ligado = false;
  private canalDePe = false;
  private esperaReconexao = ESPERA_RECONEXAO_MS;
  private buscando = false;
  private relogioPull: NodeJS.Timeout | undefined;
  private relogioReconexao: NodeJS.Timeout | undefined;
  private abortoCanal: AbortController | null = null;

  constructor(private readonly deps: DependenciasComandos) {}

  iniciar(): void {
    if (this.ligado) return;
    this.ligado = true;
    void this.abrirCanal();
    this.agendarPull();
  }

  /** A command under way is still finished and answered. */
  encerrar(): void {
    this.ligado = false;
    this.canalDePe = false;
    clearTimeout(this.relogioPull);
    clearTimeout(this.relogioReconexao);
    this.abortoCanal?.abort();
  }

  estado(): { canalDePe: boolean } {
    return { canalDePe: this.canalDePe };
  }

  private async abrirCanal(): Promise<void> {
    const aborto = new AbortController();
    this.abortoCanal = aborto;
    const silencio = setTimeout(() => aborto.abort(), SILENCIO_MAXIMO_MS).unref();
    try {
      await this.ouvirCanal(aborto.signal, silencio);
    } catch {
      // A connection that broke, as it may at any time.
    }
    clearTimeout(silencio);
    // Stopped meanwhile, and perhaps started again with another channel.
    if (!this.ligado || aborto !== this.abortoCanal) return;
    this.canalDePe = false;
    this.agendarPull();
    this.reagendarCanal();
  }

  private async ouvirCanal(sinal: AbortSignal, silencio: NodeJS.Timeout): Promise<void> {
    const pedido = this.pedido('/api/pdv/canal', 'text/event-stream');
    if (!pedido) return;
    const { ok, body } = await abrirResposta(pedido, sinal);
    if (!ok || !body) return body?.cancel();
    this.canalDePe = true;
    this.esperaReconexao = ESPERA_RECONEXAO_MS;
    this.agendarPull();
    for await (const bloco of lerBlocos(body)) {
      silencio.refresh();
      if (/event: (comando|pronto)/.test(bloco)) void this.buscarEExecutar();
    }
  }

  /** Longer each time, until a channel opens. */
  private reagendarCanal(): void {
    clearTimeout(this.relogioReconexao);
    this.relogioReconexao = setTimeout(() => void this.abrirCanal(), this.esperaReconexao).unref();
    this.esperaReconexao = Math.min(2 * this.esperaReconexao, ESPERA_RECONEXAO_MAXIMA_MS);
  }

  private agendarPull(): void {
    if (!this.ligado) return;
    clearTimeout(this.relogioPull);
    const espera = this.canalDePe ? INTERVALO_PULL_LONGO_MS : INTERVALO_PULL_MS;
    this.relogioPull = setTimeout(async () => {
      await this.buscarEExecutar();
      this.agendarPull();
    }, espera).unref();
  }

  /** What is announced meanwhile comes with the next one. */
  private async buscarEExecutar(): Promise<void> {
    if (this.buscando) return;
    this.buscando = true;
    for (const comando of await this.buscar()) {
      if (!this.ligado) break;
      await this.executar(comando);
    }
    this.buscando = false;
  }

  private async buscar(): Promise<ComandoAgente[]> {
    const { comandos } = comoRegistro(await this.chamar('/api/pdv/comandos'));
    if (!Array.isArray(comandos)) return [];
    return comandos.map(comoRegistro).map(({ id, tipo, carga }) => ({
      id: texto(id),
      tipo: texto(tipo),
      carga,
    }));
  }

  private async executar(comando: ComandoAgente): Promise<void> {
    const responder = (ok: boolean, resultado: unknown, erro: string | null) =>
      this.chamar('/api/pdv/comandos/resultado', { comandoId: comando.id, ok, resultado, erro });
    try {
      const resultado = await executarComando(comando, this.deps);
      await responder(true, resultado, null);
    } catch (erro) {
      await responder(false, null, mensagemDe(erro));
    }
  }

  /** Never fails: the queue stays in the back office and comes back later. */
  private async chamar(rota: string, corpo?: unknown): Promise<unknown> {
    try {
      const pedido = this.pedido(rota, 'application/json');
      if (!pedido) return null;
      const resposta = await pedirRetaguarda({ ...pedido, corpo, tempoLimiteMs: TEMPO_LIMITE_HTTP_MS });
      return resposta.ok ? resposta.dados : null;
    } catch {
      return null;
    }
  }

  private pedido(rota: string, aceita: string): PedidoRetaguarda | null {
    const [urlBase, token] = [this.deps.urlRetaguarda(), this.deps.token()];
    return urlBase && token ? { urlBase, token, rota, cabecalhos: { Accept: aceita } } : null;
  }
}
