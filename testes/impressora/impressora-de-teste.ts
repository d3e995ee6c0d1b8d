/*
 * Plays a network printer on a TCP port. Each connection has a `Papel` of its own that turns its
 * bytes into events; a status request is answered on the same socket from the fields that a test
 * may set at any time, and the other events gather in `impressos`, which all connections share.
 * `documentos` reads that list back as text, one entry for each cut.
 */
import { once } from 'node:events';
import { type AddressInfo, createServer, type Server, type Socket } from 'node:net';
import { type Impresso, Papel } from './papel';

/** A network printer: keeps what it got, answers status requests, and fails the way printers do. */
export class ImpressoraDeTeste {
  papel: 'cheio' | 'pouco' | 'acabou' = 'cheio';
  tampaAberta = false;
  comErro = false;
  /** Prints, but never answers, like a printer behind a one-way adapter. */
  muda = false;
  /** A promise holds the answer back. */
  antesDeResponder: () => unknown = () => {};
  conexoes = 0;
  readonly impressos: Impresso[] = [];
  private readonly abertas = new Set<Socket>();

  /**
   * Private, so that a printer comes from `ligar`, which returns it once it listens and `porta`
   * can be read.
   */
  private constructor(
    private readonly servidor: Server,
    private readonly aoImprimir: (impresso: Impresso) => void,
  ) {
    servidor.on('connection', socket => this.atender(socket));
  }

  /**
   * Port 0 lets the system pick a free one, so several printers can run side by side.
   */
  static async ligar(porta = 0, aoImprimir: (impresso: Impresso) => void = () => {}, host = '127.0.0.1') {
    const servidor = createServer();
    const impressora = new ImpressoraDeTeste(servidor, aoImprimir);
    servidor.listen(porta, host);
    await once(servidor, 'listening');
    return impressora;
  }

  get porta(): number {
    return (this.servidor.address() as AddressInfo).port;
  }

  get conectadas(): number {
    return this.abertas.size;
  }

  private atender(socket: Socket): void {
    this.conexoes++;
    this.abertas.add(socket);
    // One parser for each connection: half a command from one socket must not join the bytes of
    // another.
    const papel = new Papel(impresso => {
      // The answer is not awaited, so one that `antesDeResponder` holds back does not stop the
      // events that follow it.
      if (impresso.tipo === 'status') void this.responder(socket, impresso.n);
      else this.impressos.push(impresso);
      this.aoImprimir(impresso);
    });
    socket.on('data', bytes => papel.receber(bytes));
    // Without a listener, a connection reset by the other side would end the process. The `close`
    // that follows takes the socket out of `abertas`.
    socket.on('error', () => {});
    socket.on('close', () => this.abertas.delete(socket));
  }

  private async responder(socket: Socket, n: number): Promise<void> {
    if (this.muda) return;
    // The state is read after this wait, so a change made meanwhile shows in the answer.
    await this.antesDeResponder();
    // Bits are added to a base of 0x12: for n = 4, little paper gives 0x12 | 0x0c = 0x1e and no
    // paper 0x7e. For n = 2, an open cover gives 0x16.
    let byte = 0x12;
    if (n === 4) byte |= this.papel === 'acabou' ? 0x6c : this.papel === 'pouco' ? 0x0c : 0;
    if (n === 2) byte |= (this.tampaAberta ? 0x04 : 0) | (this.comErro ? 0x40 : 0);
    socket.write(Buffer.of(byte));
  }

  /** The text of each document up to its cut, without the empty lines that feed the paper. */
  documentos(): string[] {
    const documentos: string[] = [];
    let linhas: string[] = [];
    for (const impresso of this.impressos) {
      if (impresso.tipo === 'linha') linhas.push(impresso.escritas.map(e => e.texto).join(''));
      if (impresso.tipo === 'qr') linhas.push(`[QR ${impresso.dados}]`);
      if (impresso.tipo === 'barras') linhas.push(`[BARRAS ${impresso.codigo}]`);
      if (impresso.tipo === 'corte') {
        // What was printed after the last cut is in no document yet. Empty lines at the start or
        // in the middle stay.
        documentos.push(linhas.join('\n').trimEnd());
        linhas = [];
      }
    }
    return documentos;
  }

  derrubarConexoes(): void {
    for (const socket of this.abertas) socket.destroy();
  }

  /**
   * The sockets go first, because a server emits `close` only when its last connection has ended.
   */
  async desligar(): Promise<void> {
    this.derrubarConexoes();
    this.servidor.close();
    await once(this.servidor, 'close');
  }
}
