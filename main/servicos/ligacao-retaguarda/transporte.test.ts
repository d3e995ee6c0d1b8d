import dns from 'node:dns';
import { createServer, type RequestListener, type Server } from 'node:http';
import { createServer as createSecureServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import forge from 'node-forge';
import { afterEach, expect, test, vi } from 'vitest';
import { emitirCertificado } from '../../../testes/sefaz/certificados';
import { ErroSemEfeito, pedirRetaguarda } from './transporte';

const abertos: (() => void)[] = [];
// splice(0) empties the list as it hands it over, so no closer runs again after the next test.
afterEach(() => {
  for (const fechar of abertos.splice(0)) fechar();
});

/**
 * Port 0 lets the system choose a free one, which can be read only once listening has begun. A
 * server passed in keeps its own handler: tratar goes only into the default one.
 */
async function servir(tratar: RequestListener, servidor: Server = createServer(tratar)): Promise<string> {
  await new Promise<void>(pronto => servidor.listen(0, '127.0.0.1', pronto));
  abertos.push(() => {
    servidor.close();
    // close() alone would wait for connections that are still busy, such as the answer without
    // end.
    servidor.closeAllConnections();
  });
  return `http://127.0.0.1:${(servidor.address() as AddressInfo).port}`;
}

test('carries neither the token nor a body to another server, and both to a new path of the same one', async () => {
  const alheias: unknown[] = [];
  const outra = await servir((pedido, resposta) => {
    alheias.push([pedido.method, pedido.headers.authorization, pedido.headers['x-dispositivo-id']]);
    resposta.end('{}');
  });
  const loja = await servir((pedido, resposta) => {
    // Any other path, "/nova" among them, finds no destination and gets its own body and token
    // echoed back.
    const destino = { '/fora': `${outra}/`, '/velha': '/nova' }[pedido.url!];
    if (destino) return resposta.writeHead(307, { Location: destino }).end();
    pedido.pipe(resposta.writeHead(200, { 'X-Token': pedido.headers.authorization }));
  });
  const comum = { urlBase: loja, token: 'segredo', tempoLimiteMs: 30_000 };

  const { dados, cabecalhos } = await pedirRetaguarda({ ...comum, rota: '/velha', corpo: { cpf: 1 } });
  expect([dados, cabecalhos.get('x-token')]).toEqual([{ cpf: 1 }, 'Bearer segredo']);
  // A body makes this a POST, which fails before the second fetch; the single entry in alheias at
  // the end proves it.
  await expect(pedirRetaguarda({ ...comum, rota: '/fora', corpo: { cpf: 1 } })).rejects.toThrow(
    'A retaguarda mandou para outro endereço',
  );
  // A GET may follow to the other server, but abrirResposta then cuts its headers down to Accept,
  // so the device header goes as well as the token.
  await pedirRetaguarda({ ...comum, rota: '/fora', cabecalhos: { 'X-Dispositivo-Id': 'd' } });
  expect(alheias).toEqual([['GET', undefined, undefined]]);
});

test('gives up an answer without end instead of filling the memory', async () => {
  let enviados = 0;
  const loja = await servir((_, resposta) => {
    const mandar = () => {
      // write() returns false once the buffer is full, and 'drain' resumes the loop; it ends when
      // the client drops the connection.
      while (!resposta.destroyed && resposta.write(Buffer.alloc(65_536, ' '))) enviados += 65_536;
      if (!resposta.destroyed) resposta.once('drain', mandar);
    };
    mandar();
  });
  const pedido = { urlBase: loja, rota: '/', tempoLimiteMs: 60_000, maiorRespostaBytes: 1_000_000 };
  await expect(pedirRetaguarda(pedido)).rejects.toThrow('A retaguarda mandou uma resposta grande demais.');
  expect(enviados).toBeLessThan(20_000_000);
});

test('names the date of this computer where it is what keeps a secure connection from opening', async () => {
  const { chave, chavePem: key, certificado } = emitirCertificado({ nome: 'localhost', uso: 'servidor' });
  certificado.validity.notBefore = new Date('2048-01-01');
  // The signature covers the validity, so the certificate has to be signed again after the change.
  certificado.sign(chave, forge.md.sha256.create());
  const seguro = createSecureServer({ key, cert: forge.pki.certificateToPem(certificado) });
  const urlBase = (await servir(() => {}, seguro)).replace('http:', 'https:');
  const pedido = { urlBase, rota: '/', tempoLimiteMs: 60_000 };
  await expect(pedirRetaguarda(pedido)).rejects.toThrow('confira a data e a hora do Windows');
});

test('knows that nothing left when none of several addresses can be reached', async () => {
  // With more than one address Node fails with a list of errors, and comFalhaClara goes by that
  // list instead of by a single code.
  const enderecos = ['255.255.255.255', '127.0.0.1'].map(address => ({ address, family: 4 }));
  const procurar = vi.spyOn(dns, 'lookup');
  procurar.mockImplementation(((_: string, __: object, responder: (...resposta: unknown[]) => void) =>
    responder(null, enderecos)) as never);
  const pedido = pedirRetaguarda({ urlBase: 'http://loja.test:1234', rota: '/', tempoLimiteMs: 60_000 });
  await expect(pedido.finally(() => procurar.mockRestore())).rejects.toBeInstanceOf(ErroSemEfeito);
});
