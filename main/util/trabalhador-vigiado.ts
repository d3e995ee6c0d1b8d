import { type MessagePort, parentPort, type Worker } from 'node:worker_threads';
import { limitarTempo } from './tempo-limite';

const TEMPO_LIMITE_MS = 300_000;
const RECUO_MS = [30_000, 60_000, 120_000];

export interface OpcoesDoVigiado {
  abrir(): Worker;
  /** Follows "A worker" in the messages, as in "do catálogo". */
  nome: string;
  tempoLimiteMs?: number;
  recuoMs?: number[];
  agora?: () => number;
  /** Hears of the first failure only: a store would see the same one all day. */
  avisar?(erro: string, segundosAteTentar: number): void;
}

/** The program asked for the end: no failure. */
export class ParadaPedida extends Error {}

interface Espera {
  responder(resultado: unknown): void;
  falhar(erro: Error): void;
}

/**
 * A thread that starts when it is needed. After a failure it ends, and whoever asks has to do without it for a
 * while, longer each time.
 */
export class TrabalhadorVigiado<Pedido extends object, Resultado> {
  private trabalhador: Worker | null = null;
  private readonly esperas = new Map<number, Espera>();
  private sequencia = 0;
  private falhas = 0;
  private proximaTentativaEm = 0;
  private avisou = false;
  private jaContada: Error | null = null;
  private readonly agora: () => number;
  ultimoErro: string | null = null;

  constructor(private readonly opcoes: OpcoesDoVigiado) {
    this.agora = opcoes.agora ?? (() => performance.now());
  }

  emRecuo(): boolean {
    return this.agora() < this.proximaTentativaEm;
  }

  aberto(): boolean {
    return this.trabalhador !== null;
  }

  async pedir(pedido: Pedido): Promise<Resultado> {
    const { nome, tempoLimiteMs = TEMPO_LIMITE_MS } = this.opcoes;
    const id = ++this.sequencia;
    const resposta = new Promise((responder, falhar) => this.esperas.set(id, { responder, falhar }));
    // Also falls when the thread doesn't even start, before anybody listens here.
    resposta.catch(() => {});
    try {
      this.trabalhador ??= this.abrir();
      this.trabalhador.postMessage({ ...pedido, id });
      const demora = `A worker ${nome} não respondeu em ${tempoLimiteMs / 1000} s.`;
      const resultado = await limitarTempo(resposta, tempoLimiteMs, demora);
      Object.assign(this, { falhas: 0, proximaTentativaEm: 0, ultimoErro: null });
      return resultado as Resultado;
    } catch (erro) {
      this.registrarFalha(erro as Error);
      throw erro;
    } finally {
      this.esperas.delete(id);
    }
  }

  /** Whoever waits for it learns why. Once it resolves, the thread does nothing any more. */
  async parar(motivo: Error = new ParadaPedida('Parada pedida.')): Promise<void> {
    const trabalhador = this.trabalhador;
    this.trabalhador = null;
    for (const { falhar } of this.esperas.values()) falhar(motivo);
    await trabalhador?.terminate();
  }

  private abrir(): Worker {
    const trabalhador = this.opcoes.abrir();
    const cair = (erro: Error) => trabalhador === this.trabalhador && this.registrarFalha(erro);
    trabalhador.unref();
    const { nome } = this.opcoes;
    trabalhador.on('error', erro => {
      // The database's own errors lose all but their code on the way out of a thread.
      const { code } = Object(erro) as { code?: unknown };
      cair(erro instanceof Error ? erro : new Error(`A worker ${nome} falhou (${code}).`));
    });
    trabalhador.on('exit', () => cair(new Error(`A worker ${nome} encerrou.`)));
    trabalhador.on('message', ({ id, resultado, erro }) => {
      if (erro === undefined) this.esperas.get(id)?.responder(resultado);
      else this.esperas.get(id)?.falhar(new Error(erro));
    });
    return trabalhador;
  }

  private registrarFalha(erro: Error): void {
    // One failure ends every request that waits, and counts once.
    if (erro instanceof ParadaPedida || erro === this.jaContada) return;
    this.jaContada = erro;
    const { recuoMs = RECUO_MS, avisar } = this.opcoes;
    const passos = recuoMs.length > 0 ? recuoMs : RECUO_MS;
    const recuo = passos[Math.min(this.falhas++, passos.length - 1)]!;
    this.proximaTentativaEm = this.agora() + recuo;
    this.ultimoErro = erro.message;
    if (!this.avisou) avisar?.(erro.message, Math.round(recuo / 1000));
    this.avisou = true;
    void this.parar(erro);
  }
}

/** The other side, in the thread's own script. Requests come one after the other. */
export function atenderPedidos<Pedido, Resultado>(
  tratar: (pedido: Pedido) => Resultado | Promise<Resultado>,
  /** What the result gives away instead of copying. */
  entregues: (resultado: Resultado) => ArrayBuffer[] = () => [],
): void {
  const porta = parentPort as MessagePort;
  let vez = Promise.resolve();
  porta.on('message', ({ id, ...pedido }) => {
    vez = vez.then(async () => {
      try {
        const resultado = await tratar(pedido as Pedido);
        porta.postMessage({ id, resultado }, entregues(resultado));
      } catch (erro) {
        porta.postMessage({ id, erro: (erro as Error).message || String(erro) });
      }
    });
  });
}
