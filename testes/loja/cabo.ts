import { randomInt } from 'node:crypto';
import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { createConnection, createServer, type Socket } from 'node:net';
import type { Sorteio } from '../apoio/sorteio';

/**
 * `MUDO` takes what is said and never passes it on, as a router that hangs does. `LENTO` keeps it for `entregar`, by
 * when the terminal has long given up.
 */
type Estado = 'INTEIRO' | 'CORTADO' | 'MUDO' | 'LENTO';

/** The way of one terminal to the store server, which can break in the middle of any word. */
export class Cabo {
  private estado: Estado = 'INTEIRO';
  private readonly pontas = new Set<Socket>();
  /** By the server's end of the connection. */
  private readonly retidos = new Map<Socket, string>();
  private readonly entrada = createServer(ponta => this.ligar(ponta));

  constructor(private readonly portaDoServidor: number) {}

  async esticar(): Promise<string> {
    await new Promise<void>(pronto => this.entrada.listen(0, '127.0.0.1', pronto));
    return `http://127.0.0.1:${(this.entrada.address() as AddressInfo).port}`;
  }

  estragar(sortear: Sorteio): void {
    this.mudar((['CORTADO', 'MUDO', 'LENTO'] as const)[sortear(3)]!);
  }

  atrasar(): void {
    this.mudar('LENTO');
  }

  consertar(): void {
    this.mudar('INTEIRO');
  }

  recolher(): void {
    this.mudar('CORTADO');
    for (const servidor of this.retidos.keys()) servidor.destroy();
    this.entrada.close();
  }

  /** What was said while it was slow, and the server has not heard yet. */
  retido(): string {
    return [...this.retidos.values()].join('');
  }

  /** Settles once the server has dealt with all of it. */
  async entregar(): Promise<void> {
    const retidos = [...this.retidos];
    this.retidos.clear();
    const entregues = retidos.map(([servidor, dito]) => {
      servidor.end(dito, 'latin1');
      return once(servidor, 'close');
    });
    await Promise.allSettled(entregues);
  }

  private mudar(estado: Estado): void {
    const inteiras = estado !== 'CORTADO' && this.estado !== 'MUDO';
    this.estado = estado;
    if (inteiras) return;
    for (const ponta of this.pontas) if (!this.retidos.has(ponta)) ponta.destroy();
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
        else if (this.estado === 'LENTO' && de === terminal) {
          this.retidos.set(servidor, (this.retidos.get(servidor) ?? '') + dados.toString('latin1'));
        }
      });
      de.on('error', () => {});
      de.on('close', () => {
        this.pontas.delete(de);
        this.retidos.delete(de);
        if (!this.retidos.has(para)) para.destroy();
      });
    }
  }
}

/**
 * For a store server, whose settings name its port. Below those that the system hands out: until the server takes it,
 * the cable of another test could, and bring one store's terminals into the other.
 */
export async function portaLivre(): Promise<number> {
  for (;;) {
    const porta = randomInt(20_000, 30_000);
    const livre = createServer();
    const tentativa = once(livre, 'listening').catch(() => null);
    livre.listen(porta, '0.0.0.0');
    if (!(await tentativa)) continue;
    await new Promise(pronto => livre.close(pronto));
    return porta;
  }
}
