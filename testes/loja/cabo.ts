import type { AddressInfo } from 'node:net';
import { createConnection, createServer, type Socket } from 'node:net';
import type { Sorteio } from '../apoio/sorteio';

/** `MUDO` takes what is said and never passes it on, as a router that hangs does. */
type Estado = 'INTEIRO' | 'CORTADO' | 'MUDO';

/** The way of one terminal to the store server, which can break in the middle of any word. */
export class Cabo {
  private estado: Estado = 'INTEIRO';
  private readonly pontas = new Set<Socket>();
  private readonly entrada = createServer(ponta => this.ligar(ponta));

  constructor(private readonly portaDoServidor: number) {}

  async esticar(): Promise<string> {
    await new Promise<void>(pronto => this.entrada.listen(0, '127.0.0.1', pronto));
    return `http://127.0.0.1:${(this.entrada.address() as AddressInfo).port}`;
  }

  estragar(sortear: Sorteio): void {
    this.mudar(sortear(3) ? 'CORTADO' : 'MUDO');
  }

  consertar(): void {
    this.mudar('INTEIRO');
  }

  recolher(): void {
    this.mudar('CORTADO');
    this.entrada.close();
  }

  private mudar(estado: Estado): void {
    this.estado = estado;
    if (estado !== 'MUDO') for (const ponta of this.pontas) ponta.destroy();
  }

  private ligar(terminal: Socket): void {
    if (this.estado === 'CORTADO') {
      terminal.destroy();
      return;
    }
    const servidor = createConnection(this.portaDoServidor, '127.0.0.1');
    for (const [de, para] of [
      [terminal, servidor],
      [servidor, terminal],
    ] as const) {
      this.pontas.add(de);
      de.on('data', dados => {
        if (this.estado === 'INTEIRO') para.write(dados);
      });
      de.on('error', () => {});
      de.on('close', () => {
        this.pontas.delete(de);
        para.destroy();
      });
    }
  }
}
