import type { IncomingMessage, ServerResponse } from 'node:http';

/** What a route says: a status, and an object that goes out as JSON, or JSON that is already written. */
export type RespostaDaRede = [status: number, corpo: Record<string, unknown> | Uint8Array[]];

export const LIMITE_CORPO = 2_000_000;

export const recusar = (status: number, erro: string, mais: object = {}): RespostaDaRede => [
  status,
  { erro, ...mais },
];

export function responder(resposta: ServerResponse, [status, corpo]: RespostaDaRede): void {
  if (resposta.headersSent || resposta.destroyed) return;
  resposta.writeHead(status, { 'Content-Type': 'application/json; charset=utf-8' });
  const partes = Array.isArray(corpo) ? corpo : [JSON.stringify(corpo)];
  for (const parte of partes.slice(0, -1)) resposta.write(parte);
  resposta.end(partes.at(-1));
}

/** An empty body is an empty object. */
export async function lerCorpo(pedido: IncomingMessage): Promise<unknown> {
  const bytes = await lerBytes(pedido, LIMITE_CORPO);
  return bytes.length === 0 ? {} : JSON.parse(bytes.toString('utf8'));
}

/** Past the limit nothing more is kept. */
export function lerBytes(pedido: IncomingMessage, limite: number): Promise<Buffer> {
  return new Promise((pronto, falhou) => {
    const partes: Buffer[] = [];
    let tamanho = 0;
    pedido.on('data', (parte: Buffer) => {
      tamanho += parte.length;
      if (tamanho <= limite) partes.push(parte);
      else falhou(new Error('corpo grande demais'));
    });
    pedido.once('error', falhou);
    pedido.once('close', () => falhou(new Error('pedido interrompido')));
    pedido.once('end', () => pronto(Buffer.concat(partes)));
  });
}
