import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';

/** Windows has no pseudo-terminals that stand in for a port. */
export const TEM_CABO = process.platform !== 'win32';

/** A serial cable made of a pseudo-terminal: the terminal opens `caminho`, the test holds the other end. */
export class PortaSerialDeTeste {
  recebido = Buffer.alloc(0);
  aoReceber: (bytes: Buffer) => void = () => {};

  private constructor(
    readonly caminho: string,
    private readonly processo: ChildProcess,
  ) {
    // What is still said into a cable that was just pulled is lost.
    processo.stdin!.on('error', () => {});
    processo.stdout!.on('data', (bytes: Buffer) => {
      this.recebido = Buffer.concat([this.recebido, bytes]);
      this.aoReceber(bytes);
    });
  }

  static async ligar(): Promise<PortaSerialDeTeste> {
    // `script` is on every Linux, unlike programs that only make pseudo-terminals.
    const comando = 'stty raw -echo; tty; exec sleep infinity';
    const processo = spawn('script', ['-q', '-c', comando, '/dev/null'], {
      stdio: ['pipe', 'pipe', 'ignore'],
    });
    const [caminho] = await once(processo.stdout, 'data');
    return new PortaSerialDeTeste(String(caminho).trim(), processo);
  }

  enviar(bytes: Uint8Array | string): void {
    this.processo.stdin!.write(bytes);
  }

  async desligar(): Promise<void> {
    const fim = once(this.processo, 'exit');
    this.processo.kill('SIGKILL');
    await fim;
  }
}
