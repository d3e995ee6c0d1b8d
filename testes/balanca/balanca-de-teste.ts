import { once } from 'node:events';
import { type AddressInfo, createServer, type Socket } from 'node:net';
import { PortaSerialDeTeste } from '../apoio/porta-serial';

const ENQ = 0x05;

/** A checkout scale: answers each request with what lies on it, by cable or by network. */
export class BalancaDeTeste {
  /** What stands in the weight's place: digits, or a letter such as "I" while the scale swings. */
  corpo = '01250';
  pedidos = 0;
  muda = false;
  /** Milliseconds between the two halves of an answer; 0 sends it whole. */
  pausaNoMeio = 0;

  private constructor(
    readonly endereco: { caminho: string } | { porta: number },
    private readonly enviar: (bytes: string) => void,
    readonly desligar: () => Promise<void>,
  ) {}

  static async noCabo(): Promise<BalancaDeTeste> {
    const cabo = await PortaSerialDeTeste.ligar();
    const balanca = new BalancaDeTeste(
      { caminho: cabo.caminho },
      bytes => cabo.enviar(bytes),
      () => cabo.desligar(),
    );
    cabo.aoReceber = bytes => balanca.receber(bytes);
    return balanca;
  }

  static async naRede(porta = 0): Promise<BalancaDeTeste> {
    const abertas = new Set<Socket>();
    const servidor = createServer(socket => {
      abertas.add(socket);
      socket.on('data', bytes => balanca.receber(bytes));
      socket.on('error', () => {});
      socket.on('close', () => abertas.delete(socket));
    });
    servidor.listen(porta, '127.0.0.1');
    await once(servidor, 'listening');
    const balanca: BalancaDeTeste = new BalancaDeTeste(
      { porta: (servidor.address() as AddressInfo).port },
      bytes => {
        for (const socket of abertas) socket.write(bytes);
      },
      async () => {
        for (const socket of abertas) socket.destroy();
        servidor.close();
        await once(servidor, 'close');
      },
    );
    return balanca;
  }

  private receber(bytes: Buffer): void {
    for (const byte of bytes) {
      if (byte !== ENQ) continue;
      this.pedidos++;
      if (!this.muda) this.enviarQuadro();
    }
  }

  /** A continuous scale sends its frames unasked. */
  enviarQuadro(corpo = this.corpo): void {
    const quadro = `\x02${corpo}\x03`;
    if (this.pausaNoMeio === 0) {
      this.enviar(quadro);
      return;
    }
    this.enviar(quadro.slice(0, 3));
    setTimeout(() => this.enviar(quadro.slice(3)), this.pausaNoMeio);
  }
}
