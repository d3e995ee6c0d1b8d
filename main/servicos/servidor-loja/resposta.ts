import type { IncomingMessage, ServerResponse } from 'node:http';
import { Readable } from 'node:stream';
import { setImmediate } from 'node:timers/promises';

/** What a route says: a status, and an object that goes out as JSON, or JSON that is already written. */
export type RespostaDaRede = [status: number, corpo: Record<string, unknown> | Uint8Array[]];

export const LIMITE_CORPO = 2_000_000;
const FATIA_BYTES = 256 * 1024;

export const recusar = (status: number, erro: string, mais: object = {}): RespostaDaRede => [
  status,
  { erro, ...mais },
];

export function responder(resposta: ServerResponse, [status, corpo]: RespostaDaRede): void {
  if (resposta.headersSent || resposta.destroyed) return;
  resposta.writeHead(status, { 'Content-Type': 'application/json; charset=utf-8' });
  if (Array.isArray(corpo)) Readable.from(emFatias(corpo)).pipe(resposta);
  else resposta.end(JSON.stringify(corpo));
}

/** A whole catalogue in one go would hold up the cashier, who gets a turn between two slices. */
async function* emFatias(partes: Uint8Array[]): AsyncGenerator<Uint8Array> {
  for (const parte of partes) {
    for (let i = 0; i < parte.length; i += FATIA_BYTES) {
      yield parte.subarray(i, i + FATIA_BYTES);
      await setImmediate();
    }
  }
}

/** An empty body is an empty object. */
export async function lerCorpo(pedido: IncomingMessage): Promise<unknown> {
  const bytes = await lerBytes(pedido, LIMITE_CORPO);
  return bytes.length === 0 ? {} : JSON.parse(bytes.toString('utf8'));
}

/**
 * Past the limit nothing more is kept. The bytes lie in memory that all threads share: copying a large body for
 * another one would hold up the cashier.
 */
export function lerBytes(pedido: IncomingMessage, limite: number): Promise<Buffer> {
  return new Promise((pronto, falhou) => {
    const anunciado = Number(pedido.headers['content-length'] ?? limite);
    const bytes = Buffer.from(new SharedArrayBuffer(Math.min(anunciado, limite)));
    let tamanho = 0;
    pedido.on('data', (parte: Buffer) => {
      const inicio = tamanho;
      tamanho += parte.length;
      if (tamanho <= bytes.length) bytes.set(parte, inicio);
      else falhou(new Error('corpo grande demais'));
    });
    pedido.once('error', falhou);
    pedido.once('close', () => falhou(new Error('pedido interrompido')));
    pedido.once('end', () => pronto(bytes.subarray(0, tamanho)));
  });
}
