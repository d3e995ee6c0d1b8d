import type { Readable, Writable } from 'node:stream';
import type { ConnectionTransport } from 'puppeteer-core';

/** Messages to and from the browser over two pipes, each ended by a zero byte. No port is opened. */
export function transportePorPipes(saida: Writable, entrada: Readable): ConnectionTransport {
  const transporte: ConnectionTransport = {
    send: mensagem => {
      saida.write(`${mensagem}\0`);
    },
    close: () => {
      saida.end();
    },
  };
  let pedacos: Buffer[] = [];
  entrada.on('data', (dados: Buffer) => {
    let inicio = 0;
    for (let fim = dados.indexOf(0); fim >= 0; fim = dados.indexOf(0, inicio)) {
      const mensagem = Buffer.concat([...pedacos, dados.subarray(inicio, fim)]).toString();
      pedacos = [];
      inicio = fim + 1;
      transporte.onmessage?.(mensagem);
    }
    if (inicio < dados.length) pedacos.push(dados.subarray(inicio));
  });
  entrada.on('close', () => transporte.onclose?.());
  // A write that races the browser's end; the closing tells it.
  for (const pipe of [saida, entrada]) pipe.on('error', () => {});
  return transporte;
}
