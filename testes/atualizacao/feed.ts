/*
 * Serves an update feed over local HTTP from a map in memory, and records the name of each file
 * asked for. `publicar` signs an entry and puts it in the map with its installer, so the next
 * request already finds both.
 */
import { createHash, generateKeyPairSync } from 'node:crypto';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import {
  ARQUIVO_DO_FEED,
  assinarEntrada,
  chavePublicaDe,
  nomeDoInstalador,
} from '../../main/servicos/manutencao/atualizacao/entrada-do-feed';

export type FeedDeTeste = Awaited<ReturnType<typeof iniciarFeed>>;

/** Whoever publishes releases: a real server, with a key of its own. */
export async function iniciarFeed() {
  const chave = generateKeyPairSync('ed25519').privateKey.export({ type: 'pkcs8', format: 'pem' }).toString();
  const arquivos = new Map<string, Buffer | string>();
  const pedidos: string[] = [];
  const servidor = createServer((pedido, resposta) => {
    // The path without its slash is the key in `arquivos`; a name not there gets a 404.
    const nome = pedido.url!.slice(1);
    pedidos.push(nome);
    const conteudo = arquivos.get(nome);
    resposta.writeHead(conteudo === undefined ? 404 : 200).end(conteudo);
  });
  // Port 0 lets the system pick a free one, which `url` then reads.
  await new Promise<void>(pronto => servidor.listen(0, '127.0.0.1', pronto));
  return {
    url: `http://127.0.0.1:${(servidor.address() as AddressInfo).port}/`,
    chavePublica: chavePublicaDe(chave),
    /** By name, as they are served: a test may put in what nobody signed. */
    arquivos,
    pedidos,
    // A new release replaces the feed's entry, while installers of other names stay. Another
    // `assinante` signs with a key that does not match `chavePublica`.
    publicar(versao: string, instalador: string, assinante = chave, programa = 'trelvo-mercado'): void {
      const arquivo = nomeDoInstalador(programa, versao);
      const conteudo = Buffer.from(instalador);
      const sha512 = createHash('sha512').update(conteudo).digest('hex');
      const entrada = assinarEntrada({ versao, arquivo, tamanho: conteudo.length, sha512 }, assinante);
      arquivos.set(ARQUIVO_DO_FEED, JSON.stringify(entrada)).set(arquivo, conteudo);
    },
    fechar: () =>
      new Promise<void>(pronto => {
        servidor.close(() => pronto());
        // Connections kept alive would hold back the callback of `close`.
        servidor.closeAllConnections();
      }),
  };
}
