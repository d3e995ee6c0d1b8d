import type { IncomingMessage, ServerResponse } from 'node:http';

/** What a route says: a status, and an object that goes out as JSON. */
export type RespostaDaRede = [status: number, corpo: Record<string, unknown>];

export const LIMITE_CORPO = 2_000_000;

export const recusar = (status: number, erro: string, mais: object = {}): RespostaDaRede => [
  status,
  { erro, ...mais },
];

export function responder(resposta: ServerResponse, [status, corpo]: RespostaDaRede): void {
  responderJson(resposta, status, JSON.stringify(corpo));
}

export function responderJson(resposta: ServerResponse, status: number, json: string): void {
  if (resposta.headersSent || resposta.destroyed) return;
  resposta.writeHead(status, { 'Content-Type': 'application/json; charset=utf-8' });
  resposta.end(json);
}

/** An empty body is an empty object. Past the limit nothing more is kept, and the connection ends with the answer. */
export function lerCorpo(pedido: IncomingMessage, limite = LIMITE_CORPO): Promise<unknown> {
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
    pedido.once('end', () => {
      if (tamanho > limite) return;
      try {
        pronto(tamanho === 0 ? {} : JSON.parse(Buffer.concat(partes).toString('utf8')));
      } catch (erro) {
        falhou(erro);
      }
    });
  });
}
