import { appendFile } from 'node:fs/promises';
import type { Transporte } from './contrato';

const VAZIO = Buffer.alloc(0);

/** Holds no connection and hears nothing: every write is a job of its own. */
export abstract class TransporteSemVolta implements Transporte {
  abstract readonly descricao: string;
  abstract escrever(bytes: Uint8Array): Promise<void>;

  async abrir(): Promise<void> {}

  async ler(_timeoutMs: number): Promise<Buffer> {
    return VAZIO;
  }

  async fechar(): Promise<void> {}
}

/** Every job lands at the end of one file, for checking layouts without a printer. */
export class TransporteArquivo extends TransporteSemVolta {
  readonly descricao: string;

  constructor(readonly caminho: string) {
    super();
    this.descricao = `arquivo ${caminho}`;
  }

  async escrever(bytes: Uint8Array): Promise<void> {
    await appendFile(this.caminho, bytes);
  }
}

/** Exercises a device without hardware: keeps what it wrote and answers what was queued beforehand. */
export class TransporteMemoria implements Transporte {
  readonly descricao = 'memória';
  readonly escrito: Buffer[] = [];
  readonly respostas: Uint8Array[] = [];

  async abrir(): Promise<void> {}

  async escrever(bytes: Uint8Array): Promise<void> {
    this.escrito.push(Buffer.from(bytes));
  }

  async ler(_timeoutMs: number): Promise<Buffer> {
    return Buffer.from(this.respostas.shift() ?? VAZIO);
  }

  async fechar(): Promise<void> {}

  tudoQueFoiEscrito(): Buffer {
    return Buffer.concat(this.escrito);
  }
}
