import { createConnection, type Socket } from 'node:net';
import { setTimeout as esperar } from 'node:timers/promises';
import { limitarTempo } from '../../util/tempo-limite';
import { TransporteLigado } from './ligado';

// A printer switched off overnight would otherwise swallow the first receipt of the day: the system
// takes the bytes and finds out minutes later that nobody is there.
const SINAL_DE_VIDA_MS = 10_000;
const ESPERA_RECUSA_MS = 30;
/** A printer without paper takes the rest of a document only once it has some. */
const ESPERA_DO_FIM_MS = 60_000;

/**
 * Raw TCP, one connection kept across documents. A printer serves one computer at a time, and what others send it
 * waits unseen: give `ociosoMs` to let go of one that several share.
 */
export class TransporteRede extends TransporteLigado<Socket> {
  readonly descricao: string;
  private tentado: Socket | null = null;

  constructor(
    readonly host: string,
    readonly porta = 9100,
    readonly timeoutMs = 5000,
    private readonly ociosoMs = 0,
  ) {
    super();
    this.descricao = `rede ${host}:${porta}`;
  }

  protected ligar(): Promise<Socket> {
    return this.conectar().catch((erro: Error) => {
      throw this.explicar(erro);
    });
  }

  /** The system's own words are for the support; the cashier who wants a weight reads the first ones. */
  private explicar(erro: Error): Error {
    if (!('code' in erro)) return erro;
    const conselho = 'Confira se o aparelho está ligado e na rede.';
    return new Error(`Não foi possível falar com ${this.descricao}. ${conselho} (${erro.message})`);
  }

  private conectar(): Promise<Socket> {
    return new Promise((resolver, recusar) => {
      const socket = createConnection({
        host: this.host,
        port: this.porta,
        noDelay: true,
        keepAlive: true,
        keepAliveInitialDelay: SINAL_DE_VIDA_MS,
        allowHalfOpen: true,
      });
      this.tentado = socket;
      socket.setTimeout(this.timeoutMs);
      socket.on('timeout', () => {
        if (socket.connecting) socket.destroy(new Error(`Sem resposta de ${this.descricao}`));
        else if (socket.writableLength === 0) this.despedir(socket);
      });
      socket.once('connect', () => {
        socket.setTimeout(this.ociosoMs);
        // A printer busy with another computer takes the call and hangs up at once.
        setTimeout(resolver, ESPERA_RECUSA_MS, socket);
      });
      socket.on('data', bytes => this.receber(bytes));
      // Stays for the life of the socket: an error that nobody hears would end the program.
      socket.on('error', (erro: Error | AggregateError) =>
        // A name with several addresses fails with a list, whose own message is empty.
        recusar('errors' in erro && !erro.message ? erro.errors[0] : erro),
      );
      const desligou = () => {
        this.perder(socket);
        recusar(new Error(`Não foi possível falar com ${this.descricao}`));
      };
      socket.on('close', desligou);
      socket.on('end', () => {
        desligou();
        // Not at once: a document on its way has yet to learn whether it got there.
        setTimeout(() => socket.destroy(), 3 * ESPERA_RECUSA_MS);
      });
    });
  }

  /** Lets the other side take all of it before it hangs up as well. */
  private despedir(socket: Socket): void {
    this.perder(socket);
    socket.setTimeout(0);
    socket.end();
    setTimeout(() => socket.destroy(), ESPERA_DO_FIM_MS).unref();
  }

  protected async enviar(socket: Socket, bytes: Uint8Array): Promise<void> {
    const envio = new Promise<void>((resolver, recusar) => {
      socket.write(bytes, erro => (erro ? recusar(this.explicar(erro)) : resolver()));
    });
    // A jammed printer never takes the bytes: full buffer, no paper, cable pulled in the middle.
    const limite = Math.max(this.timeoutMs, 5000) * 2;
    await limitarTempo(envio, limite, `Sem resposta de ${this.descricao} ao enviar`);
    // A printer switched off and on again refuses a connection from before only once it gets a
    // document on it, which is lost by then.
    await esperar(ESPERA_RECUSA_MS);
    // One that hung up meanwhile may have done so just before the document came, and refused it: only
    // another write finds that out.
    if (socket.readableEnded) await new Promise(pronto => socket.write('\0', pronto));
    if (socket.errored) throw this.explicar(socket.errored);
  }

  override async fechar(): Promise<void> {
    this.tentado?.destroy();
    await super.fechar();
  }

  protected async desligar(socket: Socket): Promise<void> {
    socket.destroy();
  }
}
