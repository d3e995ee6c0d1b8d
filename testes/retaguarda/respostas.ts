import type { ServerResponse } from 'node:http';

/** An answer that is no JSON, such as a picture. */
export class Bytes {
  constructor(
    readonly conteudo: Uint8Array,
    readonly tipo: string,
  ) {}

  responder(resposta: ServerResponse): void {
    resposta.writeHead(200, { 'Content-Type': this.tipo }).end(this.conteudo);
  }
}

/** An event stream that stays open until somebody ends it. */
export class Fluxo {
  private resposta: ServerResponse | null = null;

  responder(resposta: ServerResponse): void {
    this.resposta = resposta;
    resposta.writeHead(200, { 'Content-Type': 'text/event-stream' }).flushHeaders();
  }

  get aberto(): boolean {
    return this.resposta?.writable === true;
  }

  /** Arrives in one piece, or cut after each of these bytes, even in the middle of a letter. */
  enviar(texto: string, ...cortes: number[]): void {
    const bytes = Buffer.from(texto);
    let inicio = 0;
    for (const fim of [...cortes, bytes.length]) {
      this.resposta?.write(bytes.subarray(inicio, fim));
      inicio = fim;
    }
  }

  encerrar(): void {
    this.resposta?.end();
  }

  /** As when the network goes away: without an end. */
  cair(): void {
    this.resposta?.destroy();
  }
}
