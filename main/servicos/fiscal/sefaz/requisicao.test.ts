/*
 * Calls `enviar` against small servers on this computer and checks which phase it reports for each
 * way an exchange can fail. The first table holds failures before the request has left whole,
 * which must give CONEXAO, the second those after it, which must give RESPOSTA. A handler says how
 * the other side behaves, `semTls` or `comTls` puts it behind a port, and `pedir` sends the
 * request there. Server and connections are kept in shared variables, so that they can be closed
 * after each test.
 */
import { createServer, type Server, type Socket } from 'node:net';
import { createServer as createServerTls, type TlsOptions } from 'node:tls';
import { afterEach, expect, test } from 'vitest';
import { arquivoA1, emitirCertificado } from '../../../../testes/sefaz/certificados';
import { credenciaisTls } from '../certificado/tls';
import { enviar, type Requisicao } from './requisicao';

const autoridade = emitirCertificado({ nome: 'Autoridade de teste', uso: 'autoridade' });
const servidor = emitirCertificado({ nome: 'localhost', emissor: autoridade, uso: 'servidor' });
const loja = emitirCertificado({ nome: 'LOJA', emissor: autoridade });
const credenciais = credenciaisTls(arquivoA1(loja, [loja], 's'), 's');

const CORPO = 'x'.repeat(20_000);
const conexoes = new Set<Socket>();
let aberto: Server | undefined;

afterEach(() => {
  // Closing a server only stops new connections and waits for the open ones, which some handlers
  // never end.
  for (const conexao of conexoes) conexao.destroy();
  conexoes.clear();
  aberto?.close();
});

type Atender = (conexao: Socket) => void;

async function escutar(servidorNovo: Server): Promise<string> {
  aberto = servidorNovo;
  // Port 0 lets the system choose a free one, which the address below then reads back.
  await new Promise<void>(pronto => servidorNovo.listen(0, '127.0.0.1', pronto));
  return `https://127.0.0.1:${(servidorNovo.address() as { port: number }).port}/`;
}

const anotar =
  (atender: Atender): Atender =>
  conexao => {
    conexoes.add(conexao);
    // A socket error that nobody listens to would bring down the whole run, and clients that break
    // off are the point here.
    conexao.on('error', () => {});
    atender(conexao);
  };
const semTls = (atender: Atender) => escutar(createServer(anotar(atender)));
const comTls = (atender: Atender, opcoes: TlsOptions = {}) =>
  escutar(createServerTls({ key: servidor.chavePem, cert: servidor.pem, ...opcoes }, anotar(atender)));

/**
 * With 60 seconds allowed for silence, the default limit of 20 for the whole exchange would strike
 * first. Cases about time set shorter values.
 */
const pedir = (endereco: string, mudancas: Partial<Requisicao> = {}) =>
  enviar({
    endereco,
    corpo: CORPO,
    cabecalhos: {},
    credenciais,
    raizesExtras: [autoridade.pem],
    timeoutMs: 60_000,
    ...mudancas,
  });

/** Acts once the whole request is here. */
const depoisDeLer =
  (agir: Atender): Atender =>
  conexao => {
    let recebidos = 0;
    conexao.on('data', (parte: Buffer) => {
      recebidos += parte.length;
      if (recebidos > CORPO.length) agir(conexao);
    });
  };
const responder = (texto: string, encerrar = false) =>
  depoisDeLer(conexao => conexao.write(texto, () => encerrar && conexao.destroy()));

// The refused certificate needs TLS 1.2: in 1.3 the client ends its handshake before the server
// has judged the certificate, and the refusal would come too late to count as a failed connection.
// The body of 30 million bytes is more than the buffers between the two sides take, so it is never
// written whole although the handshake went well.
test.each<[string, () => Promise<string>, Partial<Requisicao>?]>([
  ['nobody listens', async () => 'https://127.0.0.1:9/'],
  ['the name does not exist', async () => 'https://sefaz.invalid/'],
  ['the handshake never starts', () => semTls(() => {}), { timeoutMs: 300 }],
  ['the handshake is cut', () => semTls(conexao => conexao.once('data', () => conexao.destroy()))],
  [
    'something else answers the handshake',
    () => semTls(conexao => conexao.write('HTTP/1.1 302 Found\r\n\r\n')),
  ],
  ['the server is not the one it says', () => comTls(() => {}), { raizesExtras: [] }],
  ['the certificate is refused', () => comTls(() => {}, { requestCert: true, maxVersion: 'TLSv1.2' })],
  [
    'the other side stops reading halfway',
    () => comTls(conexao => conexao.pause()),
    { corpo: 'x'.repeat(30_000_000), timeoutMs: 1000 },
  ],
])('knows that nothing was sent when %s', async (_caso, abrir, mudancas) => {
  // The wording comes from the system or from Node, so it only has to be there.
  expect(await pedir(await abrir(), mudancas)).toEqual({
    ok: false,
    fase: 'CONEXAO',
    erro: expect.stringMatching(/./),
  });
});

// Each handler waits for the request before it acts. The answer that breaks off announces 9 bytes
// and brings 3, and the endless one sends 5 MiB where 4 are allowed.
test.each<[string, Atender, string, Partial<Requisicao>?]>([
  [
    'nothing comes back',
    depoisDeLer(() => {}),
    'A SEFAZ não respondeu em 2.5 segundos.',
    { timeoutMs: 2500 },
  ],
  [
    'the answer comes a byte at a time',
    depoisDeLer(conexao => {
      conexao.write('HTTP/1.1 200 OK\r\n\r\n');
      // A byte every 50 ms keeps the connection from ever counting as silent, so only the limit of
      // 500 ms for the whole exchange can end it.
      const gotejar = setInterval(() => conexao.write('x'), 50);
      conexao.on('close', () => clearInterval(gotejar));
    }),
    'A SEFAZ não respondeu em 0.5 segundos.',
    { limiteMs: 500 },
  ],
  ['the connection falls', depoisDeLer(conexao => conexao.destroy()), 'socket hang up'],
  ['the answer breaks off', responder('HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\n<a>', true), 'aborted'],
  [
    'the server has an error',
    responder('HTTP/1.1 500 Erro\r\nContent-Length: 0\r\n\r\n'),
    'A SEFAZ respondeu HTTP 500.',
  ],
  [
    'the answer has no end',
    responder(`HTTP/1.1 200 OK\r\n\r\n${'x'.repeat(5 * 1024 * 1024)}`),
    'A SEFAZ mandou uma resposta grande demais.',
  ],
])('knows that the request may have been taken when %s', async (_caso, atender, erro, mudancas) => {
  expect(await pedir(await comTls(atender), mudancas)).toEqual({ ok: false, fase: 'RESPOSTA', erro });
});
